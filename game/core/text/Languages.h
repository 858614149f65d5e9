#pragma once

#include "platform/base/Describe.h"

#include <string_view>

/// Languages, some with their countries. Code names these few; Languages.cpp has all, whose numbers are stored and
/// never change.
enum class LanguageCode { N, AR = 5, AR_QA = 20, EN = 44, ES = 57, FIL = 80, HI = 95, UR = 191 }; // N: none

std::string_view NameOf(LanguageCode language);           // "EN", also of its folders
std::string_view ToLanguageString(LanguageCode language); // "English"
LanguageCode ToLanguageCode(std::string_view name);       // of "English"; it is also the answer for unknown names
bool IsRightToLeft(LanguageCode language);

void ReadValue(const Json& json, LanguageCode& language, Object*); // by its code: "EN"
void WriteValue(Json& json, LanguageCode language);
