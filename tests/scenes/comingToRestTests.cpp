#include "camera/photoModeSystem.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/behaviours/eventTriggerSystem.h"
#include "core/playerSphereModeSystem.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/scannerSystem.h"
#include "devices/core/usingDevicesSystem.h"
#include "devices/world/ballisticFlight.h"
#include "melee/grab/grabObjects.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/dump.h"
#include "platform/storage/dataTree.h"
#include "save/saveGameSystem.h"
#include "tests/support/testScene.h"
#include "ui/menuPause.h"
#include "ui/menus/pauseOrResumePlayerControllerAndCameraSystem.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "world/dialog/dialogSystem.h"
#include "world/tutorials/playerTutorialSystem.h"
#include <functional>
#include <unordered_map>

/// Whatever interrupts a player, he comes to rest as if it had not. Every act is tried with every interruption: who builds
/// something that a key begins adds it to the acts, who builds something that takes the keys or the body away to the
/// interruptions. The act ends while the interruption lasts. Menus are no acts: the key that should interrupt them closes them.
/// `comingToRestFrom` tries the acts in several processes at once.
class comingToRest : public testScene {
protected:
    struct deed {
        const char* name;
        std::function<void()> begin, end;
    };

    deed held(const char* name, keyCode key) {
        return {name, [=, this] { hands.press(key); }, [=, this] { hands.release(key); }};
    }

    bool isAnythingOpen() const {
        const auto photos = world().find("player")->getBelow<photoModeSystem>();
        return (photos && photos->photoModeActive) || of<playerController>().isPlayerMenuActive()
                || world().find("player/menus")->get<menuPause>()->isAnyMenuOpen();
    }

    /// Some open only for who stands on his feet.
    deed opened(const char* name, keyCode key) {
        return {name, [=, this] { hands.tap(key); },
                [=, this] {
                    if (isAnythingOpen()) hands.tap(key);
                }};
    }

    std::vector<deed> acts() {
        return {
                held("leans", keyCode::Z),
                held("aims", keyCode::Mouse1),
                held("strikes", keyCode::Mouse0),
                {"fires from a crouch",
                        [&] {
                            of<playerWeaponsManager>().drawOrKeepWeapon(true), seconds(1.5f), hands.tap(keyCode::C), seconds(0.7f),
                                    hands.tap(keyCode::Mouse0);
                        },
                        [] {}},
                {"casts from a crouch",
                        [&] {
                            of<playerStatesManager>().setPlayerModeByName("Powers"), hands.tap(keyCode::C), seconds(0.7f),
                                    hands.tap(keyCode::Mouse0);
                        },
                        [&] { of<playerStatesManager>().setPlayerModeByName("Weapons"); }},
                held("takes a sword", keyCode::E),
                {"guards with a sword", [&] { hands.tap(keyCode::E), seconds(1), hands.press(keyCode::Mouse1); },
                        [&] { hands.release(keyCode::Mouse1); }},
                {"guards with his fists",
                        [&] { of<playerStatesManager>().setPlayerModeByName("Close Combat"), seconds(0.5f), hands.press(keyCode::Mouse1); },
                        [&] { hands.release(keyCode::Mouse1), of<playerStatesManager>().setPlayerModeByName("Weapons"); }},
                held("floats", keyCode::F),
                {"hurries weightless",
                        [&] { of<gravitySystem>().setZeroGravityModeOnState(true), seconds(0.5f), hands.press(keyCode::LeftShift); },
                        [&] { hands.release(keyCode::LeftShift), of<gravitySystem>().setZeroGravityModeOnState(false); }},
                {"reloads before his eyes",
                        [&] {
                            hands.tap(keyCode::V), seconds(1), of<playerWeaponsManager>().drawOrKeepWeapon(true), seconds(1.5f);
                            of<playerWeaponsManager>().currentWeaponSystem->useAmmo(5), hands.tap(keyCode::R);
                        },
                        [] {}},
                held("flies to where he looks", keyCode::B),
                held("rolls", keyCode::LeftControl),
                held("throws a hook", keyCode::Mouse2),
                {"aims a power", [&] { of<playerStatesManager>().setPlayerModeByName("Powers"), hands.press(keyCode::Mouse1); },
                        [&] { hands.release(keyCode::Mouse1), of<playerStatesManager>().setPlayerModeByName("Weapons"); }},
                {"is thrown",
                        [&] {
                            body->getOrAdd<ballisticFlight>()->begin({0, 0, 20}, vector3::up, 1);
                        },
                        [] {}},
                {"hangs on a line",
                        [&] {
                            of<usingDevicesSystem>().useCurrentDevice(
                                    build(R"({ "name": "line", "template": "playground/lifts/line", "localPosition": [0, 6, 0] })"));
                        },
                        [] {}},
                {"wears a visor", [&] { hands.tap(keyCode::Insert); }, [&] { of<scannerSystem>().disableScanner(); }},
                {"rides a bike",
                        [&] {
                            build(R"({ "name": "bike", "template": "vehicles/bike", "localPosition": [2, 0.7, 0] })"), seconds(0.5f);
                            const auto bike = world().find("bike/body")->get<vehicleHUDManager>();
                            bike->setCurrentPassenger(body), bike->activateDevice(), seconds(0.5f), hands.press(keyCode::W);
                        },
                        [&] { hands.release(keyCode::W), world().find("bike/body")->get<vehicleHUDManager>()->putOut(body); }},
                {"rolls as a ball", [&] { of<playerSphereModeSystem>().setSphereModeActiveState(true); },
                        [&] { of<playerSphereModeSystem>().setSphereModeActiveState(false); }},
                {"stands on a key pad",
                        [&] {
                            build(R"({ "name": "pad", "boxCollider": { "isTrigger": true }, "jumpPlatform": { "jumpForce": 17, "useWithPlayer": true, "useKeyToJumpWithPlayer": true } })");
                        },
                        [&] { world().destroy(world().find("pad")); }},
                {"draws a rifle", [&] { hands.tap(keyCode::Alpha1), frames(5), hands.tap(keyCode::Alpha1); }, [] {}},
        };
    }

