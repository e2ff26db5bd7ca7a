#pragma once
#include <csignal>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

/// A game of its own does something again and again, and dies at some moment after it has done it so often.
template <class F>
void killWhileItGoesOn(int times, F&& again) {
    int told[2];
    ASSERT_EQ(pipe(told), 0);
    const pid_t game = fork();
    if (game == 0)
        for (;;)
            if (again(); write(told[1], "", 1) != 1) _exit(1);
    char done;
    for (int i = 0; i < times; ++i) ASSERT_EQ(read(told[0], &done, 1), 1);
    kill(game, SIGKILL);
    waitpid(game, nullptr, 0);
    for (const int end : told) close(end);
}
