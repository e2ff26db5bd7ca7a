#include "platform/graphics/font.h"
#include "platform/graphics/image.h"
#include "platform/graphics/mesh.h"
#include "platform/storage/files.h"
#include "tests/support/testScene.h"

class strangeFiles : public testScene {
protected:
    /// How many bytes a number takes in the file, its highest first.
    static std::string number(unsigned long value, int bytes) {
        // The multiplication comes before the shift: 1000 in two bytes gives 3 and then 232, as 3
        // * 256 + 232 is 1000. Higher bits are dropped, which lets 0x10000 - 700 stand for -700.
        std::string out;
        while (bytes--) out += static_cast<char>(value >> bytes * 8);
        return out;
    }

    static std::string zeros(std::size_t count) { return std::string(count, '\0'); }

    static std::string repeated(const std::string& item, int count) {
        std::string out;
        while (count--) out += item;
        return out;
    }

    // count must be at least 1: the last item is added apart, without a comma.
    static std::string list(const std::string& item, int count) { return "[" + repeated(item + ",", count - 1) + item + "]"; }

    // Models
    static std::string model(const std::string& parts) {
        return R"({"asset":{"version":"2.0"},"buffers":[{"byteLength":24,"uri":"data:application/octet-stream;base64,AAAAAAAAAAAAAAAAAACgwAAAAAAAAAAA"}],)"
                + parts + "}";
    }

    // A point takes 12 bytes, so the 24 bytes of the buffer hold two. view puts further properties
    // into the buffer view.
    static std::string points(const std::string& accessor, const std::string& view = "") {
        return R"("bufferViews":[{"buffer":0,"byteLength":24)" + view
                + R"(}],"accessors":[{"bufferView":0,"componentType":5126,"type":"VEC3",)" + accessor + "}]";
    }

    static std::string binary(std::string text) {
        // The text is filled with spaces to a multiple of 4. The 32 bytes besides it are 12 of
        // file header, 8 before each of the two chunks and 4 of data. The first of the five zeros
        // completes the name BIN; the other four are the data. Numbers are turned round because
        // this format has the low byte first.
        text.resize((text.size() + 3) / 4 * 4, ' ');
        const auto turned = [](std::size_t n) {
            std::string s = number(n, 4);
            return std::string(s.rbegin(), s.rend());
        };
        return "glTF" + turned(2) + turned(text.size() + 32) + turned(text.size()) + "JSON" + text + turned(4) + "BIN" + zeros(5);
    }

    static constexpr char one[] = R"("nodes":[{"mesh":0}],"meshes":[{"primitives":[{"attributes":{"POSITION":0}}]}],)";

    // Pictures
    static std::string jpeg(int side, int scans, char kind = '\xC2') {
        // Lengths count their own two bytes: 67 is 2 + 1 + 64 and 11 is 2 + 9. The picture has a
        // single channel.
        std::string file = "\xFF\xD8\xFF\xDB" + number(67, 2) + zeros(1) + std::string(64, 1) + "\xFF" + kind + number(11, 2) + "\x08"
                + number(side, 2) + number(side, 2) + "\1\1\x11" + zeros(1);
        // Each table has one code, of one bit. The scans below have no data after their headers,
        // so one costs 10 bytes and still covers the picture: 3000 of them, 30,000 bytes, ask for
        // over 12 billion pixels at side 2048.
        for (const int table : {0, 16}) file += "\xFF\xC4" + number(20, 2) + number(table, 1) + "\1" + zeros(16);
        return file + repeated("\xFF\xDA" + number(8, 2) + "\1\1" + zeros(4), scans) + "\xFF\xD9";
    }

    static std::string cutPng() {
        // The first half keeps the signature, so the file counts as a PNG that is damaged.
        const auto file = encodePng({64, 64, std::vector<std::uint8_t>(64 * 64 * 4, 7)});
        return {file.begin(), file.end() - file.size() / 2};
    }

