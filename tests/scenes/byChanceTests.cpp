#include "abilities/abilities/abilityInfo.h"
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/zeroGravityRoomSystem.h"
#include "core/behaviours/eventTriggerSystem.h"
#include "core/playerSphereModeSystem.h"
#include "core/playerStatesManager.h"
#include "damage/applyDamage.h"
#include "damage/breaking/dissolveObject.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/deviceStringAction.h"
#include "devices/world/placementSlot.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryObject.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "inventory/pickups/pickUpObject.h"
#include "inventory/pickups/progressionPickups.h"
#include "inventory/trade/currencySystem.h"
#include "inventory/trade/inventoryBankManager.h"
#include "inventory/trade/inventoryBankSystem.h"
#include "melee/grab/grabPhysicalObjectSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "online/MultiplayerManager.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/network/room.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/storage/files.h"
#include "platform/storage/preferences.h"
#include "save/checkpointElement.h"
#include "save/levelManagerIngame.h"
#include "tests/scenes/otherGame.h"
#include "tests/scenes/playedByChance.h"
#include "tests/support/ownProcess.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include <fstream>
#include <map>
#include <set>

/// Somebody presses anything and anything happens to him, alone or with a friend, in every scene that one plays. When all of it
/// is over, he is free, sees, and goes on with what he has, also in a saved game. Who has built something adds it to the deeds,
/// and lets some hundred games run once: BY_CHANCE=0-500 tells which of them fail, BY_CHANCE=17 the fewest steps that lead to it.
class byChance : public playedByChance {
protected:
    static constexpr std::array scenes{"playground", "arenaForTwo", "valley", "playgroundForTwo", "arena", "valleyForTwo", "island",
            "gardenForTwo", "room", "twoCharacters"};
    static constexpr int stepCount = 40;
    static constexpr const char* otherFolder = "/other";

    using amounts = std::map<std::string, int>;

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

    std::string wrong, scene;
    amounts expected;                                                // in all; empty: nobody knows
    std::set<std::string> ofFoes;                                    // things that they have had
    std::string asNew;                                               // what he can't do in his first second, either
    rotation ahead;                                                  // there, too
    std::vector<vector3> starts;                                     // of each player
    std::unique_ptr<otherGame> other;                                // whose player he meets in a room
    std::vector<std::pair<ref<rigidBody>, ref<sceneObject>>> heavy;  // what falls when it is let go, and where it belongs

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
        does(8, "clicks", [this] {
            for (int i = 0; i < 3; ++i) clickAnything();
        });
        does(2, "drags", [this] { clickAnything(true); });
        does(10, "uses", [this] {
            if (goTo<deviceStringAction>()) tap("Use");
        });
        does(3, "enters", [this] {
            if (goTo<vehicleHUDManager>()) tap("Use");
        });
        does(3, "takes", [this] {
            if (goTo<pickUpObject>()) tap("Use");
        });
        does(4, "grabs", [this] {
            if (goTo<grabPhysicalObjectSystem>()) tap("Grab Object");
        });
        does(2, "trades", [this] {
            if (goTo<inventoryBankSystem>()) tap("Use"), seconds(0.5f), clickAnything(), clickAnything(true), clickAnything();
        });
        does(4, "goes into", [this] { goTo<eventTriggerSystem>(0); });
        does(2, "goes through", [this] { goTo<checkpointElement>(0); });
        does(8, "strikes at", [this] {
            if (!(below(2) ? goTo<health>(1.5f) : goTo<rigidBody>(4))) return;
            if (below(2)) fightAnyhow(), frames(30);
            if (below(2)) tap("Next Power");
            tap(anyOf({"Attack", "Block Attack", "Throw Blade", "Kick", "Lift Objects", "Hook", "Ability", "Other Side Of Power",
                        "Launcher"}),
                    2 + below(40));
        });
        does(areOneHumans() ? 8 : 0, "becomes another one", [this] { tap("Next Character"); });
        does(1, "photographs", [this] { tap("Photo Mode"), frames(below(60)), tap("Take Photo"); });
        does(12, "gets free", [this] { getFree(below(12)); });
        does(1, "loses or gets a gamepad", [this] { below(2) ? hands.disconnectGamepad() : hands.connectGamepad(); });

