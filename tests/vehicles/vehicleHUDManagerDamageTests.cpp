#include "core/behaviours/audioClipBip.h"
#include "platform/graphics/particles.h"
#include "tests/vehicles/vehicleScene.h"

class wrecks : public vehicleScene {};

TEST_F(wrecks, oneHeavyHitSmokesNoMoreThanManyLightOnes) {
    float size[2];
    for (const int hits : {1, 23}) {
        makeVehicle("car");
        hitInfo hit;
        hit.damageAmount = 230.f / static_cast<float>(hits);
        for (int i = 0; i < hits; ++i) hub->setDamage(hit);
        size[hits > 1] = world().find("it/body/smoke/smoke")->get<particles>()->sizeMultiplier;
        world().clear(true);
    }
    EXPECT_LT(size[0], size[1] + 1);
}

TEST_F(wrecks, takeEachHitHoweverSoonItFollows) {
    makeVehicle("car");
    for (int i = 0; i < 3; ++i) hub->takeHealth(20), seconds(0.5f);
    EXPECT_FLOAT_EQ(hub->healthAmount, 240);
}

/// It came as fast as a wall, and counted as one.
TEST_F(wrecks, areNotMadeByAnArrow) {
    makeVehicle("car",
            R"({ "template": "managers/factions" }, { "name": "foe", "template": "npc/withBow", "localPosition": [0, 0.05, 9], "localRotation": [0, 180, 0] })");
    getIn();
    float least = hub->healthAmount, most = 0;
    for (int i = 0; i < 80; ++i) seconds(0.1f), most = std::max(most, least - hub->healthAmount), least = hub->healthAmount;
    EXPECT_GT(most, 0);
    EXPECT_LE(most, 15);
}

TEST_F(wrecks, countDownNoLonger) {
    makeVehicle("car");
    hub->activateSelfDestruction();
    seconds(1);
    const auto alarm = car->getBelow<audioClipBip>(true);
    hub->destroyVehicle();
    const float last = alarm->lastTimePlayed;
    seconds(2);
    EXPECT_LE(alarm->lastTimePlayed, last);
    EXPECT_FALSE(hub->selfDestructionActivated);
}

TEST_F(wrecks, piecesThatOneChoosesStayInSight) {
    makeVehicle("car", "", "",
            R"("children": [ { "name": "body", "vehicleHUDManager": { "useCustomVehiclePartsToDestroy": true, "customVehiclePartsListToDestroy": [ { "vehiclePartSceneObject": "chassis/hood", "addCollider": true } ] } } ])");
    const transform& hood = world().find("it/body/chassis/hood")->transform;
    hub->destroyVehicle();
    seconds(1);
    EXPECT_LT(hood.position().y, 30);
}
