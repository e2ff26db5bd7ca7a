#include "damage/applyDamage.h"
#include "core/remoteEventSystem.h"
#include "damage/characterDamageReceiver.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "online/MultiplayerCheck.h"
#include "online/roomEnemy.h"
#include "platform/graphics/camera.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/hurtable.h"
#include "tests/support/testScene.h"
#include "vehicles/hub/vehicleHUDManager.h"

class applyDamageTests : public testScene {
protected:
    static hitInfo blow(float amount) {
        hitInfo hit;
        hit.damageAmount = amount;
        hit.damageCanBeBlocked = false;
        return hit;
    }

    ref<hurtable> victim(const std::string& name) { return world().find(name)->get<hurtable>(); }
};

TEST_F(applyDamageTests, whatHasHealthTakesTheHit) {
    const auto target = build(R"({ "name": "target", "hurtable": {}, "roomEnemy": {} })"), wall = build(R"({ "name": "wall" })");
    const auto taker = target->get<hurtable>();
    EXPECT_TRUE(applyDamage::checkCanBeDamaged(target, blow(5)));
    EXPECT_FALSE(taker->last.damageCanBeBlocked);
    applyDamage::checkHealth(target, blow(7));
    EXPECT_TRUE(taker->last.damageCanBeBlocked);
    EXPECT_EQ(taker->last.damageAmount, 7);
    EXPECT_EQ(target->get<roomEnemy>()->healthAmount, 100);  // its health answers for it
    for (const auto& nothing : {wall, ref<sceneObject>()}) {
        EXPECT_FALSE(applyDamage::checkCanBeDamaged(nothing, blow(5)));
        applyDamage::killCharacter(nothing);
        EXPECT_FALSE(applyDamage::getCharacterOrVehicle(nothing));
        EXPECT_EQ(applyDamage::getCharacterHeight(nothing), -1);
    }
}

TEST_F(applyDamageTests, enemiesOfARoomLoseWholePointsInAllGames) {
    struct {
        bool inRoom;
        std::string shared;
        float amount;
        int left;
    } cases[] = {
            {false, "", 12.9f, 88},
            {false, "", -5, 100},
            {false, "", 0.9f, 100},
            {false, "", 1e20f, 0},
            {true, R"(, "sharedObject": { "calls": ["RPCDamage"] })", 12.9f, 88},
            {true, "", 12.9f, 100},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.shared + toText(c.amount));
        build(std::string(R"({ "name": "room", "MultiplayerCheck": { "isMultiplayer": )") + (c.inRoom ? "true" : "false") + " } }");
        const auto enemy = build(R"({ "name": "enemy", "roomEnemy": {})" + c.shared + " }");
        EXPECT_FALSE(applyDamage::checkCanBeDamaged(enemy, blow(c.amount)));
        EXPECT_EQ(enemy->get<roomEnemy>()->healthAmount, c.left);
        world().clear(true);
    }
    MultiplayerCheck::staticIsMultiplayer = false;
}

TEST_F(applyDamageTests, anExplosionHurtsAllAroundButItsOwner) {
    build(R"([
      { "name": "owner", "hurtable": {}, "boxCollider": {}, "localPosition": [0, 0, 1], "children": [ { "name": "hand", "hurtable": {}, "boxCollider": {}, "localPosition": [1, 0, 0] } ] },
      { "name": "near", "hurtable": {}, "boxCollider": {}, "localPosition": [3, 0, 0], "remoteEventSystem": { "eventInfoList": [ { "Name": "burn", "eventToActive": [ { "call": "setActive", "with": false } ] } ] } },
      { "name": "far", "hurtable": {}, "boxCollider": {}, "localPosition": [9, 0, 0] } ])");
    applyDamage::explosion blast;
    blast.explosionRadius = 5;
    blast.explosionDamage = 20;
    blast.explosionOwner = world().find("owner");
    applyDamage::setExplosion(blast);
    EXPECT_EQ(victim("owner")->hits, 0);
    EXPECT_EQ(victim("owner/hand")->hits, 1);
    EXPECT_EQ(victim("near")->last.damageAmount, 20);
    EXPECT_EQ(victim("near")->last.fromDirection, vector3::right);
    EXPECT_EQ(victim("far")->hits, 0);

    blast.checkObjectsInsideExplosionOwner = true;
    blast.explosionOwnerTransform = &blast.explosionOwner->transform;
    blast.killObjectsInRadius = blast.checkForRemoteEventsOnObject = true;
    blast.remoteEventNameToActivate = "burn";
    applyDamage::setExplosion(blast);
    EXPECT_EQ(victim("owner/hand")->hits + victim("owner/hand")->kills, 1);
    EXPECT_EQ(victim("near")->kills, 1);
    EXPECT_EQ(victim("near")->last.fromDirection, -vector3::right);
    EXPECT_FALSE(world().find("near")->isActive());
}

