#pragma once

#include <doctest/doctest.h>

#include <csignal>
#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

/// A second process that calls `save` over and over, killed so many microseconds after it was through for the first
/// time. False if that took too long.
template <class Save>
bool TryToKillWhileSaving(const Save& save, int microseconds, int patience /* ms */) {
    int saved[2];
    REQUIRE(pipe(saved) == 0);
    const pid_t writer = fork();
    if (writer == 0) {
        save();
        if (write(saved[1], "", 1) != 1) _exit(1);
        for (;;) save();
    }
    close(saved[1]);
    pollfd first{saved[0], POLLIN, 0};
    const bool isThrough = poll(&first, 1, patience) == 1 && (first.revents & POLLIN);
    if (isThrough) usleep(static_cast<useconds_t>(microseconds));
    kill(writer, SIGKILL);
    waitpid(writer, nullptr, 0);
    close(saved[0]);
    return isThrough;
}

/// The same, with another process if one gets stuck: when it began, another thread may have held a lock that is never
/// given back in it.
template <class Save>
void KillWhileSaving(const Save& save, int microseconds) {
    for (int patience = 1000; patience <= 16000; patience *= 2) {
        if (TryToKillWhileSaving(save, microseconds, patience)) return;
    }
    FAIL("the second process never saves");
}
