#include "platform/physics/boxCollider.h"
#include "platform/physics/queries.h"
#include "platform/physics/sphereCollider.h"
#include "tests/support/testScene.h"

struct queries : testScene {
    template <class T> ref<T> place(const std::string& name, vector3 at) {
        auto o = world().create(name);
        o->transform.setPosition(at);
        return o->add<T>();
    }
};

TEST_F(queries, aRayMeetsTheNearestAndAMissChangesNothing) {
    place<boxCollider>("far", {0, 0, 10});
    auto near = place<boxCollider>("near", {0, 0, 5});
    rayHit hit;
    ASSERT_TRUE(castRay({}, vector3::forward * 3, hit));
    EXPECT_EQ(hit.collider, near);
    EXPECT_EQ(hit.object, &near->object());
    EXPECT_FALSE(hit.body);
    EXPECT_NEAR(hit.distance, 4.5f, 1e-4f);
    EXPECT_EQ(hit.normal, vector3::back);
    EXPECT_FALSE(castRay({}, vector3::up, hit));
    EXPECT_FALSE(castRay({}, vector3::forward, hit, 4.4f));
    EXPECT_EQ(hit.collider, near);
}
