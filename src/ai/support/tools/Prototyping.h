#pragma once
#include "platform/physics/rayHit.h"
#include "platform/scene/component.h"

class terrainCollider;
class uiText;

// Small parts for whoever tries out a scene.
namespace PlixModules::PlixUtilities::Prototyping {

/// Destroys its object after so many frames.
class Destroyer : public component {
public:
    int frames = 0;

private:
    void frame() override;
    int framesCount = 0;
};

/// Switches its object off.
class DisableOnStart : public component {
    void start() override;
};

/// Its object survives the loading of another scene.
class DontDestroy : public component {
    void created() override;
};

/// Puts its object on the ground below, when it starts.
class SnapToGround : public component {
public:
    layerMask raymask = layerMask::all;
    vector3 targetPosOffet, startPointOffset;  ///< Added to where it lands, and to where it looks from.

private:
    void start() override;
};

/// Gives its object's terrain the shape of another one.
class TerrainDataAssigner : public component {
public:
    ref<terrainCollider> terrainDataAsset;  ///< "template:hills"
    bool work = false;                      ///< Does it once.

private:
    void frame() override;
};

/// Poses one figure like another one.
class TransformValuesCopy {
public:
    /// Throws at the end if the target has more parts.
    static void Work(const ref<transform>& from, const ref<transform>& to);
};

/// What lies under the pointer.
class ScreenToWorldRaycaster {
public:
    layerMask mask = layerMask::all;
    bool RaycastCheck(rayHit& hit) const;  ///< Up to 1000 m away.
};

/// Casts that ray when G is pressed. Its owner calls it each frame.
class CheckTerrainAlphaMapName : public ScreenToWorldRaycaster {
public:
    void Update() const;
};

/// Gives all texts below its object the look of one.
class RecursiveChangeFont : public component {
public:
    ref<uiText> label;
    bool work = false;  ///< Does it once.
    bool changeFont = false, changeFontSize = false, changeFontStyle = false, changeFontColor = false, changeOverflowType = false;
    std::vector<ref<transform>> excludedChildren;  ///< Are changed themselves; what lies below them is not.

    void Work(ref<transform> from) const;

private:
    void frame() override;
};

}
