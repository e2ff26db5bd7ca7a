#include "abilities/abilities/abilityInfo.h"
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "camera/photoModeSystem.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/behaviours/eventTriggerSystem.h"
#include "core/gameManager.h"
#include "core/playerCharactersManager.h"
#include "core/playerSphereModeSystem.h"
#include "core/playerStatesManager.h"
#include "damage/applyDamage.h"
#include "damage/breaking/dissolveObject.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/electronicDevice.h"
#include "input/inputManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/pickups/pickUpObject.h"
#include "inventory/trade/currencySystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/navigation/paths.h"
#include "platform/physics/rigidBody.h"
#include "platform/storage/files.h"
#include "platform/storage/preferences.h"
#include "tests/save/playedWays.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "world/dialog/dialogSystem.h"
#include <filesystem>
#include <map>
#include <random>

/// Somebody presses anything and anything happens to him, alone or with a friend, in every scene that one plays. When all of it
/// is over, he is free, sees, and goes on with what he has, also in a saved game. A failure names the fewest steps that lead to
/// it. Who has built something adds it to the deeds, and lets some hundred games run once: BY_CHANCE=0-500.
class byChance : public playedWays {
protected:
    static constexpr const char* scenes[] = {
            "playground", "arenaForTwo", "valley", "playgroundForTwo", "arena", "valleyForTwo", "island", "gardenForTwo"};
    static constexpr int stepCount = 40;

    struct deed {
        int share;
        const char* name;
        std::function<void()> act;
        bool costsNothing = false;
    };

    struct step {
        unsigned seed;
        int frames;
    };

    std::mt19937 dice;  // of the present step
    std::size_t who = 0;
    std::string told, wrong;
    const char* scene = "";
    std::vector<vector3> starts;  // of each player
    vector3 here;                 // round this place the game is played
    bool wasOnFixedView = false;
    std::vector<ref<rigidBody>> heavy;  // what falls when it is let go

    int below(std::size_t end) { return static_cast<int>(dice() % end); }

    template <class T>
    T any(const std::vector<T>& list) {
        return list.empty() ? T() : list[dice() % list.size()];
    }

    static const std::vector<shared<playerCharactersManager::playerInfo>>& people() {
        static const std::vector<shared<playerCharactersManager::playerInfo>> nobody;
        const auto all = world().first<playerCharactersManager>();
        return all ? all->playerList : nobody;
    }

    sceneObject& body() const { return *people()[who]->playerControllerSceneObject; }

