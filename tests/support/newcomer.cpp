#include "tests/support/newcomer.h"
#include "character/gravity/gravitySystem.h"
#include "damage/health.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/inventoryObject.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "inventory/pickups/resourcePickups.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "npc/brain/characterFactionManager.h"
#include "platform/graphics/camera.h"
#include "platform/navigation/paths.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

newcomer::newcomer(ref<sceneObject> who, ref<sceneObject> where, float howGood, unsigned seed)
    : player(who),
      body(&who->transform.find("body")->object()),
      light(where),
      eye(who->transform.find("rig/pivot/holder/camera")->object().get<camera>()),
      skill(howGood),
      dice(seed),
      gotTo(place()) {}

void newcomer::play(float frameTime) {
    now += frameTime;
    stuckFor += frameTime;
    if (distance(place(), gotTo) > 2.5f) gotTo = place(), stuckFor = 0;
    if (now >= nextLook) {
        nextLook = now + better(0.2f, 0.12f);
        decide();  // by what he saw the last time
        look();
    }
    turn(frameTime);
}

// What he sees

void newcomer::look() {
    const float lifeNow = body->get<health>()->healthAmount;
    if (lifeNow < life - 0.5f) hurt = now;
    life = lifeNow;
    if (const auto seen = nearestFoe()) foe = seen, foeSeen = now;
    else if (!foe || foe->get<health>()->dead || now - foeSeen > 1.5f) foe = {};  // a post in between, and he still knows where to go
    foeStrikes = foe && isStriking(*foe);
    if (!wanted || !wants(*wanted)) wanted = nearestWanted(), wantsSince = now;
    std::normal_distribution<float> off;
    if (by(0.4f)) miss = vector3{off(dice), off(dice) / 2, off(dice)} * (better(0.035f, 0.01f) * distance(place(), gaze));
}

/// Nothing stands in between, and it is in the picture.
bool newcomer::sees(vector3 point, const sceneObject& whose) const {
    const vector3 from = eye->object().transform.position();
    const vector3 inView = eye->worldToViewport(point);
    const bool inPicture = inView.z > 0 && inView.x > 0 && inView.x < 1 && inView.y > 0 && inView.y < 1;
    if (!inPicture && now - hurt > 1) return false;  // who is hit looks around
    rayHit met;
    return !findSolid(from, point - from, met, distance(from, point), raycastLayers,
            {&body->transform, const_cast<transform*>(&whose.transform)});
}

ref<sceneObject> newcomer::nearestFoe() const {
    ref<sceneObject> found;
    float nearest = 25;
    for (const auto& who : world().all<characterFactionManager>()) {
        const auto& one = who->object();
        if (!body->get<characterFactionManager>()->isCharacterEnemy(who->factionName) || one.get<health>()->dead) continue;
        const float far = distance(place(), one.transform.position());
        if (far < nearest && sees(one.transform.position() + one.transform.up() * 1.2f, one)) nearest = far, found = &who->object();
    }
    return found;
}

ref<sceneObject> newcomer::nearestWanted() const {
    ref<sceneObject> found;
    float nearest = life < 60 ? 14 : 6;
    const auto consider = [&](sceneObject& thing) {
        const vector3 there = thing.transform.position();
        const float far = distance(place(), there);
        if (far < nearest && wants(thing) && sees(there + vector3{0, 0.1f, 0}, thing)) nearest = far, found = &thing;
    };
    for (const auto& thing : world().all<inventoryObject>()) consider(thing->object());
    for (const auto& thing : world().all<healthPickup>()) consider(thing->object());
    return found;
}

bool newcomer::wants(const sceneObject& thing) const {
    if (std::ranges::find(givenUp, ref<sceneObject>(&const_cast<sceneObject&>(thing))) != givenUp.end() || thing.getAbove<health>())
        return false;
    if (thing.get<healthPickup>() && life > 75) return false;
    const auto known = thing.get<inventoryObject>();
    return thing.isActiveInScene() && (!known || slotOf(known->completeInfo()->Name) < 0);
}

bool newcomer::isStriking(const sceneObject& who) {
    const auto blade = who.get<grabbedObjectMeleeAttackSystem>();
    const auto fists = who.get<closeCombatSystem>();
    return (blade && blade->attackInProcess) || (fists && fists->isAttackInProcess());
}

