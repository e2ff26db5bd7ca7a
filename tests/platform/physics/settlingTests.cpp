#include "platform/physics/inside/physicsSystem.h"
#include "tests/platform/physics/physicsScene.h"
#include <random>

/// Where things are, worked out from local poses: to ask for the world's would tell the scene that somebody looked.
struct plainPose {
    vector3 position;
    rotation turn;
    float scale = 1;

    explicit plainPose(const transform& t) {
        if (!t.parent()) {
            position = t.localPosition(), turn = t.localRotation(), scale = t.localScale().x;
            return;
        }
        const plainPose above(*t.parent());
        position = above.position + above.turn * (t.localPosition() * above.scale);
        turn = above.turn * t.localRotation();
        scale = above.scale * t.localScale().x;
    }
};

class settling : public physicsScene {
protected:
    std::mt19937 chance;
    std::vector<ref<sceneObject>> all;

    int upTo(int n) { return static_cast<int>(chance() % static_cast<unsigned>(n)); }

    float within(float most) { return (static_cast<float>(chance() % 20001) / 10000 - 1) * most; }

    vector3 somewhere(float far) { return {within(far), within(far), within(far)}; }

    int someLayer() { return std::array{ignoreRaycastLayer, ignoreRaycastLayer, 0, 9}[upTo(4)]; }

    layerMask someLayers() {
        return std::array{raycastLayers, raycastLayers, raycastLayers, layerMask{~0u}, layerMask{1u << ignoreRaycastLayer},
                layerMask{1u << 9}}[upTo(6)];
    }

    /// On that layer from the start, so that the physics needn't hurry with it.
    ref<boxCollider> unseen(vector3 at, vector3 size = vector3::one, ref<sceneObject> parent = {}) {
        const auto o = world().create("unseen", parent);
        o->setLayer(ignoreRaycastLayer);
        o->transform.setPosition(at);
        const auto c = o->add<boxCollider>();
        c->setSize(size);
        return c;
    }

    void come() {
        const auto o = world().create("thing" + std::to_string(all.size()),
                all.empty() || upTo(2) ? ref<sceneObject>() : all[upTo(static_cast<int>(all.size()))]);
        o->setLayer(someLayer());
        o->transform.setLocalPosition(somewhere(3));
        if (upTo(4)) o->add<sphereCollider>();
        if (!upTo(3)) o->add<rigidBody>()->setUseGravity(false);
        all.push_back(o);
    }

    void change() {
        std::erase_if(all, [](const auto& o) { return !o; });
        if (all.size() < 12) return come();
        const auto o = all[upTo(static_cast<int>(all.size()))];
        const auto c = o->get<sphereCollider>();
        const auto b = o->get<rigidBody>();
        switch (upTo(14)) {
        case 0: o->setLayer(someLayer()); break;
        case 1: {
            const int before = o->layer();
            o->setLayer(someLayer());
            o->setLayer(before);
            break;
        }
        case 2:
            if (c) c->setTrigger(!c->isTrigger);
            break;
        case 3:
            if (b) b->setKinematic(!b->isKinematic);
            break;
        case 4:
            if (b) b->setEnabled(!b->isEnabled());
            else o->add<rigidBody>()->setUseGravity(false);
            break;
        case 5:
            if (c) c->setEnabled(!c->isEnabled());
            else o->add<sphereCollider>();
            break;
        case 6:
            if (const auto p = all[upTo(static_cast<int>(all.size()))]; !p->transform.isSameOrBelow(&o->transform))
                o->transform.setParent(&p->transform, false);
            break;
        case 7: o->transform.setParent({}, false); break;
        case 8: o->transform.setLocalScale(vector3::one * (1 + within(0.2f))); break;
        case 9:
            if (!upTo(4)) world().destroyNow(o);
            break;
        case 10: physicsSystem::get().carryRiders(); break;
        default: o->transform.setLocalPose(somewhere(3), rotation::about(vector3::up, within(180))); break;
        }
    }

    void compare() {
        const vector3 at = somewhere(4);
        const float radius = 1;
        const layerMask layers = someLayers();
        const auto found = overlapSphere(at, radius, layers);
        for (const auto& o : all) {
            if (!o) continue;
            const auto c = o->get<sphereCollider>();
            if (!c || !c->isEnabled()) continue;
            const plainPose p(o->transform);
            const float gap = distance(p.position, at) - radius - c->radius() * p.scale;
            if (std::fabs(gap) < 1e-3f) continue;
            ASSERT_EQ(std::ranges::count(found, ref<collider>(c)), gap < 0 && layers.has(o->layer()))
                    << o->path() << " on layer " << o->layer() << " for " << layers.bits;
            rayHit hit;
            if (!castRay(p.position + vector3::up * 20, vector3::down, hit, 40, layers) && layers.has(o->layer()))
                FAIL() << "a ray misses " << o->path();
        }
    }

