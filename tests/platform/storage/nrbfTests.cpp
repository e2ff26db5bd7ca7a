/*
 * Checks the reader and writer of a binary format against samples from another program, against
 * streams bent by hand and against random damage. fromNrbf takes one stream from the front of a
 * view: on success the view moves behind it, on failure it stays and a fault text says why. toNrbf
 * gives the bytes back, so most tests go round from value to bytes to value. Records are shared
 * pointers, and one that stands in two places must still be one record after reading.
 */
#include "platform/storage/files.h"
#include "platform/storage/nrbf.h"
#include "tests/support/controlTable.h"
#include "tests/support/records.h"
#include "tests/support/testScene.h"
#include <fstream>

using controls = std::vector<shared<controlTable::group>>;
using missions = std::vector<shared<savedMission>>;
using branches = std::vector<shared<savedBranch>>;

class nrbfTests : public testScene {
protected:
    static std::string sample(const std::string& name) { return readFile("tests/data/streams/" + name + ".bin").value(); }

    template <class T>
    static T read(std::string_view data) {
        // A failed read is reported but does not stop the test; the caller goes on with an empty
        // value. data is a copy of the view, so its being empty shows that nothing stood behind
        // the stream.
        std::string fault;
        auto value = fromNrbf<T>(data, fault);
        EXPECT_TRUE(value) << fault;
        EXPECT_TRUE(data.empty());
        return value.value_or(T());
    }

    // Lists of shared pointers would compare by address, so tables are compared as text. "Action
    // 1/3/1/Touch/32" is the name, button 3, panel 1, touch name and key 32; an exclamation mark
    // follows a control that is switched off.
    static std::string text(const controls& table) {
        std::string all;
        for (auto& g : table) {
            all += g->groupName + (g->active ? ":" : " (off):");
            for (auto& c : g->controls)
                all += " " + c->Name + "/" + toText(static_cast<int>(c->button)) + "/" + toText(c->panel) + "/" + c->touchName + "/"
                        + toText(static_cast<int>(c->key)) + (c->enabled ? "" : "!");
            all += "\n";
        }
        return all;
    }

    static std::string text(const missions& list) {
        std::string all;
        for (auto& m : list) {
            all += m->title + " " + toText(m->progress) + " " + std::to_string(m->savedAt) + " ";
            for (const bool b : m->done) all += b ? "x" : "-";
            for (auto& n : m->notes) all += " '" + n + "'";
            all += "\n";
        }
        return all;
    }
};

/// The samples come from another program that writes the format.
TEST_F(nrbfTests, readsWhatOthersWrite) {
    const auto table = read<controls>(sample("controls"));
    EXPECT_EQ(text(table),
            "Movement: Action 0/3/0//32 Action 1/3/1/Touch/32 Action 2/-1/2//32 Action 3/3/3/Touch/353 Action 4/3/4//32\n"
            "Menu (off): Action 0/3/0//32\nEmpty:\n");
    EXPECT_EQ(table[0]->controls[0], table[1]->controls[0]) << "one record in two lists";
    EXPECT_EQ(text(read<missions>(sample("missions"))), "Grüße ☀ 0.25 -8584923925554775808 x-x 'one' '' 'one'\n 0 0 \n");

    const std::string two = sample("positions");  // two streams in one file, with longer arrays than lists
    // Each successful call moves rest on by one stream, so the calls must stay in this order. The
    // third finds nothing left.
    std::string_view rest = two;
    std::string fault;
    EXPECT_EQ(fromNrbf<std::vector<float>>(rest, fault), (std::vector<float>{1.5f, 2, -3, 4, 5}));
    EXPECT_EQ(fromNrbf<std::vector<float>>(rest, fault), (std::vector<float>{10, 20, 30, 40, 50.25f}));
    EXPECT_TRUE(rest.empty());
    EXPECT_FALSE(fromNrbf<std::vector<float>>(rest, fault));
    EXPECT_EQ(fault, "it ends too early");
}

TEST_F(nrbfTests, writesTheSameBytesAsOthers) {
    // The first stream takes 0xEE bytes. Its array has room for eight numbers but holds five, so
    // the length at 0xC8 becomes 5 and the three spare floats, 3 * 4 = 12 bytes, go. The end byte
    // behind them stays.
    std::string expected = sample("positions").substr(0, 0xEE);
    expected[0xC8] = 5;  // we keep no spare room behind the items
    expected.erase(0xE1, 12);
    EXPECT_EQ(toNrbf(std::vector<float>{1.5f, 2, -3, 4, 5}), expected);
}

