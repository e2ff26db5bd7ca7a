#pragma once
#include "platform/scene/component.h"

class mapCreator;
class meshRenderer;

std::string threeDigits(int number);  ///< "007", as tools call what they lay out.

/// A room on the map: an outline of corners that becomes a flat tile and, if wanted, a block for the view from the side. It may
/// be unknown until somebody has been there.
class mapTileBuilder : public component {
public:
    ref<transform> mapPartParent;
    int mapPartBuildingIndex = 0, mapPartFloorIndex = 0, mapPartIndex = 0;
    std::vector<ref<transform>> verticesPosition;         ///< The corners, by their x and y; none: its children called "corner…".
    std::vector<ref<sceneObject>> eventTriggerList;       ///< Who enters one has found it.
    std::vector<ref<sceneObject>> extraMapPartsToActive;  ///< Found together with it.
    ref<mapCreator> mapManager;
    float mapPartRendererOffset = 0;
    vector2 newPositionOffset;
    bool mapPartEnabled = true;                   ///< It is known.
    bool useOtherColorIfMapPartDisabled = false;  ///< Unknown, it is drawn like this instead of hidden.
    color colorIfMapPartDisabled;
    color mapPartMaterialColor;
    std::vector<ref<sceneObject>> textMeshList;
    vector3 center;
    std::string mapPartName, internalName;
    bool generate3dMapPartMesh = false, onlyUse3dMapPartMesh = false;
    ref<sceneObject> mapPart3dSceneObject;
    vector3 mapPart3dOffset;
    float mapPart3dHeight = 1;
    bool mapPart3dMeshCreated = false;
    ref<sceneObject> mapTileRenderer;
    bool mapTileCreated = false;
    ref<meshRenderer> mapTileMeshFilter, mainMeshRenderer, mapPart3dMeshRenderer;
    ref<sceneObject> eventTriggerParent, textMeshParent;
    color originalMapPart3dMeshRendererColor;

    void createMapTileElement();
    void calculateMapTileMesh();
    void generateMapPart3dMesh(float meshHeight);
    void enableMapPart();  ///< Somebody has found it.
    void disableMapPart();

    void setMapPartEnabledState(bool state) { mapPartEnabled = state; }

    void enableOrDisableTextMesh(bool state);
    void enableOrDisableEventTriggerList(bool state);
    void enableOrDisableMapPart3dMesh(bool state);
    void setWallRendererMaterialColor(color newColor);
    void set3dMapPartMaterialColor(color newColor);

    void setOriginal3dMapPartMaterialColor() { set3dMapPartMaterialColor(originalMapPart3dMeshRendererColor); }

    void removeMapTileRenderer();
    void removeMapPart3dMesh();
    void updateMapPart3dMeshPosition(vector3 offset);

    void setGenerate3dMapPartMeshState(bool state) { generate3dMapPartMesh = state; }

    void setMapManager(ref<mapCreator> newMapManager) { mapManager = newMapManager; }

    void setMapPartParent(ref<transform> newParent) { mapPartParent = newParent; }

    void setMapPartBuildingIndex(int newIndex) { mapPartBuildingIndex = newIndex; }

    void setMapPartFlooorIndex(int newIndex) { mapPartFloorIndex = newIndex; }

    void setMapPartIndex(int newIndex) { mapPartIndex = newIndex; }

    void setInternalName(const std::string& nameToConfigure);
    void renameMapPart();
    float areaIfContains(vector3 point) const;  ///< In square metres; 0 if the point lies outside.
    /// While a map is drawn.
    void setShownOnMap(bool in2d, bool in3d);

    // For tools that prepare a scene
    void addEventTriggerToActive();
    void removeEventTrigger(int eventTriggerIndex);
    void removeAllEventTriggers();
    void addMapPartTextMesh();
    void removeTextMesh(int textMeshIndex);
    void removeAllTextMesh();
    void addNewVertex(int insertAtIndex);
    void removeVertex(int vertexIndex);
    void removeAllVertex();
    void renameAllVertex();

    void reverVertexOrder() { std::reverse(verticesPosition.begin(), verticesPosition.end()); }

    void updateMapPart3dMeshPositionFromEditor() { updateMapPart3dMeshPosition(mapPart3dOffset); }

    void generateMapPart3dMeshFromEditor() { generateMapPart3dMesh(mapPart3dHeight); }

    void setRandomMapPartColor();

private:
    void updateCenter();
    std::vector<vector2> outline() const;
    bool canShowTile = true;  // false: unknown, or only a 3D block
};
