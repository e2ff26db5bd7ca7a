#include "ai/character/CharacterSpawner.h"
#include "ai/character/LookAt.h"
#include "ai/character/Player.h"
#include "ai/character/characterScorers.h"
#include "ai/character/characterTasks.h"
#include "ai/graph/Ai.h"
#include "platform/animation/animator.h"
#include "tests/support/deeds.h"
#include "tests/support/mindScene.h"

using namespace PlixVorhalAI;
using namespace PlixVorhalAI::Content::Ai;

/// Somebody at the origin who looks along z, and a bare target.
class senses : public mindScene {
protected:
    ref<sceneObject> who, target;

    void meet(const std::string& his = "", const std::string& more = "") {
        floor(R"(, { "name": "target", "localPosition": [0, 0, 10], "layer": "Ignore Raycast", "sphereCollider": { "center": [0, 1, 0] }, "TargetTest": { "danger": 2,
            "aimTransform": "middle", "visibilityCheckTransform": "middle" }, "children": [ { "name": "middle", "localPosition": [0, 1, 0] } ] })"
                + more);
        target = world().find("target");
        who = &someone("who", {0, 0, 0}, his).object();
        frames(1);
        main().UnregisterFromLoadBalancingSystem();  // he only looks
        look().UnregisterFromLoadBalancingSystem();
    }

    CharacterAi& brain() const { return *who->get<CharacterAi>(); }

    Cognet::AiGraph& main() const { return *brain().Ai()->MainAiGraph(); }

    Cognet::AiGraph& look() const { return *brain().Ai()->SecondaryGraphs().front(); }

    void looks() const {
        for (const auto& t : look().object().allBelow<Cognet::AiTask>())
            if (t->enabled) t->Exec(-1);
    }

    bool sees(vector3 at) {
        target->transform.setPosition(at);
        frames(2);
        looks();
        const auto info = brain().TargetInfo();
        return info && info->visible;
    }
};

TEST_F(senses, seeWhatLiesBeforeThem) {
    meet("", R"(, { "name": "wall", "localPosition": [5, 1.5, 5], "localRotation": [0, 45, 0], "boxCollider": { "size": [3, 3, 0.2] } },
        { "name": "zone", "localPosition": [0, 1, 4], "boxCollider": { "isTrigger": true } })");

    const struct {
        vector3 at;
        float turned;
        bool seen;
    } cases[] = {{{0, 0, 10}, 0, true}, {{7, 0, 7}, 0, false}, {{-7, 0, 7}, 0, true}, {{0, 0, -5}, 0, false}, {{0, 0, -1.5f}, 0, true},
            {{0, 0, 20}, 0, false}, {{-9, 0, 0.5f}, 270, true}, {{-9, 0, -0.5f}, 270, true}, {{9, 0, 0}, 270, false}};

    for (const auto& c : cases) {
        who->transform.setEulerAngles({0, c.turned, 0});
        EXPECT_EQ(sees(c.at), c.seen) << c.at.x << " " << c.at.z;
    }
}

TEST_F(senses, rememberForAWhile) {
    meet();
    const auto notes = who->add<sightNote>();
    auto& body = *who->get<Character>();
    body.OnNewTargetDetected().add({notes.get(), &sightNote::sees});
    body.OnTargetNotSeenAnymore().add({notes.get(), &sightNote::loses});
    body.OnTargetVisibleAgain().add({notes.get(), &sightNote::seesAgain});
    body.OnTargetForget().add({notes.get(), &sightNote::forgets});
    EXPECT_TRUE(sees({0, 0, 10}));
    EXPECT_FALSE(sees({0, 0, -10}));
    EXPECT_EQ(brain().TargetInfo()->lastSeenPosition, (vector3{0, 0, 10}));
    seconds(5);
    EXPECT_TRUE(sees({3, 0, 10}));
    EXPECT_FALSE(sees({0, 0, -10}));
    seconds(8.5f);
    looks();
    EXPECT_TRUE(!brain().TargetInfo() && brain().TargetInfos().empty());
    EXPECT_TRUE(sees({0, 0, 10}));
    const auto record = brain().TargetInfo();
    world().destroyNow(target);
    looks();
    EXPECT_TRUE(!brain().TargetInfo() && brain().TargetInfos().empty()) << "a record that goes back is nobody's target";
    EXPECT_EQ(notes->heard, "new lost again lost forgotten new lost forgotten ");
    EXPECT_TRUE(record && !record->target);
}

