#pragma once
#include "platform/scene/component.h"

class material;
class setTransparentSurfaces;
class shader;

/// The scene's surfaces that players look through. Each fades as long as any player needs it, and gets its look back.
class setTransparentSurfacesSystem : public component {
public:
    struct materialInfo {
        ref<material> surfaceMaterial;
        float originalAlphaColor = 1;
        routineSlot alphaBlendRoutine;
    };
    struct surfaceInfo {
        ref<sceneObject> surfaceSceneObject;
        std::vector<ref<shader>> originalShader;        ///< Of each material.
        std::vector<std::shared_ptr<materialInfo>> materialInfoList;
        std::vector<int> playerIDs;                     ///< Who looks through it.
        int numberOfPlayersFound = 0;
        bool changingToTransparentActive = false, changingToOriginalActive = false;
        bool changingToOriginalTemporaly = false;       ///< It is to be looked at for a while, and fades again later.
        int materialsAmount = 0, currentMaterialsChangedAmount = 0;
        ref<shader> customShader;                       ///< What it wears while it fades.
    };

    bool checkSurfaceEnabled = true;
    ref<shader> transparentShader;
    float alphaBlendSpeed = 5;                          ///< Of the opacity, a second.
    float alphaTransparency = 0.2f;
    bool useAlphaColor = true;                          ///< The main colour's alpha fades; otherwise the property of this name.
    std::string transparentAmountName = "_TransparentAmount";
    std::vector<std::shared_ptr<surfaceInfo>> surfaceInfoList;
    std::vector<ref<sceneObject>> surfaceSceneObjectList;   ///< Their objects, in the same order.

    bool listContainsSurface(ref<sceneObject> surface) const { return checkSurfaceEnabled && indexOf(surface) >= 0; }
    void addNewSurface(ref<sceneObject> newSurface, ref<shader> customShader);
    void checkSurfaceToSetTransparentAgain(ref<sceneObject> surface);
    void addPlayerIDToSurface(int playerID, ref<sceneObject> surface);
    void removePlayerIDToSurface(int playerID, int surfaceIndex);
    void setSurfaceTransparent(std::shared_ptr<surfaceInfo> surface);
    void setSurfaceToRegular(int surfaceIndex, bool removeSurfaceAtEnd);
    void changeSurfacesToTransparentOrRegularTemporaly(int playerID, int surfaceIndex, bool setTransparentSurface);
    void checkSurfacesToRemove();
    void setAlphaValue(std::shared_ptr<surfaceInfo> surface, int materialIndex, bool setTransparentSurface, bool removeSurfaceAtEnd);
    void forgetDestroyedSurfaces();

private:
    int indexOf(const ref<sceneObject>& surface) const;
    void forget(int surfaceIndex);
    routine setAlphaValueRoutine(ref<sceneObject> surface, int materialIndex, bool setTransparentSurface, bool removeSurfaceAtEnd);
};
