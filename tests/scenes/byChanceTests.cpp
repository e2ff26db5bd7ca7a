#include "abilities/abilities/playerAbilitiesSystem.h"
#include "camera/photoModeSystem.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/playerComponentsManager.h"
#include "core/playerSphereModeSystem.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/usingDevicesSystem.h"
#include "devices/world/teleportationPlatform.h"
#include "platform/graphics/camera.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/playerScene.h"
#include "ui/menuPause.h"
#include "ui/menus/pauseOrResumePlayerControllerAndCameraSystem.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "world/tutorials/playerTutorialSystem.h"
#include <functional>
#include <random>

/// Somebody presses anything and anything happens to him, among all kinds of things to use. When all of it is over, he is
/// free and sees. A failure names the fewest steps that lead to it. Who has built something adds it to the deeds, and lets
/// some hundred games run once (`games`).
class byChance : public playerScene {
protected:
    static constexpr int games = 8, length = 25;
    static constexpr keyCode keys[] = {keyCode::W, keyCode::E, keyCode::Space, keyCode::F, keyCode::R, keyCode::V, keyCode::B,
            keyCode::Mouse2, keyCode::Mouse0, keyCode::Mouse1, keyCode::M, keyCode::Alpha1, keyCode::Q, keyCode::C, keyCode::LeftControl,
            keyCode::Return, keyCode::Insert, keyCode::I, keyCode::Escape, keyCode::F4, keyCode::F5, keyCode::P, keyCode::U, keyCode::T,
            keyCode::Tab};

    struct deed {
        std::string name;
        std::function<void()> act;
    };

    struct step {
        unsigned deed;
        int frames;
    };

    template <class T>
    T& of() {
        return body->get<T>() ? *body->get<T>() : *player->getBelow<T>(true);
    }

    pauseOrResumePlayerControllerAndCameraSystem& film() {
        return *world().find("film")->get<pauseOrResumePlayerControllerAndCameraSystem>();
    }

    void leaveVehicles() {
        for (const char* it : {"car/body", "bike/body"})
            if (world().find(it)) world().find(it)->get<vehicleHUDManager>()->putOut(body);
    }

    void use(const char* it) {
        const playerController& he = of<playerController>();
        const bool isFree = body->isActiveInScene() && he.canPlayerMove() && !he.isUsingDevice() && !he.isActionActive()
                && !he.isPlayerMenuActive() && !he.isPlayerDead() && !isPaused();
        const auto thing = world().find(it);
        if (thing && !he.isPlayerSetAsChildOfParent() && (isFree || of<usingDevicesSystem>().isUsing(thing)))
            of<usingDevicesSystem>().useCurrentDevice(thing);
    }

    bool isPaused() { return of<menuPause>().gamePaused || gameTime().scale == 0; }

    std::vector<deed> deeds() {
        std::vector<deed> all;
        for (const keyCode k : keys) {
            const std::string key = "key " + std::to_string(static_cast<int>(k));
            all.push_back({"taps " + key, [=, this] { hands.tap(k); }});
            all.push_back({"presses " + key, [=, this] { hands.press(k); }});
            all.push_back({"lets go " + key, [=, this] { hands.release(k); }});
        }
        for (const char* it : {"car/body", "bike/body", "keypad", "line", "people/smith", "pillar"})
            for (int i = 0; i < 2; ++i) all.push_back({std::string("uses ") + it, [=, this] { use(it); }});
        const deed others[] = {{"becomes a ball", [this] { of<playerSphereModeSystem>().setSphereModeActiveState(true); }},
                {"is a ball no longer", [this] { of<playerSphereModeSystem>().setSphereModeActiveState(false); }},
                {"falls", [this] { of<ragdollActivator>().pushCharacterWithoutForce(); }},
                {"dies",
                        [this] {
                            if (body->isActiveInScene()) of<health>().killCharacter();
                        }},
                {"stands up",
                        [this] {
                            if (of<health>().dead) of<health>().resurrect();
                        }},
                {"watches a film", [this] { film().pauseOrPlayPlayerComponents(true); }},
                {"has seen it", [this] { film().resetCameraPosition(); }},
                {"is sent away", [this] { world().find("to")->get<teleportationPlatform>()->sendObject(body); }},
                {"is taught", [this] { of<playerTutorialSystem>().activateTutorialByName("Map"); }},
                {"chooses his shield", [this] { of<playerAbilitiesSystem>().chooseToUse("Shield"); }},
                {"chooses powers", [this] { of<playerStatesManager>().setPlayerModeByName("Powers"); }},
                {"weighs nothing", [this] { of<gravitySystem>().setZeroGravityModeOnState(true); }},
                {"has his weight", [this] { of<gravitySystem>().setZeroGravityModeOnState(false); }},
                {"loses his car",
                        [] {
                            if (const auto car = world().find("car/body")) car->get<vehicleHUDManager>()->damageVehicle(160);
                        }},
                {"is switched off", [this] { body->setActive(false); }}, {"is switched on", [this] { body->setActive(true); }},
                {"is put out", [this] { leaveVehicles(); }}};
        all.insert(all.end(), std::begin(others), std::end(others));
        return all;
    }

