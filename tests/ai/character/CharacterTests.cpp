#include "ai/character/Attack.h"
#include "ai/character/CharacterAnimation.h"
#include "ai/character/Player.h"
#include "ai/character/VorhalAIManager.h"
#include "ai/character/characterTasks.h"
#include "ai/graph/Ai.h"
#include "ai/support/tasks/TaskHandler.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "platform/animation/animator.h"
#include "tests/support/deeds.h"
#include "tests/support/mindScene.h"

using namespace PlixVorhalAI;

class characters : public mindScene {};

TEST_F(characters, fightTheirEnemiesAndGoHomeToTheirRound) {
    atAllRates([&] {
        floor();
        auto &red = someone("red", {0, 0, 0}, of("reds")), &friendly = someone("friend", {2, 0, 0}, of("reds")),
             &blue = someone("blue", {0, 0, 8}, of("blues"));
        mind(blue).neverFlee = true;
        blue.health = 60;
        blue.object().transform.setEulerAngles({0, 180, 0});
        const ref<sceneObject> body = &blue.object();
        const ref<Character> alive = &blue;  // a corpse has none
        const auto isDead = [&] { return !alive || alive->isKilled(); };
        bool fought = false;
        for (int i = 0; i < 60 && !isDead(); ++i) {
            seconds(0.5f);
            fought = fought || mind(red).CharacterState() == CharacterState::Combat;
            ASSERT_FALSE(mind(red).Target() == &friendly);
        }
        ASSERT_TRUE(isDead()) << "together they are stronger";
        EXPECT_TRUE(fought);
        seconds(5);
        EXPECT_EQ(mind(red).CharacterState(), CharacterState::Normal);
        EXPECT_TRUE(body && !body->get<Character>() && !body->transform.find("mind")) << "the body lies there";
        EXPECT_LT(body->get<animator>()->bone(bodyBone::head)->position().y, 0.6f);
        seconds(15);
        EXPECT_FALSE(body);
    });
}

TEST_F(characters, knowFriendAndEnemy) {
    floor();
    const auto group = [](const char* name) { return asset::make<AiGroup>(name); };
    const auto wolves = group("wolves"), sheep = group("sheep"), hunters = group("hunters"), mad = group("mad"), loved = group("loved");
    wolves->enemies = {sheep}, hunters->allies = {sheep}, mad->enemyToAll = true, loved->allyToAll = true;
    auto &a = mind(someone("a", {0, 0, 0})), &b = mind(someone("b", {20, 0, 0}));

    const struct {
        ref<AiGroup> ofA, ofB;
        bool enemies, aLikesB, bLikesA;
    } cases[] = {{wolves, sheep, true, false, false}, {sheep, wolves, true, false, false}, {hunters, sheep, false, true, false},
            {wolves, wolves, false, true, true}, {{}, wolves, false, false, false}, {{}, {}, false, false, false},
            {mad, sheep, true, false, false}, {loved, sheep, false, false, true}};

    for (const auto& c : cases) {
        a.aiGroup = c.ofA, b.aiGroup = c.ofB;
        SCOPED_TRACE((c.ofA ? c.ofA->file() : "none") + " and " + (c.ofB ? c.ofB->file() : "none"));
        EXPECT_TRUE(a.IsEnemy(&b, false) == c.enemies && b.IsEnemy(&a, false) == c.enemies);
        EXPECT_TRUE(a.IsAlly(&b) == c.aLikesB && b.IsAlly(&a) == c.bLikesA);
    }
    a.aiGroup = mad;
    EXPECT_FALSE(a.IsEnemy(&a, false) || a.IsEnemy(a.object().get<Character>(), false)) << "not even he fights himself";
    a.aiGroup = {}, b.aiGroup = {}, a.treatNeutralCharactersAsEnemies = true;
    EXPECT_TRUE(a.IsEnemy(&b, false) && b.IsEnemy(&a, false));
    a.treatNeutralCharactersAsEnemies = false, a.aiGroup = wolves;
    const auto player = build(R"({ "name": "player", "PlixVorhalAI::Player": {} })")->get<Player>();
    EXPECT_FALSE(a.IsEnemy(player, false));
    player->group = sheep;
    EXPECT_TRUE(a.IsEnemy(player, false) && player->IsEnemy(&a, false) && !a.IsAlly(player));
    for (const auto& g : {wolves, sheep, hunters, mad, loved}) asset::discard(g);
}