    /// Every letter is the first one after ".notdef"; the others are there for it.
    static std::string typeface(const std::vector<std::string>& letters, int unit) {
        // Letter i lies between places i and i + 1, hence one more place at the end. For an empty
        // letter and a square of 34 bytes they are 0, 0 and 34.
        std::string places, drawings;
        for (const auto& l : letters) places += number(drawings.size(), 4), drawings += l;
        places += number(drawings.size(), 4);
        const std::pair<const char*, std::string> tables[] = {
                {"cmap",
                        number(1, 4) + number(3, 2) + number(10, 2) + number(12, 4) + number(13, 2) + zeros(2) + number(28, 4) + zeros(4)
                                + number(1, 4) + number(32, 4) + number(126, 4) + number(1, 4)},
                {"glyf", drawings},
                {"head",
                        number(0x10000, 4) + zeros(8) + number(0x5F0F3CF5, 4) + zeros(2) + number(unit, 2) + zeros(30) + number(1, 2)
                                + zeros(2)},
                {"hhea", number(0x10000, 4) + number(800, 2) + zeros(4) + number(1000, 2) + zeros(22) + number(1, 2)},
                {"hmtx", number(1000, 2) + zeros(letters.size() * 2)}, {"loca", places},
                {"maxp", number(0x10000, 4) + number(letters.size(), 2) + std::string(26, 1)}};
        // The header takes 12 bytes and each table's entry 16, so with seven tables the first one
        // starts at 124. The offset is taken from content before the table is added to it: cmap
        // has 40 bytes, which puts glyf at 164.
        std::string file = number(0x10000, 4) + number(std::size(tables), 2) + zeros(6), content;
        for (const auto& [name, table] : tables)
            file += name + zeros(4) + number(12 + 16 * std::size(tables) + content.size(), 4) + number(table.size(), 4), content += table;
        return file + content;
    }

    static std::string twice(int letter) {  // the same one over itself
        // 0x22 says that another part follows, 2 that this is the last.
        return number(0xFFFF, 2) + zeros(8) + number(0x22, 2) + number(letter, 2) + zeros(2) + number(2, 2) + number(letter, 2) + zeros(2);
    }

    static std::string square() {
        return number(1, 2) + zeros(4) + number(700, 2) + number(700, 2) + number(3, 2) + zeros(2) + std::string(4, 1) + number(0, 2)
                + number(0, 2) + number(700, 2) + number(0, 2) + number(0, 2) + number(700, 2) + number(0, 2) + number(0x10000 - 700, 2);
    }
};

