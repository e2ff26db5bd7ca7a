#include "abilities/hook/grapplingHookSystem.h"
#include "abilities/hook/grapplingHookTargetsSystem.h"
#include "tests/vehicles/vehicleScene.h"

class placesForHooks : public vehicleScene {
protected:
    placesForHooks() { beside = 1.7f; }
};

TEST_F(placesForHooks, stayBehindWhoeverLeaves) {
    for (const bool rides : {false, true}) {
        SCOPED_TRACE(rides);
        makeVehicle("car", R"({ "name": "ring", "template": "playground/powers/hookPoint", "localPosition": [-2, 4, 12] })");
        const auto hook = part<grapplingHookSystem>();
        const auto places = part<grapplingHookTargetsSystem>();
        ASSERT_EQ(places->grapplingHookTargetInfoList.size(), 1u);
        if (rides) {
            getIn();
            hold({keyCode::S}, 6);
            hold({keyCode::Space}, 2);
            getIn();
        } else body->transform.setPosition({0, 0.05f, -45});
        seconds(1);
        EXPECT_LT(body->transform.position().z, -40);
        EXPECT_TRUE(places->grapplingHookTargetInfoList.empty());
        tap(keyCode::Mouse2);
        EXPECT_TRUE(hook->grapplingHookActive) << "the ground before him is near enough, the ring is not";
        world().clear(true);
    }
}
