#include "world/map/mapTileBuilder.h"
#include "blocks/screenParts.h"
#include "core/MVX_Triangulator_Utils.h"
#include "core/behaviours/eventTriggerSystem.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/boxCollider.h"
#include "platform/scene/layers.h"
#include "world/map/mapCreator.h"

std::string threeDigits(int number) {
    const std::string digits = toText(number);
    return digits.size() < 3 ? std::string(3 - digits.size(), '0') + digits : digits;
}

std::vector<vector2> mapTileBuilder::outline() const {
    std::vector<vector2> points;
    for (const auto& corner : verticesPosition)
        if (corner) points.push_back({corner->localPosition().x, corner->localPosition().y});
    return points;
}

float mapTileBuilder::areaIfContains(vector3 point) const {
    const std::vector<vector2> corners = outline();
    const vector3 local = object().transform.pointToLocal(point), scale = object().transform.worldScale();
    bool isInside = false;
    for (std::size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++) {
        const vector2 a = corners[i], b = corners[j];
        // The even-odd rule.
        if ((a.y > local.y) != (b.y > local.y) && local.x < (b.x - a.x) * (local.y - a.y) / (b.y - a.y) + a.x) isInside = !isInside;
    }
    return isInside ? std::fabs(MVX_Triangulator_Utils(corners).Area() * scale.x * scale.y) : 0;
}

void mapTileBuilder::updateCenter() {
    vector3 sum;
    int count = 0;
    for (const auto& corner : verticesPosition)
        if (corner) sum += corner->position(), ++count;
    if (count > 0) center = sum / static_cast<float>(count);
}

// Made

void mapTileBuilder::createMapTileElement() {
    // it was saved without its meshes
    if (!mapTileCreated || !mainMeshRenderer || mainMeshRenderer->useOwnMesh()->shape().positions.empty()) {
        calculateMapTileMesh();
        generateMapPart3dMesh(mapPart3dHeight);
        mapTileCreated = true;
    }
    if (!mapPartEnabled) {
        if (useOtherColorIfMapPartDisabled) enableOrDisableTextMesh(false);
        else disableMapPart();
        enableOrDisableMapPart3dMesh(false);
    } else if (onlyUse3dMapPartMesh) canShowTile = false;
}

void mapTileBuilder::calculateMapTileMesh() {
    const std::vector<vector2> points = outline();
    updateCenter();
    if (!mapTileRenderer) {
        mapTileRenderer = world().create("Map Tile Renderer", &object());
        if (mapManager) mapTileRenderer->setLayer(std::max(layerIndexNamed(mapManager->mapLayer), 0));
        mapTileRenderer->transform.setLocalPose({0, 0, -mapPartRendererOffset}, {});
        mainMeshRenderer = mapTileMeshFilter = mapTileRenderer->add<meshRenderer>();
        mainMeshRenderer->setCastsShadow(false);
        mainMeshRenderer->setEnabled(false);  // seen only on the pictures of maps
        if (mapManager && mapManager->floorMaterial) mainMeshRenderer->setMaterials({mapManager->floorMaterial});
    }
    meshShape tile;
    for (const vector2 point : points) tile.positions.push_back({point.x, point.y, 0});
    tile.submeshIndices = {MVX_Triangulator_Utils(points).Triangulate()};
    tile.computeNormals();
    mainMeshRenderer->useOwnMesh()->setShape(std::move(tile));
    setWallRendererMaterialColor(mapPartMaterialColor);
    mapTileCreated = true;
}