    /// What the simulation has is where the scene has it.
    void compareBodies() {
        physicsSystem::get().flushedTree().eachInBox(layerMask::all, btVector3(-99, -99, -99), btVector3(99, 99, 99),
                [](physicsCollider& c) {
                    const physicsBody* s = c.attachedBody;
                    const ref<rigidBody> body = c.owner.body();
                    ASSERT_EQ(s ? s->owner : nullptr, body.get());
                    EXPECT_EQ(c.actsAsTrigger, c.owner.isTrigger());
                    if (!body || c.actsAsTrigger) return;
                    const plainPose own(c.owner.object().transform), above(body->object().transform);
                    const vector3 inBody = inverse(above.turn) * (own.position - above.position);
                    ASSERT_LT(distance(fromBullet(c.poseInBody.getOrigin()), inBody), 2e-3f) << c.owner.object().path();
                });
    }
};

TEST_F(settling, queriesAnswerAsIfAllWereInItsPlaceWhateverWasChangedBefore) {
    expectAnyLog();
    for (int seed = 0; seed < 300; ++seed) {
        SCOPED_TRACE(seed);
        chance.seed(static_cast<unsigned>(seed));
        for (int i = 0; i < 150 && !HasFatalFailure(); ++i) {
            change();
            if (!upTo(3)) compare();
            if (!upTo(8)) frames(1, std::array{1 / 30.f, 1 / 60.f, 1 / 144.f}[upTo(3)]);
            if (!upTo(8)) compareBodies();
        }
        if (HasFatalFailure()) return;
        all.clear();
        world().clear(true);
    }
}

TEST_F(settling, whatWaitsNoLongerIsInTimeForTheNextStepAndTheNextRay) {
    const auto ground = unseen({0, -3, 0}, {9, 1, 9});
    ground->setTrigger(true);
    const auto stone = free(ball("stone", {0, 0.5f, 0}));
    frames(1, 0);
    ground->object().transform.setPosition({0, -0.5f, 0});
    physicsSystem::get().carryRiders();  // as between any two callbacks
    ground->setTrigger(false);
    stone->setVelocity(vector3::down * 10);
    frames(1);
    EXPECT_GT(placeOf(*stone).y, 0.45f) << "a trigger that became solid stops it at once";

    ground->setTrigger(true);
    frames(1);
    ground->object().transform.setPosition({50, 0, 0});
    physicsSystem::get().carryRiders();
    ground->object().setLayer(0);
    EXPECT_TRUE(castRay({50, 9, 0}, vector3::down));
}

TEST_F(settling, aNewPartOfABodyIsWhereItBelongsThoughTheBodyMovedBeforeARay) {
    const auto body = free(unseen({}));
    body->setKinematic(true);
    frames(2);
    unseen({3, 0, 0}, vector3::one, &body->object());
    physicsSystem::get().carryRiders();
    body->object().transform.setPosition({0, 0, 20});
    castRay({}, vector3::up);
    compareBodies();
}

TEST_F(settling, aFeelerThatGrowsKeepsNoTouchFromItsBody) {
    floor();
    const auto body = free(unseen({0, 0.49f, 0}));
    const auto feeler = unseen({0, 0.49f, 0}, vector3::one, &body->object());
    feeler->setTrigger(true);
    const auto diary = body->object().add<touchDiary>();
    diary->stays = true;
    frames(2);
    diary->read();
    for (int i = 0; i < 4; ++i) {
        feeler->setSize(vector3::one * (2 + static_cast<float>(i)));
        frames(1);
        EXPECT_NE(diary->read().find("[=floor]"), std::string::npos) << i;
    }
}

TEST_F(settling, whatLosesItsBodyIsSolidWhereRaysSeeIt) {
    const auto ledge = box("ledge", {}, {2, 1, 2});
    ledge->setCenter({0, 3, 0});
    const auto body = free(ledge);
    body->setKinematic(true);
    frames(1);
    body->setEnabled(false);
    const auto stone = free(ball("stone", {0, 4.1f, 0}));
    frames(50);
    EXPECT_NEAR(placeOf(*stone).y, 4, 0.05f);
}