TEST_F(nrbfTests, whatIsWrittenReadsBackTheSame) {
    const auto table = read<controls>(sample("controls"));
    const auto again = read<controls>(toNrbf(table));
    EXPECT_EQ(text(again), text(table));
    EXPECT_EQ(again[0]->controls[0], again[1]->controls[0]);
    const auto list = read<missions>(sample("missions"));
    EXPECT_EQ(text(read<missions>(toNrbf(list))), text(list));
    EXPECT_TRUE(read<missions>(toNrbf(missions())).empty());
    // 300 characters need a length of more than one byte, since one byte of it carries only 7
    // bits. An empty list and a list with an empty text must stay different.
    const std::vector<std::vector<std::string>> nested{{"a", std::string(300, 'b')}, {}, {""}};
    EXPECT_EQ(read<std::vector<std::vector<std::string>>>(toNrbf(nested)), nested);
}

TEST_F(nrbfTests, everyCutIsNoticed) {
    std::string fault;
    for (const std::string& whole : {sample("controls"), toNrbf(read<controls>(sample("controls")))})
        for (std::size_t length = 0; length < whole.size(); ++length) {
            std::string_view cut(whole.data(), length);
            EXPECT_FALSE(fromNrbf<controls>(cut, fault)) << length;
            EXPECT_EQ(cut.size(), length) << "a stream that cannot be read stays";
        }
}

/// A stream made by hand: a list of branches with whatever stands in it.
static std::string branchStream(const std::string& rest) {
    // The end byte comes off first, or the reader would stop before it got to rest.
    std::string s = toNrbf(branches());
    s.pop_back();  // its end
    return s + rest + '\x0b';
}

// Copies the int as it lies in memory, zeros included. That matches the stream, which has the low
// byte first, on little-endian machines.
static std::string number(int n) { return {reinterpret_cast<const char*>(&n), 4}; }

