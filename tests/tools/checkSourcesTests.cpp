#include "platform/storage/files.h"
#include <cstdlib>
#include <filesystem>
#include <gmock/gmock.h>
#include <unistd.h>

/// What `tools/checkSources` says of a source in weapons/firing; nothing when all is well.
static std::string refusalOf(const std::string& source) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("checkSources" + std::to_string(getpid()));
    writeFileSafely(folder / "weapons/firing/gun.cpp", source + "\n");
    const int result = std::system(("tools/checkSources " + folder.string() + " >" + (folder / "said").string()).c_str());
    const std::string said = readFile(folder / "said").value_or("");
    EXPECT_EQ(result != 0, !said.empty());
    std::filesystem::remove_all(folder);
    return said;
}

TEST(checkSources, refusesWhatCompilesAndIsWrong) {
    const std::pair<const char*, const char*> cases[] = {
            {"#include \"weapons/firing/inside/trigger.h\"", ""},
            {"#include \"weapons/manager/inside/pocket.h\"", "gun.cpp:1: error: .*pocket.h.* for its own folder"},
            {"co_await seconds(isFast ? 1 : 2);", "gun.cpp:1: error: .*beside `co_await`"},
            {"if (isDry) co_await seconds(1);", ""},
            {"if (a && b && c && d) fire();", ""},
            {"if (a && b &&\n    c && d && e) fire();", "gun.cpp:2: error: a condition of more than four terms"},
    };
    for (auto& [source, refusal] : cases) EXPECT_THAT(refusalOf(source), testing::ContainsRegex(*refusal ? refusal : "^$")) << source;
}
