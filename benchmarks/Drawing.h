#pragma once

#include <string>

/// Draws each level at 1280 × 720 in each quality, from where the player starts, with six cars and an interface. Prints
/// the milliseconds of a frame and saves the pictures in that folder. Names choose single levels or qualities.
void MeasureDrawing(const std::string& folder, const std::string& only = {});
