#pragma once
#include "camera/photoModeSystem.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "character/traversal/playerLadderSystem.h"
#include "core/gameManager.h"
#include "core/playerCharactersManager.h"
#include "core/playerSphereModeSystem.h"
#include "damage/health.h"
#include "devices/core/scannerSystem.h"
#include "input/inputManager.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "platform/graphics/camera.h"
#include "platform/navigation/paths.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/ui/canvas.h"
#include "tests/save/playedWays.h"
#include "world/dialog/dialogSystem.h"
#include <random>

/// Players whose hands and ways dice choose: the first with keys and mouse, the second with a gamepad.
class playedByChance : public playedWays {
protected:
    std::mt19937 dice;  // of the present step
    std::size_t who = 0;
    std::string told;
    vector3 here;  // round this place the game is played

    int below(std::size_t end) { return static_cast<int>(dice() % end); }

    template <class T>
    T any(const std::vector<T>& list) {
        return list.empty() ? T() : list[dice() % list.size()];
    }

    std::string anyOf(std::initializer_list<const char*> names) {
        const std::string name = *(names.begin() + below(names.size()));
        told += " " + name;
        return name;
    }

    static const std::vector<shared<playerCharactersManager::playerInfo>>& people() {
        static const std::vector<shared<playerCharactersManager::playerInfo>> nobody;
        const auto all = world().first<playerCharactersManager>();
        return all ? all->playerList : nobody;
    }

    sceneObject& body() const { return *people().at(who)->playerControllerSceneObject; }

    template <class T>
    static ref<T> of(const playerCharactersManager::playerInfo& one) {
        const auto found = one.playerControllerSceneObject->getBelow<T>(true);
        return found ? found : one.playerParentSceneObject->getBelow<T>(true);
    }

    template <class T>
    ref<T> of() const {
        return of<T>(*people().at(who));
    }

    playerController& he() const { return *of<playerController>(); }

    bool isPaused() const { return of<menuPause>()->gamePaused || gameTime().scale == 0; }

    bool isFree() const {
        return body().isActiveInScene() && he().canPlayerMove() && !he().isUsingDevice() && !he().isActionActive()
                && !he().isPlayerMenuActive() && !he().isPlayerDead() && !isPaused();
    }

    static void setPeopleCount(int count) {
        const auto all = world().first<playerCharactersManager>();
        all->currentNumberOfPlayers = count;
        all->setNumberOfPlayers(false);
    }

    /// One human plays them all, one after the other.
    static bool areOneHumans() {
        const auto all = world().first<playerCharactersManager>();
        return all && all->setCurrentCharacterToControlAndAIAtStart;
    }

    /// One goes on as another of them.
    bool isLeftDead() const {
        const auto all = world().first<playerCharactersManager>();
        return areOneHumans() && all->currentCharacterToControlIndex != static_cast<int>(who) && he().isPlayerDead();
    }

    /// For one's hands.
    void become(std::size_t next) {
        who = next;
        const auto all = world().first<playerCharactersManager>();
        if (areOneHumans() && all->currentCharacterToControlIndex != static_cast<int>(who))
            all->setAsCurrentCharacterToControlByName(std::string(people().at(who)->Name)), frames(2);
    }

    // His hands

    bool hasKeyboard() const { return who == 0 || areOneHumans(); }

    void set(const inputManager::Axes& action, bool isDown) {
        using button = inputManager::joystickButtons;
        if (hasKeyboard()) return isDown ? hands.press(action.key) : hands.release(action.key);
        const int number = static_cast<int>(action.joystickButton);
        if (number < 0) return;
        if (number < 10) return isDown ? hands.press(gamepadButton(1, number)) : hands.release(gamepadButton(1, number));
        const char* axis = action.joystickButton <= button::RightDPadX ? "DPad X1"
                : action.joystickButton <= button::BottomDPadY         ? "DPad Y1"
                : action.joystickButton == button::LeftTrigger         ? "Left Trigger 1"
                                                                       : "Right Trigger 1";
        const bool isNegative = action.joystickButton == button::LeftDPadX || action.joystickButton == button::TopDPadY;
        hands.setAxis(axis, isDown ? isNegative ? -1.f : 1.f : 0.f);
    }

