#pragma once

#include "platform/base/FileLocks.h"

#include <cstdio>
#include <optional>

/// The services on this machine, for when the table "servers" names no others. All games that share a data folder have
/// the same ones, which end some time after the last game. Without them a game goes on as without a network.
class LocalServices {
public:
    /// Lets players on other machines of the network in as long as this game runs. It may be changed at any time, which
    /// starts the services anew.
    static inline bool areFriendsWelcome = false;
    static std::string AddressForFriends(); // "http://192.168.1.5:12008"; empty: nobody gets in

    ~LocalServices();

    void Start();          // unless another game has
    void WaitUntilReady(); // before anybody asks them
    void KeepRunning();    // each frame: starts them again if somebody has ended them

private:
    void Launch();
    void Welcome(); // or no longer

    static inline std::string portForFriends; // ":12008"
    std::optional<FileLocks> presence;        // they go on while somebody holds it
    std::FILE* output = nullptr;              // whose first line says where they are
    double looked = 0;                        // when, in real time
};
