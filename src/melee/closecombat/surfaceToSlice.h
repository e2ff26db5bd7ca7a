#pragma once
#include "blocks/timestamp.h"
#include "platform/physics/forceMode.h"
#include "platform/scene/component.h"

class material;
class simpleSliceSystem;

/// Marks a thing that can be cut, and says what becomes of its pieces.
class surfaceToSlice : public component {
public:
    bool cutSurfaceEnabled = true;
    ref<material> crossSectionMaterial;  ///< None: the cutter's.
    bool setNewTagOnCut = false;
    std::string newTagOnCut;
    bool setNewLayerOnCut = false;
    std::string newLayerOnCut;
    bool useCustomForceAmount = false;  ///< In place of the cutter's.
    float customForceAmount = 0;
    bool useBoxCollider = false;       ///< Otherwise the convex hull of each piece.
    bool useParticlesOnSlice = false;  ///< Where a body is cut:
    ref<sceneObject> particlesOnSliceTemplate;
    bool cutMultipleTimesActive = true;  ///< Pieces can be cut again.
    bool useLimitedNumberOfCuts = false;
    int limitedNumberOfCuts = 0;     ///< How many more.
    bool objectIsCharacter = false;  ///< Cut by this, limb by limb:
    ref<simpleSliceSystem> mainSimpleSliceSystem;
    bool useEventOnCut = false;
    event<> eventOnCut;

    void checkEventOnCut() {
        if (useEventOnCut) eventOnCut();
    }

    void copySurfaceInfo(ref<surfaceToSlice> surfaceToCopy);  ///< To a piece of it, which has one cut less.
    bool sliceCanBeActivated(float minDelayToSliceSameObject) const;

    bool canBeCut(float minDelayToSliceSameObject) const { return cutSurfaceEnabled && sliceCanBeActivated(minDelayToSliceSameObject); }

    bool isObjectCharacter() const { return objectIsCharacter; }

    bool isCutSurfaceEnabled() const { return cutSurfaceEnabled; }

    void setCutSurfaceEnabledState(bool state) { cutSurfaceEnabled = state; }

    float getLastTimeSliced() const { return now() - static_cast<float>(lastTimeSliced.elapsed()); }

    void setLastTimeSliced() { lastTimeSliced.setToNow(); }

    /// What drives pieces apart.
    struct explosion {
        float force = 0;
        ::forceMode mode = ::forceMode::force;
        vector3 center;
        float radius = 10, lift = 1;
    };

    /// Two halves take the place of the whole. If that stood still, only one falls,
    /// unless both shall: the one that rests on nothing, or else the outer one.
    void replaceWithHalves(ref<sceneObject> object1, ref<sceneObject> object2, const explosion&, bool bothFall);

private:
    void setUpPiece(const ref<sceneObject>& piece);
    void launchPiece(const ref<sceneObject>& piece, const explosion&) const;
    timestamp lastTimeSliced;
};
