#pragma once
#include "camera/playerCamera.h"
#include "damage/health.h"
#include "tests/character/playedCourse.h"
#include "weapons/shootingRange/shootingLane.h"

/// The playground's player in a lane of its range.
class rangeLane : public playedCourse {
protected:
    /// Looking at something below the lane, "target" for one.
    void stand(const std::string& laneName, const std::string& lookingAt) {
        make(50, 0,
                R"({ "name": "ground", "localPosition": [-25, -0.5, 0], "boxCollider": { "size": [130, 1, 80] } }, { "name": "range", "template": "playground/range" })");
        path = "range/" + laneName;
        lane = world().find(path)->get<shootingLane>();
        player = world().find("players/Player 1/body");
        player->transform.setPose(lane->object().transform.position() + vector3{0, 0.1f, 0}, lane->object().transform.rotation());
        lookAt(lookingAt);
    }

    void lookAt(const std::string& what) {
        const auto eye = world().find("players/Player 1/rig")->get<playerCamera>();
        eye->setLookAtTargetState(false, {});
        eye->setLookAtTargetStateManual(true, &world().find(path + "/" + what)->transform);
        seconds(1);
    }

    void fire(float time) {
        hands.press(keyCode::Mouse0);
        seconds(time);
        hands.release(keyCode::Mouse0);
        seconds(0.5f);
    }

    ref<health> target(const std::string& name = "target") const { return world().find(path + "/" + name)->get<health>(); }

    std::string path;
    ref<shootingLane> lane;
    ref<sceneObject> player;
};