TEST_F(senses, spreadTheLookOverSeveralTurns) {
    std::string others;
    for (int i = 0; i < 10; ++i)
        others += R"(, { "name": "stone", "localPosition": [)" + std::to_string(i - 5) + R"(, 0, 6], "layer": "Ignore Raycast",
        "sphereCollider": { "radius": 0.1 }, "Obstacle": {} })";
    meet("", others);
    auto& task = *look().object().getBelow<Tasks::CheckVisibleObjects>();
    task.loadBalancedTask = true;
    ASSERT_TRUE(task.StartExecutingInternal());
    int turns = 0;
    while (task.IsExecuting() && turns < 9) frames(1), ++turns;
    EXPECT_EQ(turns, 3) << "five, five, and himself and the target";
    EXPECT_EQ(brain().NearbyObjects().size(), 12u);
}

TEST_F(senses, rateWhomTheyFight) {
    meet();
    ASSERT_TRUE(sees({0, 0, 1}));
    const auto utility = who->add<Cognet::SumAiUtility>();
    const auto score = [&]<class T>(std::type_identity<T>, auto set) {
        const auto s = who->add<T>();
        set(*s);
        static_cast<Cognet::AiGraphElement&>(*s).Context(&brain());
        return s->Score(-1);
    };
    const auto asIs = [](auto&) {};
    const auto both = [&]<class T>(std::type_identity<T> t) { return score(t, asIs); };
    EXPECT_EQ(both(std::type_identity<Scorers::HasTarget>()), 1);
    EXPECT_EQ(both(std::type_identity<Scorers::CanSeeTarget>()), 1);
    EXPECT_EQ(both(std::type_identity<Scorers::IsTargetInAttackRange>()), 1);
    EXPECT_EQ(both(std::type_identity<Scorers::IsTargetInAttackAngle>()), 1);
    EXPECT_EQ(both(std::type_identity<Scorers::HasRangedWeapon>()), 0);
    EXPECT_EQ(both(std::type_identity<Scorers::BusyScorer>()), 0);
    EXPECT_EQ(both(std::type_identity<Scorers::HealthPercentScorer>()), 1);
    EXPECT_EQ(both(std::type_identity<Scorers::CourageScorer>()), 50);
    EXPECT_NEAR(both(std::type_identity<Scorers::DangerScorer>()), 2 / who->get<Character>()->Danger(), 0.001f)
            << "he counts as his own friend";
    EXPECT_NEAR(both(std::type_identity<Scorers::DistanceToTargetVsWeaponRangeScorer>()), 1 / 1.4f, 0.001f);
    who->transform.setEulerAngles({0, 21, 0});
    EXPECT_EQ(both(std::type_identity<Scorers::IsTargetInAttackAngle>()), 0);
    target->transform.setPosition({0, 5, 1.5f});
    EXPECT_EQ(both(std::type_identity<Scorers::IsTargetInAttackRange>()), 0);
    world().destroyNow(target);
    EXPECT_EQ(both(std::type_identity<Scorers::IsTargetInAttackRange>()), 0);
    EXPECT_EQ(both(std::type_identity<Scorers::HasTarget>()), 0);
    EXPECT_EQ(both(std::type_identity<Scorers::KnowsAboutTargets>()), 0);
    world().destroyNow(utility);
}