/// Each is read at once: what is in it, or is not, is told, and something stands in for it.
TEST_F(strangeFiles, areRefusedWithTheirNameAndTheReason) {
    // Each letter is made of the next one twice, down to an empty one. The 38 doublings from the
    // first letter make 2^38 parts, about 275 billion, out of a small file.
    std::vector<std::string> tower{"", twice(2)};
    for (int i = 3; i < 40; ++i) tower.push_back(twice(i));
    tower.push_back("");
    std::string chain;
    // 1001 nodes in one line: no ring, but deeper than is accepted.
    for (int i = 1; i <= 1000; ++i) chain += R"({"children":[)" + std::to_string(i) + "]},";
    const std::string deep = model(R"("extras":)" + repeated("[", 20'000) + repeated("]", 20'000));

    const struct {
        const char* name;
        std::string content;
        // Part of the log text, or empty if nothing may be logged. Several cases multiply: in
        // forest.gltf 2000 nodes show 2000 parts each, which is 4 million. In before.gltf the
        // offset of the last point adds up to exactly 2^64 and wraps to 0, so a check of the end
        // alone would find it inside the 24 bytes. The order counts, as shared.gltf names the
        // text.png written before it.
        const char* says;
    } cases[] = {{"broken.glb", "glTF", "cannot be read: "}, {"deep.gltf", deep, "cannot be read: nested too deeply"},
            {"deep.glb", binary(deep), "cannot be read: nested too deeply"},
            {"folder.gltf", R"({"asset":{"version":"2.0"},"buffers":[{"byteLength":24,"uri":"."}]})", "cannot be read: File not found"},
            {"skins.gltf", model(R"("skins":[{}])"), "cannot be read: it is damaged"},
            {"empty.gltf", model(R"("nodes":[{}])"), "shows nothing"},
            {"chain.gltf", model(R"("nodes":[)" + chain + "{}]"), "hang below each other without end"},
            {"ring.gltf", model(R"("nodes":[{"children":[1]},{"children":[0,0]}])"), "hang below each other without end"},
            {"copies.glb", binary(R"({"asset":{"version":"2.0"},"buffers":)" + list(R"({"byteLength":4})", 2) + "}"),
                    "only its first buffer"},
            {"looks.gltf", model(R"("materials":)" + list("{}", 60'000)), "far more in it than its size tells"},
            {"forest.gltf",
                    model(R"("nodes":)" + list(R"({"mesh":0})", 2000) + R"(,"meshes":[{"primitives":)" + list(R"({"attributes":{}})", 2000)
                            + "}]"),
                    "far more in it than its size tells"},
            {"names.gltf",
                    model(R"("nodes":)" + list(R"({"mesh":0})", 2000) + R"(,"meshes":[{"name":")" + std::string(50'000, 'a')
                            + R"(","primitives":[{"attributes":{}}]}])"),
                    "far more in it than its size tells"},
            {"more.gltf", model(one + points(R"("count":1000000)")), "shows nothing"},
            {"before.gltf", model(one + points(R"("count":2000000)", R"(,"byteOffset":18446744073205551868,"byteStride":252)")),
                    "shows nothing"},  // 2^64 - 252 * 1999999
            {"corner.gltf",
                    model(R"("bufferViews":[{"buffer":0,"byteLength":24}],"accessors":[{"bufferView":0,"componentType":5126,"count":1,"type":"VEC3"},{"bufferView":0,"byteOffset":12,"componentType":5126,"count":3,"type":"SCALAR"}],)"
                          R"("nodes":[{"mesh":0}],"meshes":[{"primitives":[{"attributes":{"POSITION":0},"indices":1}]}])"),
                    ""},
            {"behind.gltf",
                    model(R"("bufferViews":[{"buffer":0,"byteLength":2000000000}],"images":[{"bufferView":0,"mimeType":"image/png"}],"textures":[{"source":0}],"materials":[{"pbrMetallicRoughness":{"baseColorTexture":{"index":0}}}])"),
                    "neither PNG nor JPEG"},

            {"text.png", "none", "neither PNG nor JPEG"}, {"cut.png", cutPng(), "it is damaged"},
            {"shared.gltf", R"({"asset":{"version":"2.0"},"buffers":)" + list(R"({"byteLength":4,"uri":"text.png"})", 2) + "}",
                    "shows nothing"},
            {"sky.jpg", jpeg(8192, 1), ""}, {"vast.jpg", jpeg(16384, 1), "it is too large"},  // 268 million pixels: 2 GB
            {"cut.jpg", jpeg(8, 1).substr(0, 138), "it is damaged"},                          // whole but for its end
            {"film.jpg", jpeg(16, 1) + "\xFF\xDA", ""},                                       // phones put a film behind their pictures
            {"scans.jpg", jpeg(2048, 3000), "it is damaged"},                                 // each goes over the whole picture
            {"codes.jpg", "\xFF\xD8\xFF\xC4" + number(0x1003, 2) + zeros(1) + std::string(16, '\xFF'),
                    "it is damaged"},  // 4080 in a table for 256

            {"none.ttf", "none", "is damaged"}, {"good.ttf", typeface({"", square()}, 1000), ""},
            {"wide.ttf", typeface({"", square()}, 16), "letters too large to be drawn"},
            {"tower.ttf", typeface(tower, 1000), "too many parts"},
            {"bits.ttf",
                    "STARTFONT 2.1\nFONT a\nSIZE 8 75 75\nFONTBOUNDINGBOX 8 1 0 0\nSTARTPROPERTIES 2\nFONT_ASCENT 1\nFONT_DESCENT 0\nENDPROPERTIES\nCHARS 1\n"
                    "STARTCHAR A\nENCODING 65\nSWIDTH 500 0\nDWIDTH 8 0\nBBX 8 1 0 0\nBITMAP\nFF\nENDCHAR\nENDFONT\n",
                    "have no outlines"}};

    setDataFolder(persistentFolder());
    expectAnyLog();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const std::string name = c.name, path = dataFolder() + "/" + name;
        // Log lines from here on belong to this case.
        const std::size_t before = logged().size();
        writeFileSafely(path, c.content);
        if (name.ends_with(".ttf")) EXPECT_EQ(font(path).glyphOf('A', 100).high.x > 0, !*c.says);
        else if (name.find(".gl") == name.npos) EXPECT_EQ(assetNamed<texture>(name)->width() == 8, *c.says != 0) << "a chequered one";
        else {
            const auto read = assetNamed<mesh>(name);
            for (const auto& l : read->shape().submeshIndices)
                for (const int corner : l) EXPECT_TRUE(corner >= 0 && corner < static_cast<int>(read->shape().positions.size()));
        }
        std::string said;
        for (std::size_t i = before; i < logged().size(); ++i) said += logged()[i].text + "\n";
        EXPECT_THAT(said, testing::HasSubstr(c.says));
        // An empty text is found in any log, so silence needs this check of its own.
        EXPECT_EQ(said.empty(), !*c.says);
    }
}
