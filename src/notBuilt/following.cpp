// Bodies to come; each goes when the real one stands.
#include "camera/playerCamera.h"

// Defines the playerCamera members for following and limits. The setters keep neither the limit
// nor the target list, and the three position queries return a value-initialised vector3 whatever
// they are given.
void playerCamera::followPlayerPositionOnLockedCamera(float deltaTimeToUse) {}
vector3 playerCamera::getPositionToLimit(bool calculateOnRunTime) { return {}; }
vector3 playerCamera::calculateBoundPosition(bool calculateOnRunTime) { return {}; }
// Does not use the segment, so the result need not lie between v1 and v2.
vector3 playerCamera::projectOnSegment(vector3 v1, vector3 v2, vector3 playerPosition) { return {}; }
void playerCamera::setCameraLimit(bool useCameraLimitValue, const cameraLimitBox& newLimit, vector3 newCameraLimitPosition) {}
void playerCamera::setFollowingMultipleTargetsState(bool state, bool activatingFunctionFromEditor) {}
// The list comes by const reference and is not copied, so the caller's vector may change or go
// away after the call.
void playerCamera::setMultipleTargetsToFollowList(const std::vector<ref<transform>>& newMultipleTargetsToFollowList, bool activatingFunctionFromEditor) {}
