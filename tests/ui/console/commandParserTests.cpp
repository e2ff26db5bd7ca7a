#include "platform/platform.h"
#include "ui/console/commandParser.h"
#include <gtest/gtest.h>

static const std::vector<commandSyntax> commands{
        {"Spawn", true, false, true}, {"spawnlist"}, {"speed", true}, {"invincible", false, true}, {"go", false, false, true}};

TEST(commandLines, sayWhichCommandAndWithWhat) {
    const struct {
        const char* line;
        int command;
        bool correct;
        int amount;
        bool state;
        const char* name;
    } cases[] = {{"spawn cube 3", 0, true, 3, false, "cube"}, {"SPAWN big cube 12", 0, true, 12, false, "big cube"},
            {"spawn cube", 0, false, 0, false, "cub"}, {"spawn", 0, false, 0, false, ""}, {"spawn 3", 0, true, 3, false, ""},
            {"spawnlist", 1, true, 0, false, ""}, {"spawnlists", -1, false, 0, false, ""}, {"spawnlist now", -1, false, 0, false, ""},
            {"speed 2", 2, true, 2, false, ""}, {"speed 5x", 2, true, 0, false, ""}, {"speed", 2, false, 0, false, ""},
            {"speed 99999999999", 2, false, 0, false, ""}, {"invincible TRUE", 3, true, 0, true, ""},
            {"invincible false", 3, true, 0, false, ""}, {"invincible maybe", 3, false, 0, false, ""},
            {"go home", 4, true, 0, false, "home"}, {"go", 4, false, 0, false, ""}, {"go room 5", 4, false, 0, false, "room 5"},
            {"", -1, false, 0, false, ""}, {"  ", -1, false, 0, false, ""}, {"\xff%s%n", -1, false, 0, false, ""}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.line);
        const parsedCommand read = readCommand(commands, c.line);
        EXPECT_EQ(read.commandIndex, c.command);
        EXPECT_EQ(read.hasValidParameters, c.correct);
        EXPECT_EQ(read.amount, c.amount);
        EXPECT_EQ(read.state, c.state);
        EXPECT_EQ(read.name, c.name);
    }
}

TEST(commandLines, nameWhatIsToBeSpawned) {
    const struct {
        const char *line, *name;
        int count;
    } cases[] = {{"spawn cube 3", "cube", 3}, {"spawn cube", "cub", 0}, {"spawn spawnpoint 1", "spawnpoint", 1},
            {"spawn cube 0", "cube", 0}, {"spawn", "", 0}, {"spawn 3", "", 3}};

    for (const auto& c : cases) {
        const spawnRequest wish = readSpawnRequest(c.line);
        EXPECT_EQ(wish.name, c.name) << c.line;
        EXPECT_EQ(wish.count.value, c.count) << c.line;
    }
}

TEST(commandLines, areCompletedRoundAndRound) {
    commandCompletion completion;
    std::string typed = "sp";
    for (const char* next : {"Spawn ", "spawnlist", "speed ", "Spawn "}) EXPECT_EQ(typed = completion.next(commands, typed), next);
    completion.reset();
    EXPECT_EQ(completion.next(commands, "x"), "");
    EXPECT_EQ(completion.next(commands, ""), "");
    EXPECT_EQ(completion.next(commands, "GO"), "go ");
}
