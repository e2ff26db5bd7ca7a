#pragma once
#include "core/playerComponentsManager.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "save/saveGameSystem.h"
#include "tests/support/testScene.h"
#include "ui/menuPause.h"

/// Scenes of the game, entered, left and entered again.
class playedWays : public testScene {
protected:
    scriptedInput hands;

    static ref<sceneObject> player(const std::string& part = "body", int number = 1) {
        return world().find("players/Player " + std::to_string(number) + "/" + part);
    }

    /// A part of his, wherever it is.
    template <class T>
    static ref<T> his(int number = 1) {
        return player(".", number)->getBelow<T>(true);
    }

    void enter(const char* scene) {
        loadScene(findOrListScene(scene));
        seconds(0.6f);
    }

    /// By the menu behind the pause.
    static void saveAndLoad() {
        const auto saves = his<saveGameSystem>();
        const auto choose = [&] { saves->getSaveButtonSelected(saves->saveGameListElements[0]->button); };
        saves->openSaveGameMenu();
        choose(), saves->saveGame();
        choose(), saves->loadGame();
    }

    /// Home, and on again from there.
    void goHomeAndContinue() {
        his<menuPause>()->confirmGoToHomeMenu();
        seconds(0.2f);
        ASSERT_EQ(currentSceneIndex(), findOrListScene("home"));
        const auto entry = world().find("menu/first/entries/continue");
        ASSERT_TRUE(entry->isActive() && selectedElement() == entry);
        entry->get<uiButton>()->click();
        seconds(0.6f);
    }
};
