#pragma once
#include "blocks/moment.h"
#include "platform/scene/component.h"

class material;
class simpleSliceSystem;

/// Marks a thing that can be cut, and says what becomes of its pieces.
class surfaceToSlice : public component {
public:
    bool cutSurfaceEnabled = true;
    ref<material> crossSectionMaterial;        ///< None: the cutter's.
    bool setNewTagOnCut = false;
    std::string newTagOnCut;
    bool setNewLayerOnCut = false;
    std::string newLayerOnCut;
    bool useCustomForceAmount = false;         ///< In place of the cutter's.
    float customForceAmount = 0;
    bool useBoxCollider = false;               ///< Otherwise pieces are as round as their mesh.
    bool cutMultipleTimesActive = true;
    bool useLimitedNumberOfCuts = false;
    int limitedNumberOfCuts = 0;               ///< How many more.
    bool objectIsCharacter = false;            ///< Cut by this, limb by limb:
    ref<simpleSliceSystem> mainSimpleSliceSystem;
    bool useEventOnCut = false;
    event<> eventOnCut;

    void checkEventOnCut() { if (useEventOnCut) eventOnCut(); }
    void copySurfaceInfo(ref<surfaceToSlice> surfaceToCopy);   ///< To a piece of it, which has one cut less.
    bool sliceCanBeActivated(float minDelayToSliceSameObject) const;

private:
    moment lastTimeSliced;
};
