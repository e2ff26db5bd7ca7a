#include "melee/closecombat/surfaceToSlice.h"

bool surfaceToSlice::sliceCanBeActivated(float minDelayToSliceSameObject) const {
    return (!useLimitedNumberOfCuts || limitedNumberOfCuts > 0) && lastTimeSliced.isOver(minDelayToSliceSameObject);
}
void surfaceToSlice::copySurfaceInfo(ref<surfaceToSlice> surfaceToCopy) {
    lastTimeSliced.set();
    surfaceToSlice& piece = *surfaceToCopy;
    piece.crossSectionMaterial = crossSectionMaterial;
    piece.setNewTagOnCut = setNewTagOnCut, piece.newTagOnCut = newTagOnCut;
    piece.setNewLayerOnCut = setNewLayerOnCut, piece.newLayerOnCut = newLayerOnCut;
    piece.cutMultipleTimesActive = cutMultipleTimesActive;
    if (useLimitedNumberOfCuts) {
        piece.useLimitedNumberOfCuts = true;
        piece.limitedNumberOfCuts = limitedNumberOfCuts - 1;
    }
    piece.useCustomForceAmount = useCustomForceAmount, piece.customForceAmount = customForceAmount;
    piece.useBoxCollider = useBoxCollider;
    piece.lastTimeSliced = lastTimeSliced;
}