int newcomer::slotOf(const std::string& thing) const {
    const auto& bar = player->getBelow<inventoryQuickAccessSlotsSystem>()->quickAccessSlotInfoList;
    for (std::size_t i = 0; i < bar.size(); ++i)
        if (bar[i]->slotActive && bar[i]->Name == thing) return static_cast<int>(i);
    return -1;
}

bool newcomer::holdsGun() const { return body->get<playerWeaponsManager>()->isUsingWeapons(); }

bool newcomer::holdsBlade() const { return body->get<grabbedObjectMeleeAttackSystem>()->carryingObject; }

bool newcomer::isUpright() const { return up().y > 0.9f; }

bool newcomer::isFloating() const { return body->get<gravitySystem>()->isPlayerSearchingGravitySurface(); }

// What he does

void newcomer::decide() {
    if (body->get<health>()->dead) return tryAgain();
    if (now < triesElseUntil) return;
    if (stuckFor > 5 && now - foeSeen > 3 && by(0.3f)) return tryElse();
    if (isFloating()) return fly();
    if (foe && (isInReach(*foe) || mayShoot())) return fight();
    if (wanted) return fetch();
    follow();
}

const char* newcomer::gun() const { return slotOf("Rifle") >= 0 ? "Rifle" : "Pistol"; }

bool newcomer::mayShoot() const { return slotOf(gun()) >= 0 && now > gunEmptyUntil; }

/// He stands on the same floor.
bool newcomer::isInReach(const sceneObject& who) const {
    return std::fabs(dot(who.transform.position() - place(), up())) < 2 && dot(who.transform.up(), up()) > 0.5f;
}

void newcomer::fight() {
    does = "fights " + foe->path();
    const float far = distanceTo(foe);
    const vector3 there = foe->transform.position();
    lookAt(far > 5 ? there + foe->transform.up() * 1.2f : place() + normalized(there - place()) * 8 + up() * 0.8f);  // not down on his head
    if (mayShoot() && (far > 5.5f || !isInReach(*foe))) {
        if (!holdsGun()) return draw(gun());
        const auto& its = body->get<playerWeaponsManager>()->getCurrentWeaponSystem()->weaponSettings;
        if (its.clipSize + its.remainAmmo == 0) gunEmptyUntil = now + 30;
        hold({keyCode::Mouse1});
        if (now - pressedAt[static_cast<int>(keyCode::Mouse1)] > 0.6f) press(keyCode::Mouse0, 0.25f);
        return;
    }
    if (slotOf("Sword") >= 0 && !holdsBlade()) draw("Sword");
    else if (holdsGun()) press(keyCode::G, 1.5f);
    if (foeStrikes && far < 3 && by(better(0.15f, 0.5f))) blocksUntil = now + 0.7f;
    if (now < blocksUntil) return hold({keyCode::Mouse1});
    if (far > 4) return walkTo(foe->transform.position(), far > 6);
    if (far > 1.9f) hold({keyCode::W});
    else hold({});
    if (far < 2.4f) press(keyCode::Mouse0, better(0.6f, 0.45f));
}

void newcomer::fetch() {
    does = "fetches " + wanted->path();
    if (now - wantsSince > 12) return givenUp.push_back(wanted);
    const vector3 there = wanted->transform.position();
    const float far = distance(place(), there);
    if (far < 2.2f) press(keyCode::E, 0.8f);
    if (far > 1.2f) return walkTo(beside(there), false);
    lookAt(there);
    hold({});
    if (wanted->get<healthPickup>()) hold({keyCode::W});
}

void newcomer::follow() {
    const vector3 there = light->transform.position();
    does = "follows the light";
    if (distance(there, lightWas) > 1) lightWas = there, readsUntil = now + better(5, 2);  // it has moved, and there is something to read
    if (now < readsUntil) return hold({});
    if (isUpright() && now < walksUntil) return walkTo({there.x, place().y, there.z}, true);
    if (!isUpright() || there.y - place().y > 4) return fly();
    const bool near = distance(place(), there) < 2.5f;
    if (near && body->get<usingDevicesSystem>()->objectToUse) {
        hold({});
        return press(keyCode::E, 1.5f);
    }
    if (distance(place(), there) > 1) walkTo(there, now - foeSeen > 3);
    else hold({});
}

