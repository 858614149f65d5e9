#pragma once

#include "platform/net/rooms/RoomValues.h"

/// The rooms that the lobby tells of, as players find each other's there.
class OpenRooms {
public:
    void Clear() { *this = {}; }
    void Update(const std::vector<RoomListing>& changed);
    bool AreTold() const { return areTold; } // since they were cleared, however few there are

    /// Those of games that could understand this one: of its version, or at least of its kind. Newer versions come
    /// first, then newer rooms, but those on the local network are in front. With a filter only those that have it in
    /// their names or their masters'.
    std::vector<RoomListing> Sorted(const std::string& hostsFilter = "") const;

    const RoomListing* Find(const std::string& name) const; // null: there is none

    /// Why the player can't join it, by the name of the dialog and text that say so; empty when he can.
    static std::string ObstacleTo(const RoomListing& room);

private:
    std::map<std::string, RoomListing> rooms; // by name
    bool areTold = false;
};
