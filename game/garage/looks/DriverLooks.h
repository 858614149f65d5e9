#pragma once

#include "platform/scene/Object.h"

/// Puts a helmet, by the name of its template, on whatever head that place belongs to, instead of the one that was
/// there. With a name that no helmet has the head stays bare.
void PutHelmet(Object& place, const std::string& helmet);

/// Whether one has that name.
bool IsHelmet(std::string_view name);

/// Dresses a figure in a suit, by its picture: "Body/racerDiff1".
void WearSuit(const Object& figure, const std::string& suit);
