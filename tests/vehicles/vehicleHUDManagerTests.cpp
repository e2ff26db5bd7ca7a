#include "damage/applyDamage.h"
#include "blocks/repeatedHits.h"
#include "tests/support/testScene.h"
#include "vehicles/hub/vehicleDamageReceiver.h"
#include "vehicles/hub/vehicleHUDManager.h"

/// A box that counts as a vehicle.
class vehicleHubs : public testScene {
protected:
    ref<vehicleHUDManager> make(const std::string& settings) {
        const auto o = build(
                R"({ "name": "vehicle", "rigidBody": { "isKinematic": true }, "boxCollider": {}, "vehicleHUDManager": { "healthAmount": 100, "boostAmount": 50, "fuelAmount": 40, "timeToFadePieces": 0.1, )"
                + settings
                + R"( }, "children": [ { "name": "part", "localPosition": [0, 1, 0], "boxCollider": {}, "vehicleDamageReceiver": { "damageMultiplier": 2.5 } } ] })");
        frames(2);
        return o->get<vehicleHUDManager>();
    }

    static hitInfo hit(float amount, ref<sceneObject> projectile = {}) {
        hitInfo h;
        h.damageAmount = amount;
        h.projectile = projectile;
        h.searchClosestWeakSpot = true;
        return h;
    }
};

TEST_F(vehicleHubs, countALaunchOnceAndPassPartsOn) {
    const auto hub = make(R"("vehicleName": "Box")");
    const auto shot = build(R"({ "name": "shot" })"), part = world().find("vehicle/part");
    forgetPastHits(shot);
    applyDamage::checkHealth(part, hit(10, shot));
    EXPECT_FLOAT_EQ(hub->healthAmount, 75);
    hub->setDamage(hit(10, shot));
    EXPECT_FLOAT_EQ(hub->healthAmount, 75);
    forgetPastHits(shot);  // out of the pool again
    hub->setDamage(hit(10, shot));
    EXPECT_FLOAT_EQ(hub->healthAmount, 65);
    hub->damageVehicle(5);
    hub->destroyVehicle();  // a kill is never a repeated hit
    EXPECT_TRUE(hub->destroyed);
    EXPECT_FALSE(applyDamage::isVehicle(part));
}

TEST_F(vehicleHubs, needNoBodyToBeMet) {
    const auto hub =
            build(R"({ "name": "vehicle", "boxCollider": {}, "vehicleHUDManager": { "healthAmount": 100 } })")->get<vehicleHUDManager>();
    const auto crate = build(R"({ "name": "crate", "localPosition": [0, 2, 0], "rigidBody": {}, "boxCollider": {} })");
    seconds(2);
    EXPECT_NEAR(crate->transform.position().y, 1, 0.1f);
    EXPECT_EQ(hub->healthAmount, 100);
}

TEST_F(vehicleHubs, haveWeakSpots) {
    struct {
        const char* spot;
        float amount, left;
    } const cases[] = {{R"("killedWithOneShoot": true, "needMinValueToBeKilled": true, "minValueToBeKilled": 50)", 50, 50},
            {R"("killedWithOneShoot": true, "needMinValueToBeKilled": true, "minValueToBeKilled": 50)", 51, 0},
            {R"("useHealthAmountOnSpot": true, "healhtAmountOnSpot": 30)", 31, 69},
            {R"("useHealthAmountOnSpot": true, "healhtAmountOnSpot": 30, "killCharacterOnEmtpyHealthAmountOnSpot": true)", 31, 0}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.spot);
        const auto hub = make(
                std::string(
                        R"("useWeakSpots": true, "advancedSettings": { "damageReceiverList": [ { "name": "tank", "spotTransform": "part", )")
                + c.spot + " } ] }");
        hub->setDamage(hit(c.amount));
        EXPECT_FLOAT_EQ(hub->healthAmount, c.left);
        world().clear(true);
    }
}

TEST_F(vehicleHubs, burnFuelAndBoostAndFillUp) {
    const auto hub = make(R"("vehicleUseFuel": true, "fuelUseRate": 10, "boostUseRate": 25)");
    for (int i = 0; i < 50; ++i) {
        frames(1);
        EXPECT_TRUE(hub->useFuel());
        EXPECT_TRUE(hub->useBoost(true));
    }
    EXPECT_NEAR(hub->fuelAmount, 30, 0.1f);
    EXPECT_NEAR(hub->boostAmount, 25, 0.1f);
    EXPECT_NEAR(applyDamage::getFuelAmountToPick(&hub->object(), 8), 8, 0.01f);
    EXPECT_NEAR(applyDamage::getFuelAmountToPick(&hub->object(), 8), 2, 0.2f);  // the rest has been promised
    hub->getFuel(100);
    EXPECT_FLOAT_EQ(hub->fuelAmount, 40);
    hub->removeFuel(100);
    EXPECT_FALSE(hub->useFuel());
    EXPECT_FALSE(hub->canTurnOn());
    hub->setVehicleUseFuelState(false);
    EXPECT_TRUE(hub->canTurnOn());  // it needs none
}

TEST_F(vehicleHubs, stopTheirSelfDestructionOnASecondPress) {
    const auto hub = make(R"("canUseSelfDestruct": true, "selfDestructDelay": 1)");
    hub->activateSelfDestruction();
    seconds(0.5f);
    hub->activateSelfDestruction();
    seconds(1);
    EXPECT_FALSE(hub->destroyed);
    hub->activateSelfDestruction();
    seconds(1.1f);
    EXPECT_TRUE(!hub || hub->destroyed);
}
