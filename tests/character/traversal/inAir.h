#pragma once
#include "character/gravity/gravitySystem.h"
#include "character/traversal/flySystem.h"
#include "character/traversal/jetpackSystem.h"
#include "character/traversal/paragliderSystem.h"
#include "tests/character/playedCourse.h"

/// A player high above a plain, falling.
class inAir : public playedCourse {
protected:
    void drop(float height = 60, float framesPerSecond = 60, bool firstPerson = false) {
        beginOnPlain(framesPerSecond);
        if (firstPerson) tap(keyCode::V), play(0.5f);
        lift(height);
    }

    void lift(float height) {
        body().move(vector3::up * height);
        play(0.1f);
    }

    template <class T>
    T& part() const {
        return *player().object().get<T>();
    }

    jetpackSystem& jetpack() const { return part<jetpackSystem>(); }

    flySystem& flight() const { return part<flySystem>(); }

    paragliderSystem& sail() const { return part<paragliderSystem>(); }

    vector3 velocity() const { return player().mainRigidbody->velocity(); }

    bool isShown(std::string_view what) const { return body().find(what)->object().isActiveInScene(); }

    /// Nothing of any way to move is left on him: he falls, lands, walks and jumps.
    void expectFree() {
        EXPECT_FALSE(sail().paragliderModeActive || flight().flyModeActive || jetpack().usingJetpack);
        EXPECT_EQ(player().currentAirID, -1);
        EXPECT_EQ(player().currentAirSpeed, 1);
        EXPECT_EQ(player().getGravityForce(), -9.8f);
        EXPECT_EQ(player().getGravityMultiplier(), 2);
        EXPECT_EQ(player().mainRigidbody->drag, 0);
    }
};