void mapTileBuilder::generateMapPart3dMesh(float meshHeight) {
    if (!mapManager || !mapManager->generate3dMeshesActive || !(generate3dMapPartMesh || mapManager->generateFull3dMapMeshes)) return;
    removeMapPart3dMesh();
    std::erase_if(verticesPosition, [](const auto& corner) { return !corner; });
    if (verticesPosition.size() < 3) return;
    updateCenter();
    mapPart3dMeshCreated = true;
    // Below the floor's parent: a room that is scaled would shear it.
    mapPart3dSceneObject = world().create(object().name + " - 3d Mesh");
    mapPart3dSceneObject->setLayer(std::max(layerIndexNamed(mapManager->mapLayer), 0));
    mapPart3dSceneObject->transform.setPosition(center + mapPart3dOffset);
    mapPart3dMeshRenderer = mapPart3dSceneObject->add<meshRenderer>();
    mapPart3dMeshRenderer->setCastsShadow(false);
    mapPart3dMeshRenderer->setEnabled(false);
    if (mapManager->mapPart3dMeshMaterial) mapPart3dMeshRenderer->setMaterials({mapManager->mapPart3dMeshMaterial});
    mapPart3dMeshRenderer->setColor(mapManager->mapPart3dMaterialColor);
    originalMapPart3dMeshRendererColor = mapPart3dMeshRenderer->color;

    std::vector<vector2> footprint;
    for (const auto& corner : verticesPosition) footprint.push_back({corner->position().x, corner->position().z});
    if (MVX_Triangulator_Utils(footprint).Area() < 0) reverVertexOrder();  // or one sees it from inside
    const int n = static_cast<int>(verticesPosition.size());
    meshShape block;
    std::vector<vector2> bottom;
    for (const auto& corner : verticesPosition) {
        const vector3 position = mapPart3dSceneObject->transform.pointToLocal(corner->position());
        block.positions.push_back(position);
        bottom.push_back({position.x, position.z});
    }
    for (int i = 0; i < n; ++i) block.positions.push_back(block.positions[i] + vector3(0, meshHeight, 0));
    const std::vector<int> bottomTriangles = MVX_Triangulator_Utils(bottom).Triangulate();
    std::vector<int> indices = bottomTriangles;
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) std::swap(indices[i], indices[i + 2]);
    for (int k = 0; k < n; ++k) {
        const int next = (k + 1) % n;
        indices.insert(indices.end(), {next, k, n + k, n + k, n + next, next});
    }
    for (const int cornerIndex : bottomTriangles) indices.push_back(cornerIndex + n);
    block.submeshIndices = {indices};
    block.computeNormals();
    mapPart3dMeshRenderer->useOwnMesh()->setShape(std::move(block));
    mapManager->addMapPart3dMeshToFloorParent(mapPart3dSceneObject, &object());
}

void mapTileBuilder::removeMapTileRenderer() {
    world().destroy(mapTileRenderer);
    mapTileRenderer = nullptr;
    mainMeshRenderer = mapTileMeshFilter = nullptr;
    mapTileCreated = false;
}

void mapTileBuilder::removeMapPart3dMesh() {
    if (mapPart3dSceneObject) world().destroy(mapPart3dSceneObject);
    mapPart3dSceneObject = nullptr;
    mapPart3dMeshRenderer = nullptr;
    mapPart3dMeshCreated = false;
}

// Known and unknown

void mapTileBuilder::enableMapPart() {
    if (!mapPartEnabled) {
        canShowTile = !onlyUse3dMapPartMesh;
        mapPartEnabled = true;
        enableOrDisableTextMesh(true);
        if (mapManager) mapManager->enableOrDisableSingleMapIconByMapPartIndex(mapPartBuildingIndex, mapPartIndex, mapPartFloorIndex, true);
        enableOrDisableEventTriggerList(false);
        for (const auto& other : std::vector(extraMapPartsToActive))
            if (const auto part = other ? other->get<mapTileBuilder>() : nullptr) part->enableMapPart();
        enableOrDisableMapPart3dMesh(true);
    }
    if (mapManager) mapManager->setCurrentMapPartIndex(mapPartIndex);
}

void mapTileBuilder::disableMapPart() {
    canShowTile = mapPartEnabled = false;
    enableOrDisableTextMesh(false);
}

void mapTileBuilder::enableOrDisableTextMesh(bool state) {
    for (const auto& label : textMeshList) setActiveIfPresent(label, state);
    if (useOtherColorIfMapPartDisabled) setWallRendererMaterialColor(state ? mapPartMaterialColor : colorIfMapPartDisabled);
}

void mapTileBuilder::enableOrDisableEventTriggerList(bool state) {
    for (const auto& zone : eventTriggerList) setActiveIfPresent(zone, state);
}

void mapTileBuilder::enableOrDisableMapPart3dMesh(bool state) { setActiveIfPresent(mapPart3dSceneObject, state); }

void mapTileBuilder::setWallRendererMaterialColor(color newColor) {
    if (mainMeshRenderer) mainMeshRenderer->setColor(newColor);
}

void mapTileBuilder::set3dMapPartMaterialColor(color newColor) {
    if (mapPart3dMeshRenderer) mapPart3dMeshRenderer->setColor(newColor);
}

void mapTileBuilder::updateMapPart3dMeshPosition(vector3 offset) {
    if (mapPart3dSceneObject) mapPart3dSceneObject->transform.setPosition(center + offset);
}

