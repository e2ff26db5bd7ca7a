#pragma once
#include "weapons/building/objectTransformData.h"
#include "platform/scene/component.h"

class grabbedObjectMeleeAttackSystem;
class meleeWeaponsGrabbedManager;

/// Where a melee weapon lies in the hand, or its mesh on the body.
class meleeWeaponTransformData : public asset {
public:
    std::string meleeWeaponName;
    objectTransformInfo mainObjectTransformInfo;
};

/// For tools: moves the weapon in the hand, or on the body when none is, while the game runs, and carries both places to the weapon's kind.
class meleeWeaponTransformInfoSystem : public component {
public:
    bool editWeaponTransformValuesIngame = false;
    vector3 weaponPosition, weaponRotation;  ///< Degrees.
    ref<transform> currentWeaponObjectTransform;
    ref<sceneObject> currentWeaponMeshSceneObject;
    bool showGizmo = false;
    ref<grabbedObjectMeleeAttackSystem> mainGrabbedObjectMeleeAttackSystem;
    ref<meleeWeaponsGrabbedManager> mainMeleeWeaponsGrabbedManager;
    ref<meleeWeaponTransformData> mainMeleeWeaponHandTransformData, mainMeleeWeaponMeshTransformData;

    void setEditWeaponTransformValuesIngameState(bool state);

    void toggleEditWeaponTransformValuesIngameStateState() { setEditWeaponTransformValuesIngameState(!editWeaponTransformValuesIngame); }

    void copyTransformValuesToBuffer();
    void pasteTransformValuesToBuffer();
    void cleanPositionsOnScriptable();
    void toggleShowHandleGizmo();

    void selectCurrentWeaponObjectInGame() {}

protected:
    void frame() override;

private:
    ref<transform> heldWeapon() const;
    ref<sceneObject> holsteredMesh() const;
};
