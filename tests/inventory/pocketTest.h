#pragma once
#include "core/playerComponentsManager.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/pickUpObject.h"
#include "tests/support/playerScene.h"

/// A player of the game on a wide floor, with empty pockets: 20 slots for 10 of a kind each, and 40 kilograms at most.
class pocketTest : public playerScene {
protected:
    void makePlayer(std::string_view more = "") {
        playerScene::makePlayer("character", more);
        pockets = part<inventoryManager>();
        seconds(0.3f);
    }

    int take(const std::string& name, int amount) { return pockets->tryToPickUpObjectByName(name, amount); }

    int has(const std::string& name) const { return std::max(pockets->getInventoryObjectAmountByName(name), 0); }

    /// The slots in their order: "Apple 10, Apple 3".
    std::string slots() const {
        std::string text;
        for (const auto& s : pockets->inventoryList)
            if (s->amount > 0) text += (text.empty() ? "" : ", ") + s->Name + " " + toText(s->amount);
        return text;
    }

    ref<inventoryManager> pockets;
};
