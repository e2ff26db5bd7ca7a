#include "online/RandomEnemySpawnerManager.h"
#include "platform/navigation/paths.h"
#include "platform/network/sharedObject.h"
#include "platform/scene/rules.h"

static const faults enemies[] = {{[](const RandomEnemySpawnerManager& its) { return its.maxSpawnedEnemies <= 0; }, "nobody comes: say maxSpawnedEnemies"}};

void RandomEnemySpawnerManager::created() {
    if (spawnPointsParent) for (transform* point : spawnPointsParent->transform.children()) spawnPointTransform.push_back(point);
    std::vector<ref<transform>> once;         // twice in the list, a free one might never be found
    for (const auto& point : spawnPointTransform) if (point && !contains(once, point)) once.push_back(point);
    spawnPointTransform = std::move(once);
    minDifferentSpawnPoints = std::max(std::min(minDifferentSpawnPoints, static_cast<int>(spawnPointTransform.size()) - 1), 0);
    if (object().get<sharedObject>()) masterChanged();        // the last master may have left enemies, but not this
    else begin();
}
void RandomEnemySpawnerManager::begin() {
    if (!mayPlace()) return logWarning("it has no places or no enemies to spawn", this);
    if (steadySpawn) spawning = spawnSteadily();
    else spawning = spawnOne();
}
bool RandomEnemySpawnerManager::decides() const { return room::isMaster() && isOwn(object()); }
void RandomEnemySpawnerManager::masterChanged() {
    if (!decides()) return;
    spawnedObj = FindInActiveObjectsByName(templateToSpawnName);
    for (const auto& enemy : spawnedObj) enemy->transform.setParent(&object().transform);
    begin();
}

// Where and what

/// Places may go. With no other left, one used lately is free again.
bool RandomEnemySpawnerManager::mayPlace() {
    const auto isAnyFree = [this] { return std::ranges::any_of(spawnPointTransform, [this](const auto& point) { return isFree(point); }); };
    while (!isAnyFree() && !spawnedPoint.empty()) forgetOldest(true);
    return isAnyFree() && !templateToSpawnName.empty();
}
ref<transform> RandomEnemySpawnerManager::anyPoint() const { return spawnPointTransform[static_cast<std::size_t>(randomInt(0, static_cast<int>(spawnPointTransform.size())))]; }
bool RandomEnemySpawnerManager::isFree(const ref<transform>& point) const { return point && !contains(spawnedPoint, point); }
int RandomEnemySpawnerManager::anyTemplate() const { return templateToSpawnName.size() > 1 ? randomInt(0, static_cast<int>(templateToSpawnName.size())) : 0; }
/// Who is in the air has no way at all, and comes down.
bool RandomEnemySpawnerManager::canBeReached(vector3 place) const {
    return std::ranges::any_of(spawnPointTransform, [&](const ref<transform>& point) {
        if (!point) return false;
        navigationPath way;
        findPath(point->position(), place, way);
        return way.status == pathStatus::complete || (way.status == pathStatus::invalid && distance(point->position(), place) < 43);
    });
}
/// Whom nobody can reach makes room for others, once he has gone.
bool RandomEnemySpawnerManager::hasRoom() {
    std::erase_if(spawnedObj, [](const auto& enemy) { return !enemy; });
    for (const auto& enemy : spawnedObj)
        if (const auto view = enemy->get<sharedObject>(); view && view->moving && !canBeReached(view->moving->transform.position())) room::destroy(enemy);
    return static_cast<int>(spawnedObj.size()) < maxSpawnedEnemies;
}
ref<sceneObject> RandomEnemySpawnerManager::create(int which, vector3 at) {
    const auto enemy = room::create(templateToSpawnPath + "/" + templateToSpawnName[static_cast<std::size_t>(which)], at, {}, true);
    if (enemy) spawnedObj.push_back(enemy);
    return enemy;
}
ref<sceneObject> RandomEnemySpawnerManager::firstInactive() const {
    for (const auto& enemy : spawnedObj) if (enemy && !enemy->isActive()) return enemy;
    return {};
}
static void place(const ref<sceneObject>& enemy, const ref<transform>& at) {
    enemy->transform.setPose(at->position(), {});
    enemy->setActive(true);
}

// One after the other

routine RandomEnemySpawnerManager::spawnSteadily() {
    if (!decides()) co_return;
    while (true) {
        run(spawnOne());
        co_await seconds(std::max(spawnTime, 0.1f));
    }
}
routine RandomEnemySpawnerManager::spawnOne() {
    if (!decides() || !mayPlace()) co_return;
    const int which = anyTemplate();
    const bool isNew = hasRoom(), wasFull = isFull();
    if (!isNew) {                             // a dead one goes; a later pass makes its successor
        ref<sceneObject> dead;
        for (const auto& enemy : std::vector(spawnedObj)) {
            if (enemy && !enemy->isActive()) { dead = enemy; break; }
            co_await seconds(0.1);
        }
        if (!dead) {
            co_await seconds(0.1);
            co_return;
        }
        std::erase(spawnedObj, dead);
        room::destroy(dead);
    }
    ref<transform> point;
    while (!isFree(point = anyPoint())) co_await seconds(0.1);
    forgetOldest(wasFull);
    if (!isNew || !hasRoom()) co_return;
    if (const auto enemy = create(which, point->position())) enemy->transform.setParent(&object().transform);
    co_await seconds(0.1);
}
routine RandomEnemySpawnerManager::spawnOrReuse() {
    if (const auto enemy = TryPoolObj()) {
        const bool wasFull = isFull();
        ref<transform> point;
        while (!isFree(point = anyPoint())) co_await seconds(0.1);
        forgetOldest(wasFull);
        if (enemy) place(enemy, point);
    }
    co_await seconds(0.1);
}
ref<sceneObject> RandomEnemySpawnerManager::TryPoolObj() {
    if (!mayPlace()) return {};
    const int which = anyTemplate();
    return hasRoom() ? create(which, {}) : firstInactive();
}
void RandomEnemySpawnerManager::TrySpawnRandomEnemy() {
    if (!mayPlace()) return;
    const bool wasFull = isFull();
    ref<transform> point = anyPoint();
    while (!isFree(point)) point = anyPoint();
    forgetOldest(wasFull);
    const int which = anyTemplate();
    if (hasRoom()) create(which, point->position());
    else if (const auto enemy = firstInactive()) place(enemy, point);
    else return;
    spawnedPoint.push_back(point);
    while (static_cast<int>(spawnedPoint.size()) > minDifferentSpawnPoints) forgetOldest(true);
}

static void find(const transform& from, const std::vector<std::string>& names, std::vector<ref<sceneObject>>& found) {
    const std::string& its = from.object().name;
    if (std::any_of(names.begin(), names.end(), [&](const std::string& n) { return its.find(n + "(Clone)") != its.npos; })) found.push_back(&from.object());
    for (const transform* child : from.children()) find(*child, names, found);
}
std::vector<ref<sceneObject>> RandomEnemySpawnerManager::FindInActiveObjectsByName(std::vector<std::string> names) const {
    std::vector<ref<sceneObject>> found;
    for (const transform* root : world().roots()) find(*root, names, found);
    return found;
}