TEST_F(applyDamageTests, anExplosionPushesAVehicleOnce) {
    const std::string panel = R"({ "name": "panel", "boxCollider": {}, "vehicleDamageReceiver": { "vehicle": "..", "hudManager": ".." } })",
                      body = R"("rigidBody": { "mass": 100, "useGravity": false })";
    const auto push = [&](bool panels, const std::string& destroyed, bool throwsVehicles = true) {
        const auto car = build(R"({ "name": "car", "localPosition": [2, 0, 0], "boxCollider": {}, "vehicleHUDManager": { "destroyed": )"
                + destroyed + " }, " + body + (panels ? R"(, "children": [ )" + panel + ", " + panel + " ]" : "") + " }");
        frames(1);
        applyDamage::explosion blast;
        blast.explosionRadius = 5;
        blast.explosionForce = 10;
        blast.explosionForceToVehiclesMultiplier = 0.5f;
        blast.applyExplosionForceToVehicles = throwsVehicles;
        applyDamage::setExplosion(blast);
        frames(1);
        const float speed = car->get<rigidBody>()->velocity().x;
        world().clear(true);
        return speed;
    };
    EXPECT_GT(push(false, "false"), 0.5f);
    EXPECT_LT(push(false, "false"), 5);
    EXPECT_EQ(push(false, "false", false), 0);
    for (const std::string destroyed : {"false", "true"}) EXPECT_NEAR(push(true, destroyed), push(false, destroyed), 0.01f);
}

TEST_F(applyDamageTests, blowsMoveTheBodyThatMayBePushed) {
    struct {
        std::string tag;
        bool dead;
        const char* pushed;
    } cases[] = {{"Player", false, ""}, {"enemy", false, ""}, {"Untagged", false, "character"}, {"Player", true, "character/arm"}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.tag + (c.dead ? ", dead" : ""));
        const auto character = build(R"({ "name": "character", "tag": ")" + c.tag
                + R"(", "rigidBody": {}, "health": {}, "children": [ { "name": "arm", "rigidBody": {}, "characterDamageReceiver": {} } ] })");
        const auto arm = world().find("character/arm");
        arm->get<characterDamageReceiver>()->setCharacter(character, character->get<health>());
        character->get<health>()->dead = c.dead;
        const auto pushed = applyDamage::applyForce(arm);
        EXPECT_EQ(pushed ? pushed->object().path() : "", c.pushed);
        EXPECT_EQ(applyDamage::canApplyForce(arm), c.tag == "Untagged");
        world().clear(true);
    }
    EXPECT_FALSE(applyDamage::applyForce(build(R"({ "name": "lift", "rigidBody": { "isKinematic": true } })")));
}

TEST_F(applyDamageTests, pickupsFillTheSameRoomOnce) {
    const auto car = build(
            R"({ "name": "car", "vehicleHUDManager": { "maxFuelAmount": 50, "auxFuelAmount": 20, "maxBoostAmount": 10, "auxPowerAmount": 10 } })");
    EXPECT_EQ(applyDamage::getFuelAmountToPick(car, 20), 20);
    EXPECT_EQ(applyDamage::getFuelAmountToPick(car, 20), 10);
    EXPECT_EQ(applyDamage::getFuelAmountToPick(car, 20), 0);
    EXPECT_EQ(applyDamage::getEnergyAmountToPick(car, 20), 0);
    EXPECT_EQ(applyDamage::getShieldAmountToPick(car, 20), 0);
}

