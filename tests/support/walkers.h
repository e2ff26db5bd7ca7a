#pragma once
#include "character/locomotion/playerController.h"
#include "npc/movement/AINavMesh.h"
#include "npc/movement/AINavMeshMoveInfo.h"
#include "npc/movement/playerNavMeshSystem.h"

/// Only for tests: movers that lead their character straight to its target.
struct straightWay {
    /// True as long as it is not there.
    static bool lead(playerController& who, vector3 to, bool stops) {
        const vector3 way = to - who.object().transform.position();
        const bool far = length(way) > 0.3f;
        const auto info = std::make_shared<AINavMeshMoveInfo>();
        if (far && !stops) info->moveInput = normalized(way);
        who.Move(info);
        return far;
    }
};

class walkingMind : public AINavMesh {
public:
    bool paused = false;
    ref<transform> target;

    void pauseAI(bool state) override { paused = navMeshPaused = state; }

    void setTarget(ref<transform> newTarget) override { target = newTarget; }

    void removeTarget() override { target = {}; }

private:
    void frame() override {}

    void step() override { followingTarget = target && straightWay::lead(*object().get<playerController>(), target->position(), paused); }
};

class walkingByClick : public playerNavMeshSystem {
public:
    vector3 destination;

    void setPlayerNavMeshEnabledState(bool state) override {
        playerNavMeshEnabled = followingTarget = state;
        object().get<playerController>()->setPlayerNavMeshEnabledState(state);
    }

    void checkRaycastPositionWithVector3(vector3 raycastPosition) override { destination = raycastPosition; }

private:
    void frame() override {}

    void switchedOff() override {}

    void step() override {
        if (playerNavMeshEnabled) followingTarget = straightWay::lead(*object().get<playerController>(), destination, false);
    }
};