TEST_F(senses, knowWhereDangerComesFrom) {
    meet();
    TargetInfo weak, strong;
    const auto add = [&](TargetInfo& info, const char* danger, vector3 seen) {
        info.target = build(R"({ "name": "t", "TargetTest": { "danger": )" + std::string(danger) + " } }")->get<ITarget>();
        info.lastSeenPosition = seen;
        brain().TargetInfos().push_back(&info);
    };
    const auto task = who->add<Tasks::CalculateDangerPosition>();
    static_cast<Cognet::AiGraphElement&>(*task).Context(&brain());
    add(weak, "1", {0, 0, 0});
    add(strong, "3", {4, 0, 0});
    task->Exec(-1);
    EXPECT_EQ(brain().DangerPosition(), (vector3{3, 0, 0}));
    for (auto* const info : {&weak, &strong}) dynamic_cast<component&>(*info->target).object().get<TargetTest>()->danger = 0;
    task->Exec(-1);
    EXPECT_EQ(brain().DangerPosition(), (vector3{3, 0, 0})) << "not before a second has passed";
    seconds(1.1f);
    task->Exec(-1);
    EXPECT_EQ(brain().DangerPosition(), (vector3{2, 0, 0}));
    brain().TargetInfos().clear();
}

TEST_F(senses, searchOnWhenTheirTargetIsGone) {
    meet();
    ASSERT_TRUE(sees({0, 0, 8}));
    const auto search = who->add<Cognet::Content::AI::Tasks::ScanAndMoveToBestPosition>();
    const auto far = who->add<Tasks::ProximityToTargetScorerParams>();
    search->scorers = {far};
    search->loadBalancedTask = true;
    static_cast<Cognet::AiGraphElement&>(*search).Context(&brain());
    ASSERT_TRUE(search->StartExecutingInternal());
    frames(3);
    world().destroyNow(target);
    for (int i = 0; i < 20 && search->IsExecuting(); ++i) frames(1);
    EXPECT_FALSE(search->IsExecuting());
    EXPECT_NE(brain().Movement()->Destination(), vector3()) << "then any place will do";
}

TEST_F(senses, turnTheHead) {
    meet(R"(, "CharacterAi": { "lookAtPlayerAndTarget": true })",
            R"(, { "name": "player", "tag": "Player", "localPosition": [2, 0, 3], "layer": "Ignore Raycast",
        "sphereCollider": { "center": [0, 1.6, 0] }, "PlixVorhalAI::Player": { "headTransform": "head" }, "children": [ { "name": "head", "localPosition": [0, 1.6, 0] } ] })");
    looks();
    brain().NearbyObjects().insert(brain().NearbyObjects().begin(),
            build(R"({ "name": "another", "tag": "Player", "localPosition": [0, 0, -9], "PlixVorhalAI::Player": {} })")->get<Player>());
    seconds(3);
    const auto eyes = who->get<LookAt>();
    ASSERT_TRUE(eyes && eyes->look);
    EXPECT_GT(eyes->LookAtWeight(), 0.9f);
    const auto turned = who->get<animator>()->bone(bodyBone::head)->forward();
    EXPECT_GT(turned.x, 0.2f);
    eyes->LookAtTransform(&target->transform);
    float least = 1;
    for (int i = 0; i < 100; ++i) frames(1), least = std::min(least, eyes->LookAtWeight());
    EXPECT_LT(least, 0.1f) << "by way of looking ahead";
}

// Many of them

TEST_F(senses, sleepUntilSomebodyComes) {
    floor(R"(, { "name": "zone", "localPosition": [0, 1, 0], "boxCollider": { "size": [10, 3, 10], "isTrigger": true }, "AiZone": {} },
        { "name": "spawner", "CharacterSpawner": { "characterTemplate": "template:graphs/character", "spawnCount": 7, "spawnsPerFrame": 2, "radius": 8, "aiZone": "scene:zone",
            "layerMask": ["Default"], "waypoints": [ { "position": [0, 0, 5] } ] }, "localPosition": [3, 0, 0] })");
    const auto count = [] { return world().all<Character>().size(); };
    const auto zone = world().find("zone")->get<AiZone>();
    const auto awake = [&] {
        return std::count_if(zone->characters.begin(), zone->characters.end(), [](const auto& c) { return c->isEnabled(); });
    };
    frames(1);
    EXPECT_EQ(count(), 3u);
    frames(1);
    EXPECT_EQ(count(), 6u);
    frames(3);
    ASSERT_EQ(zone->characters.size(), 7u);
    EXPECT_EQ(awake(), 0);
    EXPECT_EQ(zone->characters[4]->CharacterAi()->Waypoints().at(0).position, (vector3{3, 0, 5}));
    EXPECT_NEAR(zone->characters[4]->object().transform.position().y, 0, 0.01f);
    const auto visitor = [&](const char* name) {
        return build("{ \"name\": \"" + std::string(name) + R"(", "tag": "Player", "localPosition": [0, 1, 0], "sphereCollider": {},
        "rigidBody": { "useGravity": false } })");
    };
    const auto first = visitor("first"), second = visitor("second");
    frames(3);
    EXPECT_EQ(awake(), 7);
    first->transform.setPosition({20, 1, 0});
    frames(3);
    EXPECT_EQ(awake(), 7) << "the other one is still there";
    world().destroyNow(second);
    frames(3);
    EXPECT_EQ(awake(), 0);
}

