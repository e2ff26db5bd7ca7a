#pragma once
#include "platform/physics/boxCollider.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/sphereCollider.h"
#include "tests/platform/physics/touchDiary.h"
#include "tests/support/testScene.h"

/// A scene with short ways to put solid things into it.
class physicsScene : public testScene {
protected:
    ref<boxCollider> box(const std::string& name, vector3 at, vector3 size = vector3::one, ref<sceneObject> parent = {}) {
        const auto o = world().create(name, parent);
        o->transform.setPosition(at);
        const auto c = o->add<boxCollider>();
        c->setSize(size);
        return c;
    }

    ref<sphereCollider> ball(const std::string& name, vector3 at, float radius = 0.5f) {
        const auto o = world().create(name);
        o->transform.setPosition(at);
        const auto c = o->add<sphereCollider>();
        c->setRadius(radius);
        return c;
    }

    ref<capsuleCollider> capsule(const std::string& name, vector3 at) {
        const auto o = world().create(name);
        o->transform.setPosition(at);
        return o->add<capsuleCollider>();
    }

    ref<boxCollider> floor() { return box("floor", {0, -0.5f, 0}, {100, 1, 100}); }

    template <class C>
    ref<rigidBody> free(ref<C> c) {
        return c->object().template add<rigidBody>();
    }

    static vector3 placeOf(const component& c) { return c.object().transform.position(); }
};
