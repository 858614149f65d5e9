#pragma once

#include "platform/base/Math.h"

/// Lines in the world by which developers see what their code thinks of. Like Debug::Log() they do nothing for players.
namespace Debug {

void DrawLine(const Vector3& from, const Vector3& to, const Color& color = {}, float seconds = 0); // 0: for a frame
void DrawRay(const Vector3& from, const Vector3& way, const Color& color = {}, float seconds = 0);

} // namespace Debug
