#include "ai/character/CharacterSpawner.h"
#include "ai/character/Character.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

namespace PlixVorhalAI {

// Zones

void AiZone::created() {
    switch (activationType) {
    case AiActivationType::DisableAi: activationAction = [](Character& c, bool enable) { c.setEnabled(enable); }; return;
    case AiActivationType::DisableSceneObject: activationAction = [](Character& c, bool enable) { c.object().setActive(enable); }; return;
    case AiActivationType::None: return;
    }
    throw std::out_of_range("activationType");
}

/// Zones may overlap: the last one puts him to sleep.
bool AiZone::isActiveInOtherZone(const ref<Character>& character) const {
    const auto zones = world().all<AiZone>();
    return std::any_of(zones.begin(), zones.end(),
            [&](const auto& z) { return z != this && z->active && z->activationAction && contains(z->characters, character); });
}

void AiZone::SwitchAiActive(const std::vector<ref<Character>>& list, bool activate) {
    active = activate;
    if (activationAction)
        for (const auto& c : std::vector(list))
            if (c && (activate || !isActiveInOtherZone(c))) activationAction(*c, activate);
}

void AiZone::AddCharacters(const std::vector<ref<Character>>& list) {
    characters.insert(characters.end(), list.begin(), list.end());
    SwitchAiActive(list, active);
}

static bool hasAnyTag(const sceneObject& occupant, const std::vector<std::string>& tags) { return contains(tags, occupant.tag()); }

bool AiZone::hasOccupantWithTag(const std::vector<std::string>& tags) const {
    const auto all = zoneOccupants.all();
    return std::any_of(all.begin(), all.end(), [&](const auto& occupant) { return hasAnyTag(*occupant, tags); });
}

void AiZone::triggerEntered(ref<collider> c) {
    const auto occupant = occupants::bodyObjectOf(c);
    if (!occupant || (!hasAnyTag(*occupant, tagsToEnable) && !hasAnyTag(*occupant, tagsToDisable))) return;
    const bool isFirst = !hasOccupantWithTag(tagsToEnable);
    if (!zoneOccupants.enter(c, occupant) || !isFirst || !hasAnyTag(*occupant, tagsToEnable)) return;
    SwitchAiActive(characters, true);
    onActivation();
}

void AiZone::triggerLeft(ref<collider> c) {
    const auto occupant = occupants::bodyObjectOf(c);
    if (zoneOccupants.leave(c)) deactivateIfLastLeft(occupant);
}

bool AiZone::deactivateIfLastLeft(const ref<sceneObject>& occupant) {
    if ((occupant && !hasAnyTag(*occupant, tagsToDisable)) || hasOccupantWithTag(tagsToDisable) || tagsToDisable.empty()) return false;
    SwitchAiActive(characters, false);
    onDeactivation();
    return true;
}

void AiZone::step() {
    for (const auto& occupant : zoneOccupants.removeGone(object()))
        if (deactivateIfLastLeft(occupant)) break;
}

static bool wasDeactivated(const transform& objectTransform) {
    return !objectTransform.object().isActive() || (objectTransform.parent() && wasDeactivated(*objectTransform.parent()));
}

/// Nobody is inside a zone that is off. One that is destroyed leaves them awake: nobody would ever wake them again.
void AiZone::switchedOff() {
    if (object().isActiveInScene()) return;  // it still hears who leaves
    zoneOccupants.clear();
    if (active && wasDeactivated(object().transform)) SwitchAiActive(characters, false);
}

// Spawners

void CharacterSpawner::start() {
    if (aiZone) aiZone->onActivation.bind(this, "zoneWoke");
    if (spawnOnStart) Spawn();
}

void CharacterSpawner::zoneWoke() {
    if (std::exchange(spawnByAiZone, false)) Spawn();
}

void CharacterSpawner::Spawn(int perFrame) { run(SpawnRoutine(perFrame)); }

static constexpr float castHeight = 500;  // metres from where it looks down

vector3 CharacterSpawner::findFreePosition(vector3 center) const {
    vector3 position;
    rayHit hit;
    for (int attempt = 0; attempt < 500; ++attempt) {
        const vector3 r = randomInUnitSphere() * radius;
        position = center
                + (useBoxSizeSpawn ? vector3{randomFloat(-size.x / 2, size.x / 2), 0, randomFloat(-size.y / 2, size.y / 2)}
                                   : vector3{r.x, 0, r.z});
        if (!castSphere(position + vector3::up * castHeight, characterRadius, vector3::down, hit, 1000, obstaclesLayerMask)) break;
    }
    if (findSolid(position + vector3::up * castHeight, vector3::down, hit, 1000, layerMask)) position.y = hit.point.y;
    return position;
}

/// They belong to their zone however the run ends: otherwise they would never sleep.
struct zoneAssignment {
    ref<AiZone> zone;
    std::vector<ref<Character>> characters;

    void commit() {
        if (zone) zone->AddCharacters(std::exchange(characters, {}));
    }

    ~zoneAssignment() {
        if (!characters.empty()) commit();
    }
};

routine CharacterSpawner::SpawnRoutine(int perFrame) {
    if (!characterTemplate) {
        logError("Assign character template first", this);
        co_return;
    }
    onSpawningStart(perFrame);
    const vector3 origin = object().transform.position();
    std::vector<Waypoint> worldWaypoints = waypoints;
    for (Waypoint& w : worldWaypoints) w.position += origin;
    zoneAssignment assignment{aiZone, {}};
    int spawnedInFrame = 0;
    for (int i = 0; i < spawnCount && characterTemplate; ++i) {
        const vector3 position = findFreePosition(origin);
        const rotation spawnRotation = rotation::about(vector3::up, static_cast<float>(randomIntBelow(0, 360)));
        const ref<sceneObject> spawned = world().copy(&characterTemplate->object(), position, spawnRotation);
        if (!spawned) co_return;
        spawned->name = characterTemplate->object().name;
        spawned->setActive(true);  // one that stands in the scene as a pattern sleeps
        const auto character = spawned->get<Character>();
        assignment.characters.push_back(character);
        if (const auto brain = character ? character->CharacterAi() : ref<ICharacterAi>())
            for (const Waypoint& w : worldWaypoints) brain->Waypoints().push_back(w);
        onCharacterSpawn(spawned, position, spawnRotation);
        if (perFrame >= 1 && ++spawnedInFrame > perFrame) {
            spawnedInFrame = 0;
            co_await nextFrame();
        }
    }
    co_await nextFrame();
    assignment.commit();
    onSpawningEnd(perFrame);
    onSpawn();
}

}