TEST_F(characters, changeTheirStateWithAllThatFollows) {
    using s = CharacterState;
    floor();
    auto& who = someone("who", {0, 0, 0},
            R"(, "mindNotes": {}, "CharacterAi": { "onEnemySpotted": [ { "call": "spotted" } ], "onFlee": [ { "call": "flees" } ],
        "onNoMoreVisibleEnemies": [ { "call": "calms" } ] })");
    frames(1);
    auto& brain = mind(who);
    const auto notes = who.object().get<mindNotes>();

    const struct {
        s from, to;
        const char* told;
        float speed;
    } cases[] = {{s::Normal, s::Combat, "spotted ", 3.5f}, {s::Combat, s::Normal, "calms ", 1.5f}, {s::Normal, s::Flee, "flees ", 3.5f},
            {s::Flee, s::Combat, "", 3.5f}, {s::Flee, s::Normal, "", 1.5f}, {s::Combat, s::Combat, "", 3.5f}};

    for (const auto& c : cases) {
        brain.CharacterState(s::None);
        brain.CharacterState(c.from);
        notes->told.clear();
        brain.CharacterState(c.to);
        EXPECT_EQ(notes->told, c.told);
        EXPECT_EQ(brain.Movement()->MovementSpeed(), c.speed);
        EXPECT_EQ(who.object().get<animator>()->getInteger("State"), static_cast<int>(c.to));
    }
}

TEST_F(characters, takeDamage) {
    floor();
    auto& who = someone("who", {0, 0, 0});
    frames(1);
    for (int i = 0; i < 200; ++i) {
        who.Health(100);
        const float blow = who.ReceiveDamage(40), spell = who.ReceiveDamage(10, {}, DamageType::Magic);
        EXPECT_TRUE(blow >= 0 && blow <= 40 && spell >= 5 && spell <= 10);
        EXPECT_NEAR(who.Health(), 100 - blow - spell, 0.001f);
    }
    who.Health(50);
    who.Heal(-20);
    EXPECT_EQ(who.Health(), 50);
    who.Heal(80);
    EXPECT_EQ(who.Health(), 100);
    who.armor = 0;
    who.object().get<health>()->takeConstantDamage(30);
    EXPECT_TRUE(who.Health() <= 85 && who.Health() >= 70) << "a player's weapons reach him";
    who.Health(0);
    EXPECT_FALSE(who.isKilled()) << "only a blow kills";
    who.healthRegeneration = true;
    seconds(4.5f);
    EXPECT_GT(who.Health(), 1);
}

TEST_F(characters, dieOnce) {
    for (const bool limp : {false, true}) {
        floor();
        auto& who = someone("who", {0, 0, 0},
                std::string(R"(, "mindNotes": {}, "Character": { "onKilled": [ { "call": "flees" } ],
            "ragdollCreator": { "ragdollTemplate": "template:graphs/limp" }, "useRagdoll": )")
                        + (limp ? "true" : "false") + " }");
        frames(5);
        who.armor = 0;
        const auto notes = who.object().get<mindNotes>();
        const ref<sceneObject> body = &who.object(), doll = who.ragdollCreator.Ragdoll();
        ASSERT_TRUE(doll && !doll->isActive());
        who.AiJobHandler()->ScheduleTask(who.object().add<runningJob>()->begin());
        mind(who).CharacterState(CharacterState::Flee);
        notes->told.clear();
        who.ReceiveDamage(1000, {}, DamageType::Magic, {0, 1, -1}, {0, 0, 200}, 1);
        EXPECT_EQ(who.ReceiveDamage(1000), 0);
        who.Kill();
        EXPECT_EQ(notes->told, "flees ");
        EXPECT_EQ(mind(who).CharacterState(), CharacterState::Flee) << "he does not grow calm as he falls";
        EXPECT_EQ(bool(limp), doll->isActive());
        seconds(2);
        EXPECT_TRUE(limp ? !body && doll->transform.position().y < 1 : body && !doll);
        seconds(20);
        EXPECT_FALSE(body || doll);
        world().clear(true);
    }
}

