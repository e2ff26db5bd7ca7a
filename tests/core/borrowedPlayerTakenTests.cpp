#include "blocks/named.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/borrowedPlayer.h"
#include "core/playerComponentsManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "input/playerInputManager.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/material.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/storage/preferences.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "ui/menuPause.h"
#include "ui/menus/openMenuSystem.h"
#include "ui/menus/pauseOrResumePlayerControllerAndCameraSystem.h"
#include "ui/menus/playerOptionsEditorSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/manager/weaponListManager.h"

/// Films, devices, the console and other players, who all take something of a player: each gives back its own, and nothing stays taken.
class takenPlayer : public testScene {
protected:
    using film = pauseOrResumePlayerControllerAndCameraSystem;
    scriptedInput hands;
    ref<playerController> body;
    ref<menuPause> menus, others;
    ref<playerCamera> rig;

    void begin(const std::string& scene = "playground") {
        loadScene(findOrListScene(scene));
        seconds(0.3f);
        const auto parts = [](const char* name) {
            const auto player = world().find(name);
            return player ? player->get<playerComponentsManager>() : nullptr;
        };
        const auto first = parts("players/Player 1/body"), second = parts("players/Player 2/body");
        body = first->getPlayerController(), menus = first->getPauseManager(), rig = first->getPlayerCamera();
        if (second) others = second->getPauseManager();
    }

    ref<film> makeFilm(const std::string& settings = "") {
        return build(R"({ "name": "film", "pauseOrResumePlayerControllerAndCameraSystem": { )" + settings + " } }")->get<film>();
    }

    ref<openMenuSystem> makeDevice(const std::string& settings) {
        const auto device =
                build(R"({ "name": "device", "openMenuSystem": { "openMenuEnabled": true, )" + settings + " } }")->get<openMenuSystem>();
        device->setCurrentPlayer(&body->object());
        return device;
    }
};

TEST_F(takenPlayer, doesNoLongerWhatWasLetGoMeanwhile) {
    for (const bool inConsole : {false, true}) {
        begin();
        const auto arms = body->object().get<playerWeaponsManager>();
        const auto wheel = world().first<weaponListManager>();
        const auto one = makeFilm();
        hands.tap(keyCode::G), seconds(2);
        const std::vector<std::tuple<std::string, keyCode, std::function<bool()>>> held = {
                {"aims", keyCode::Mouse1, [&] { return arms->isAimingWeapons(); }},
                {"leans", keyCode::Z,
                        [&] { return std::fabs((rig->getMainCamera()->object().transform.rotation() * vector3::right).y) > 0.1f; }},
                {"chooses", keyCode::U, [&] { return wheel->selectingWeapon; }}};
        for (const auto& [what, key, goesOn] : held) {
            hands.press(key), seconds(0.6f);
            EXPECT_TRUE(goesOn()) << what;
            inConsole ? hands.tap(keyCode::BackQuote) : one->pauseOrPlayPlayerComponents(true), seconds(0.3f);
            hands.release(key), seconds(0.3f);
            EXPECT_FALSE(arms->isAimingWeapons() || wheel->selectingWeapon) << what << " with no key held";
            inConsole ? hands.tap(keyCode::BackQuote) : one->pauseOrPlayPlayerComponents(false), seconds(1);
            EXPECT_FALSE(goesOn()) << what << (inConsole ? " after the console" : " after the film");
            if (goesOn()) hands.tap(key), seconds(1);
        }
    }
}

TEST_F(takenPlayer, canPauseWhenSomebodyElseClosedTheMenuOfADevice) {
    const std::vector<std::pair<std::string, std::function<void()>>> ways = {
            {"another player's pause", [&] { others->inputPauseGame(), frames(3), others->inputPauseGame(); }},
            {"a fall", [&] { body->object().get<ragdollActivator>()->damageToFall(), seconds(6); }}};
    for (const auto& [what, closeIt] : ways) {
        begin("playgroundForTwo");
        makeDevice(R"("menuToOpenName": "Inventory Manager")")->openMenu();
        frames(5);
        EXPECT_TRUE(menus->isIngameMenuOpened("Inventory Manager"));
        closeIt(), frames(5);
        EXPECT_FALSE(menus->playerMenuActive);
        menus->inputPauseGame();
        EXPECT_TRUE(menus->gamePaused) << what;
    }
}