    static std::vector<shared<inputManager::Axes>> actions() {
        std::vector<shared<inputManager::Axes>> all;
        if (const auto input = world().first<inputManager>())
            for (const auto& group : input->multiAxesList) all.insert(all.end(), group->axes.begin(), group->axes.end());
        return all;
    }

    static shared<inputManager::Axes> action(std::string_view name) {
        for (const auto& a : actions())
            if (a->Name == name) return a;
        return {};
    }

    void tap(std::string_view name, int length = 2) {
        if (const auto a = action(name)) set(*a, true), frames(length), set(*a, false), frames(2);
    }

    void walk(bool isOn, bool isBackwards = false) {
        const keyCode key = isBackwards ? keyCode::S : keyCode::W;
        if (hasKeyboard()) isOn ? hands.press(key) : hands.release(key);
        else hands.setAxis("Vertical Y1", isOn ? isBackwards ? -1.f : 1.f : 0.f);
    }

    void turn(float right, float up = 0) {
        if (hasKeyboard()) return hands.moveMouse({right, up});
        hands.setAxis("Mouse X1", right / 400), hands.setAxis("Mouse Y1", up / 400), seconds(0.2f);
        hands.setAxis("Mouse X1", 0), hands.setAxis("Mouse Y1", 0);
    }

    void letGoOfKeys() {
        for (who = 0; who < 2; ++who) {  // also those of a friend who has stayed behind
            for (const auto& a : actions()) set(*a, false);
            walk(false);
        }
        for (const keyCode k : {keyCode::W, keyCode::A, keyCode::S, keyCode::D, keyCode::Mouse0}) hands.release(k);
        for (const char* axis : {"Horizontal X1", "Vertical Y1", "Mouse X1", "Mouse Y1"}) hands.setAxis(axis, 0);
        who = 0;
    }

    /// Also on the screens of things that he sees.
    vector3 onScreen(const uiControl& control) const {
        const vector3 place = control.object().transform.position();
        const auto sheet = control.object().getAbove<canvas>();
        return sheet && sheet->kind() == canvas::kinds::world ? people().at(who)->playerCameraManager->mainCamera->worldToScreen(place)
                                                              : vector3{place.x, place.y, 1};
    }

    bool pointAtAnything() {
        std::vector<ref<uiControl>> all;
        for (const auto& c : world().all<uiControl>()) {
            const auto [x, y, distance] = onScreen(*c);
            const bool isSeen = std::clamp(x, 0.f, 1280.f) == x && std::clamp(y, 0.f, 720.f) == y && distance > 0 && distance < 5;
            if (isSeen && c->canBeUsed()) all.push_back(c);
        }
        const auto control = any(all);
        if (!control) return false;
        told += " " + control->object().path();
        const vector3 place = onScreen(*control);
        hands.placeMouse({place.x, place.y}), frames(2);
        return true;
    }

    void clickAnything(bool drags = false) {
        if (!pointAtAnything()) return;
        hands.press(keyCode::Mouse0), frames(2);
        if (drags) frames(below(40)), pointAtAnything();
        hands.release(keyCode::Mouse0), frames(2 + below(10));
    }

    // His ways

    void goTo(vector3 place, rotation facing) {
        gameManager::prepareTeleport(&body());
        gameManager::teleport(&body(), place, facing);
    }

