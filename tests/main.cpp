#include "platform/storage/files.h"
#include <csignal>
#include <execinfo.h>
#include <filesystem>
#include <gtest/gtest.h>
#include <unistd.h>

/// What the game keeps, each test begins without; it goes when the last of its writers has gone.
static const std::string kept = (std::filesystem::temp_directory_path() / ("antipode-kept-" + std::to_string(getpid()))).string();

/// But for the ways across the scenes' ground: whichever process works one out first leaves it beside the program for the
/// others, until that is linked again. They are known by their content, so nobody gets other ones than its own.
class keptForTests : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        do std::filesystem::remove_all(kept, ignored_);
        while (ignored_ == std::errc::no_such_file_or_directory);  // whoever saved last took a file away meanwhile
        if (std::exchange(begun_, true)) return;
        std::filesystem::create_directories(kept);
        std::filesystem::copy_file(shared_, own_, ignored_);
        known_ = size(own_);
    }

    void OnTestEnd(const testing::TestInfo&) override {
        if (size(own_) <= std::max(known_, size(shared_))) return;
        known_ = size(own_);
        std::filesystem::copy_file(own_, mine_, std::filesystem::copy_options::overwrite_existing, ignored_);
        std::filesystem::rename(mine_, shared_, ignored_);  // at once, since others read it
    }

    std::uintmax_t size(const std::string& file) {
        const auto bytes = std::filesystem::file_size(file, ignored_);
        return ignored_ ? 0 : bytes;
    }

    const std::string own_ = kept + "/ways.cache", shared_ = std::filesystem::read_symlink("/proc/self/exe").string() + ".ways",
                      mine_ = shared_ + std::to_string(getpid());
    std::uintmax_t known_ = 0;
    bool begun_ = false;
    std::error_code ignored_;
};

/// Crashes that come once in thousands of runs are found only if the first one tells where it was.
[[maybe_unused]] static void tellWhere(int signal) {
    void* calls[64];
    backtrace_symbols_fd(calls, backtrace(calls, 64), STDERR_FILENO);
    raise(signal);  // whose handler is gone by now
}

static void tellCrashes() {
#ifndef __SANITIZE_ADDRESS__  // which tells more itself
    void* first;
    backtrace(&first, 1);  // loads what it needs, which a crashed heap could not

    struct sigaction how {};

    how.sa_handler = tellWhere;
    how.sa_flags = static_cast<int>(SA_RESETHAND | SA_NODEFER);
    for (int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGXCPU}) sigaction(signal, &how, nullptr);
#endif
}

int main(int argc, char** argv) {
    tellCrashes();
    setenv("SDL_NO_SIGNAL_HANDLERS", "1", 1);  // who is told to end does so, though he has a window
    std::atexit([] {
        std::error_code ignored;
        std::filesystem::remove_all(kept, ignored);
    });
    setPersistentFolder(kept);
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new keptForTests);
    return RUN_ALL_TESTS();
}
