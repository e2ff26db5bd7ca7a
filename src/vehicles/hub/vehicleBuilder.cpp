/*
 * Makes another vehicle out of the one it stands on by exchanging part meshes, renaming the
 * objects and applying the settings. buildVehicle keeps a fixed order: the parts come first,
 * because a previewed mesh may be built in, and only then are the previews forgotten.
 * removeTemporalVehicleParts is the other way out of a preview: it destroys the previews and shows
 * the current parts again.
 */
#include "vehicles/hub/vehicleBuilder.h"
#include "core/MVX_Utils.h"
#include "vehicles/hub/vehicleHUDManager.h"

static void destroy(const ref<sceneObject>& part) {
    if (part) world().destroyNow(part);
}

// The references are emptied before the objects go, so the part is never left pointing at a
// destroyed mesh.
static void destroyMeshes(vehicleBuilder::vehiclePartInfo& part) {
    destroy(std::exchange(part.currentVehicleMesh, nullptr));
    for (const auto& extra : std::exchange(part.extraVehiclePartMeshesList, {})) destroy(extra);
}

// Destroys nothing: after a build the previewed mesh is the current one. Who wants to be rid of it
// must destroy it before this call.
static void forgetPreview(vehicleBuilder::vehiclePartInfo& part) {
    part.temporalVehicleMeshInstantiated = false;
    part.temporalVehicleMesh = part.temporalNewVehicleMesh = nullptr;
    part.newVehicleMeshPositionOffset = part.newVehicleMeshEulerOffset = {};
}

void vehicleBuilder::buildVehicle() {
    adjustVehicleParts();
    completeVehicleBuild();
    resetTemporalVehicleParts();
    adjustVehicleSettings();
}

void vehicleBuilder::adjustVehicleParts() {
    for (const auto& part : vehiclePartInfoList) {
        // Taken out of the entry, so that a second build doesn't add the same mesh again.
        const auto newMesh = std::exchange(part->newVehicleMesh, nullptr);
        // A part in use without a new mesh keeps what it has, extra meshes included.
        if (!part->useVehiclePart || newMesh) destroyMeshes(*part);
        if (part->useVehiclePart && newMesh) {
            const bool isPreviewed = part->temporalVehicleMeshInstantiated && part->temporalVehicleMesh;
            // A preview already stands in the scene and keeps its pose; a fresh copy is put at the
            // origin of its parent.
            part->currentVehicleMesh = isPreviewed
                    ? part->temporalVehicleMesh
                    : world().copy(newMesh, part->vehicleMeshParent ? ref<sceneObject>(&part->vehicleMeshParent->object()) : nullptr);
            if (!isPreviewed) part->currentVehicleMesh->transform.setLocalPose({}, {});
        }
        // Called on each build, not only when the part changed, and after the meshes have been
        // exchanged.
        if (part->useVehiclePart && part->useEventOnUseVehiclePartEnabled) part->eventOnUseVehiclePartEnabled();
        if (!part->useVehiclePart && part->useEventOnUseVehiclePartDisabled) part->eventOnUseVehiclePartDisabled();
    }
}

void vehicleBuilder::completeVehicleBuild() {
    if (vehicle) vehicle->name = vehicleName + " Controller";
    if (vehicleCamera) vehicleCamera->name = vehicleName + " Camera";
    object().name = vehicleName;
    if (mainVehicleHUDManager) {
        mainVehicleHUDManager->setVehicleName(vehicleName);
        mainVehicleHUDManager->setVehicleParts();
    }
    logInformation("New Vehicle Build: " + vehicleName, this);
    if (placeVehicleInScene) placeVehicleInCameraPosition();
}

void vehicleBuilder::resetTemporalVehicleParts() {
    for (const auto& part : vehiclePartInfoList) forgetPreview(*part);
}

void vehicleBuilder::adjustVehicleSettings() {
    for (const auto& setting : vehicleSettingsInfoList) setting->apply();
}

void vehicleBuilder::removeTemporalVehicleParts() {
    for (const auto& part : vehiclePartInfoList) {
        // Must come before forgetPreview, which drops the only reference that the part has to this
        // mesh.
        destroy(part->temporalVehicleMesh);
        forgetPreview(*part);
        part->useVehiclePart = true;
        if (part->currentVehicleMesh) part->currentVehicleMesh->setActive(true);
        for (const auto& extra : part->extraVehiclePartMeshesList)
            if (extra) extra->setActive(true);
    }
}

void vehicleBuilder::getMeshParentTransformValues() {
    for (const auto& part : vehiclePartInfoList) {
        if (!part->vehicleMeshParent) continue;
        // Local values, so they stay right when the whole vehicle is moved. A part without a
        // parent keeps what it had.
        part->originalMeshParentPosition = part->vehicleMeshParent->localPosition();
        part->originalMeshParentEulerAngles = part->vehicleMeshParent->localEulerAngles();
    }
}

/// There is no editor whose view could say where.
void vehicleBuilder::placeVehicleInCameraPosition() {}

void vehicleBuilder::alignViewWithVehicleCameraPosition() { MVX_Utils::alignViewToObject(vehicleViewTransform); }
