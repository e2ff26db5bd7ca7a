#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include <sys/resource.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

inline auto threadCount() { return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {}); }

/// Goes on from here in a process of its own, which leaves nothing behind, and answers what that has to say. It is told, too, if it
/// crashes, or works for longer than so many seconds.
inline std::string inOwnProcess(rlim_t seconds, const std::function<std::string()>& goOn) {
    while (threadCount() > 1) std::this_thread::yield();  // they would be missing there
    int ends[2];
    if (pipe(ends) != 0) return "has no pipe";
    const pid_t other = fork();
    if (other == 0) {
        const rlimit limit{seconds, seconds + 1};
        setrlimit(RLIMIT_CPU, &limit);
        std::string said = [&]() noexcept { return goOn(); }();
        for (ssize_t written = 0; !said.empty() && (written = write(ends[1], said.data(), said.size())) > 0;) said.erase(0, written);
        _exit(0);
    }
    close(ends[1]);
    std::string heard;
    char part[4096];
    for (ssize_t length = 0; (length = read(ends[0], part, sizeof part)) > 0;) heard.append(part, length);
    close(ends[0]);
    int state = 0;
    waitpid(other, &state, 0);
    if (WIFSIGNALED(state)) heard += WTERMSIG(state) == SIGXCPU || WTERMSIG(state) == SIGKILL ? "hangs; " : "crashes; ";
    return heard;
}
