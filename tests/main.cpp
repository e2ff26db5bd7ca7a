#include "platform/storage/files.h"
#include <csignal>
#include <execinfo.h>
#include <filesystem>
#include <gtest/gtest.h>
#include <unistd.h>

/// What the game keeps, each test begins without; it goes when the last of its writers has gone.
static const std::string kept = (std::filesystem::temp_directory_path() / ("antipode-kept-" + std::to_string(getpid()))).string();

class emptiedKept : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { std::filesystem::remove_all(kept); }
};

/// Crashes that come once in thousands of runs are found only if the first one tells where it was.
[[maybe_unused]] static void tellWhere(int signal) {
    void* calls[64];
    backtrace_symbols_fd(calls, backtrace(calls, 64), STDERR_FILENO);
    raise(signal);                                // whose handler is gone by now
}
static void tellCrashes() {
#ifndef __SANITIZE_ADDRESS__                          // which tells more itself
    void* first;
    backtrace(&first, 1);                         // loads what it needs, which a crashed heap could not
    struct sigaction how{};
    how.sa_handler = tellWhere;
    how.sa_flags = static_cast<int>(SA_RESETHAND | SA_NODEFER);
    for (int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) sigaction(signal, &how, nullptr);
#endif
}

int main(int argc, char** argv) {
    tellCrashes();
    std::atexit([] { std::error_code ignored; std::filesystem::remove_all(kept, ignored); });
    setPersistentFolder(kept);
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new emptiedKept);
    return RUN_ALL_TESTS();
}