void newcomer::fly() {
    does = "flies and climbs";
    const vector3 there = light->transform.position();
    const bool isBehindHim = dot(there - place(), up()) > 4;
    if (isUpright() || isFloating() || isBehindHim) {  // up once more, and it goes where he looks
        hold({});
        lookAt(isUpright() && there.y - place().y > 4 ? vector3{there.x, place().y + 4, there.z} : there);
        return press(keyCode::F, 1.6f);
    }
    lookAt(there + vector3::up * 15);  // and over the edge
    hold({keyCode::W});
}

void newcomer::tryAgain() {
    if (does != "is dead") ++deaths;
    does = "is dead";
    hold({});
    const ref<transform> button = player->transform.find("menus/death/entries/goOn");
    if (!button->object().isActiveInScene()) return;
    const vector3 at = button->position();
    hands.placeMouse({at.x, at.y});
    press(keyCode::Mouse0, 1);
}

void newcomer::tryElse() {
    does = "tries something else";
    triesElseUntil = now + 0.8f;
    if (isFloating()) press(keyCode::H, 1), walksUntil = now + 12;  // back to the floor: there must be a way on foot
    const keyCode way = std::array{keyCode::A, keyCode::D, keyCode::S, keyCode::W}[dice() % 4];
    hold({way});
    if (by(0.4f)) press(keyCode::Space, 1);
}

/// Where one stands to take what lies there, perhaps on a bench.
vector3 newcomer::beside(vector3 there) const {
    vector3 best = there;
    float shortest = 1000;
    navigationPath way;
    for (int i = 0; i < 8; ++i) {
        const vector3 spot =
                vector3{there.x, place().y, there.z} + rotation::about(vector3::up, static_cast<float>(i) * 45) * vector3::forward * 0.9f;
        if (findPath(place(), spot, way) && way.status == pathStatus::complete && way.length() < shortest
                && distance(way.corners.back(), spot) < 0.3f)
            best = spot, shortest = way.length();
    }
    return best;
}

void newcomer::walkTo(vector3 there, bool runs) {
    navigationPath way;
    vector3 next = there;
    if (isUpright() && findPath(place(), there, way))
        for (const vector3 corner : way.corners)
            if (next = corner; distance(corner, place()) > 0.8f) break;
    const vector3 ahead = normalized(projectOnPlane(next - place(), up()));
    lookAt(place() + ahead * 12 + up() * 1.2f);
    const float off = angleBetween(projectOnPlane(eye->object().transform.forward(), up()), ahead);
    if (off > 60) hold({});
    else if (runs && off < 25) hold({keyCode::W, keyCode::LeftShift});
    else hold({keyCode::W});
}

void newcomer::draw(const std::string& weapon) {
    hold({});
    press(static_cast<keyCode>(static_cast<int>(keyCode::Alpha1) + slotOf(weapon)), 1.2f);
}

void newcomer::turn(float frameTime) {
    const transform& head = eye->object().transform;
    const vector3 wanted = normalized(gaze + miss - head.position()), ahead = head.forward();
    const float side = signedAngle(projectOnPlane(ahead, up()), projectOnPlane(wanted, up()), up());
    const float rise = angleBetween(ahead, up()) - angleBetween(wanted, up());
    const float fastest = better(240, 420) * frameTime, share = std::min(1.f, better(7, 12) * frameTime);
    constexpr float pixelsPerDegree = 4;
    hands.moveMouse(vector2{clamp(side * share, -fastest, fastest), clamp(rise * share, -fastest, fastest)} * pixelsPerDegree);
}

void newcomer::press(keyCode key, float pause) {
    const auto last = pressedAt.find(static_cast<int>(key));
    if (last != pressedAt.end() && now - last->second < pause) return;
    pressedAt[static_cast<int>(key)] = now;
    hands.tap(key);
}

void newcomer::hold(std::initializer_list<keyCode> keys) {
    for (const keyCode k : held)
        if (std::ranges::find(keys, k) == keys.end()) hands.release(k);
    for (const keyCode k : keys)
        if (std::ranges::find(held, k) == held.end()) hands.press(k), pressedAt[static_cast<int>(k)] = now;
    held = keys;
}
