#pragma once
#include "camera/playerCamera.h"
#include "damage/health.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "tests/support/testScene.h"
#include "weapons/range/shootingLane.h"

/// The playground, with its player in a lane of the range.
class rangeLane : public testScene {
protected:
    /// Looking at something below the lane, "target" for one.
    void stand(const std::string& laneName, const std::string& lookingAt) {
        loadScene(sceneNamed("playground"));
        seconds(0.5f);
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
        input.press(keyCode::Mouse0);
        seconds(time);
        input.release(keyCode::Mouse0);
        seconds(0.5f);
    }
    ref<health> target(const std::string& name = "target") const { return world().find(path + "/" + name)->get<health>(); }

    std::string path;
    ref<shootingLane> lane;
    ref<sceneObject> player;
    scriptedInput input;
};
