#pragma once
#include "platform/scene/asset.h"

class transform;

/// Where something stands on its parent.
struct objectTransformInfo {
    vector3 objectPosition;
    rotation objectRotation;

    void copyFrom(const transform& from);
    void applyTo(transform& to) const;

private:
    std::string valuesText() const;
};

struct objectsTransformInfo {
    std::string Name;
    std::vector<shared<objectTransformInfo>> objectTransformInfoList;
};

/// Places that tools carry from one object to another.
class objectTransformData : public asset {
public:
    std::vector<shared<objectTransformInfo>> objectTransformInfoList;
};

/// All places of a weapon.
class weaponTransformData : public asset {
public:
    int weaponID = -1;
    std::vector<shared<objectsTransformInfo>> objectsTransformInfoList;
};