    std::vector<deed> interruptions() {
        return {
                opened("photographs", keyCode::P),
                opened("writes", keyCode::BackQuote),
                opened("pauses", keyCode::Escape),
                opened("looks into the pockets", keyCode::I),
                opened("looks at the map", keyCode::M),
                {"looks at saved games",
                        [&] {
                            build(R"({ "name": "pillar", "template": "playground/saveStation", "localPosition": [0, 0, 1.2] })"), frames(3);
                            of<usingDevicesSystem>().useCurrentDevice(world().find("pillar"));
                        },
                        [&] { world().find("pillar")->get<saveGameSystem>()->closeSaveStation(); }},
                {"is spoken to",
                        [&] {
                            build(R"({ "name": "people", "template": "playground/village/people" })"), frames(3);
                            of<usingDevicesSystem>().useCurrentDevice(world().find("people/smith"));
                        },
                        [&] { of<dialogSystem>().closeDialog(); }},
                {"is taught",
                        [&] {
                            build(R"({ "name": "lessons", "template": "playground/village/lessons" })"), frames(3);
                            of<playerTutorialSystem>().activateTutorialByName("Map");
                        },
                        [&] { of<playerTutorialSystem>().closeTutorial(); }},
                {"stands at a lock",
                        [&] {
                            build(R"({ "name": "keypad", "template": "devices/keypad", "localPosition": [0, 1.4, 1.2] })"), frames(3);
                            of<usingDevicesSystem>().useCurrentDevice(world().find("keypad"));
                        },
                        [&] { world().find("keypad")->get<electronicDevice>()->cancelUseElectronicDevice(); }},
                {"dies", [&] { of<health>().killCharacter(); }, [&] { seconds(3), of<health>().resurrect(), seconds(5); }},
                {"falls", [&] { of<ragdollActivator>().pushCharacterWithoutForce(); }, [&] { seconds(7); }},
                {"watches a film",
                        [&] {
                            const auto film = build(
                                    R"({ "name": "film", "pauseOrResumePlayerControllerAndCameraSystem": { "cameraIsMoved": true } })")
                                                      ->get<pauseOrResumePlayerControllerAndCameraSystem>();
                            film->getCurrentPlayer(body), film->pauseOrPlayPlayerComponents(true);
                        },
                        [&] { world().find("film")->get<pauseOrResumePlayerControllerAndCameraSystem>()->resetCameraPosition(); }},
                {"is seen from a fixed place",
                        [&] {
                            build(R"({ "name": "filmed", "template": "playground/views/cornerView", "children": [ { "name": "pivot", "localPosition": [0, 4, -9] }, { "name": "entry", "boxCollider": { "size": [90, 30, 90] } } ] })");
                        },
                        [&] {
                            world().destroy(world().find("filmed/entry"));
                            build(R"({ "name": "seen", "template": "playground/views/wayOut", "children": [ { "name": "entry", "boxCollider": { "size": [90, 30, 90] } } ] })");
                        }},
                {"is switched off", [&] { body->setActive(false); }, [&] { body->setActive(true); }},
        };
    }

