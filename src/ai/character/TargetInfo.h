#pragma once
#include "ai/character/characterInterfaces.h"
#include "ai/support/tools/ObjectPool.h"
#include "platform/scene/asset.h"

namespace PlixVorhalAI {

/// A faction. One file a group: "ai/wolves.json".
class AiGroup : public asset {
public:
    std::vector<ref<AiGroup>> allies, enemies;  ///< It is enough that one side says so.
    bool enemyToAll = false, allyToAll = false;
};

/// A place to go to, or anywhere on the ground around it.
struct Waypoint {
    float radius = 0;
    vector3 position;
};

/// What somebody knows of an enemy. Whoever makes one owns it; it is lent again and again.
class TargetInfo : public objectBase, public PlixModules::PlixUtilities::IPoolable, public Cognet::IEngineComponent {
public:
    TargetInfo() { OnSpawn.add({this, &TargetInfo::reset}); }

    ref<component> targetObject;  ///< Nobody sets it.
    vector3 lastSeenPosition;
    float lastSeenTime = 0;  ///< Game seconds.
    bool visible = false;    ///< At the last look.
    ref<ITarget> target;

    ref<ITarget> Target() const { return target; }

    void Target(ref<ITarget> value) { target = value; }

    vector3 LastSeenPosition() const { return lastSeenPosition; }

    void LastSeenPosition(vector3 value) { lastSeenPosition = value; }

    float LastSeenTime() const { return lastSeenTime; }

    void LastSeenTime(float value) { lastSeenTime = value; }

    bool Visible() const { return visible; }

    void Visible(bool value) { visible = value; }

    ref<component> ToEngineComponent() const override { return targetObject; }

    const classInfo& type() const override { return classOf<TargetInfo>(); }

    std::string label() const override { return "TargetInfo"; }

private:
    void reset() { target = {}, lastSeenPosition = {}, lastSeenTime = 0, visible = false; }
};

}
