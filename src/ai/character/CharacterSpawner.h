#pragma once
#include "ai/character/TargetInfo.h"
#include "blocks/occupants.h"
#include "platform/scene/component.h"

namespace PlixVorhalAI {

class Character;

enum class AiActivationType { DisableAi, DisableSceneObject, None };  ///< His thinking, all of him, or nothing.

/// Characters whom nobody sees cost nothing: they wake when a player comes into its trigger and sleep when the last has left.
class AiZone : public component {
public:
    std::vector<std::string> tagsToEnable{"Player"}, tagsToDisable{"Player"};
    bool active = false;
    AiActivationType activationType = AiActivationType::DisableAi;
    std::vector<ref<Character>> characters;
    event<> onActivation, onDeactivation;

    void AddCharacters(const std::vector<ref<Character>>&);  ///< They do as the others.
    virtual void SwitchAiActive(const std::vector<ref<Character>>&, bool activate);

private:
    void created() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void step() override;
    void switchedOff() override;
    bool isActiveInOtherZone(const ref<Character>&) const;
    bool hasOccupantWithTag(const std::vector<std::string>& tags) const;
    bool deactivateIfLastLeft(const ref<sceneObject>& occupant);  // true when that puts them to sleep
    void (*activationAction)(Character&, bool) = nullptr;
    occupants zoneOccupants;
};

/// Sets characters down on free ground around itself, with its waypoints.
class CharacterSpawner : public component {
public:
    ref<Character> characterTemplate;
    int spawnCount = 10;
    float radius = 10;
    vector2 size;  ///< Along x and z, in place of the radius.
    bool useBoxSizeSpawn = false;
    std::vector<Waypoint> waypoints;  ///< As seen from here.
    ref<AiZone> aiZone;               ///< It gets them.
    bool spawnOnStart = true;
    bool spawnByAiZone = false;               ///< When somebody comes there for the first time.
    int spawnsPerFrame = 0;                   ///< One more than that in each frame; 0: all at once.
    ::layerMask layerMask{1u << 11};          ///< Ground.
    ::layerMask obstaclesLayerMask{1u << 9};  ///< What nobody is set down on.
    float characterRadius = 0.5f;
    event<> onSpawn;  ///< All are there.
    callbackList<ref<sceneObject>, vector3, rotation> onCharacterSpawn;
    callbackList<int> onSpawningStart, onSpawningEnd;  ///< With how many come in a frame.

    void Spawn() { Spawn(spawnsPerFrame); }

    void Spawn(int perFrame);
    void zoneWoke();  ///< For its zone to call.

protected:
    virtual routine SpawnRoutine(int perFrame);
    void start() override;

private:
    vector3 findFreePosition(vector3 center) const;
};

}