TEST_F(characters, strikeAtIntervals) {
    floor();
    auto& who = someone("who", {0, 0, 0},
            R"(, "mindNotes": {}, "Character": { "onAttack": [ { "call": "spotted" } ] }, "Attack": { "range": 2 })");
    auto& other = someone("other", {0, 0, 2});
    for (auto* const c : {&who, &other}) mind(*c).object().transform.find("mind")->object().setActive(false);
    frames(1);
    TargetInfo info;
    info.target = &other;
    mind(who).TargetInfo(&info);
    const auto notes = who.object().get<mindNotes>();
    who.Attack();
    who.Attack();
    EXPECT_EQ(notes->told, "spotted ");
    seconds(1.3f);
    other.object().transform.setPosition({0, 0, 2.02f});
    who.Attack();
    EXPECT_EQ(notes->told, "spotted ") << "too far";
    EXPECT_NEAR(who.Danger(), 100 * 0.1f * 25 * 0.1f, 0.01f);
    seconds(1.3f);
    other.object().transform.setPosition({0, 0, 1});
    world().destroyNow(&other.object());
    who.Attack();
    EXPECT_EQ(notes->told, "spotted ") << "nobody is there";
}

TEST_F(characters, stopWhenTheySleepAndThinkAnew) {
    floor();
    auto &red = someone("red", {0, 0, 0}, of("reds")), &blue = someone("blue", {0, 0, 1.2f}, of("blues"));
    blue.health = blue.maxHealth = 100000;
    red.health = red.maxHealth = 100000;
    seconds(3);
    EXPECT_TRUE(red.AiJobHandler()->IsBusy());
    const float before = blue.health;
    for (const bool byObject : {false, true}) {
        if (byObject) red.object().setActive(false);
        else red.setEnabled(false);
        EXPECT_FALSE(red.AiJobHandler()->IsBusy() || mind(red).Ai()->isEnabled());
        EXPECT_TRUE(mind(red).Movement()->UpdateRotation()) << "he turns as he walks";
        const float then = blue.health;
        seconds(3);
        EXPECT_EQ(blue.health, then);
        if (byObject) red.object().setActive(true);
        else red.setEnabled(true);
        seconds(4);
        EXPECT_LT(blue.health, then);
    }
    EXPECT_LT(blue.health, before);
}

TEST_F(characters, heedTheDamageSystemOfTheirScene) {
    const auto play = [&](const char* multiplier) {
        build(std::string(
                      R"([ { "name": "manager", "VorhalAIManager": { "damageSystemObject": "." }, "BasicDamageSystem": { "damageMultiplier": )")
                + multiplier + " } } ]");
        auto& who = someone("who", {0, 0, 0});
        frames(1);
        EXPECT_EQ(VorhalAIManager::Instance()->totalCharactersCount, 1);
        return VorhalAIManager::CalculateAttack(who) / who.Damage();
    };
    EXPECT_EQ(play("1"), 1);
    world().clear();
    EXPECT_EQ(play("3"), 3);
    world().clear();
    const auto left = world().roots().size();
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(play("2"), 2);
        world().clear();
        frames(1);
    }
    EXPECT_EQ(world().roots().size(), left) << "no scene leaves more behind than the one before";
    EXPECT_EQ(VorhalAIManager::Instance()->totalCharactersCount, 0);
    EXPECT_EQ(VorhalAIManager::Instance()->activeCharactersCount, 0);
}

TEST_F(characters, areDeadForAllOthersToo) {
    for (const bool byPlayer : {false, true}) {
        floor();
        auto& who = someone("who", {0, 0, 0},
                R"(, "mindNotes": {}, "Character": { "armor": 0, "health": 5, "onKilled": [ { "call": "flees" } ] })");
        frames(2);
        const auto itsHealth = who.object().get<health>();
        if (byPlayer) itsHealth->takeConstantDamage(100);
        else who.Kill();
        EXPECT_TRUE(who.isKilled() && itsHealth->isDead());
        EXPECT_EQ(who.object().get<mindNotes>()->told, "flees ");
        seconds(1);
        EXPECT_TRUE(itsHealth) << "the body lies there";
        world().clear(true);
    }
}