void mapTileBuilder::setShownOnMap(bool in2d, bool in3d) {
    if (mainMeshRenderer) mainMeshRenderer->setEnabled(in2d && canShowTile);
    if (mapPart3dMeshRenderer) mapPart3dMeshRenderer->setEnabled(in3d);
    for (const auto& label : textMeshList)
        if (const auto text = label ? label->getBelow<renderer>() : nullptr) text->setEnabled(in2d);
}

void mapTileBuilder::setInternalName(const std::string& nameToConfigure) {
    internalName = nameToConfigure;
    renameMapPart();
}

void mapTileBuilder::renameMapPart() { object().name = internalName + (mapPartName.empty() ? "" : " (" + mapPartName + ")"); }

// For tools

void mapTileBuilder::addEventTriggerToActive() {
    if (eventTriggerList.empty() || !eventTriggerParent) eventTriggerParent = world().create("Triggers Parent", &object());
    mapPartEnabled = false;
    const auto zone =
            world().create("Map Part Enabled Trigger " + toText(static_cast<int>(eventTriggerList.size()) + 1), eventTriggerParent);
    zone->transform.setRotation({});
    zone->add<boxCollider>()->setTrigger(true);
    zone->add<eventTriggerSystem>()->setSimpleFunctionByTag("enableMapPart", &object(), "Player");
    if (mapManager && mapManager->mapPartEnabledTriggerScale != vector3::zero)
        zone->transform.setLocalScale(mapManager->mapPartEnabledTriggerScale);
    zone->setLayer(std::max(layerIndexNamed("Ignore Raycast"), 0));
    eventTriggerList.push_back(zone);
}

template <class T>
static void destroyAndErase(std::vector<ref<T>>& list, int index) {
    if (index < 0 || index >= static_cast<int>(list.size())) return;
    if (const auto removed = list[index]) {
        if constexpr (std::is_same_v<T, transform>) world().destroy(&removed->object());
        else world().destroy(removed);
    }
    list.erase(list.begin() + index);
}

void mapTileBuilder::removeEventTrigger(int eventTriggerIndex) { destroyAndErase(eventTriggerList, eventTriggerIndex); }

void mapTileBuilder::removeAllEventTriggers() {
    while (!eventTriggerList.empty()) destroyAndErase(eventTriggerList, 0);
    if (eventTriggerParent) world().destroy(std::exchange(eventTriggerParent, nullptr));
}

/// Its template is a file of the tools, which the game doesn't have.
void mapTileBuilder::addMapPartTextMesh() { logInformation("Map part text mesh template not found"); }

void mapTileBuilder::removeTextMesh(int textMeshIndex) { destroyAndErase(textMeshList, textMeshIndex); }

void mapTileBuilder::removeAllTextMesh() {
    while (!textMeshList.empty()) destroyAndErase(textMeshList, 0);
}

void mapTileBuilder::addNewVertex(int insertAtIndex) {
    const bool isIndexValid = insertAtIndex >= 0 && insertAtIndex < static_cast<int>(verticesPosition.size());
    const ref<transform> previousCorner = isIndexValid ? verticesPosition[insertAtIndex]
            : verticesPosition.empty()                 ? ref<transform>()
                                                       : verticesPosition.back();
    const ref<transform> corner = &world().create(threeDigits(static_cast<int>(verticesPosition.size()) + 1), &object())->transform;
    corner->setLocalPose((previousCorner ? previousCorner->localPosition() : vector3())
                    + vector3(newPositionOffset.x + 1, newPositionOffset.y + 1, 0),
            {});
    if (!isIndexValid) return verticesPosition.push_back(corner);
    verticesPosition.insert(verticesPosition.begin() + insertAtIndex + 1, corner);
    corner->setSiblingIndex(previousCorner->siblingIndex() + 1);
    renameAllVertex();
}

void mapTileBuilder::removeVertex(int vertexIndex) { destroyAndErase(verticesPosition, vertexIndex); }

void mapTileBuilder::removeAllVertex() {
    while (!verticesPosition.empty()) removeVertex(0);
}

void mapTileBuilder::renameAllVertex() {
    for (std::size_t i = 0; i < verticesPosition.size(); ++i)
        if (verticesPosition[i]) verticesPosition[i]->object().name = threeDigits(static_cast<int>(i) + 1);
}

void mapTileBuilder::setRandomMapPartColor() { mapPartMaterialColor = {randomFloat(0, 1), randomFloat(0, 1), randomFloat(0, 1), 1}; }