    /// What borrows the way he stands and moves. With a foe before him he goes round it.
    std::vector<deed> stances() {
        return {
                {"looks at his foe", [&] { hands.tap(keyCode::Tab); },
                        [&] {
                            if (of<playerController>().isPlayerLookingAtTarget()) hands.tap(keyCode::Tab);
                        }},
                mode("casts spells", "Magic"),
                mode("boxes", "Close Combat"),
        };
    }

    deed mode(const char* name, const char* called) {
        return {name, [=, this] { of<playerStatesManager>().setPlayerModeByName(called); },
                [this] { of<playerStatesManager>().setPlayerModeByName("Weapons"); }};
    }

    /// Words in the names of fields that may differ: places and times, what was met last, and what is only kept for the next time.
    static bool mayDiffer(const std::string& field) {
        static const char* const words[] = {"osition", "otation", "ime", "elocity", "uiRect", "lookAngle", "damagePos", "poolIndex",
                "targetInfoList", "legInfoList", "headTrack", "headBob", "handsToSurface", "weaponUpdateActive", "weaponMesh",
                "soundPlayed", "useRootMotion", "playerCullingSystem", "posTargetY", "localScale", "/chosen.", "(Clone)", "owerAmount",
                "hud/vehicle", "lastKeyPressed", "statInfoList", "bars/energy", "idleInfo", "IdleInfo", "AIPlayerControllerList",
                ".materials[0]", "body/rope", "currentDistance", "use/lines", "playerCurrentlyBusy", "acts/thrownBack",
                "currentCustomActionName", "currentActionSystemTransform", "currentHitReactionInfo", "currentEventInfo",
                "thirdPersonWeaponInfo", "IKWeaponsSettings", "checkAimAssistState", "PreviouslyEnabled", "currentProjectile",
                "shootParticles"};
        return std::any_of(std::begin(words), std::end(words), [&](const char* word) { return field.find(word) != field.npos; });
    }

    struct value {
        std::string field, is;
    };

    using fields = std::unordered_map<std::size_t, value>;  // by the hash of the field's path: there are millions to compare
    scriptedInput hands;
    ref<sceneObject> body;