    void begin() {
        world().clear(true);
        makePlayer("character",
                R"({ "name": "car", "template": "vehicles/car", "localPosition": [3, 0.7, 3] }, { "name": "bike", "template": "vehicles/bike", "localPosition": [-3, 0.7, 3] },
            { "name": "keypad", "template": "devices/keypad", "localPosition": [0, 1.4, 3] }, { "name": "line", "template": "playground/lifts/line", "localPosition": [0, 8, -6] }, { "name": "pillar", "template": "playground/saveStation", "localPosition": [8, 0, 0] },
            { "name": "people", "template": "playground/village/people", "localPosition": [40, 0, 0] }, { "template": "playground/village/lessons", "localPosition": [-30, 0, 0] }, { "name": "to", "localPosition": [6, 0, -6], "teleportationPlatform": {} },
            { "name": "wall", "localPosition": [0, 10, 30], "boxCollider": { "size": [60, 20, 1] } }, { "name": "film", "pauseOrResumePlayerControllerAndCameraSystem": { "cameraIsMoved": true } })");
        seconds(0.5f);
        film().getCurrentPlayer(body);
    }

    /// What he would do himself.
    void endAll() {
        for (const keyCode k : keys) hands.release(k);
        body->setActive(true), frames(3);
        film().pauseOrPlayPlayerComponents(false), seconds(0.5f);
        if (!of<menuPause>().gamePaused) of<playerTutorialSystem>().closeTutorial(), seconds(0.3f);
        if (player->getBelow<photoModeSystem>()->photoModeActive) hands.tap(keyCode::P), seconds(1);
        for (int i = 0; i < 3 && of<menuPause>().gamePaused; ++i) hands.tap(keyCode::Escape), seconds(0.5f);
        of<playerTutorialSystem>().closeTutorial();
        leaveVehicles();
        of<playerStatesManager>().letGoOfEverything();
        of<gravitySystem>().setZeroGravityModeOnState(false), of<gravitySystem>().stopGravityPower();
        const auto goAside = [this] {
            body->transform.setPose({0, 0.05f, -20}, {}), of<playerController>().setPlayerVelocityToZero(), seconds(3);
        };
        goAside();
        if (of<health>().dead) of<health>().resurrect();
        for (int i = 0; i < 10 && !(of<playerController>().canPlayerMove() && of<playerController>().isPlayerOnGround()); ++i) seconds(1);
        goAside();  // the dead get up where they fell, perhaps before a wall
    }

    std::string whatIsWrong(const std::vector<step>& steps) {
        begin();
        const auto all = deeds();
        for (const step& s : steps) {
            const deed& d = all[s.deed % all.size()];
            if (d.name.find("key") != d.name.npos || !isPaused()) d.act();  // nothing happens in a pause
            frames(s.frames);
        }
        endAll();
        const playerController& he = of<playerController>();
        const auto rig = partOf(body, &playerComponentsManager::mainPlayerCamera);
        std::string wrong;
        const std::pair<const char*, bool> faults[] = {
                {"does not see through his eyes; ",
                        !rig->mainCamera->object().transform.isSameOrBelow(rig->playerCameraTransform)
                                || !rig->mainCamera->object().isActiveInScene()},
                {"is kept by something; ", he.isUsingDevice() || he.isPlayerDriving() || he.isActionActive()},
                {"has a menu open; ", he.isPlayerMenuActive() || of<menuPause>().isAnyMenuOpen()},
                {"touches nothing; ", !he.isMainColliderEnabled() || he.getRigidbody()->isKinematic},
                {"is not seen; ", !he.getGravityCenter()->object().isActive()}, {"time is slow; ", gameTime().scale != 1}};
        for (const auto& [what, is] : faults)
            if (is) wrong += what;
        const vector3 before = body->transform.position();
        hold({keyCode::W}, 0.8f);
        return distance(before, body->transform.position()) > 0.3f ? wrong : wrong + "does not walk; ";
    }
};

TEST_F(byChance, heIsFreeWhenAllIsOver) {
    expectAnyLog();
    for (int game = 0; game < games; ++game) {
        std::mt19937 dice(static_cast<unsigned>(game));
        std::vector<step> steps;
        for (int i = 0; i < length; ++i)
            steps.push_back({static_cast<unsigned>(dice()), 0}), steps.back().frames = 1 + static_cast<int>(dice() % 40);
        std::string wrong = whatIsWrong(steps);
        if (wrong.empty()) continue;
        for (std::size_t part = steps.size() / 2; part; part /= 2)
            for (std::size_t i = 0; i + part <= steps.size();) {
                auto fewer = steps;
                fewer.erase(fewer.begin() + static_cast<std::ptrdiff_t>(i), fewer.begin() + static_cast<std::ptrdiff_t>(i + part));
                if (const std::string still = whatIsWrong(fewer); still.empty()) i += part;
                else steps = fewer, wrong = still;
            }
        const auto all = deeds();
        for (const step& s : steps) wrong += "\n  " + all[s.deed % all.size()].name + ", and " + std::to_string(s.frames) + " frames later";
        ADD_FAILURE() << "Game " << game << ": he " << wrong;
    }
}