TEST_F(senses, comeAndGoByTheHundred) {
    floor(R"(, { "name": "spawner", "CharacterSpawner": { "characterTemplate": "template:graphs/character", "spawnCount": 100, "radius": 20, "layerMask": ["Default"],
        "spawnOnStart": false } })");
    world().find("spawner")->get<CharacterSpawner>()->Spawn();
    for (const auto& c : world().all<Character>()) c->object().setActive(false);
    seconds(2);
    for (const auto& o : std::vector(world().roots()))
        if (o->object().name == "character") o->object().setActive(true);
    seconds(1);
    EXPECT_EQ(world().all<Character>().size(), 100u);
    for (const auto& c : world().all<Character>()) world().destroyNow(&c->object());
    frames(2);
    for (const auto* const root : world().roots())
        EXPECT_TRUE(root->object().name != "guard" && !root->object().name.ends_with("blocker")) << "their thoughts go with them";
}

TEST_F(senses, seeWhoHoldsSomethingBeforeHim) {
    meet();
    EXPECT_TRUE(sees({0, 0, 8}));
    const auto shield = build(R"({ "name": "shield", "layer": "Ignore Raycast", "boxCollider": { "size": [1, 1, 0.1] } })");
    shield->transform.setParent(&target->transform);
    shield->transform.setLocalPosition({0, 1, -1.2f});
    EXPECT_TRUE(sees({0, 0, 9}));
}

TEST_F(senses, areCopiedInTheMidstOfLife) {
    floor(R"(, { "name": "eye", "localPosition": [0, 2, -5], "camera": {} })");
    auto& first = someone("first", {0, 0, 0},
            R"(, "Character": { "showGuiInfo": true }, "CharacterAi": { "lookAtPlayerAndTarget": true, "waypoints": [ { "position": [0, 0, 5] } ] },
        "children": [ { "name": "mind", "Ai": { "references": [ { "name": "home", "value": "scene:eye" } ] } } ])");
    seconds(2);
    const auto copy = world().copy(&first.object(), vector3{5, 0, 0}, rotation());
    world().destroy(&first.object());
    seconds(2);
    EXPECT_EQ(copy->all<LookAt>().size(), 1u);
    EXPECT_EQ(copy->allBelow<CharacterGuiCanvas>(true).size(), 1u);
    EXPECT_GT(length(copy->get<CharacterAi>()->Movement()->Velocity()), 0.1f);
}

TEST_F(senses, spawnForTheirZoneWhateverHappens) {
    floor(R"(, { "name": "zone", "localPosition": [0, 1, 0], "boxCollider": { "size": [10, 3, 10], "isTrigger": true }, "AiZone": {} },
        { "name": "spawner", "CharacterSpawner": { "characterTemplate": "template:graphs/character", "spawnCount": 7, "spawnsPerFrame": 2, "radius": 8, "aiZone": "scene:zone",
            "layerMask": ["Default"] }, "localPosition": [3, 0, 0] })");
    frames(1);
    world().find("spawner")->setActive(false);
    frames(5);
    world().find("spawner")->setActive(true);
    frames(5);
    int awake = 0;
    for (const auto& c : world().all<Character>()) awake += c->isEnabled();
    EXPECT_EQ(awake, 0);
}