        const auto happens = [&](int share, const char* name, auto act) {  // and costs him nothing
            const auto inPlay = [=, this] {
                if (!isPaused() && body().isActiveInScene()) act();
            };
            all.push_back({share, name, inPlay, true});
        };
        const auto give = [this](const std::string& thing, int amount) {
            expected[thing] += std::max(of<inventoryManager>()->tryToPickUpObjectByName(thing, amount), 0);
        };
        happens(2, "is given", [=, this] { give(anyOf({"Sword", "Axe", "Shield", "Bread", "Key", "Grenade", "Rifle Ammo"}), 1); });
        happens(1, "fills his pockets", [=, this] {
            for (const char* thing : {"Bread", "Key", "Grenade", "Sword", "Axe", "Shield"})
                for (int i = 0; i < 30 && !of<inventoryManager>()->isInventoryFull(); ++i) give(thing, 60);
        });
        happens(2, "fights by", [this] { fightAnyhow(); });
        happens(2, "chooses", [this] {
            const std::string ability = any(of<playerAbilitiesSystem>()->abilityInfoList)->Name;
            told += " " + ability, of<playerAbilitiesSystem>()->chooseToUse(ability);
        });
        happens(2, "becomes a ball, or himself", [this] {
            if (!of<photoModeSystem>()->photoModeActive) of<playerSphereModeSystem>()->toggleSphereModeActiveState();
        });
        happens(2, "falls", [this] { of<ragdollActivator>()->pushCharacterWithoutForce(); });
        happens(1, "is thrown", [this] { applyDamage::pushCharacter(&body(), {12, 8, 5}); });
        happens(areOneHumans() ? 0 : 1, "dissolves", [this] { body().getOrAdd<dissolveObject>()->activateDissolve(&body()); });
        happens(2, "dies", [this] { of<health>()->killCharacter(); });
        happens(2, "loses or gets his weight", [this] {
            if (isFree()) of<gravitySystem>()->setZeroGravityModeOnState(!he().isPlayerOnZeroGravityMode());
        });
        happens(1, "falls to the side", [this] {
            if (isFree() && of<gravitySystem>()->gravityPowerEnabled)  // and can come down again
                of<gravitySystem>()->changeGravityDirectionDirectly(vector3::right, false);
        });
        happens(1, "destroys", [this] {
            const auto vehicle = any(world().all<vehicleHUDManager>());
            if (vehicle) told += " " + vehicle->object().path(), vehicle->damageVehicle(1000);
        });
        happens(2, "loses or gets his friend", [this] {
            if (starts.size() != 2 || areOneHumans() || !he().isPlayerOnGround()) return;
            setPeopleCount(people().size() == 2 ? 1 : 2);
            expected.clear();  // his things go with him
        });
        happens(1, "is switched off", [this] { body().setActive(false); });