    void begin(std::string_view things) {
        world().clear(true);
        build(R"([ { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [100, 1, 100] } }, { "template": "input/actions" },
            { "name": "player", "template": "playgroundPlayer", "localPosition": [0, 0.05, 0] } ])");
        body = world().find("player/body");
        build(things);
        seconds(0.5f);
    }

    template <class T>
    T& of() const {
        return *body->get<T>();
    }

    static constexpr std::string_view sword = R"({ "name": "sword", "template": "blades/sword", "localPosition": [0, 0.3, 0.8] })";
    const deed nothing{"does nothing", [] {}, [] {}};

    void faceFoeWithSword() {
        build(R"({ "name": "foe", "template": "characterBody", "tag": "enemy", "localPosition": [0, 0.05, 8], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })");
        hands.tap(keyCode::E), seconds(0.7f);
    }

    /// The first ends while the other lasts.
    void cross(const deed& act, const deed& other) {
        for (const auto& step : {act.begin, other.begin, act.end, other.end}) step(), seconds(0.4f);
        seconds(1);
    }

    /// All of him after that act, whose end falls into an interruption.
    fields after(const deed& act, const deed& interruption) {
        begin(sword);
        cross(act, interruption);
        if (of<playerWeaponsManager>().isUsingWeapons()) of<playerWeaponsManager>().drawOrKeepWeapon(false);
        if (of<grabObjects>().isCarryingMeleeWeapon()) of<grabObjects>().checkToDropObjectIfNotPhysicalWeaponElseKeepWeapon();
        return atRest();
    }

    /// The same with a sword in his hand all the while, and a foe before him.
    fields armedAfter(const deed& stance, const deed& other) {
        begin(sword);
        faceFoeWithSword();
        cross(stance, other);
        return atRest();
    }

    fields atRest() {
        body->transform.setPose({0, 0.05f, -20}, {});
        seconds(2);
        fields all;
        const std::string text = dump(world().find("player"));
        std::string path = "player";
        list(dataTree(text).root(), path, all);
        return all;
    }

    static void list(const dataNode& part, std::string& path, fields& to) {
        if (part.kind != dataNode::object && part.kind != dataNode::list)
            to.insert_or_assign(std::hash<std::string>()(path),
                    value{path, part.isNumber() ? toText(part.asNumber(), 1) : excerptOf(part)});
        const std::size_t length = path.size();
        int i = 0;
        for (const dataNode& p : part) {
            const dataNode* name = p.find("name");
            path += part.kind == dataNode::object ? p.key == "children" ? "" : "." + std::string(p.key)
                    : name ? "/" + std::string(name->asText())
                                                  : "[" + std::to_string(i++) + "]";
            list(p, path, to);
            path.resize(length);
        }
    }

    static const std::string& in(const fields& known, std::size_t field) {
        static const std::string usual = "as usual";
        const auto f = known.find(field);
        return f == known.end() ? usual : f->second.is;
    }

    /// What is neither as usual nor as either of the two leaves it by itself. Few need to ask what the second one leaves.
    static void compare(const deed& act, const deed& other, const fields& now, const fields& idle, const fields& afterAct,
            const std::function<const fields&()>& afterOther) {
        int count = 0;
        const auto look = [&](std::size_t id, const std::string& field, const std::string& is, const std::string& usual) {
            if (is != usual && !mayDiffer(field) && is != in(afterAct, id) && is != in(afterOther(), id) && ++count < 4)
                ADD_FAILURE() << "who " << act.name << " and " << other.name << ": " << field << " is " << is << ", not " << usual;
        };
        for (const auto& [id, v] : now) look(id, v.field, v.is, in(idle, id));
        for (const auto& [id, v] : idle)
            if (!now.contains(id)) look(id, v.field, in(now, id), v.is);
    }
};

class comingToRestFrom : public comingToRest, public testing::WithParamInterface<int> {
public:
    static constexpr int parts = 8;
};

INSTANTIATE_TEST_SUITE_P(part, comingToRestFrom, testing::Range(0, comingToRestFrom::parts));

TEST_P(comingToRestFrom, endsAlikeWhateverInterrupts) {
    const std::vector<deed> allActs = acts(), allInterruptions = interruptions();
    const fields idle = after(nothing, nothing);
    std::unordered_map<const deed*, fields> interruptedIdle;
    for (std::size_t i = GetParam(); i < allActs.size(); i += parts) {
        const deed& act = allActs[i];
        const fields uninterrupted = after(act, nothing);
        for (const deed& interruption : allInterruptions) {
            const auto alone = [&]() -> const fields& {
                fields& known = interruptedIdle[&interruption];
                if (known.empty()) known = after(nothing, interruption);
                return known;
            };
            compare(act, interruption, after(act, interruption), idle, uninterrupted, alone);
        }
    }
}