TEST_F(characters, aimAtWhoStandsOnTheirHead) {
    floor();
    auto &who = someone("who", {0, 0, 0}), &other = someone("other", {0, 2, 0});
    frames(1);
    for (auto* const c : {&who, &other}) mind(*c).object().transform.find("mind")->object().setActive(false);
    TargetInfo info;
    info.target = &other;
    mind(who).TargetInfo(&info);
    const auto job = who.object().add<Content::Ai::Tasks::AimTowardTarget>();
    static_cast<Cognet::AiGraphElement&>(*job).Context(&mind(who));
    job->Exec(-1);
    other.object().transform.setPosition(who.object().transform.position() + vector3::up * 2);
    frames(3);
    EXPECT_TRUE(isFinite(who.object().transform.forward()));
    seconds(5);
    EXPECT_FALSE(who.AiJobHandler()->IsBusy());
}

TEST_F(characters, findWhoStandsAtTheMiddleOfTheWorld) {
    floor();
    someone("red", {0, 0, 7}, of("reds")).object().transform.setEulerAngles({0, 180, 0});
    auto& blue = someone("blue", {0, 0, 0}, of("blues"));
    mind(blue).object().transform.find("mind")->object().setActive(false);
    seconds(8);
    EXPECT_LT(blue.Health(), 100);
}

TEST_F(characters, sleepOnWhenTheirTurnsChange) {
    floor();
    auto& who = someone("who", {0, 0, 0}, R"(, "CharacterAi": { "waypoints": [ { "position": [0, 0, 5] }, { "position": [0, 0, -5] } ] })");
    seconds(2);
    who.setEnabled(false);
    mind(who).Ai()->MainAiGraph()->UpdateLoadBalancerConfig({PlixModules::PlixLoadBalancer::LoadBalancerType::XtimesPerSecond, 1});
    seconds(6);
    const vector3 at = who.object().transform.position();
    seconds(3);
    EXPECT_EQ(at, who.object().transform.position());
}

TEST_F(characters, maySleepAtFirst) {
    for (const char* const sleeper : {R"("Character": { "enabled": false })", R"("children": [ { "name": "mind", "active": false } ])"}) {
        SCOPED_TRACE(sleeper);
        floor();
        auto& who =
                someone("who", {0, 0, 0}, std::string(R"(, "CharacterAi": { "waypoints": [ { "position": [0, 0, 9] } ] }, )") + sleeper);
        seconds(2);
        EXPECT_EQ(who.object().transform.position().z, 0);
        who.setEnabled(true);
        who.object().transform.find("mind")->object().setActive(true);
        seconds(3);
        EXPECT_GT(who.object().transform.position().z, 2);
        who.setEnabled(false);
        EXPECT_FALSE(mind(who).Ai()->isEnabled());
        world().clear(true);
    }
}

TEST_F(characters, thinkWithWhateverMindIsAwake) {
    floor();
    const auto& who = someone("who", {0, 0, 0},
            R"(, "children": [ { "name": "mind", "active": false }, { "name": "other", "Ai": { "aiGraph": "template:graphs/guard", "contextProvider": ".." } } ])");
    EXPECT_EQ(mind(who).Ai()->object().name, "other");
}

TEST_F(characters, makePeace) {
    floor();
    auto &red = someone("red", {0, 0, 0}, of("reds")), &blue = someone("blue", {0, 0, 3}, of("blues"));
    blue.object().transform.setEulerAngles({0, 180, 0});
    red.maxHealth = red.health = blue.maxHealth = blue.health = 10000;
    seconds(4);
    const float before = blue.health;
    EXPECT_LT(before, 10000);
    blue.AiGroup(red.AiGroup());
    seconds(1.5f);  // a blow may be on its way
    const float then = blue.health;
    seconds(5);
    EXPECT_EQ(blue.health, then);
    EXPECT_EQ(mind(red).CharacterState(), CharacterState::Normal);
}