TEST_F(nrbfTests, hostileStreamsEndInAnError) {
    branches two{std::make_shared<savedBranch>(savedBranch{7, {}}), std::make_shared<savedBranch>(savedBranch{8, {}})};
    const std::string good = toNrbf(two);
    EXPECT_EQ(read<branches>(good)[1]->number, 8);
    // Replaces the first place where from stands. The new bytes may be longer or shorter, as the
    // stream has no total length to correct.
    const auto changed = [&](const std::string& from, const std::string& to) {
        std::string s = good;
        const auto at = s.find(from);
        EXPECT_NE(at, s.npos);
        return s.replace(at, from.size(), to);
    };
    // The array has number 3, one dimension and length 2. Cases below change the last value: with
    // 1 the second reference is left over behind the array, and with 2'000'000'000 the reader must
    // end at a record that does not fit instead of taking room for them all.
    const std::string items = "\x07" + number(3) + '\0' + number(1) + number(2);  // the array of both
    EXPECT_NE(good.find(items), good.npos);
    const std::string first = "\x09" + number(4), second = "\x09" + number(5);

    // fault is the whole text expected, so a stream refused for another reason than the one meant
    // fails too.
    const struct {
        const char* what;
        std::string stream, fault;
    } cases[] = {
            {"nothing", "", "it ends too early"},
            {"another file", "{ \"objects\": [] }", "this is no such stream"},
            {"another class", changed("savedBranch" + number(2) + '\x06', "savedBranck" + number(2) + '\x06'),
                    "a savedBranck in the place of a savedBranch"},
            {"another member", changed("number", "numbed"), "savedBranch has no numbed"},
            {"a member twice",
                    changed("\x08"
                            "branches",
                            "\x06number"),
                    "number stands there twice"},
            {"more items than the array holds", changed(items, "\x07" + number(3) + '\0' + number(1) + number(1)), "an unknown record"},
            {"absurd array", changed(items, "\x07" + number(3) + '\0' + number(1) + number(2'000'000'000)), "an array inside an object"},
            {"negative array", changed(items, "\x07" + number(3) + '\0' + number(1) + number(-1)), "a negative count"},
            {"nobody there", changed(second, "\x09" + number(77)), "a reference to an object that is not there"},
            {"an empty place", changed(second, "\x0a"), "an empty place in a list"},
            {"two objects with one number", branchStream("\x06" + number(1) + '\0'), "two objects with one number"},
            {"a text of absurd length", branchStream("\x06" + number(50) + "\xff\xff\xff\xff\xff"), "a text of absurd length"},
    };

    for (const auto& c : cases) {
        std::string fault;
        std::string_view data = c.stream;
        EXPECT_FALSE(fromNrbf<branches>(data, fault)) << c.what;
        EXPECT_EQ(fault, c.fault) << c.what;
    }

    // 2001 branches, one inside the other. The writer has to manage them, while the reader must
    // refuse by depth before its stack runs out.
    auto chain = std::make_shared<savedBranch>();
    for (int i = 0; i < 2000; ++i) chain = std::make_shared<savedBranch>(savedBranch{i, {chain}});
    std::string fault;
    const std::string deep = toNrbf(branches{chain});
    std::string_view data = deep;
    EXPECT_FALSE(fromNrbf<branches>(data, fault));
    EXPECT_EQ(fault, "records too deep inside each other");
}

/// Of records that can hold their own kind.
TEST_F(nrbfTests, recordsMayBeSharedButNotHoldThemselves) {
    const auto make = [](int n, branches inside) { return std::make_shared<savedBranch>(savedBranch{n, std::move(inside)}); };
    const auto leaf = make(1, {}), left = make(2, {leaf}), right = make(3, {leaf, left});
    const auto again = read<branches>(toNrbf(branches{right, left}));
    ASSERT_EQ(again.size(), 2u);
    EXPECT_TRUE(again[0]->branches.at(1) == again[1] && again[0]->branches[0] == again[1]->branches.at(0)
            && again[0]->branches[0]->number == 1);

    // leaf now holds right, which holds leaf. The circle is opened again once it is written,
    // because shared pointers in a circle would not be freed.
    leaf->branches = {right};
    const std::string circle = toNrbf(branches{right});
    leaf->branches.clear();
    // The list names each record directly, yet the last one has 1999 others below it. Depth
    // therefore has to be counted through records already read, not just by how far the reader is
    // nested at the moment.
    branches tower{make(0, {})};  // each in the list and in the next one
    for (int i = 1; i < 2000; ++i) tower.push_back(make(i, {tower.back()}));
    const std::pair<std::string, const char*> refused[] = {
            {circle, "a record inside itself"}, {toNrbf(tower), "records too deep inside each other"}};
    for (const auto& [stream, why] : refused) {
        std::string fault;
        std::string_view data = stream;
        EXPECT_FALSE(fromNrbf<branches>(data, fault));
        EXPECT_EQ(fault, why);
    }
}

/// A list that names one long text, or one long list, over and over.
TEST_F(nrbfTests, aSmallStreamCannotFillTheMemory) {
    std::string s = toNrbf(std::vector<std::string>{std::string(100'000, 'x')});
    // The length stands twice, in the array and in the list that refers to it, and both have to
    // agree. The text is object 3: 20'001 places naming its 100'000 characters come to 2 GB, from
    // a stream of about 200 KB.
    const std::string array = "\x11" + number(2) + number(1), size = "\x09" + number(2) + number(1);
    s.replace(s.find(array), array.size(), "\x11" + number(2) + number(20'001));
    s.replace(s.find(size), size.size(), "\x09" + number(2) + number(20'001));
    s.pop_back();
    for (int i = 0; i < 20'000; ++i) s += "\x09" + number(3);  // 2 GB
    s += '\x0b';
    std::string fault;
    std::string_view data = s;
    EXPECT_FALSE(fromNrbf<std::vector<std::string>>(data, fault));
    EXPECT_EQ(fault, "it would fill the memory");

    s = toNrbf(std::vector<std::string>(1));
    // An empty text is written as a null, and one record can stand for a whole run of nulls. So a
    // few bytes ask for 2'000'000'000 texts without a single character: the limit must count the
    // places in a list, not only the text in them.
    const std::string nulls = "\x11" + number(2) + number(1) + "\x0a";
    s.replace(s.find(size), size.size(), "\x09" + number(2) + number(2'000'000'000));
    s.replace(s.find(nulls), nulls.size(), "\x11" + number(2) + number(2'000'000'000) + "\x0e" + number(2'000'000'000));
    data = s;
    EXPECT_FALSE(fromNrbf<std::vector<std::string>>(data, fault));
    EXPECT_EQ(fault, "it would fill the memory");
}

/// Whatever is changed in a stream, it is refused or gives a value that can be written and read again. More rounds:
/// NRBF_ROUNDS=1000000; should one crash the reader, the same run with NRBF_KEEP=FILE leaves the stream there. It goes into
/// tests/data/streams/corners and is tried from then on.
class nrbfDamageTests : public nrbfTests {
protected:
    template <class T>
    static void attempt(const std::string& stream) {
        // A damaged stream may be read in spite of its damage, so its value need not equal the
        // original. What is compared is the bytes of two writings, which also works for numbers
        // that are not equal to themselves. A refusal must give its reason.
        std::string fault;
        std::string_view data = stream;
        if (const auto value = fromNrbf<T>(data, fault)) {
            const std::string once = toNrbf(*value);
            data = once;
            const auto again = fromNrbf<T>(data, fault);
            ASSERT_TRUE(again) << fault;
            ASSERT_EQ(toNrbf(*again), once);
        } else ASSERT_FALSE(fault.empty());
    }

    // Each stream is also read as the types it was not written for; those attempts too must end in
    // a value or a fault.
    static void attemptAll(const std::string& stream) {
        attempt<controls>(stream);
        attempt<missions>(stream);
        attempt<branches>(stream);
        attempt<std::vector<float>>(stream);
    }

    static int below(std::size_t n) { return randomIntBelow(0, static_cast<int>(n)); }

    static std::string damaged(std::string s) {
        // Values at the edges of a byte, of a 7-bit length and of a signed int, for counts and
        // object numbers to go wrong on.
        static constexpr int strange[] = {0, 1, -1, 2, 5, 127, 128, 255, 256, 65536, 0x7FFFFFFF, static_cast<int>(0x80000000)};
        for (int changes = 1 + below(4); changes--;) {
            const std::size_t at = below(s.size());
            switch (below(6)) {
            case 0: s[at] = static_cast<char>(below(256)); break;
            // The shift comes before the exclusive or, so exactly one bit is turned.
            case 1: s[at] = static_cast<char>(s[at] ^ 1 << below(8)); break;
            case 2: s[at] = static_cast<char>(below(18)); break;  // a kind of record or member
            case 3:
                if (at + 4 < s.size()) std::memcpy(&s[at], &strange[below(std::size(strange))], 4);
                break;
            case 4: s.erase(at, below(20)); break;
            case 5: s.insert(at, s.substr(below(s.size()), below(40))); break;
            }
            // The next change picks a place below s.size(), which must not be 0.
            if (s.empty()) s = "x";
        }
        return s;
    }
};

/// The few streams, of 45 million, that took a fuzzer into every corner of the reader.
TEST_F(nrbfDamageTests, everyCornerIsSafe) {
    const auto names = filesIn("tests/data/streams/corners");
    // A missing folder gives an empty list, and the loop would then pass without trying anything.
    EXPECT_FALSE(names.empty());
    for (const auto& name : names) attemptAll(readFile("tests/data/streams/corners/" + name).value());
}

TEST_F(nrbfDamageTests, changedStreamsAreRefusedOrRead) {
    const char* asked = std::getenv("NRBF_ROUNDS");
    const int rounds = asked ? std::atoi(asked) : 20'000;
    const branches tree{std::make_shared<savedBranch>(savedBranch{1, {std::make_shared<savedBranch>(savedBranch{2, {}})}})};
    const std::string good[] = {sample("controls"), sample("missions"), sample("positions"), toNrbf(read<controls>(sample("controls"))),
            toNrbf(read<missions>(sample("missions"))), toNrbf(tree)};
    const char* last = std::getenv("NRBF_KEEP");
    // An ASSERT inside attempt leaves only that function, so the loop has to ask whether one has
    // failed.
    for (int i = 0; i < rounds && !HasFatalFailure(); ++i) {
        const std::string s = damaged(good[i % std::size(good)]);
        // Written before the attempt, and closed at the end of this statement, so the file is
        // complete even if the attempt crashes.
        if (last) std::ofstream(last, std::ios::binary) << s;
        attemptAll(s);
    }
}