TEST_F(senses, sleepOnlyWhenNobodyIsInAnyOfTheirZones) {
    floor(R"(, { "name": "wide", "localPosition": [0, 1, 0], "boxCollider": { "size": [20, 3, 20], "isTrigger": true }, "AiZone": {} },
        { "name": "narrow", "localPosition": [0, 1, 0], "boxCollider": { "size": [4, 3, 4], "isTrigger": true }, "AiZone": {} })");
    auto& one = someone("one", {8, 0, 8});
    for (const char* const z : {"wide", "narrow"}) world().find(z)->get<AiZone>()->AddCharacters({&one});
    EXPECT_FALSE(one.isEnabled());
    const auto visitor = build(
            R"({ "name": "visitor", "tag": "Player", "localPosition": [0, 1, 0], "sphereCollider": {}, "rigidBody": { "useGravity": false } })");

    const struct {
        float x;
        bool awake;
    } ways[] = {{0, true}, {6, true}, {0, true}, {20, false}, {6, true}};

    for (const auto& w : ways) {
        visitor->transform.setPosition({w.x, 1, 0});
        frames(4);
        EXPECT_EQ(one.isEnabled(), w.awake) << w.x;
    }
}

TEST_F(senses, sleepWhenTheirZoneIsSwitchedOff) {
    floor(R"(, { "name": "room", "children": [ { "name": "zone", "localPosition": [0, 1, 0], "boxCollider": { "size": [10, 3, 10], "isTrigger": true }, "AiZone": {} } ] })");
    auto& one = someone("one", {2, 0, 2});
    const auto room = world().find("room");
    room->getBelow<AiZone>()->AddCharacters({&one});
    const auto visitor = build(
            R"({ "name": "visitor", "tag": "Player", "localPosition": [0, 1, 0], "sphereCollider": {}, "rigidBody": { "useGravity": false } })");
    const auto isAwake = [&] { return frames(4), one.isEnabled(); };
    ASSERT_TRUE(isAwake());
    room->setActive(false);
    EXPECT_FALSE(isAwake());
    room->setActive(true);
    EXPECT_TRUE(isAwake()) << "the visitor is still there";
    room->setActive(false);
    visitor->transform.setPosition({20, 1, 0});
    room->setActive(true);
    EXPECT_FALSE(isAwake());
    visitor->transform.setPosition({0, 1, 0});
    ASSERT_TRUE(isAwake());
    world().destroyNow(room);
    EXPECT_TRUE(isAwake()) << "nobody could wake him again";
}

TEST_F(senses, wakeWhenTheirPatternSleeps) {
    floor(R"(, { "name": "round", "active": false, "template": "graphs/guard" }, { "name": "wolf", "active": false, "template": "graphs/character",
            "children": [ { "name": "mind", "Ai": { "aiGraph": "scene:round" } } ] },
        { "name": "den", "CharacterSpawner": { "characterTemplate": "scene:wolf", "spawnCount": 2, "layerMask": ["Default"], "waypoints": [ { "position": [0, 0, 25] } ] } })");
    seconds(4);
    EXPECT_EQ(world().all<Character>().size(), 2u);
    for (const auto& c : world().all<Character>()) EXPECT_GT(length(mind(*c).Movement()->Velocity()), 1);
}

TEST_F(senses, areKilledAndCopiedInTheirSleep) {
    floor();
    auto& one = someone("one", {0, 0, 0}, R"(, "CharacterAi": { "waypoints": [ { "position": [0, 0, 25] } ] })");
    frames(2);
    one.object().setActive(false);
    const auto copy = world().copy(&one.object()), other = world().copy(&one.object());
    world().destroyNow(&one.object());
    copy->setActive(true);
    seconds(4);
    EXPECT_GT(length(copy->get<CharacterAi>()->Movement()->Velocity()), 1);
    other->get<Character>()->Kill();
    frames(1);
    EXPECT_FALSE(other) << "he does not wake without a soul";
}
