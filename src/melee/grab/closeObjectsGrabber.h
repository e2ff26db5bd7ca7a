#pragma once
#include "melee/grab/heldObject.h"
#include "platform/scene/layers.h"

class uiSlider;

/// Takes all loose things around, has them follow, and lets go of them together: what the tools that do so share. `letGo`
/// is the one way out, and never refuses.
class closeObjectsGrabber : public component {
public:
    layerMask layerToDamage = layersCalled("Can Be Hit");  ///< What the aim meets.
    bool useRemoteEventOnObjectsFound = false;
    std::vector<std::string> remoteEventNameListOnGrabObject, remoteEventNameListOnDropObject;
    bool carryingObjects = false;
    ref<transform> mainCameraTransform;
    float currentForceToLaunchObjects = 0;  ///< The charge.

    void checkIfDropObject(ref<sceneObject> objectToCheck);  ///< That one only.
    void letGo();                                            ///< They fall where they are.

    void setUsedByAIState(bool state) {
        if (state) letGo();
    }

protected:
    struct grabbedObject {
        heldObject held;
        ref<transform> objectToFollowFirstPerson, objectToFollowThirdPerson;
    };

    struct bearer {
        ref<sceneObject> object;
        ref<collider> bodyCollider;  ///< They pass through it.
    };

    virtual bearer getBearer() const = 0;

    virtual void onGrabbed(grabbedObject&) {}

    virtual void pullGrabbed(const grabbedObject&) = 0;  ///< In each physics step.

    virtual void onAllReleased() {}  ///< Nothing is held any more.

    void step() override;

    void switchedOff() override { letGo(); }

    void grabAround(vector3 center, float radius, layerMask layers, const std::vector<std::string>& tags);
    void charge(float speed, float maximum);
    void updateChargeBar(const ref<uiSlider>& bar, float maximum, bool isShown) const;
    void dropOrLaunch(float minimumForce);  ///< Where one looks, if the charge is more than that.
    vector3 bearerVelocity() const;         ///< They go along with whoever has them.

private:
    void grab(const ref<sceneObject>& thing);
    void throwObject(const ref<sceneObject>& thing, vector3 toTarget, float force);
    std::vector<shared<grabbedObject>> grabbedObjectList;
};
