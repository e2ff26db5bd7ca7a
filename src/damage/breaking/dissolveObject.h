#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class material;
class renderer;
class shader;
class texture;

/// Burns a loose thing, a character or a vehicle away and removes it. A player dies of it.
class dissolveObject : public component {
public:
    enum class typeObjectFound { vehicle, regularObject, npc };
    bool dissolveObjectEnabled = true;
    float timeToDestroyObject = 0.9f;  ///< Seconds from the beginning, delay included.
    float dissolveDelay = 0;           ///< Seconds.
    float dissolveSpeed = 0.2f;        ///< Share of it in a second.
    float currentFadeValue = 0;        ///< 0 whole, 1 gone.
    ref<shader> shaderToApply;
    ref<texture> dissolveTexture;
    color dissolveColor;
    float dissolveColorAlpha = 0;
    std::string dissolveShaderFieldName = "_Amount";
    std::string dissolveShaderTextureFieldName = "_DissolveTexture";
    std::string dissolveShaderColorFieldName = "_DissolveColor";
    std::string dissolveShaderAlphaColorFieldName = "_DissolveColorAlpha";
    ref<sceneObject> objectToDissolve;
    bool useSceneObjectList = false;  ///< These go in its place.
    std::vector<ref<sceneObject>> sceneObjectList;
    bool objectToDissolveFound = false;
    typeObjectFound currentTypeObjectFound = typeObjectFound::vehicle;
    std::vector<ref<renderer>> rendererParts;
    std::vector<ref<shader>> originalShader;  ///< Of each material in the next list.
    std::vector<ref<material>> materialList;

    void activateDissolve(ref<sceneObject> newOjectToDissolve);
    void cancelDissolve();

    void setDissolveObjectEnabledState(bool state) { dissolveObjectEnabled = state; }

    void destroyObject();
    void storeRenderElements();

protected:
    void frame() override;

    void switchedOff() override { cancelDissolve(); }  // out of a pool it comes back whole

private:
    bool findObjectToDissolve(ref<sceneObject> part);
    void restoreShaders();
    timestamp lastTimeDissolveActivated;
};