    /// One thing that he would do to be free again, with empty hands: from what. Empty: he is.
    std::string getFree(int tries) {
        const auto menus = of<menuPause>();
        const auto photos = of<photoModeSystem>();
        const auto ball = of<playerSphereModeSystem>();
        const auto gravity = of<gravitySystem>();
        const auto talks = of<dialogSystem>();
        const auto blade = of<grabbedObjectMeleeAttackSystem>();
        const auto rig = people().at(who)->playerCameraManager;
        if (!body().isActiveInScene()) return body().setActive(true), "being switched off";
        if (isPaused() && !menus->dead) return tap("Pause"), "a pause";
        if (he().isPlayerDead()) {
            if (const auto goOn = menus->object().transform.find("death/entries/goOn"); goOn && goOn->object().isActiveInScene())
                goOn->object().get<uiButton>()->click();
            else if (tries > 6) tap("Pause");  // leads back from a question
            return "death";
        }
        if (talks && talks->dialogActive) return talks->closeDialog(), "a talk";
        if (menus->isAnyMenuOpen()) return tap("Pause"), "a menu";
        if (ball && ball->usingSphereMode) {
            if (tries) walk(true), seconds(1), walk(false);  // out of the zone that makes him one
            return ball->setSphereModeActiveState(false), "being a ball";
        }
        if (photos && photos->photoModeActive) return tap("Photo Mode"), "photographs";
        if (he().isActionActive()) {  // he hangs on a ledge: up, off, or down
            const bool isBackwards = tries % 3 == 1;
            if (tries % 3 == 0) tap("Jump");
            else walk(true, isBackwards), seconds(0.1f), walk(false, isBackwards);
            return "an act";
        }
        if (he().isPlayerDriving() && tries % 4 == 3) walk(true), seconds(1), walk(false);  // something stands before both doors
        if (!isFree()) return tap(he().isPlayerDriving() || tries % 4 < 3 ? "Use" : "Pause"), "a thing in use";
        if (he().isPlayerOnZeroGravityMode()) return gravity->setZeroGravityModeOnState(false), "weightlessness";
        if (!gravity->isUsingRegularGravity() || gravity->isPlayerSearchingGravitySurface()) {
            if (tries > 3) walk(true), seconds(1), walk(false);  // round a planet, until he can fall off it
            return tap("Regular Gravity"), "a wall";
        }
        if (blade && blade->cuttingModeActive) return tap("Aim Cut"), "a cut";
        if (he().isPlayerLookingAtTarget()) return tap("Lock On"), "a foe";
        if (he().isCrouching()) {  // below something low
            if (tries) turn(300), walk(true), seconds(0.5f), walk(false);
            return tap("Crouch"), "a crouch";
        }
        if (const auto visor = of<scannerSystem>(); visor && visor->scannerModeIsActivated) return visor->disableScanner(), "a visor";
        if (const auto ladder = of<playerLadderSystem>(); ladder && ladder->isLadderFound())
            return ladder->disableExternalControllerState(), "a ladder";
        if (rig->isFirstPersonActive()) return tap("Change View"), "his own eyes";
        if (!he().isPlayerOnGround() && !he().isSwimModeActive()) {
            if (tries > 8) walk(true), frames(30), walk(false);  // he leans on something
            return "a fall";
        }
        return "";
    }

    /// Before one of the five nearest, or into it: so he comes back, and meets his friend there. False: he can't.
    template <class T>
    bool goTo(float length = 1) {
        for (int tries = below(8); !people().empty() && !isFree() && tries < 12; ++tries) getFree(tries), frames(20);
        if (people().empty() || !isFree()) return false;
        auto all = world().all<T>();
        std::erase_if(all, [this](const auto& thing) { return thing->object().transform.isSameOrBelow(&body().transform); });
        if (all.empty()) return false;
        const auto far = [this](const auto& thing) { return distance(thing->object().transform.position(), here); };
        std::ranges::sort(all, {}, far);
        all.resize(std::min<std::size_t>(all.size(), 5));
        const auto thing = any(all);
        told += " " + thing->object().path();
        const vector3 there = thing->object().transform.position();
        vector3 spot;
        const float turn = static_cast<float>(below(8)) * 45;
        if (!findNearestWalkable(there + rotation::fromEuler(0, turn, 0) * vector3::forward * length, 3, spot)) return false;
        const auto isSolid = [](const auto& thing) { return !thing->isTrigger; };
        if (std::ranges::any_of(overlapCapsule(spot + vector3::up * 0.6f, spot + vector3::up * 1.5f, 0.3f), isSolid)) return false;
        const vector3 way = projectOnPlane(there - spot, vector3::up);
        goTo(spot + vector3::up * 0.05f, ::length(way) > 0.1f ? rotation::looking(way) : rotation()), frames(10);
        return true;
    }
};