TEST_F(characters, goOnWhereTheyCannotGet) {
    const struct {
        const char* round;
        vector3 enemy;
    } cases[] = {{"[6, 0, 0]", {0, 2.4f, 8}}, {"[0, 0, 8]", {60, 0, 60}}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.round);
        floor(R"(, { "name": "pillar", "localPosition": [0, 1.2, 8], "boxCollider": { "size": [2, 2.4, 2] } })");
        auto& who = someone("who", {0, 0, 0},
                R"(, "CharacterAi": { "aiGroup": "ai/reds.json", "waypoints": [ { "position": [-6, 0, 0] }, { "position": )"
                        + std::string(c.round) + R"( }, { "position": [0, 0, -6] } ] })");
        auto& other = someone("other", c.enemy, of("blues"));
        mind(other).object().transform.find("mind")->object().setActive(false);
        seconds(6);
        other.object().transform.setPosition({60, 0, 60});
        bool home = false;
        for (int i = 0; i < 60 && !home; ++i) seconds(0.5f), home = distance(who.object().transform.position(), {0, 0, -6}) < 1;
        EXPECT_TRUE(home) << "he does not stand at the foot of it for ever";
        EXPECT_EQ(mind(who).CharacterState(), CharacterState::Normal);
        world().clear(true);
    }
}

TEST_F(characters, reachWhoStandsOnACrate) {
    for (const float z : {5.f, 5.15f, 5.3f}) {
        floor(R"(, { "name": "crate", "localPosition": [0, 0.45, )" + toText(z) + R"(], "boxCollider": { "size": [1.2, 0.9, 1.2] } })");
        someone("who", {0, 0, 0}, of("reds"));
        const ref<Character> other = &someone("other", {0, 0.9f, z}, of("blues"));
        mind(*other).object().transform.find("mind")->object().setActive(false);
        seconds(10);
        EXPECT_TRUE(!other || other->Health() < 100) << z;
        world().clear(true);
    }
}

TEST_F(characters, fallDownWhenTheyDieInTheAir) {
    floor();
    auto& who = someone("who", {0, 0, 0});
    stopThinking(who);
    seconds(0.5f);
    applyDamage::explosion grenade;
    grenade.explosionPosition = {0.5f, 0, 0.5f};
    grenade.explosionRadius = 4;
    grenade.explosionForce = 6;
    grenade.explosionDamage = 1;
    grenade.isExplosive = true;
    grenade.forceMode = forceMode::impulse;
    applyDamage::setExplosion(grenade);
    seconds(0.4f);
    const ref<sceneObject> body = &who.object();
    ASSERT_GT(body->transform.position().y, 0.8f);
    who.Kill();
    seconds(3);
    ASSERT_TRUE(body);
    EXPECT_LT(body->transform.position().y, 0.2f);
}

TEST_F(characters, canBeBeatenWithFists) {
    floor();
    for (const char* const kind : {"playground/minds/red", "playground/minds/blue", "graphs/character"}) {
        const auto him = build(std::string(R"({ "template": ")") + kind + "\" }");
        const ref<Character> alive = him->get<Character>();
        stopThinking(*alive);
        frames(2);
        // what a player's fist deals
        for (int blow = 0; blow < 60 && !alive->isKilled(); ++blow) him->get<health>()->takeConstantDamage(5);
        EXPECT_TRUE(alive->isKilled()) << kind << " has " << alive->Health() << " left of " << alive->MaxHealth();
    }
}

TEST_F(characters, areAsHealthyAsTheirDataSay) {
    floor();
    auto& giant = someone("giant", {0, 0, 0}, R"(, "Character": { "armor": 0, "health": 500 })");
    stopThinking(giant);
    frames(2);
    giant.object().get<health>()->takeConstantDamage(10);
    EXPECT_GT(giant.Health(), 480);
}

TEST_F(characters, areEnemiesOfPlayersWhenTheyAreOfAll) {
    floor();
    const auto monsters = asset::make<AiGroup>("monsters"), people = asset::make<AiGroup>("people");
    monsters->enemyToAll = true;
    auto &monster = someone("monster", {0, 0, 0}), &villager = someone("villager", {20, 0, 0});
    mind(monster).aiGroup = monsters;
    mind(villager).aiGroup = people;
    const auto player = build(R"({ "name": "player", "PlixVorhalAI::Player": {} })")->get<Player>();
    player->group = people;
    EXPECT_TRUE(monster.IsEnemy(&villager, false));
    EXPECT_TRUE(monster.IsEnemy(player, false)) << "he is one of the same people";
    mind(villager).treatNeutralCharactersAsEnemies = true;
    EXPECT_FALSE(villager.IsEnemy(player, false)) << "he is no stranger to them";
    asset::discard(monsters), asset::discard(people);
}