        happens(2, "goes on", [this] {
            if (world().first<playerCharactersManager>()->anyCharacterDead()) return;
            const auto rooms = world().first<MultiplayerManager>();
            const std::string from = rooms ? "the room" : anyOf({"a saved game", "a ring", "home", "elsewhere"});
            const auto saves = of<saveGameSystem>();
            if (rooms) leaveAndJoinOthers();
            else if (from == "a saved game") saveAndLoad();
            else if (from == "home") of<menuPause>()->confirmGoToHomeMenu(), seconds(0.2f), leaveHome();
            else if (from == "a ring")
                saves->saveGameCheckpoint(nullptr, 1, currentSceneIndex(), true, false), saves->reloadLastCheckpoint();
            else if (const auto way = any(world().all<levelManagerIngame>())) way->setCurrentPlayerAndActivateChangeOfLevel(&body());
            seconds(0.6f);
            expected.clear();  // what lay there lies there again
        });
        return all;
    }

    void fightAnyhow() {
        const std::string mode = any(of<playerStatesManager>()->playersMode)->nameMode;
        told += " " + mode, of<playerStatesManager>()->setPlayerModeByName(mode);
    }

    void leaveHome() {
        if (const auto goOn = world().find("menu/first/entries/continue"); goOn && goOn->isActive()) goOn->get<uiButton>()->click();
        else if (currentSceneIndex() != findOrListScene(scene)) loadScene(findOrListScene(scene));
        seconds(0.6f);
        if (const auto rooms = world().first<MultiplayerManager>(); rooms && people().empty()) joinOthers();
    }

    void joinOthers() {
        if (!room::isConnectingOrConnected()) world().first<MultiplayerManager>()->Connect();
        while (threadCount() > 1) std::this_thread::yield();  // one looks up the address
        for (int i = 0; i < 3000 && people().empty(); ++i) frames(1);
        seconds(0.6f);
    }

    void leaveAndJoinOthers() { world().first<MultiplayerManager>()->MineDisconnect(), seconds(0.5f), joinOthers(); }

    /// In a room another one does as he likes, too.
    void arrive(int game) {
        if (!starts.empty()) return;
        playAt(otherGame::rate);
        other = std::make_unique<otherGame>([=, this] {
            setPersistentFolder(persistentFolder() + otherFolder);
            std::filesystem::create_directory(persistentFolder());
            for (unsigned i = 0;; ++i) act({static_cast<unsigned>(game) * 1000 + i, 30});
        });
        joinOthers();
        if (!people().empty()) starts = {body().transform.position()};
    }

    static void forgetWhatWasSaved() {
        for (const char* kept : {"/Save", "/Input", "/preferences.json"}) std::filesystem::remove_all(persistentFolder() + kept);
    }

    /// One key leads from one to the other: no shipped scene has such. Where it lies, as seen from the others.
    static std::string writeTwoCharacters() {
        std::ofstream(persistentFolder() + "/twoCharacters.json") << R"({ "objects": [
            { "name": "yard", "template": "playground/yard", "children": [
                { "name": "travel", "children": [ { "name": "way", "active": false }, { "name": "station", "active": false } ] } ] },
            { "name": "players", "children": [ { "name": "player", "template": "playgroundPlayer", "localPosition": [0, 0, -9] },
                { "name": "second", "template": "playgroundPlayer", "localPosition": [2, 0, -9] } ],
              "playerCharactersManager": { "searchPlayersAtStart": true, "mainCharacter": "player", "extraCharacterList": ["second"],
                "setCurrentCharacterToControlAndAIAtStart": true, "cameraStatesList": [ { "Name": "1 Player", "cameraInfoList": [ {}, {} ] } ] } },
            { "name": "actions", "template": "input/actions" }, { "template": "slowMotion" },
            { "template": "managers/game", "gameManager": { "charactersManager": "scene:players", "mainPlayerSceneObject": "scene:players/player/body",
                "mainPlayerCameraSceneObject": "scene:players/player/rig", "currentPlayerCamera": "scene:players/player/rig",
                "mainCamera": "scene:players/player/rig/pivot/holder/camera" } } ] })";
        return std::filesystem::relative(persistentFolder(), dataFolder() + "/scenes").string() + "/twoCharacters";
    }

    void begin(const std::string& where) {
        forgetWhatWasSaved();
        hands.connectGamepad();
        scene = where == "twoCharacters" ? writeTwoCharacters() : where;
        loadScene(findOrListScene(scene));
        seconds(1);
        for (const auto& p : people()) starts.push_back(p->playerControllerSceneObject->transform.position());
        asNew = inOwnProcess(60, [this] {
            arrive(0);
            return faults();
        });
        for (const auto& b : world().all<rigidBody>())
            if (b->useGravity && !b->isKinematic) heavy.emplace_back(b, b->object().parent());
    }

    void act(const step& s) {
        dice.seed(s.seed);
        if (people().empty()) return told += "\n  (is at home)", leaveHome();
        who = dice() % people().size();
        if (areOneHumans()) who = static_cast<std::size_t>(world().first<playerCharactersManager>()->currentCharacterToControlIndex);
        const auto all = deeds();
        int sum = 0;
        for (const deed& d : all) sum += d.share;
        int chosen = below(static_cast<std::size_t>(sum));
        const deed& d = *std::ranges::find_if(all, [&](const deed& one) { return (chosen -= one.share) < 0; });
        told += "\n  " + std::to_string(who + 1) + " " + d.name;
        writeDown();
        const auto had = lasting(possessions());
        expected = everything();
        const auto place = world().first<playerCharactersManager>();
        try {
            d.act();
        } catch (const std::exception&) {
            if (!other) throw;
            told += " (a body that is gone)";  // in a room he dies and comes back meanwhile
        }
        frames(s.frames);
        if (!d.costsNothing || who >= people().size()) return;
        if (!of<inventoryManager>()->isInitialized()) return;  // in a room his next body has just come
        if (const std::string lost = difference(had, possessions(), false); !lost.empty()) wrong += d.name + (":" + lost) + " ";
        auto now = everything();
        if (!place || expected.empty() || room::isConnected()) return;                    // another place has others, who take things
        for (const std::string& thing : ofFoes) now.erase(thing), expected.erase(thing);  // they drop them
        if (const std::string moved = difference(lasting(expected), lasting(now)); !moved.empty())
            wrong += d.name + (", and in all:" + moved) + " ";
    }

    /// For whoever asks after a crash.
    void writeDown() const { std::ofstream(persistentFolder() + "/told") << told; }

    static std::string whatWasTold(const std::string& folder = {}) { return readFile(persistentFolder() + folder + "/told").value_or(""); }

    void comeBack() {
        if (other && !world().first<MultiplayerManager>()) loadScene(findOrListScene(scene)), seconds(0.6f);
        if (people().empty()) leaveHome();
        if (currentSceneIndex() != findOrListScene(scene))
            if (const auto way = world().first<levelManagerIngame>(); way && way->spawPlayerPositionTransform)
                starts.assign(starts.size(), way->spawPlayerPositionTransform->position()),
                        ahead = way->spawPlayerPositionTransform->rotation();
        who = 0;
        if (people().empty()) return void(wrong += "nobody plays; ");
        if (people().size() < starts.size()) goTo(starts[0], ahead), setPeopleCount(2);  // he comes beside the first one, who may fall
        hands.connectGamepad();
        letGoOfKeys(), seconds(0.5f);
        std::string keepsHim;
        for (int tries = 0, freeFor = 0; tries < 30 && freeFor < 2; ++tries) {
            keepsHim.clear();
            if (people().empty()) leaveHome();
            for (who = 0; who < people().size(); ++who) {
                if (isLeftDead()) continue;
                become(who);
                if (!he().isPlayerDead()) of<health>()->setInvincibleStateDuration(60);  // foes go on
                if (const std::string from = getFree(tries); !from.empty())
                    keepsHim += std::to_string(who + 1) + " is kept by " + from + "; ";
            }
            who = 0;
            if (gameTime().scale != 1 && !isPaused()) tap("Slow Motion");
            seconds(1);
            freeFor = keepsHim.empty() ? freeFor + 1 : 0;
        }
        wrong += keepsHim;
        for (who = 0; who < people().size(); ++who)
            of<playerStatesManager>()->letGoOfEverything(), of<playerStatesManager>()->setPlayerModeByName("Weapons");
        seconds(1.5f);
    }

    amounts possessions() const {
        amounts all;
        const auto count = [&all](const auto& list) {
            for (const auto& t : list)
                if (t->amount > 0) all[t->Name] += t->amount;
        };
        if (const auto money = of<currencySystem>()) all["coins"] = money->currentMoneyAmount;
        if (const auto pockets = of<inventoryManager>()) count(pockets->inventoryList);
        if (const auto bank = world().first<inventoryBankManager>()) count(bank->bankInventoryList);
        if (const auto weapons = of<playerWeaponsManager>())
            for (const auto& w : weapons->getPlayerWeaponList())
                if (w->weaponEnabled && w->getWeaponSystemName() != "Flashlight")
                    all["its " + w->getWeaponSystemName() + " Ammo"] = w->weaponSystemManager->getProjectilesInMagazine();
        return all;
    }

    /// Of all players, and what lies there to be taken.
    amounts everything() {
        amounts all;
        std::set<const sceneObject*> worn;  // and counted
        for (const auto& p : people()) {
            for (const auto& item : of<inventoryManager>(*p)->inventoryList) all[item->Name] += item->amount;
            if (const auto purse = of<currencySystem>(*p)) all["coins"] += purse->currentMoneyAmount;
            if (const auto blades = of<meleeWeaponsGrabbedManager>(*p))
                for (const auto& blade : blades->meleeWeaponGrabbedInfoList) worn.insert(blade->weaponStored.get());
        }
        for (const auto& item : world().all<inventoryObject>()) {
            const sceneObject& thing = item->object();
            const auto pickup = thing.get<pickUpObject>();
            auto owner = thing.getAbove<playerController>();
            if (!owner && thing.parent()) owner = thing.parent()->getBelow<playerController>();
            if (owner && owner->isPlayerDriving()) owner = nullptr;  // his car stands beside it
            const bool isFoes = owner && owner->isCharacterUsedByAI();
            if (isFoes) ofFoes.insert(item->completeInfo()->Name);
            if (worn.contains(&thing) || isFoes || (pickup && !pickup->isAvailable())) continue;
            all[item->completeInfo()->Name] += pickup ? static_cast<int>(pickup->getAmountPicked()) : 1;
        }
        for (const auto& coins : world().all<moneyPickup>())
            if (const auto pickup = coins->mainPickupObject; pickup->isAvailable() || pickup->touched) all["coins"] += pickup->amount;
        return all;
    }

    /// Without what is used up while a key is down.
    static amounts lasting(amounts all) {
        std::erase_if(all, [](const auto& its) { return its.first.ends_with("Ammo") || its.first == "Grenade"; });
        return all;
    }

    /// What has become less, and more.
    static std::string difference(const amounts& before, amounts after, bool countsGains = true) {
        std::string all;
        for (const auto& [thing, amount] : before) after[thing] -= amount;
        for (const auto& [thing, amount] : after)
            if (amount < 0 || (amount && countsGains)) all += " " + std::to_string(amount) + " " + thing + ";";
        return all;
    }

    /// At the place where he began, with empty hands.
    std::string faults() {
        std::string found;
        const auto note = [&](const char* what, bool is) {
            const std::string fault = std::to_string(who + 1) + " " + what + "; ";
            if (is && asNew.find(fault) == asNew.npos) found += fault;
        };
        for (who = 0; who < people().size(); ++who) {
            if (isLeftDead()) continue;
            become(who);
            const transform &his = body().transform, &eye = people().at(who)->playerCameraManager->mainCamera->object().transform;
            const vector3 cameFrom = his.position();
            note("has fallen out of the world", !isFinite(cameFrom) || cameFrom.y < -100);
            goTo(starts[who], ahead), seconds(1.5f);
            note("is dead", he().isPlayerDead());
            note("is kept by something", he().isUsingDevice() || he().isPlayerDriving() || he().isActionActive());
            note("has a menu open", he().isPlayerMenuActive() || of<menuPause>()->isAnyMenuOpen());
            note("touches nothing", !he().isMainColliderEnabled() || he().getRigidbody()->isKinematic);
            note("does not stand", !he().isPlayerOnGround());
            note("has slow time", gameTime().scale != 1);
            note("sees what a place shows him that he has left", he().isLockedCameraStateActive());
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
            rayHit before;
            const bool isBarred = findSolid(his.position() + vector3::up, his.forward(), before, 1);
            note(isBarred ? "does not walk, since something stands before him" : "does not walk", !walks);
            note("does not turn", !turns);
            const float floor = his.position().y;
            float height = 0;
            set(*action("Jump"), true);
            for (int i = 0; i < 20; ++i) seconds(0.034f), height = std::max(height, his.position().y - floor);
            set(*action("Jump"), false), seconds(0.6f);
            note("does not jump", height < 1);
            const auto weapons = of<playerWeaponsManager>();
            if (weapons && weapons->checkIfWeaponsAvailable()) {  // behind his blades and shields
                for (int i = 0; i < 9 && !weapons->isUsingWeapons(); ++i) tap("Next Weapon"), seconds(1.5f);
                note("does not draw his weapon", !weapons->isUsingWeapons());
                weapons->drawOrKeepWeapon(false), seconds(1.5f);
                note("does not put his weapon away", weapons->isUsingWeapons());
            }
            for (int i = 0; i < 15 && he().isPlayerDead(); ++i) seconds(1);  // a foe may have thrown him over
            tap("Inventory"), seconds(0.3f);
            note("finds no pockets", !he().isPlayerMenuActive());
            tap(hasKeyboard() ? "Inventory" : "Leave Menu"), seconds(0.3f);  // in his pockets a D-pad chooses
            note("stays in his pockets", he().isPlayerMenuActive());
            tap("Pause"), seconds(0.3f);
            note("has no menu", !of<menuPause>()->gamePaused);
            tap("Pause"), seconds(0.3f);
            note("stays in the menu", of<menuPause>()->gamePaused);
        }
        who = 0;
        return found;
    }

    std::string whatHangsInTheAir() const {
        std::string found;
        for (const auto& [b, place] : heavy) {
            if (!b || !b->object().isActiveInScene() || b->object().parent() != place) continue;  // carried, or put into its place
            if (b->object().getAbove<health>()) continue;
            const auto holdsIt = [&b](const auto& room) { return room->objectInsideRoom(&b->object()); };
            if (std::ranges::any_of(world().all<zeroGravityRoomSystem>(), holdsIt)) continue;
            const auto takesIt = [&b](const auto& slot) {
                return slot->objectPlaced && distance(slot->object().transform.position(), b->object().transform.position()) < 0.3f;
            };
            if (std::ranges::any_of(world().all<placementSlot>(), takesIt)) continue;
            const auto vehicle = b->object().get<vehicleHUDManager>();
            if ((!b->useGravity || b->isKinematic) && !(vehicle && vehicle->vehicleIsDestroyed())) found += b->object().path() + " hangs; ";
        }
        return found;
    }

    /// Into a saved game, or into the room again, where nobody begins with less than the others.
    std::string whatGoingOnChanges() {
        std::vector<amounts> before;
        for (who = 0; who < people().size(); ++who) before.push_back(possessions());
        who = 0;
        if (world().first<MultiplayerManager>()) leaveAndJoinOthers();
        else if (of<saveGameSystem>()) saveAndLoad(), seconds(1);
        std::string wrong;
        for (who = 0; who < std::min(people().size(), before.size()); ++who)
            if (const std::string change = difference(before[who], possessions(), !other); !change.empty())
                wrong += std::to_string(who + 1) + " has when he goes on" + change + " ";
        return wrong;
    }

    /// And then what was done, each deed in a line. Empty: nothing is wrong.
    std::string whatIsWrong(int game, const std::vector<step>& steps) {
        forgetWhatWasSaved();
        const std::string found = inOwnProcess(60, [&] {
            try {
                play(game, steps);
            } catch (const std::exception& why) { wrong += why.what() + std::string("; "); }
            writeDown();
            return wrong;
        });
        return found.empty() ? found : found + whatWasTold();
    }

    void play(int game, const std::vector<step>& steps) {
        arrive(game);
        if (!other) playAt(std::array{60.f, 30.f, 144.f}[game % 3]);
        dice.seed(static_cast<unsigned>(game));
        const auto thing = any(world().all<deviceStringAction>());
        here = thing ? thing->object().transform.position() : starts.front();
        for (const step& s : steps) act(s);
        playAt(30);  // the rest takes long enough
        comeBack();
        if (other && other->isOver()) wrong += "the other game is over; " + whatWasTold(otherFolder) + "\n while here";
        else if (faults().empty()) wrong += whatHangsInTheAir();
        else comeBack(), wrong += faults() + whatHangsInTheAir();  // what passes, such as a foe's blow, is none
        if (wrong.empty()) wrong = whatGoingOnChanges();
    }

    /// Leaves out whatever can be spared.
    std::string withFewestSteps(int game, std::vector<step> steps, std::string wrong) {
        const auto kind = [](const std::string& fault) { return fault.substr(0, fault.find(';')); };
        for (std::size_t part = steps.size() / 2; part; part /= 2)
            for (std::size_t i = 0; i + part <= steps.size();) {
                auto fewer = steps;
                fewer.erase(fewer.begin() + static_cast<std::ptrdiff_t>(i), fewer.begin() + static_cast<std::ptrdiff_t>(i + part));
                if (const std::string still = whatIsWrong(game, fewer); kind(still) != kind(wrong)) i += part;
                else steps = fewer, wrong = still;
            }
        return wrong;
    }

    static std::vector<step> stepsOf(int game) {
        std::mt19937 seeds(static_cast<unsigned>(game));
        std::vector<step> steps;
        for (int i = 0; i < stepCount; ++i)
            steps.push_back({static_cast<unsigned>(seeds()), 0}),
                    steps.back().frames = 1 + static_cast<int>(seeds() % (seeds() % 2 ? 8 : 60));
        return steps;
    }
};

/// All games of a scene go on from its first second.
TEST_F(byChance, heIsFreeWhenAllIsOver) {
    expectAnyLog();
    int first = 0, last = static_cast<int>(scenes.size()) - 1;
    const char* range = std::getenv("BY_CHANCE");
    const bool isOne = range && std::sscanf(range, "%d-%d", &first, &last) == 1;
    if (isOne) last = first;
    for (int place = 0; place < static_cast<int>(scenes.size()); ++place) {
        const auto play = [&] {
            std::string all;
            for (int game = first; game <= last; ++game) {
                if (game % static_cast<int>(scenes.size()) != place) continue;
                if (scene.empty()) begin(scenes[place]);
                std::string wrong = whatIsWrong(game, stepsOf(game));
                if (wrong.empty()) continue;
                if (!range || isOne) wrong = withFewestSteps(game, stepsOf(game), wrong);
                all += "\ngame " + std::to_string(game) + ", " + scene + ": " + wrong;
            }
            return all;
        };
        if (const std::string failed = inOwnProcess(RLIM_INFINITY - 1, play); !failed.empty()) ADD_FAILURE() << failed;
    }
}
