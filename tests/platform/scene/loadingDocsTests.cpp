#include "platform/graphics/camera.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "tests/support/testScene.h"
#include <filesystem>
namespace fs = std::filesystem;

using docs = testScene;

/// The examples that begin with a file's name become that file, beside the game's own data.
TEST_F(docs, examplesOfScenesAreWithoutFault) {
    const fs::path folder = fs::temp_directory_path() / ("antipode-docs-" + std::to_string(getpid()));
    fs::create_directories(folder);
    for (auto& part : fs::directory_iterator(dataFolder())) {
        const std::string name = part.path().filename();
        if (name == "templates" || name == "layers" || name == "animations" || name == "controllers") fs::copy(part.path(), folder / name, fs::copy_options::recursive);
        else if (name != "scenes") fs::create_symlink(fs::absolute(part.path()), folder / name);
    }
    const std::string text = *readFile("docs/scenes.md") + *readFile("docs/weapons.md") + *readFile("docs/animations.md"), mark = "```json\n// ";
    int files = 0;
    for (std::size_t at = text.find(mark); at != text.npos; at = text.find(mark, at + 1), ++files) {
        const std::size_t name = at + mark.size(), line = text.find('\n', name);
        EXPECT_TRUE(writeFileSafely((folder / text.substr(name, line - name)).string(), text.substr(line, text.find("```", line) - line)));
    }
    setDataFolder(folder.string());
    EXPECT_EQ(loadSceneFile("scenes/yard.json"), 0);
    EXPECT_TRUE(world().first<camera>());      // the first one shows a picture
    for (const std::string& scene : filesIn((folder / "scenes").string())) if (scene != "yard.json") EXPECT_EQ(loadSceneFile("scenes/" + scene), 0);
    EXPECT_GE(files, 17);
    EXPECT_TRUE(templateNamed("singer"));
    EXPECT_EQ(world().find("first/lid")->path(), "first/lid");
    fs::remove_all(folder);
}
