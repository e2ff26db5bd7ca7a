#pragma once
#include "ai/support/tools/SceneSingleton.h"
#include "blocks/callbackList.h"
#include "platform/math/shapes.h"

class camera;
class mesh;
class meshRenderer;
class renderer;

namespace PlixModules::PlixCommonGameLibrary::Rendering {

/// From where details are seen, and how soon they go.
class LodSettings : public PlixUtilities::SceneSingleton<LodSettings> {
public:
    ref<::camera> camera;  ///< None: all that show the scene on the screen.
    float lodBias = 1;     ///< Times each distance.

    const ref<::camera>& Camera() const { return camera; }

    void Camera(ref<::camera> value) {
        if (value) camera = value;
    }

    ref<transform> CameraTransform(vector3 position);  ///< Of the one nearest to that; empty when there is none.

    float LodBias() const { return lodBias; }

    void LodBias(float value) { lodBias = value; }

    float distanceFromCamera(vector3 position);  ///< From that one; endless when there is none.

private:
    const std::vector<ref<transform>>& cameraTransforms();
    std::vector<ref<transform>> cachedCameraTransforms;
    std::uint64_t cachedFrame = 0;
};

/// Shows another mesh at each level of detail.
class MeshSwitcher : public component {
public:
    std::vector<ref<mesh>> lodMeshes;  ///< One a level, an empty one shows nothing. Without any: what the renderer has, at all levels.

    int LodLevel() const { return lodLevel; }

    bool Hidden() const { return hidden; }

    const ref<::meshRenderer>& MeshRenderer() const { return meshRenderer; }

    void SetLod(int level, bool setFromEditor = false);

    void Show() { setVisible(true); }

    void Hide() { setVisible(false); }

private:
    void created() override;
    void copiedFrom(const component&) override;
    void setVisible(bool state);
    void findRenderers();
    ref<::meshRenderer> meshRenderer;  // with bones or without
    ref<renderer> anyRenderer;         // the same, or text, lines, particles
    int lodLevel = -1;
    bool hidden = false, disabledByThis = false;  // what somebody else has switched off stays so
};

/// Shows its object in less detail the farther away one is, and not at all beyond a distance: by the MeshSwitchers below it,
/// or one child of `gosToSwitch` at a time. Who hides it for reasons of his own calls `Hide` and `Show`.
class LodHandler : public component {
public:
    ref<transform> gosToSwitch;
    bool updateWhenDisabled = false;
    callbackList<int, int> onLodChange;  ///< Both: the new level.
    callbackList<> onShow, onHide;
    bool automaticallySetRangeBasedOnSize = true;
    float autoSetRangeMul = 1;
    float range = 100;  ///< Metres; ten times its size, unless it is set.
    bool distanceCulling = true;
    float distanceCullingMul = 1;  ///< Times the range: from there on it is hidden.
    int updateRate = 20;           ///< Looks a second.

    virtual void Show();
    virtual void Hide();
    void SetLod(int level, bool setFromEditor = false);
    void EditorSetLod(int level);
    std::vector<ref<renderer>> GetRenderersFromAllLods() const;
    float CalculateRangeBasedOnSize(float factor) const;
    static bounds GetWorldBounds(const ref<sceneObject>&);
    void AddLodSwitchers(bool log);  ///< To each renderer below that has none.

    int LodCount() const { return lodCount; }

    int CurrentLod() const { return currentLod; }

    float CamDist() const { return camDist; }

    bool Culled() const { return culled; }  ///< By distance.

    bool Hidden() const { return hidden; }  ///< On request.

    float CullDistanceMul() const { return distanceCullingMul; }

    void CullDistanceMul(float value) { distanceCullingMul = std::max(value, 1.f); }

    float CullDistance() const { return distanceCullingMul * range; }

    bool IsInCullingRange() const;

protected:
    void created() override;
    void start() override;
    void switchedOn() override;
    void switchedOff() override;
    virtual void HideInternal();

private:
    void collectLevels();
    void UpdateLod(float deltaTime);
    void EnableDisableGoLods(int level);
    std::vector<ref<MeshSwitcher>> lodSwitchers;
    std::vector<ref<transform>> transformToSwitchChildren;
    int lodCount = 0, currentLod = -1;
    bool initialized = false, culled = false, hidden = false;
    float camDist = 0;
};

}