TEST_F(takenPlayer, hasHisBladeInHandAgainAfterTypingACode) {
    const std::vector<std::pair<std::string, std::function<void()>>> ways = {
            {"the key for use", [&] { hands.tap(keyCode::E), seconds(2); }},
            {"a fall", [&] { body->object().get<ragdollActivator>()->damageToFall(), seconds(8); }}};
    for (const auto& [what, leave] : ways) {
        begin();
        const auto blades = body->object().get<meleeWeaponsGrabbedManager>();
        build(R"({ "name": "sword", "template": "blades/sword" })")
                ->transform.setPosition(body->object().transform.pointToWorld({0, 0.3f, 0.8f}));
        seconds(0.3f);
        hands.tap(keyCode::E), seconds(1.5f);
        ASSERT_TRUE(blades->characterIsCarryingWeapon());
        build(R"({ "name": "keypad", "template": "devices/keypad" })")
                ->transform.setPose(body->object().transform.pointToWorld({0, 1.4f, 0.9f}), body->object().transform.rotation());
        seconds(0.5f);
        hands.tap(keyCode::E), seconds(1);
        EXPECT_FALSE(blades->characterIsCarryingWeapon()) << what;
        leave();
        EXPECT_TRUE(blades->characterIsCarryingWeapon()) << what;
    }
}

TEST_F(takenPlayer, findsNoPageOfADeviceBehindTheMenuOfTheDead) {
    begin();
    const auto page = world().find("players/Player 1/menus/pause/options");
    makeDevice(R"("menuToOpenName": "Options", "openPauseMenu": true)")->openMenu();
    frames(3);
    EXPECT_TRUE(page->isActiveInScene());
    body->object().get<health>()->killByButton(), seconds(5);
    EXPECT_TRUE(menus->dead);
    EXPECT_FALSE(page->isActiveInScene());
    EXPECT_FALSE(menus->pauseGameInputPaused);
}

TEST_F(takenPlayer, cannotPauseUntilTheLastOneAllowsIt) {
    for (const bool filmEndsFirst : {false, true}) {
        begin();
        const auto one = makeFilm(R"("pauseEscapeMenu": true)");
        const auto device = makeDevice(R"("menuToOpenName": "Options", "openPauseMenu": true)");
        one->pauseOrPlayPlayerComponents(true), device->openMenu(), frames(3);
        filmEndsFirst ? one->pauseOrPlayPlayerComponents(false) : device->closeMenu(), frames(3);
        EXPECT_TRUE(menus->pauseGameInputPaused) << (filmEndsFirst ? "in the menu" : "in the film");
        filmEndsFirst ? device->closeMenu() : one->pauseOrPlayPlayerComponents(false), frames(3);
        EXPECT_FALSE(menus->pauseGameInputPaused);
    }
}

TEST_F(takenPlayer, hasTheCameraBackAfterTwoFilmsThatMoveIt) {
    for (const bool flies : {false, true}) {
        begin();
        transform& eye = rig->getMainCamera()->object().transform;
        const auto home = eye.parent();
        const vector3 place = eye.localPosition();
        const std::string moves = R"("cameraIsMoved": true, "resetCameraPositionSpeed": 10)";
        const auto one = makeFilm(moves), next = makeFilm(moves);
        one->pauseOrPlayPlayerComponents(true), next->pauseOrPlayPlayerComponents(true), frames(3);
        one->pauseOrPlayPlayerComponents(false), frames(3);
        EXPECT_FALSE(eye.parent()) << "the second film still moves it";
        eye.setPosition(eye.position() + vector3{0, 5, 0});
        flies ? next->resetCameraPosition() : next->pauseOrPlayPlayerComponents(false), seconds(3);
        EXPECT_TRUE(body->canPlayerMove()) << "the flight never ends";
        EXPECT_EQ(eye.parent(), home);
        EXPECT_LT(distance(eye.localPosition(), place), 0.1f);
    }
}

TEST_F(takenPlayer, takesTheCameraAlong) {
    begin("playgroundForTwo");
    const auto one = makeFilm(R"("cameraIsMoved": true)");
    one->getCurrentPlayer(world().find("players/Player 2/body"));
    const ref<camera> eye = one->playerCameraManager->getMainCamera();
    one->pauseOrPlayPlayerComponents(true), frames(2);
    world().destroyNow(world().find("players/Player 2")), frames(2);
    EXPECT_FALSE(eye) << "it draws on without its player";
}

