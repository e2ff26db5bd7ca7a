#include "platform/storage/files.h"
#include <cstdlib>
#include <filesystem>
#include <gmock/gmock.h>
#include <unistd.h>

using testing::HasSubstr;
using testing::Not;

/// Runs the build's own reflector, which lies beside the tests, on a small header.
class reflector : public testing::Test {
protected:
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("reflector" + std::to_string(getpid()));
    std::string said;

    std::string tablesOf(const std::string& header) {
        writeFileSafely(folder / "small.h", "#pragma once\n#include \"platform/scene/component.h\"\n" + header);
        const std::string program = std::filesystem::relative(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "reflector"),
                          in = folder.string();
        const int result = std::system((program + " " + in + " small.h -- -I" + in + " -Isrc 2>" + in + "/said").c_str());
        said = readFile(folder / "said").value_or("");
        return result ? "" : readFile(folder / "small.table.cpp").value_or("");
    }

    ~reflector() override { std::filesystem::remove_all(folder); }
};

TEST_F(reflector, namesEachLineThatCannotWork) {
    const std::pair<const char*, const char*> cases[] = {
            {"component* next;", "make it private, or a ref<component>"},
            {"double speed;", "'double': make it a float"},
            {"unsigned count;", "make it an int"},
            {"std::vector<std::pair<int, int>> pairs;", "a ref<...>, a record or a list"},
            {"const int most = 3;", "not const"},
            {"int few : 3;", "a bit field"},
            {"enum class size : char { small }; size s;", "needs the size of an int"},
            {"protected: void triggerEntered(collider&); public:", "is never called: the callback is triggerEntered"},
            {"private: struct hidden { int a; }; public: std::vector<shared<hidden>> all;", "make that type public"},
    };
    std::string header = "class door : public component {\npublic:\n";
    for (auto& [member, advice] : cases) header += std::string(member) + "\n";
    EXPECT_EQ(tablesOf(header + "};\n"), "");
    int line = 5;
    for (auto& [member, advice] : cases)
        EXPECT_THAT(said, testing::ContainsRegex("small.h:" + std::to_string(line++) + ": error: door::.*" + advice)) << member;
}

TEST_F(reflector, refusesAHeaderThatDoesNotParse) {
    EXPECT_EQ(
            tablesOf(
                    "class door : public component {\npublic:\n    std::map<int, int> byNumber;\n    bool useRate = false;\n    onlyWith(useRtae) float rate = 0;\n};\n"),
            "");
    EXPECT_THAT(said, HasSubstr("small.h:5:10: error: no "));
    EXPECT_THAT(said, HasSubstr("small.h:7:14: error: use of undeclared identifier 'useRtae'"));
}

TEST_F(reflector, offersOnlyWhatDataMayTouch) {
    const std::string tables = tablesOf(R"(
struct hinge { void oil(); };                  // a record: what it offers, the door does
class lock { public: void bolt(); };
class door : public component, public hinge, public lock {
public:
    enum class state { open, while_ };
    static int count;
    delegate<> kept;
    routineSlot runs;
    ref<door> twin;
    bool useRate = false;
    onlyWith(useRate)
            float rate = 0,
                  pause = 0;   ///< Seconds.
    void open(float speed = 1, bool loud = false);
    void close(int, int);
    void close(const sceneObject*);
    int steps() const;
private:
    void frame() override;
    int hidden = 0;
};)");
    EXPECT_THAT(said, "");
    for (const char* there : {"\"twin\"", "&describe<float>::value, \"useRate\"}",
                 "{\"pause\", offsetof(door, pause), &describe<float>::value, \"useRate\"}", "{\"while\", 1}", "->open()",
                 "->open(to<float>(a))", "->steps()", "<door*>(o)->oil()", "bit(callbackKind::frame)"})
        EXPECT_THAT(tables, HasSubstr(there));
    for (const char* not_ : {"\"count\"", "kept", "runs", "close", "bolt", "hidden", "{\"frame\""})
        EXPECT_THAT(tables, Not(HasSubstr(not_)));
}

TEST_F(reflector, followsTemplatesThatDeriveFromTemplates) {
    const std::string templates = R"(
class part : public component {};
template <class T> class plainValue : public part { public: T value{}; };
template <class T> class scaledValue : public plainValue<T> { public: float scale = 1; %s };
class lengthValue : public scaledValue<float> {};)";
    const auto with = [&](const std::string& member) { return std::string(templates).replace(templates.find("%s"), 2, member); };
    const std::string tables = tablesOf(with(""));
    EXPECT_THAT(said, "");
    for (const char* there : {"{\"part\", offsetOfBase<lengthValue, part>}", "offsetof(lengthValue, value)", "offsetof(lengthValue, scale)",
                 "new lengthValue"})
        EXPECT_THAT(tables, HasSubstr(there));
    EXPECT_EQ(tablesOf(with("private: void frame();")), "");  // nobody would call it
    EXPECT_THAT(said,
            HasSubstr("lengthValue::frame is never called: the callback is frame(), which a template below another one cannot have"));
}
