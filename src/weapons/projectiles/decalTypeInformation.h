#pragma once
#include "platform/scene/component.h"

class decalManager;

/// Says what kind of surface a thing has, for the marks of shots.
class decalTypeInformation : public component {
public:
    std::string mainManagerName = "Decal Manager";
    std::vector<std::string> impactDecalList;
    int impactDecalIndex = 0;
    std::string impactDecalName;            ///< In data it is enough to say this.
    bool parentScorchOnThisObject = false;  ///< Its marks move with it, though it has no body.
    bool decalSurfaceActive = true;
    ref<decalManager> impactDecalManager;

    int getDecalImpactIndex() const { return decalSurfaceActive ? impactDecalIndex : -1; }

    bool isParentScorchOnThisObjectEnabled() const { return parentScorchOnThisObject; }

    void setDecalSurfaceActiveState(bool state) { decalSurfaceActive = state; }

    void setNewDecalType(const std::string& decalName);
    void checkGetDecalManager();
    void getImpactListInfo();

protected:
    void start() override;
};
