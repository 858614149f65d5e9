#pragma once

#include <string>

/// A number as stored texts hold it: at most seven significant digits, with a point whatever the machine's language.
std::string FloatText(float value);
