/*
 * Looks through loaded scenes and weapon parts for settings that cannot work together, and puts
 * each finding into words. One check sees all objects at once, because whether a pickup is of use
 * depends on what the characters carry. The others are a table of predicates that judge a single
 * component each, with small helpers that find the projectile or compare the settings. They only
 * read the data and change nothing.
 */
#include "abilities/powers/otherPowers.h"
#include "inventory/inventoryInfo.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/chestSystem.h"
#include "inventory/pickups/pickUpManager.h"
#include "platform/scene/checkedScenes.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/firing/simpleWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/pickups/weaponPickups.h"
#include "weapons/projectiles/projectileSystem.h"
#include "weapons/thrown/launchTrayectory.h"
#include <set>

/// `--check-data` tells a firearm that offers itself in vain, also in a chest.
static const checkedScenes pickups([](const std::vector<sceneObject*>& all) -> std::string {
    std::set<std::string> carried, inChests;
    // Starts with the objects of the scenes; the pickups that chests can give out are added below.
    // Carried weapons and chest contents are gathered in full first, since a pickup may come
    // before its carrier in the list.
    std::vector<sceneObject*> offering = all;
    for (const sceneObject* o : all) {
        for (const auto& gun : o->allBelow<playerWeaponSystem>(true)) carried.insert(gun->weaponSettings.Name);
        for (const auto& chest : o->allBelow<chestSystem>(true))
            for (const auto& group : chest->chestPickUpList) for (const auto& entry : group->chestPickUpTypeList) inChests.insert(entry->name);
    }
    if (const auto kinds = checkedScenes::find<pickUpManager>(all))
        for (const auto& group : kinds->mainPickUpList) for (const auto& kind : group->pickUpTypeList)
            if (kind->pickUpObject && inChests.contains(kind->Name)) offering.push_back(kind->pickUpObject.get());
    for (const sceneObject* o : offering) for (const auto& pickup : o->allBelow<weaponPickup>(true)) {
        const auto its = pickup->object().get<inventoryObject>();
        // A pickup without a weapon name of its own goes by the name of its inventory object, if
        // it has one.
        const std::string& name = pickup->weaponName.empty() && its && its->inventoryObjectInfo ? its->inventoryObjectInfo->Name : pickup->weaponName;
        // Ends at the first pickup that fails, so others may show up only once this one is
        // settled.
        if (!carried.contains(name)) return pickup->object().path() + ": nobody can take it: no character has a weapon called \"" + name + "\" below his weapons";
    }
    return {};
});

// Null both for an unset object and for one without a projectileSystem, so callers need a single
// test.
static ref<projectileSystem> roundOf(const ref<sceneObject>& its) { return its ? its->getBelow<projectileSystem>(true) : nullptr; }
/// What such a round does it does only if the weapon lets it.
static bool isWasted(const ref<sceneObject>& its, const shotSettings& by) {
    const auto round = roundOf(its);
    // True if either ability name is filled in while the weapon has projectileWithAbility off. A
    // projectile with both names empty loses nothing and is not reported.
    return round && !by.projectileWithAbility && !(round->abilityFunctionName.empty() && round->abilityFunctionNameAtStart.empty());
}
static constexpr char plain[] = "its projectile flies as a plain one: its abilityFunctionName counts only with the weapon's \"projectileWithAbility\": true";
static bool liesThereAsAnother(const IKWeaponSystem& gun) {
    const auto left = gun.weaponTemplateModel ? gun.weaponTemplateModel->getBelow<weaponPickup>(true) : nullptr;
    // A pickup with an empty name is not reported, because only a name that is written down can
    // contradict the weapon's own.
    return left && gun.weaponSystemManager && !left->weaponName.empty() && left->weaponName != gun.weaponSystemManager->weaponSettings.Name;
}
// Disabled weapons and lasers are left out, since neither is expected to fire projectiles.
static bool isEmpty(const vehicleWeaponSystem::vehicleWeapons& gun) { return gun.enabled && !gun.isLaser && gun.projectilesPerShoot <= 0; }
// A template because playerWeaponSystem and simpleWeaponSystem both have weaponSettings with these
// buttons.
template <class T> static bool heedsNoTrigger(const T& gun) {
    const auto& its = gun.weaponSettings;
    return !its.weaponWithAbility && (its.useDownButton || its.useHoldButton || its.useUpButton);
}
static constexpr char deaf[] = "weaponSettings: its useDownButton, useHoldButton and useUpButton count only with \"weaponWithAbility\": true";
// Each predicate takes the type of component it judges and returns true where the text beside it
// applies. A new rule is a new row.
static const checkedParts guns[] = {
    {&heedsNoTrigger<playerWeaponSystem>, deaf},
    {&heedsNoTrigger<simpleWeaponSystem>, deaf},
    {[](const playerWeaponSystem& gun) { return gun.weaponProjectile && !roundOf(gun.weaponProjectile); }, "weaponProjectile: nothing flies: it has no projectileSystem"},
    {[](const playerWeaponSystem& gun) { return isWasted(gun.weaponProjectile, gun.weaponSettings); }, plain},
    {[](const playerWeaponSystem& gun) {
        const auto round = roundOf(gun.weaponProjectile);
        // A missing round gives false here, as an earlier row already reports a projectile object
        // without a projectileSystem.
        return round && gun.weaponSettings.useRayCastShoot && gun.weaponSettings.useFakeProjectileTrails && !round->fakeProjectileTrail;
    }, "nobody sees a trail: its projectile needs a fakeProjectileTrail"},
    {[](const playerWeaponSystem& gun) { const auto& its = gun.weaponSettings; return (its.activateLaunchParableThirdPerson || its.activateLaunchParableFirstPerson) && !its.launchProjectile; },
        "it shows no arc: only what is thrown has one, with \"launchProjectile\": true"},
    {[](const launchTrayectory& its) { return its.width <= 0 || its.numberOfPoints < 2; }, "nobody sees its arc: say its width and numberOfPoints"},
    {[](const vehicleWeaponSystem& its) { return std::ranges::any_of(its.weapons, [](const auto& gun) { return isEmpty(*gun); }); }, "one of its weapons fires nothing: say its projectilesPerShoot"},
    {[](const vehicleWeaponSystem& its) { return std::ranges::any_of(its.weapons, [](const auto& gun) { return isWasted(gun->projectileToShoot, *gun); }); }, plain},
    {[](const otherPowers& its) { return std::ranges::any_of(its.shootsettings.powersList, [](const auto& power) { return isWasted(power->projectile, *power); }); }, plain},
    {liesThereAsAnother, "dropped, it is another weapon: its weaponTemplateModel needs a weaponPickup with its own name"},
};