    template <class T>
    ref<T> of() const {
        const auto found = body().getBelow<T>(true);
        return found ? found : people()[who]->playerParentSceneObject->getBelow<T>(true);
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

    // What he does

    bool hasKeyboard() const { return who == 0; }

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

    shared<inputManager::Axes> action(std::string_view name) {
        for (const auto& a : actions())
            if (a->Name == name) return a;
        return {};
    }

    void tap(std::string_view name) {
        if (const auto a = action(name)) set(*a, true), frames(2), set(*a, false), frames(2);
    }

    void walk(bool isOn) {
        if (hasKeyboard()) isOn ? hands.press(keyCode::W) : hands.release(keyCode::W);
        else hands.setAxis("Vertical Y1", isOn ? 1.f : 0.f);
    }

    void turn(float right, float up = 0) {
        if (hasKeyboard()) return hands.moveMouse({right, up});
        hands.setAxis("Mouse X1", right / 400), hands.setAxis("Mouse Y1", up / 400), seconds(0.2f);
        hands.setAxis("Mouse X1", 0), hands.setAxis("Mouse Y1", 0);
    }

    void letGoOfKeys() {
        for (std::size_t i = 0; i < people().size(); ++i) {
            who = i;
            for (const auto& a : actions()) set(*a, false);
            walk(false);
        }
        for (const keyCode k : {keyCode::W, keyCode::A, keyCode::S, keyCode::D, keyCode::Mouse0}) hands.release(k);
        for (const char* axis : {"Horizontal X1", "Vertical Y1", "Mouse X1", "Mouse Y1"}) hands.setAxis(axis, 0);
    }

    void click(const sceneObject& control) {
        const vector3 at = control.transform.position();
        hands.placeMouse({at.x, at.y}), frames(2);
        hands.press(keyCode::Mouse0), frames(2);
        hands.release(keyCode::Mouse0), frames(2);
    }

    void clickAnything() {
        std::vector<ref<uiControl>> all;
        for (const auto& c : world().all<uiControl>())
            if (c->canBeUsed()) all.push_back(c);
        for (int i = 0; i < 3; ++i)
            if (const auto one = any(all); one && one->canBeUsed())
                told += " " + one->object().path(), click(one->object()), frames(below(10));
    }

    void goTo(vector3 place, rotation facing) {
        gameManager::prepareTeleport(&body());
        gameManager::teleport(&body(), place, facing);
    }

    /// To one of the five nearest: so he comes back, and meets his friend there.
    template <class T>
    void goTo() {
        auto all = world().all<T>();
        if (all.empty() || !isFree()) return;
        const auto far = [this](const auto& thing) { return distance(thing->object().transform.position(), here); };
        std::ranges::sort(all, {}, far);
        all.resize(std::min<std::size_t>(all.size(), 5));
        const auto thing = any(all);
        told += " " + thing->object().path();
        const vector3 there = thing->object().transform.position();
        vector3 spot;
        const float turn = static_cast<float>(below(8)) * 45;
        if (!findNearestWalkable(there + rotation::fromEuler(0, turn, 0) * vector3::forward, 3, spot)) return;
        const vector3 way = projectOnPlane(there - spot, vector3::up);
        goTo(spot + vector3::up * 0.05f, length(way) > 0.1f ? rotation::looking(way) : rotation()), frames(10);
    }

    std::vector<deed> deeds() {
        std::vector<deed> all;
        const auto does = [&](int share, const char* name, auto act) { all.push_back({share, name, act}); };
        const auto press = [this](bool goesDown, bool comesUp) {
            const auto key = any(actions());
            if (!key) return;
            told += " " + key->Name;
            if (goesDown) set(*key, true);
            if (goesDown && comesUp) frames(2);
            if (comesUp) set(*key, false);
        };
        does(14, "taps", [=] { press(true, true); });
        does(8, "presses", [=] { press(true, false); });
        does(6, "lets go", [=] { press(false, true); });
        does(6, "walks", [this] { walk(true); });
        does(3, "stands", [this] { walk(false); });
        does(4, "looks round", [this] { turn(static_cast<float>(below(800)) - 400, static_cast<float>(below(300)) - 150); });
        does(8, "clicks", [this] { clickAnything(); });
        does(8, "uses", [this] { goTo<electronicDevice>(), tap("Use"); });
        does(3, "enters", [this] { goTo<vehicleHUDManager>(), tap("Use"); });
        does(4, "takes", [this] { goTo<pickUpObject>(), tap("Use"); });
        does(4, "goes into", [this] { goTo<eventTriggerSystem>(); });
        does(12, "gets free", [this] { getFree(below(12)); });
        does(1, "loses or gets a gamepad", [this] { below(2) ? hands.disconnectGamepad() : hands.connectGamepad(); });

        const auto happens = [&](int share, const char* name, auto act) {  // and costs him nothing
            const auto inPlay = [=, this] {
                if (!isPaused() && body().isActiveInScene()) act();
            };
            all.push_back({share, name, inPlay, true});
        };
        happens(2, "is given", [this] {
            const std::string thing = any(std::vector<std::string>{"Sword", "Axe", "Shield", "Bread", "Key", "Grenade", "Rifle Ammo"});
            told += " " + thing, of<inventoryManager>()->tryToPickUpObjectByName(thing);
        });
        happens(2, "fights by", [this] {
            const std::string mode = any(of<playerStatesManager>()->playersMode)->nameMode;
            told += " " + mode, of<playerStatesManager>()->setPlayerModeByName(mode);
        });
        happens(2, "chooses", [this] {
            const std::string ability = any(of<playerAbilitiesSystem>()->abilityInfoList)->Name;
            told += " " + ability, of<playerAbilitiesSystem>()->chooseToUse(ability);
        });
        happens(2, "becomes a ball, or himself", [this] { of<playerSphereModeSystem>()->toggleSphereModeActiveState(); });
        happens(2, "falls", [this] { of<ragdollActivator>()->pushCharacterWithoutForce(); });
        happens(1, "is thrown", [this] { applyDamage::pushCharacter(&body(), {12, 8, 5}); });
        happens(1, "dissolves", [this] { body().getOrAdd<dissolveObject>()->activateDissolve(&body()); });
        happens(2, "dies", [this] { of<health>()->killCharacter(); });
        happens(2, "loses or gets his weight", [this] {
            if (isFree()) of<gravitySystem>()->setZeroGravityModeOnState(!he().isPlayerOnZeroGravityMode());
        });
        happens(1, "falls to the side", [this] {
            if (isFree()) of<gravitySystem>()->changeGravityDirectionDirectly(vector3::right, false);
        });
        happens(1, "destroys", [this] {
            const auto vehicle = any(world().all<vehicleHUDManager>());
            if (vehicle) told += " " + vehicle->object().path(), vehicle->damageVehicle(1000);
        });
        happens(1, "loses or gets his friend", [this] {
            if (starts.size() == 2 && he().isPlayerOnGround()) setPeopleCount(people().size() == 2 ? 1 : 2);
        });
        happens(1, "is switched off", [this] { body().setActive(false); });
        happens(1, "saves and loads", [this] {
            if (!world().first<playerCharactersManager>()->anyCharacterDead()) saveAndLoad(), seconds(0.6f);
        });
        return all;
    }

    void begin(const char* where, int game = 0) {
        world().clear(true);
        std::filesystem::remove_all(persistentFolder() + "/Save");
        std::filesystem::remove_all(persistentFolder() + "/Input");
        gamePreferences().removeAll();
        setScreenSize(1280, 720);
        hands.connectGamepad();
        scene = where;
        loadScene(findOrListScene(where));
        seconds(1);
        starts.clear();
        for (const auto& p : people()) starts.push_back(p->playerControllerSceneObject->transform.position());
        who = 0;
        wasOnFixedView = he().isLockedCameraStateActive();
        dice.seed(static_cast<unsigned>(game));
        const auto thing = any(world().all<electronicDevice>());
        here = thing ? thing->object().transform.position() : starts.front();
        heavy.clear();
        for (const auto& b : world().all<rigidBody>())
            if (b->useGravity && !b->isKinematic) heavy.push_back(b);
    }

    void act(const step& s) {
        dice.seed(s.seed);
        if (people().empty()) {  // he has left
            told += " (is at home)";
            if (const auto goOn = world().find("menu/first/entries/continue"); goOn && goOn->isActive() && below(2))
                goOn->get<uiButton>()->click();
            else loadScene(findOrListScene(scene));
            seconds(1);
            return;
        }
        who = dice() % people().size();
        const auto all = deeds();
        int sum = 0;
        for (const deed& d : all) sum += d.share;
        int chosen = below(static_cast<std::size_t>(sum));
        for (const deed& d : all)
            if ((chosen -= d.share) < 0) {
                told += "\n  " + std::to_string(who + 1) + " " + d.name;
                auto had = possessions();
                std::erase_if(had, [](const auto& its) { return its.first.ends_with("Ammo") || its.first == "Grenade"; });  // a key is down
                const int wasIn = currentSceneIndex();
                d.act();
                frames(s.frames);
                if (!d.costsNothing || currentSceneIndex() != wasIn || who >= people().size()) break;
                if (const std::string lost = changed(had, false); !lost.empty()) wrong += d.name + (":" + lost) + " ";
                break;
            }
    }

    /// One thing that he would do to be free again, with empty hands. False: he is.
    bool getFree(int tries) {
        const auto menus = of<menuPause>();
        const auto photos = of<photoModeSystem>();
        const auto ball = of<playerSphereModeSystem>();
        const auto gravity = of<gravitySystem>();
        const auto talks = of<dialogSystem>();
        const auto blade = of<grabbedObjectMeleeAttackSystem>();
        const auto rig = people()[who]->playerCameraManager;
        if (!body().isActiveInScene()) body().setActive(true);
        else if (isPaused() && !menus->dead) tap("Pause");
        else if (he().isPlayerDead()) {
            if (const auto goOn = menus->object().transform.find("death/entries/goOn"); goOn && goOn->object().isActiveInScene())
                goOn->object().get<uiButton>()->click();
            else if (tries > 6) tap("Pause");  // leads back from a question
        } else if (photos && photos->photoModeActive) tap("Photo Mode");
        else if (talks && talks->dialogActive) talks->closeDialog();
        else if (menus->isAnyMenuOpen()) tap("Pause");
        else if (ball && ball->usingSphereMode) ball->setSphereModeActiveState(false);
        else if (he().isActionActive()) tap("Jump");  // he hangs on a ledge
        else if (!isFree()) tap(he().isPlayerDriving() || tries % 4 < 3 ? "Use" : "Pause");
        else if (he().isPlayerOnZeroGravityMode()) gravity->setZeroGravityModeOnState(false);
        else if (!gravity->isUsingRegularGravity() || gravity->isPlayerSearchingGravitySurface()) tap("Regular Gravity");
        else if (blade && blade->cuttingModeActive) tap("Aim Cut");
        else if (he().isPlayerLookingAtTarget()) tap("Lock On");
        else if (he().isCrouching()) tap("Crouch");
        else if (rig->isFirstPersonActive()) tap("Change View");
        else return false;
        return true;
    }

    void comeBack() {
        if (people().empty()) loadScene(findOrListScene(scene)), seconds(1);
        who = 0;
        if (people().size() < starts.size()) goTo(starts[0], {}), setPeopleCount(2);  // he comes beside the first one, who may fall
        hands.connectGamepad();
        letGoOfKeys(), seconds(0.5f);
        for (int tries = 0, freeFor = 0; tries < 30 && freeFor < 2; ++tries) {
            bool areFree = true;
            for (who = 0; who < people().size(); ++who) {
                if (!he().isPlayerDead()) of<health>()->setInvincibleStateDuration(60);  // foes go on
                if (getFree(tries)) areFree = false;
            }
            who = 0;
            if (gameTime().scale != 1 && !isPaused()) tap("Slow Motion");
            seconds(1);
            freeFor = areFree ? freeFor + 1 : 0;
        }
        for (who = 0; who < people().size(); ++who)
            of<playerStatesManager>()->letGoOfEverything(), of<playerStatesManager>()->setPlayerModeByName("Weapons");
        seconds(1.5f);
    }

    std::map<std::string, int> possessions() const {
        std::map<std::string, int> all;
        if (const auto money = of<currencySystem>()) all["coins"] = money->currentMoneyAmount;
        if (const auto pockets = of<inventoryManager>())
            for (const auto& t : pockets->inventoryList)
                if (t->amount > 0) all[t->Name] += t->amount;
        return all;
    }

    /// What has become less since then, and more.
    std::string changed(const std::map<std::string, int>& before, bool countsGains = true) const {
        std::string all;
        auto difference = possessions();
        for (const auto& [thing, amount] : before) difference[thing] -= amount;
        for (const auto& [thing, amount] : difference)
            if (amount < 0 || (amount && countsGains)) all += " " + std::to_string(amount) + " " + thing + ";";
        return all;
    }

    /// At the place where he began, with empty hands.
    std::string faults() {
        std::string found;
        const auto note = [&](const char* what, bool is) {
            if (is) found += std::to_string(who + 1) + " " + what + "; ";
        };
        for (who = 0; who < people().size(); ++who) {
            const transform &his = body().transform, &eye = people()[who]->playerCameraManager->mainCamera->object().transform;
            const vector3 cameFrom = his.position();
            note("has fallen out of the world", !isFinite(cameFrom) || cameFrom.y < -100);
            goTo(starts[who], {}), seconds(1.5f);
            note("is dead", he().isPlayerDead());
            note("is kept by something", he().isUsingDevice() || he().isPlayerDriving() || he().isActionActive());
            note("has a menu open", he().isPlayerMenuActive() || of<menuPause>()->isAnyMenuOpen());
            note("touches nothing", !he().isMainColliderEnabled() || he().getRigidbody()->isKinematic);
            note("does not stand", !he().isPlayerOnGround());
            note("has slow time", gameTime().scale != 1);
            note("sees what a place shows him that he has left", he().isLockedCameraStateActive() && !wasOnFixedView);
            note("is not seen", !he().getGravityCenter()->object().isActive() || distance(his.position(), eye.position()) < 0.5f);
            note("does not see", !eye.object().isActiveInScene());

            bool walks = false, turns = he().isLockedCameraStateActive();
            for (int i = 0; i < 3 && !(walks && turns); ++i) {  // somebody may stand in his way
                const vector3 place = his.position(), side = eye.right();
                walk(true), seconds(0.8f), walk(false), seconds(0.6f);
                walks |= distance(place, his.position()) > 2;
                turn(300), seconds(0.5f);
                turns |= distance(side, eye.right()) > 0.1f;
            }
            note("does not walk", !walks);
            note("does not turn", !turns);
            const float floor = his.position().y;
            float height = 0;
            set(*action("Jump"), true);
            for (int i = 0; i < 20; ++i) seconds(0.034f), height = std::max(height, his.position().y - floor);
            set(*action("Jump"), false), seconds(0.6f);
            note("does not jump", height < 1);
            tap("Pause"), seconds(0.3f);
            note("has no menu", !of<menuPause>()->gamePaused);
            tap("Pause"), seconds(0.3f);
            note("stays in the menu", of<menuPause>()->gamePaused);
        }
        return found;
    }

    std::string whatHangsInTheAir() const {
        std::string found;
        for (const auto& b : heavy) {
            if (!b || !b->object().isActiveInScene() || b->object().getAbove<health>()) continue;  // people, and what they carry
            const auto vehicle = b->object().get<vehicleHUDManager>();
            if ((!b->useGravity || b->isKinematic) && !(vehicle && vehicle->vehicleIsDestroyed())) found += b->object().path() + " hangs; ";
        }
        return found;
    }

    std::string whatLoadingChanges() {
        std::vector<std::map<std::string, int>> before;
        for (who = 0; who < people().size(); ++who) before.push_back(possessions());
        saveAndLoad(), seconds(1);
        std::string wrong;
        for (who = 0; who < std::min(people().size(), before.size()); ++who)
            if (const std::string change = changed(before[who]); !change.empty())
                wrong += std::to_string(who + 1) + " has in the loaded game" + change + " ";
        return wrong;
    }

    std::string whatIsWrong(const char* where, int game, const std::vector<step>& steps) {
        told.clear(), wrong.clear();
        begin(where, game);
        for (const step& s : steps) act(s);
        comeBack();
        wrong += faults();
        who = 0;
        wrong += whatHangsInTheAir();
        if (wrong.empty() && of<saveGameSystem>()) wrong = whatLoadingChanges();
        return wrong;
    }
};

TEST_F(byChance, heIsFreeWhenAllIsOver) {
    expectAnyLog();
    int first = 0, last = 7;
    if (const char* range = std::getenv("BY_CHANCE")) ASSERT_EQ(std::sscanf(range, "%d-%d", &first, &last), 2);
    for (int game = first; game <= last; ++game) {
        std::mt19937 seeds(static_cast<unsigned>(game));
        std::vector<step> steps;
        for (int i = 0; i < stepCount; ++i)
            steps.push_back({static_cast<unsigned>(seeds()), 0}),
                    steps.back().frames = 1 + static_cast<int>(seeds() % (seeds() % 2 ? 8 : 60));
        const char* where = scenes[game % std::size(scenes)];
        playAt(std::array{60.f, 30.f, 144.f}[game % 3]);
        std::string wrong = whatIsWrong(where, game, steps);
        if (std::getenv("BY_CHANCE")) std::fprintf(stderr, "game %d %s: %s\n", game, where, wrong.c_str());
        if (wrong.empty()) continue;
        for (std::size_t part = steps.size() / 2; part; part /= 2)
            for (std::size_t i = 0; i + part <= steps.size();) {
                auto fewer = steps;
                fewer.erase(fewer.begin() + static_cast<std::ptrdiff_t>(i), fewer.begin() + static_cast<std::ptrdiff_t>(i + part));
                if (const std::string still = whatIsWrong(where, game, fewer); still.empty()) i += part;
                else steps = fewer, wrong = still;
            }
        whatIsWrong(where, game, steps);
        ADD_FAILURE() << "Game " << game << ", " << where << ": " << wrong << told;
    }
}