/// The first ends while the second lasts.
TEST_F(comingToRest, endsAlikeWhenTwoStancesCross) {
    const std::vector<deed> all = stances();
    const fields idle = armedAfter(nothing, nothing);
    std::vector<fields> alone;
    for (const deed& one : all) alone.push_back(armedAfter(one, nothing));
    for (std::size_t i = 0; i < all.size(); ++i)
        for (std::size_t j = 0; j < all.size(); ++j)
            if (i != j) compare(all[i], all[j], armedAfter(all[i], all[j]), idle, alone[i], [&]() -> const fields& { return alone[j]; });
}

TEST_F(comingToRest, whoHasLookedAwayFromHisFoeWhileCastingStrafesNoMore) {
    begin(sword);
    faceFoeWithSword();
    hands.tap(keyCode::Tab), seconds(0.5f);
    ASSERT_TRUE(of<playerController>().isStrafeModeActive());
    of<playerStatesManager>().setPlayerModeByName("Magic"), seconds(0.5f);
    hands.tap(keyCode::Tab), seconds(0.5f);
    EXPECT_TRUE(of<playerController>().isStrafeModeActive());
    of<playerStatesManager>().setPlayerModeByName("Weapons"), seconds(0.5f);
    EXPECT_TRUE(of<grabObjects>().isCarryingMeleeWeapon());
    EXPECT_FALSE(of<playerController>().isStrafeModeActive());
}

/// The view went on to turn while a menu stood before it.
TEST_F(comingToRest, whoFiresFromACrouchAndLooksIntoHisPocketsThenSeesAsBefore) {
    for (const float when : {0.05f, 1.1f}) {  // as he rises, and as he hides again
        begin("[]");
        const auto rig = world().find("player")->getBelow<playerCamera>();
        of<playerWeaponsManager>().drawOrKeepWeapon(true), seconds(1.5f), hands.tap(keyCode::C), seconds(1);
        const float before = rig->lookAngle.y;
        hands.tap(keyCode::Mouse0), seconds(when);
        for (int i = 0; i < 2; ++i) hands.tap(keyCode::I), seconds(0.8f);
        seconds(3);
        EXPECT_NEAR(rig->lookAngle.y, before, 1) << when;
    }
}

TEST_F(comingToRest, whoIsKnockedAwayFromAThingCanNotTakeIt) {
    begin(sword);
    ASSERT_TRUE(of<grabObjects>().currentPhysicalObjectToGrabFound);
    of<ragdollActivator>().pushCharacter(vector3::back * 25);
    seconds(8);
    ASSERT_LT(body->transform.position().z, -1.5f);
    EXPECT_FALSE(of<grabObjects>().currentPhysicalObjectToGrabFound);
}

TEST_F(comingToRest, whoIsSwitchedOffInAZoneAndOnElsewhereHasLeftIt) {
    begin(R"({ "name": "zone", "template": "playground/ways/zone" })");
    body->setActive(false);
    body->transform.setPosition({0, 0.05f, -20});
    body->setActive(true);
    seconds(1);
    EXPECT_TRUE(world().find("zone")->get<eventTriggerSystem>()->isExit);
}

TEST_F(comingToRest, whoIsHandedToTheGameHearsNoKeys) {
    build(R"([ { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [100, 1, 100] } }, { "template": "input/actions" },
        { "name": "players", "playerCharactersManager": { "searchPlayersAtStart": true, "setCurrentCharacterToControlAndAIAtStart": true, "currentCharacterToControlName": "Player 1", "cameraStatesList": [ { "Name": "1 Player", "cameraInfoList": [ {}, {} ] } ] },
          "children": [ { "name": "first", "template": "character", "localPosition": [0, 0.05, 0] }, { "name": "second", "template": "character", "localPosition": [5, 0.05, 0] } ] } ])");
    seconds(1);
    hands.press(keyCode::W);
    seconds(1);
    EXPECT_GT(world().find("players/Player 1/body")->transform.position().z, 2);
    EXPECT_LT(world().find("players/Player 2/body")->transform.position().z, 0.5f);
}