TEST_F(takenPlayer, keepsBlurAndOptionsWhateverTheOtherOneDoes) {
    gamePreferences().removeAll();
    begin("playgroundForTwo");
    menus->openPlayerOpenMenuByName("Inventory Manager"), seconds(1);
    const auto blur = [&] { return menus->blurUIPanelMaterial->number(propertyKey("_Size")); };
    const float before = blur();
    EXPECT_GT(before, 1);
    for (int i = 0; i < 2; ++i) others->openPlayerOpenMenuByName("Inventory Manager"), seconds(1);
    EXPECT_EQ(blur(), before) << "the other one's menu is closed, not this one";

    const auto lookSpeed = [](const ref<menuPause>& whose) {
        return firstNamed(whose->object().get<playerOptionsEditorSystem>()->optionInfoList, "Look Speed");
    };
    lookSpeed(others)->slider->setValue(2.5f);
    begin("playgroundForTwo");
    EXPECT_EQ(lookSpeed(menus)->currentSliderValue, 1);
    EXPECT_EQ(lookSpeed(others)->currentSliderValue, 2.5f);
    gamePreferences().removeAll();
}

TEST_F(takenPlayer, readsEachLineOfTheLogOnceHoweverManyShowIt) {
    const std::string screen = R"("canvas": {}, "consoleLogOnScreenSystem": { "consoleLogText": "." }, "uiText": {} })";
    const auto first = build(R"([ { "name": "one", )" + screen + R"(, { "name": "two", )" + screen + " ]");
    frames(2);
    logInformation("a line");
    frames(2);
    EXPECT_TRUE(first->get<uiText>()->text().starts_with("a line\n") && !first->get<uiText>()->text().starts_with("a line\na line"));
}

/// A thing in use, a film and a thing steered from afar, which all have the same player in first person.
TEST_F(takenPlayer, isWholeAgainInWhateverOrderTheyLetGo) {
    const std::vector<borrowedPlayer::options> wishes = {
            {.hidesBody = true, .freesHands = true, .showsCursor = true, .hidesSecondaryHUD = true, .hidesDynamicElements = true},
            {.usesDevice = false,
                    .showsBody = true,
                    .blocksAllInput = true,
                    .blocksPauseKey = true,
                    .showsCursor = true,
                    .countsAsMenu = true,
                    .hidesAllHUD = true},
            {.stopsHeadTracking = true, .blocksActionKeys = true, .showsBody = true, .hidesAllHUD = true}};
    begin();
    std::vector<borrowedPlayer> borrowers(wishes.size());
    std::vector<ref<witness>> holders;
    for (auto& one : borrowers)
        one.setPlayer(&body->object()), holders.push_back(build(R"({ "name": "holder", "witness": {} })")->get<witness>());
    rig->changeCameraToThirdOrFirstView();
    seconds(2);

    const auto figure = &body->getGravityCenter()->object();
    const auto isWhole = [&] {
        return body->canPlayerMove() && rig->cameraCanBeUsed && body->headTrackCanBeUsed && !body->isUsingDevice() && figure->isActive()
                && !menus->usingDevice && !menus->usingSubMenu && !menus->pauseGameInputPaused && !borrowers[0].input->avoidInputActive;
    };
    const auto seesItself = [&] { return figure->isActive() && body->characterMeshSceneObject->isActive(); };
    ASSERT_TRUE(isWhole() && !seesItself());
    std::vector<std::size_t> order = {0, 1, 2};
    do {
        for (std::size_t i = 0; i < wishes.size(); ++i) borrowers[i].borrow(wishes[i], holders[i]);
        frames(2);
        EXPECT_TRUE(seesItself()) << "a film shows whom a device hides";
        for (const std::size_t i : order) {
            EXPECT_FALSE(body->canPlayerMove());
            EXPECT_TRUE(body->isUsingDevice());
            borrowers[i].release(), frames(2);
        }
        EXPECT_TRUE(isWhole()) << order[0] << order[1] << order[2];
        EXPECT_FALSE(seesItself());
    } while (std::next_permutation(order.begin(), order.end()));
}
