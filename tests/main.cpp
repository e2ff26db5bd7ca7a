#include "platform/storage/files.h"
#include <filesystem>
#include <gtest/gtest.h>
#include <unistd.h>

/// What the game keeps, each test begins without; it goes when the last of its writers has gone.
static const std::string kept = (std::filesystem::temp_directory_path() / ("antipode-kept-" + std::to_string(getpid()))).string();

class emptiedKept : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { std::filesystem::remove_all(kept); }
};

int main(int argc, char** argv) {
    std::atexit([] { std::error_code ignored; std::filesystem::remove_all(kept, ignored); });
    setPersistentFolder(kept);
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new emptiedKept);
    return RUN_ALL_TESTS();
}
