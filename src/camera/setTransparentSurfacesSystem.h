#pragma once
#include "platform/scene/component.h"

class material;
class shader;

/// The scene's surfaces that players look through. Each fades as long as any player needs it, and gets its look back.
class setTransparentSurfacesSystem : public component {
public:
    /// A material that fades. Surfaces share it: a picture on a wall is part of the wall, and a surface of its own.
    struct materialInfo {
        ref<material> surfaceMaterial;
        ref<shader> originalShader;
        ref<shader> customShader;  ///< What it wears while it fades.
        float originalAlphaColor = 1;
        bool isLookedThrough = false;
    };

    struct surfaceInfo {
        ref<sceneObject> surfaceSceneObject;
        std::vector<shared<materialInfo>> materialInfoList;
        std::vector<int> playerIDs;               ///< Who looks through it …
        std::vector<int> playersNeedingItOpaque;  ///< … and who of them needs it opaque for a while: then it is so for all.
    };

    bool checkSurfaceEnabled = true;
    ref<shader> transparentShader;
    float alphaBlendSpeed = 5;  ///< Of the opacity, a second.
    float alphaTransparency = 0.2f;
    bool useAlphaColor = true;  ///< The main colour's alpha fades; otherwise the property of this name.
    std::string transparentAmountName = "_TransparentAmount";
    std::vector<shared<surfaceInfo>> surfaceInfoList;
    std::vector<ref<sceneObject>> surfaceSceneObjectList;  ///< Their objects, in the same order.

    bool listContainsSurface(ref<sceneObject> surface) const { return checkSurfaceEnabled && contains(surfaceSceneObjectList, surface); }

    void addNewSurface(ref<sceneObject> newSurface, ref<shader> customShader);
    void addPlayerIDToSurface(int playerID, ref<sceneObject> surface);
    void removePlayerIDToSurface(int playerID, int surfaceIndex);
    void changeSurfacesToTransparentOrRegularTemporaly(int playerID, int surfaceIndex, bool setTransparentSurface);

protected:
    void frame() override;

private:
    shared<materialInfo> findOrAddMaterial(const ref<material>&, const ref<shader>& customShader);
    bool setAlphaValue(materialInfo&);
    void checkSurfacesToRemove();
    std::vector<shared<materialInfo>> fadedMaterials;
};
