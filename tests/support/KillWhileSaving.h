#pragma once

#include <doctest/doctest.h>

#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

/// A second process that calls `save` over and over, killed so many microseconds after it was through for the first time.
template <class Save>
void KillWhileSaving(const Save& save, int microseconds) {
    int saved[2];
    REQUIRE(pipe(saved) == 0);
    const pid_t writer = fork();
    if (writer == 0) {
        save();
        if (write(saved[1], "", 1) != 1) _exit(1);
        for (;;) save();
    }
    close(saved[1]);
    char once = 0;
    CHECK(read(saved[0], &once, 1) == 1);
    close(saved[0]);
    usleep(static_cast<useconds_t>(microseconds));
    kill(writer, SIGKILL);
    waitpid(writer, nullptr, 0);
}
