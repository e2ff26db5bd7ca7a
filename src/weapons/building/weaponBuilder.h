/*
 * Holds everything a tool fills in before a weapon is rebuilt, and the calls that use it. A tool
 * picks a new mesh or removal for each part, may show a preview, sets name and options, and then
 * calls buildWeapon(). The choices are used up by the build or dropped by
 * removeTemporalWeaponParts(). The references to the manager, the weapon systems and the parents
 * must fit the weapon this component stands on.
 */
#pragma once
#include "core/builderSetting.h"
#include "platform/scene/component.h"

class IKWeaponSystem;
class playerWeaponsManager;
class playerWeaponSystem;
class texture;

/// For tools: stands on a copy of a weapon and makes another one of it: other parts, arms and numbers, and a name of its own.
class weaponBuilder : public component {
public:
    struct partInfo {
        std::string Name;
        // Decides what an empty newWeaponMesh means: false keeps the current mesh, true takes the
        // part off.
        bool removeWeaponPartIfNoNewMesh = false;
        ref<transform> weaponMeshParent;
        ref<sceneObject> currentWeaponMesh, newWeaponMesh;
        bool objectAlwaysUsed = false;
        // Further meshes that belong to the current one: they are destroyed with it when it is
        // replaced or removed.
        std::vector<ref<sceneObject>> extraWeaponPartMeshesList;
        bool containsIKTransform = false;  ///< Hands hold places on it, which must outlive it.
        std::vector<ref<transform>> IKPositionsListOnMesh;
        bool temporalWeaponMeshInstantiated = false;  ///< One can see the new part before it is built in.
        ref<sceneObject> temporalWeaponMesh, temporalNewWeaponMesh;
        vector3 newWeaponMeshPositionOffset, newWeaponMeshEulerOffset;
        bool useEventOnUseWeaponPartEnabled = false, useEventOnUseWeaponPartDisabled = false;
        event<> eventOnUseWeaponPartEnabled, eventOnUseWeaponPartDisabled;
    };

    using settingsInfo = builderSetting;

    // The second is the name before the last setNewWeaponName(); the build uses it to put the new
    // weapon into the same pocket.
    std::string weaponName, previousWeaponName;
    ref<texture> weaponIconTexture;
    std::string relativePathUsableWeaponTemplate;
    ref<sceneObject> usableWeaponTemplate;
    layerMask layerToPlaceWeaponTemplate{1};
    ref<playerWeaponsManager> mainPlayerWeaponsManager;
    ref<IKWeaponSystem> mainIKWeaponSystem;
    // Unlike mainPlayerWeaponsManager, this and mainIKWeaponSystem are used by the build without a
    // null check, so both must be set.
    ref<playerWeaponSystem> mainPlayerWeaponSystem;
    ref<transform> weaponParent, weaponMeshParent, newWeaponMeshParent, weaponViewTransform;
    // Cleared once the arms are replaced; it stays set if newArmsModel was empty.
    bool replaceArmsModel = false;
    ref<transform> armsParent;
    ref<sceneObject> currentArmsModel, newArmsModel;
    std::vector<shared<partInfo>> weaponPartInfoList;
    std::vector<shared<settingsInfo>> weaponSettingsInfoList;
    std::vector<ref<sceneObject>> weaponPartsNotUsedOnAIList;
    bool createWeaponInventoryActive = false, createWeaponAmmoInventoryActive = false, createUsableWeaponTemplateActive = false;
    bool showGizmo = false, showGizmoLabel = false, useHandle = false;  ///< How tools show it.
    color gizmoLabelColor = color::black;
    float gizmoRadius = 0;

    void buildWeapon();
    void adjustWeaponSettingsFromEditor();
    void removeTemporalWeaponParts();
    void toogleArmsMeshActiveState();
    void setNewWeaponName(const std::string& newWeaponName);

    void setNewWeaponIconTexture(ref<texture> newTexture) { weaponIconTexture = newTexture; }

    void setCreateWeaponInventoryActiveState(bool state) { createWeaponInventoryActive = state; }

    void setCreateWeaponAmmoInventoryActiveState(bool state) { createWeaponAmmoInventoryActive = state; }

    void setCreateUsableWeaponTemplateActiveState(bool state) { createUsableWeaponTemplateActive = state; }

    // The manager must not be null, as it is asked for the weapons' parent at once.
    void checkWeaponBuilder(ref<playerWeaponsManager> manager);
    void checkWeaponsPartsToRemoveOnAI();
    void checkRemoteRegularWeaponPickupTemplate();
    void instantiateUsableWeaponTemplateInScene();
    void alignViewWithWeaponCameraPosition();

    void setEditorCameraPosition(ref<transform> newTransform) { weaponViewTransform = newTransform; }

private:
    void replacePart(partInfo& part);
    void replaceArms();
};
