/*
 * Records the local position and rotation of a transform and sets them on another, so the values
 * count from whatever parent each has. Both ways log the values, with the rotation turned into
 * Euler angles for reading.
 */
#include "weapons/building/objectTransformData.h"

void objectTransformInfo::copyFrom(const transform& from) {
    objectPosition = from.localPosition();
    objectRotation = from.localRotation();
    logInformation("Copied transform values of " + from.object().name + ": " + valuesText());
}

void objectTransformInfo::applyTo(transform& to) const {
    to.setLocalPose(objectPosition, objectRotation);
    logInformation("Pasted transform values to " + to.object().name + ": " + valuesText());
}

std::string objectTransformInfo::valuesText() const {
    const auto toSevenDigits = [](vector3 v) { return "(" + toText(v.x, 7) + ", " + toText(v.y, 7) + ", " + toText(v.z, 7) + ")"; };
    return toSevenDigits(objectPosition) + "_" + toSevenDigits(toEuler(objectRotation));
}
