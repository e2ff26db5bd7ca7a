#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "tests/support/testScene.h"
#include <filesystem>
#include <regex>
namespace fs = std::filesystem;

/// What the pages show can be copied as it stands, and what they name is there.
class docs : public testScene {
protected:
    // "docs/scenes.md", its text without them
    struct page {
        std::string file, words;
        std::vector<std::string> examples, code;
    };

    static page read(const std::string& file) {
        page p{file, {}, {}};
        const std::string text = *readFile(file);
        for (std::size_t at = 0, end; at != text.npos; at = end == text.npos ? end : end + 3) {
            end = text.find("```", at);
            p.words += text.substr(at, end - at);
            if (end == text.npos) break;
            at = end + 3, end = text.find("```", at);
            if (text.compare(at, 5, "json\n") == 0) p.examples.push_back(text.substr(at + 5, end - at - 5));
            if (text.compare(at, 4, "cpp\n") == 0) p.code.push_back(text.substr(at + 4, end - at - 4));
        }
        return p;
    }

    static std::vector<page> pages() {
        std::vector<page> all{read("README.md")};
        for (const std::string& file : filesIn("docs", "*.md")) all.push_back(read("docs/" + file));
        return all;
    }

    template <class F>
    static void each(const std::string& text, const char* pattern, F f) {
        const std::regex r(pattern);
        for (std::sregex_iterator m(text.begin(), text.end(), r), end; m != end; ++m) f(*m);
    }

    /// As links call it: "What's new?" is "whats-new".
    static std::string anchor(const std::string& heading) {
        std::string a;
        for (const char c : heading)
            if (c == ' ') a += '-';
            else if (std::isalnum(static_cast<unsigned char>(c)) || c == '-') a += static_cast<char>(std::tolower(c));
        return a;
    }
};

/// An example that begins with a file's name becomes that file, beside the game's own data. All others are objects of the
/// first scene, where they take the place of what is called like them.
TEST_F(docs, examplesAreWithoutFault) {
    const fs::path folder = fs::temp_directory_path() / ("antipode-docs-" + std::to_string(getpid()));
    fs::copy(dataFolder(), folder, fs::copy_options::recursive);
    fs::copy("tests/docs/bird.gltf", folder / "models");
    const auto write = [&](const std::string& file, const std::string& text) {
        EXPECT_TRUE(writeFileSafely((folder / file).string(), text));
    };
    std::vector<std::string> first;  // its objects, a line each
    int scenes = 0;
    for (const page& p : pages())
        for (const std::string& example : p.examples)
            if (example.starts_with("// scenes/yard.json"))
                each(example, "\n  (\\{ [^\n]*\\})", [&](auto& line) { first.push_back(line[1]); });
    ASSERT_EQ(first.size(), 5u);
    for (const page& p : pages())
        for (const std::string& example : p.examples) {
            const std::size_t line = example.find('\n');
            if (example.starts_with("// ")) {
                write(example.substr(3, line - 3), example.substr(line));
                continue;
            }
            // parts of files
            if (p.file == "docs/weapons.md" || p.file == "docs/animations.md" || p.file == "docs/components.md") continue;
            std::string scene = example;
            for (const std::string& object : first)
                if (example.find(object.substr(0, object.find(','))) == example.npos) scene += ", " + object + "\n";
            write("scenes/" + fs::path(p.file).stem().string() + std::to_string(++scenes) + ".json", "{ \"objects\": [\n" + scene + "] }");
        }
    EXPECT_GT(scenes, 50);
    setDataFolder(folder.string());
    EXPECT_EQ(findDataFaults(), 0);
    fs::remove_all(folder);
}

/// So it compiles, and has its tests.
TEST_F(docs, codeIsAFileThatItNames) {
    for (const page& p : pages())
        for (const std::string& code : p.code) {
            const std::size_t line = code.find('\n');
            EXPECT_EQ(code.substr(line + 1), readFile(code.substr(3, line - 3)).value_or("")) << p.file;
        }
}

TEST_F(docs, linksLeadSomewhere) {
    for (const page& p : pages())
        each(p.words, "\\]\\(([^)#]*)#?([^)]*)\\)", [&](auto& link) {
            const std::string file =
                    link[1].length() ? (fs::path(p.file).parent_path() / link[1].str()).lexically_normal().string() : p.file;
            bool found = fileExists(file) && !link[2].length();
            if (link[2].length() && fileExists(file))
                each(read(file).words, "\n#+ ([^\n]*)", [&](auto& heading) { found |= anchor(heading[1]) == link[2].str(); });
            EXPECT_TRUE(found) << p.file << ": " << link[0] << " leads nowhere";
        });
}

/// Who looks for a word by its first letter goes down the lines below that letter.
TEST_F(docs, listOfWishesIsSorted) {
    std::string letter, before;
    int lines = 0;
    each(read("docs/index.md").words, "\n(## |- \\*\\*)([^\n*]*)", [&](auto& line) {
        std::string word = line[2];
        for (char& c : word) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
        if (line[1] == "## ") {
            letter = word, before.clear();
            return;
        }
        EXPECT_TRUE(word.starts_with(letter) && before <= word) << word << " stands behind " << before << ", below " << letter;
        before = word, ++lines;
    });
    EXPECT_GT(lines, 300);
}

/// "playground/market/shop" is a template, "src/core/" a folder; what begins otherwise is a path in a scene.
TEST_F(docs, whatTheyNameIsThere) {
    for (const page& p : pages())
        each(p.words, "`((\\w+)/[\\w./]*)`", [&](auto& name) {
            const std::string word = name[1], folder = name[2];
            bool found = (!fs::is_directory(folder) && !fs::is_directory("data/templates/" + folder)) || word == "data/scenes/yard.json";
            for (const std::string in : {"", "src/", "data/templates/", "data/layers/"})
                found |= fs::exists(in + word) || fs::exists(in + word + ".json");
            EXPECT_TRUE(found) << p.file << ": there is no " << word;
        });
}
