#pragma once
#include "blocks/occupants.h"
#include "save/writers/slotWriter.h"

/// What a saved game keeps of it: a record for each player.
struct tallyRecord {
    int playerID = 0, count = 0;
};

struct tallySlot {
    int saveNumber = 0;
    std::vector<shared<tallyRecord>> players;
};

/// Counts who comes in, and goes on with that in a loaded game.
class tally : public slotWriter<&tallySlot::players> {
public:
    int count = 0;

protected:
    // also with several colliders
    void triggerEntered(ref<collider> who) override {
        if (inside.enter(who)) ++count;
    }

    void triggerLeft(ref<collider> who) override { inside.leave(who); }

    std::optional<saveLoadFlags> getSaveLoadFlags() override { return saveLoadFlags{true, true}; }

    void saveGameContent(int slot, int playerID, const std::string& file, bool) override {
        openRecords(file).store(slot, std::make_shared<tallyRecord>(playerID, count));
    }

    void loadGameContent(int slot, int playerID, const std::string& file, bool) override {
        if (const auto his = openRecords(file).find(slot, playerID)) count = his->count;
    }

private:
    occupants inside;
};