TEST_F(applyDamageTests, aRewardNeedsSomebodyToTakeIt) {
    for (int i = 0; i < 2; ++i) expectLog("WARNING: not character has being sent");
    EXPECT_FALSE(applyDamage::giveInventoryObjectToCharacter({}, "key", 1, {}, 0, 0, forceMode::force, 0));
    EXPECT_FALSE(applyDamage::addInventoryExtraSpace({}, 3));
}

TEST_F(applyDamageTests, aSeekerChasesWhomItCanReach) {
    build(R"([
      { "name": "dead", "tag": "enemy", "localPosition": [0, 0, 2], "hurtable": { "dead": true } },
      { "name": "hidden", "tag": "enemy", "localPosition": [0, 0, 6], "boxCollider": {}, "hurtable": {} },
      { "name": "wall", "localPosition": [0, 0, 4], "boxCollider": {} },
      { "name": "zone", "localPosition": [8, 0, 0], "boxCollider": { "isTrigger": true } },
      { "name": "free", "tag": "enemy", "localPosition": [9, 0, 0], "boxCollider": {}, "hurtable": {} },
      { "name": "friend", "tag": "friend", "localPosition": [1, 0, 0], "hurtable": {} } ])");
    const auto chased = [](std::vector<std::string> tags) {
        return applyDamage::setSeekerProjectileInfo({}, tags, false, false, {}, layerMask::all, {}, false, {});
    };
    EXPECT_EQ(chased({"enemy"}), world().find("free"));
    EXPECT_EQ(chased({"enemy", "friend"}), world().find("friend"));
    EXPECT_FALSE(chased({}));
    world().find("free")->get<hurtable>()->dead = true;
    EXPECT_FALSE(chased({"enemy"}));
}

TEST_F(applyDamageTests, stuckThingsHangOnWhatTheyHit) {
    build(R"([ { "name": "arrow" }, { "name": "wall" }, { "name": "crate", "rigidBody": {} }, { "name": "platform", "parentAssignedSystem": { "parentSceneObject": "scene:crate" } } ])");
    const ref<transform> arrow = &world().find("arrow")->transform, crate = &world().find("crate")->transform;
    EXPECT_FALSE(applyDamage::attachObjectToSurfaceFound(&world().find("wall")->transform, arrow, {}, false));
    EXPECT_FALSE(arrow->parent());
    applyDamage::attachObjectToSurfaceFound(crate, arrow, {}, false);
    EXPECT_EQ(arrow->parent(), crate);
    arrow->setParent({});
    applyDamage::checkParentToAssign(arrow, &world().find("platform")->transform);
    EXPECT_EQ(arrow->parent(), crate);

    const auto character = build(R"({ "name": "character", "health": { "advancedSettings": { "useWeakSpots": true, "weakSpots": [
        { "spotTransform": "hand", "useBoneTransformToAttachWeapons": true }, { "spotTransform": "foot", "useBoneTransformToAttachWeapons": true } ] } }, "children": [
        { "name": "arm", "rigidBody": { "isKinematic": true }, "characterDamageReceiver": {} }, { "name": "hand", "localPosition": [1, 1, 0] }, { "name": "foot" } ] })");
    const auto arm = world().find("character/arm");
    arm->get<characterDamageReceiver>()->setCharacter(character, character->get<health>());
    EXPECT_TRUE(applyDamage::attachObjectToSurfaceFound(&arm->transform, arrow, {1, 0.9f, 0}, false));
    EXPECT_EQ(arrow->parent()->object().name, "hand");
    EXPECT_FALSE(applyDamage::attachObjectToSurfaceFound(&arm->transform, arrow, {1, 0.9f, 0}, true));  // it has no limp body
    EXPECT_EQ(arrow->parent(), &character->transform);
}

TEST_F(applyDamageTests, whatSticksInACharacterMovesWithItsLimb) {
    const auto character = build(R"({ "template": "characterBody", "playerController": { "usedByAI": true } })");
    const ref<transform> arrow = &build(R"({ "name": "arrow", "localPosition": [0, 1.75, 0.2] })")->transform;
    frames(2);
    EXPECT_TRUE(applyDamage::attachObjectToSurfaceFound(&character->transform, arrow, arrow->position(), false));
    EXPECT_EQ(arrow->parent()->object().name, "head");
    EXPECT_NEAR(arrow->position().y, 1.75f, 0.001f);
}

