#include "ai/character/CharacterSpawner.h"
#include "ai/character/Character.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

namespace PlixVorhalAI {

// Zones

void AiZone::created() {
    switch (activationType) {
    case AiActivationType::DisableAi: activationAction = [](Character& c, bool on) { c.setEnabled(on); }; return;
    case AiActivationType::DisableSceneObject: activationAction = [](Character& c, bool on) { c.object().setActive(on); }; return;
    case AiActivationType::None: return;
    }
    throw std::out_of_range("activationType");
}
/// Zones may overlap: the last one puts him to sleep.
bool AiZone::isAwakeElsewhere(const ref<Character>& who) const {
    const auto zones = world().all<AiZone>();
    return std::any_of(zones.begin(), zones.end(), [&](const auto& z) { return z != this && z->active && z->activationAction && contains(z->characters, who); });
}
void AiZone::SwitchAiActive(const std::vector<ref<Character>>& list, bool activate) {
    active = activate;
    if (activationAction) for (const auto& c : std::vector(list)) if (c && (activate || !isAwakeElsewhere(c))) activationAction(*c, activate);
}
void AiZone::AddCharacters(const std::vector<ref<Character>>& list) {
    characters.insert(characters.end(), list.begin(), list.end());
    SwitchAiActive(list, active);
}
static bool hasOne(const sceneObject& who, const std::vector<std::string>& tags) { return contains(tags, who.tag()); }
bool AiZone::anybodyWith(const std::vector<std::string>& tags) const {
    const auto all = inside.all();
    return std::any_of(all.begin(), all.end(), [&](const auto& who) { return hasOne(*who, tags); });
}
void AiZone::triggerEntered(ref<collider> c) {
    const auto who = occupants::ownerOf(c);
    if (!who || (!hasOne(*who, tagsToEnable) && !hasOne(*who, tagsToDisable))) return;
    const bool first = !anybodyWith(tagsToEnable);
    if (!inside.enter(c, who) || !first || !hasOne(*who, tagsToEnable)) return;
    SwitchAiActive(characters, true);
    onActivation();
}
void AiZone::triggerLeft(ref<collider> c) {
    const auto who = occupants::ownerOf(c);
    if (inside.leave(c)) left(who);
}
bool AiZone::left(const ref<sceneObject>& who) {
    if ((who && !hasOne(*who, tagsToDisable)) || anybodyWith(tagsToDisable) || tagsToDisable.empty()) return false;
    SwitchAiActive(characters, false);
    onDeactivation();
    return true;
}
void AiZone::step() { for (const auto& who : inside.takeMovedAway(object())) if (left(who)) break; }
static bool isSwitchedOff(const transform& place) { return !place.object().isActive() || (place.parent() && isSwitchedOff(*place.parent())); }
/// Nobody is inside a zone that is off. One that is destroyed leaves them awake: nobody would ever wake them again.
void AiZone::switchedOff() {
    if (object().isActiveInScene()) return;    // it still hears who leaves
    inside.clear();
    if (active && isSwitchedOff(object().transform)) SwitchAiActive(characters, false);
}

// Spawners

void CharacterSpawner::start() {
    if (aiZone) aiZone->onActivation.bind(this, "zoneWoke");
    if (spawnOnStart) Spawn();
}
void CharacterSpawner::zoneWoke() { if (std::exchange(spawnByAiZone, false)) Spawn(); }
void CharacterSpawner::Spawn(int batch) { run(SpawnRoutine(batch)); }

static constexpr float above = 500;            // metres from where it looks down
vector3 CharacterSpawner::freePlace(vector3 around) const {
    vector3 place;
    rayHit hit;
    for (int failed = 0; failed < 500; ++failed) {
        const vector3 r = randomInUnitSphere() * radius;
        place = around + (useBoxSizeSpawn ? vector3{randomFloat(-size.x / 2, size.x / 2), 0, randomFloat(-size.y / 2, size.y / 2)} : vector3{r.x, 0, r.z});
        if (!castSphere(place + vector3::up * above, characterRadius, vector3::down, hit, 1000, obstaclesLayerMask)) break;
    }
    if (findSolid(place + vector3::up * above, vector3::down, hit, 1000, layerMask)) place.y = hit.point.y;
    return place;
}
/// They belong to their zone however the run ends: otherwise they would never sleep.
struct zoneList {
    ref<AiZone> zone;
    std::vector<ref<Character>> who;
    void handOver() { if (zone) zone->AddCharacters(std::exchange(who, {})); }
    ~zoneList() { if (!who.empty()) handOver(); }
};
routine CharacterSpawner::SpawnRoutine(int batch) {
    if (!characterTemplate) {
        logError("Assign character template first", this);
        co_return;
    }
    onSpawningStart(batch);
    const vector3 here = object().transform.position();
    std::vector<Waypoint> ways = waypoints;
    for (Waypoint& w : ways) w.position += here;
    zoneList list{aiZone, {}};
    int inThisFrame = 0;
    for (int i = 0; i < spawnCount && characterTemplate; ++i) {
        const vector3 place = freePlace(here);
        const rotation turned = rotation::about(vector3::up, static_cast<float>(randomInt(0, 360)));
        const ref<sceneObject> made = world().copy(&characterTemplate->object(), place, turned);
        if (!made) co_return;
        made->name = characterTemplate->object().name;
        made->setActive(true);                 // one that stands in the scene as a pattern sleeps
        const auto who = made->get<Character>();
        list.who.push_back(who);
        if (const auto mind = who ? who->CharacterAi() : ref<ICharacterAi>()) for (const Waypoint& w : ways) mind->Waypoints().push_back(w);
        onCharacterSpawn(made, place, turned);
        if (batch >= 1 && ++inThisFrame > batch) {
            inThisFrame = 0;
            co_await nextFrame();
        }
    }
    co_await nextFrame();
    list.handOver();
    onSpawningEnd(batch);
    onSpawn();
}

}
