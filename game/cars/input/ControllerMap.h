#pragma once

#include "game/cars/input/WheelInput.h"

/// The file of one model of steering wheel, with what the player assigned to its axes and buttons.
class ControllerMap {
public:
    using Inputs = std::array<int, GameOptions::Count>;

    /// None when there is no file, or one that makes no sense.
    static std::optional<Inputs> Load(std::uint32_t productId);
    static bool Save(std::uint32_t productId, const Inputs& inputs); // false when it can't be written

    /// An object of the class SaveData in the .NET Remoting binary format, as players have it from other computers.
    static std::string Write(const Inputs& inputs);
    static Inputs Read(std::string_view bytes); // throws when that isn't what they hold
};
