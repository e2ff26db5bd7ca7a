#pragma once
#include "platform/scene/sceneObject.h"

class material;
class playerController;
class renderer;
class shader;

/// Draws a line around a thing that somebody looks at, or lets one see through it. For several players at once: it is plain
/// again when the last one looks away.
class outlineObjectSystem : public component {
public:
    bool useOutlineEnabled = true, outlineActive = false;
    std::string shaderOutlineWidthName = "_Outline", shaderOutlineColorName = "_OutlineColor";
    bool useCustomOutlineValues = false;
    float customOutlineWidth = 0.05f;
    color customOutlineColor{1, 1, 0, 1};
    bool useTransparencyActive = true, transparencyActive = false;
    bool useCustomTransparencyValues = false;
    float customAlphaTransparency = 0;
    ref<sceneObject> meshParent;  ///< All that is drawn below it; its own object when empty.
    bool ignoreParticles = false, ignoreLineRenderer = false;
    bool useMeshesToIgnore = false;
    std::vector<ref<transform>> meshesToIgnore;
    std::vector<ref<playerController>> playerControllerList;  ///< Who looks at it.

    void setOutlineState(bool state, ref<shader> shaderToApply, float shaderOutlineWidth, color shaderOutlineColor,
            ref<playerController> newPlayerToCheck);
    void setTransparencyState(bool state, ref<shader> shaderToApply, float alphaTransparency);
    void disableOutlineAndRemoveUsers();

    bool isOutlineActive() const { return outlineActive; }

    bool isTransparencyActive() const { return transparencyActive; }

    ref<sceneObject> getMeshParent() const { return meshParent; }

    bool checkChildsObjectsToIgnore(ref<transform> obj) const;
    void storeRenderElements();

protected:
    void copiedFrom(const component&) override;
    void created() override;
    void removedFromScene() override;

private:
    int effectPriority() const { return transparencyApplied ? 2 : outlineApplied ? 1 : 0; }

    void updateShaders();
    void applyCurrentShader();
    void linkIfMaterialsShared(outlineObjectSystem& other);
    void storeOrRestoreAlpha(bool stores);
    bool renderElementsStored = false;
    std::vector<ref<renderer>> rendererParts;
    std::vector<ref<material>> materials;     // of these, one after the other
    std::vector<ref<shader>> originalShader;  // of each material
    std::vector<float> originalAlpha;
    std::vector<ref<outlineObjectSystem>> linkedOutlines;  // other outlines on the same materials
    std::vector<ref<transform>> objectsToIgnoreChildren;

    struct materialReset {
        ref<renderer> ownRenderer;
        int slot;
        ref<shader> baseShader;
        float alpha;
    };

    std::vector<materialReset> materialsToReset;  // of a copy whose original was outlined or transparent
    ref<shader> currentOutlineShader, currentTransparencyShader;
    float currentOutlineWidht = 0, transparencyAlpha = 1;
    color currentOutlieColor;
    bool outlineApplied = false, transparencyApplied = false;  // what is applied; the flags above are what was requested
};