TEST_F(applyDamageTests, aBlastHurtsACharacterOnceAndThrowsItDown) {
    const auto shell =
            build(R"([ { "name": "shell" }, { "name": "floor", "boxCollider": { "size": [40, 1, 40] }, "localPosition": [0, -0.5, 0] } ])");
    const auto character = build(R"({ "template": "characterBody", "name": "character", "tag": "enemy", "localPosition": [2, 0, 0] })");
    seconds(0.5f);
    applyDamage::explosion blast;
    blast.explosionPosition = {0, 0.5f, 0};
    blast.explosionRadius = 4;
    blast.explosionDamage = 30;
    blast.explosionForce = 5;
    blast.projectileSceneObject = shell;
    blast.pushCharacters = true;
    applyDamage::setExplosion(blast);
    EXPECT_EQ(character->get<health>()->healthAmount, 70);
    EXPECT_TRUE(applyDamage::isCharacterInRagdollState(character));
    const auto body = applyDamage::getCharacterRootMotionTransform(character);
    ASSERT_TRUE(body);
    seconds(1);
    EXPECT_GT(body->position().x, 2.3f);  // away from it
    EXPECT_LT(body->position().x, 12);
    EXPECT_LT(body->position().y, 0.5f);
}

TEST_F(applyDamageTests, charactersAreAimedAtTheirChest) {
    build(R"({ "name": "floor", "boxCollider": { "size": [60, 1, 60] }, "localPosition": [0, -0.5, 0] })");
    const auto character = build(R"({ "template": "characterBody", "tag": "enemy", "localPosition": [0, 0, 15] })");
    seconds(0.3f);
    EXPECT_NEAR(applyDamage::getPlaceToShoot(character)->position().y, 1.2f, 0.2f);
    EXPECT_TRUE(applyDamage::setSeekerProjectileInfo({0, 1.5f, 0}, {"enemy"}, false, false, {}, layerMask::all, {}, false, {}));
    applyDamage::pushCharacter(character, {0, 0, 1});
    seconds(1);
    EXPECT_LT(applyDamage::getPlaceToShoot(character)->position().y, 0.7f);  // it lies
    character->get<ragdollActivator>()->quickGetUp();
    EXPECT_NEAR(applyDamage::getPlaceToShoot(character)->position().y, 1.2f, 0.2f);
}

TEST_F(applyDamageTests, whoLiesIsSparedByHisOwnBlastToo) {
    build(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } })");
    const auto t = build(
            R"({ "name": "character", "template": "characterBody", "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })")
                           ->get<health>();
    seconds(0.5f);
    t->pushFullCharacter();
    seconds(1);
    applyDamage::explosion blast;
    blast.explosionPosition = t->ragdollManager->getRootMotion()->position() + vector3::up;
    blast.explosionRadius = 4;
    blast.explosionDamage = 30;
    blast.explosionOwner = &t->object();
    blast.projectileSceneObject = build(R"({ "name": "shell" })");
    applyDamage::setExplosion(blast);
    EXPECT_EQ(t->healthAmount, 100);
}

TEST_F(applyDamageTests, aSeekerHuntsWhatItsOwnPlayerSees) {
    const auto eye =
            build(R"([ { "name": "eye", "camera": {} }, { "name": "besideThePicture", "tag": "enemy", "localPosition": [-9, 0, 10] } ])")
                    ->get<camera>();
    eye->viewport = {0.5f, 0, 0.5f, 1};  // the first player has the left half
    frames(1);
    ASSERT_LT(eye->worldToViewport({-9, 0, 10}).x, 0);
    for (const bool isDrawnByCamera : {true, false})
        EXPECT_FALSE(applyDamage::setSeekerProjectileInfo({}, {"enemy"}, isDrawnByCamera, true, eye, layerMask::all, {}, false, {}))
                << isDrawnByCamera;
}
