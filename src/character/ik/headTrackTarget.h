#pragma once
#include "platform/physics/rayHit.h"
#include "platform/scene/component.h"

class headTrack;

/// Something worth a look. Its trigger tells characters of the given tags that it is there.
class headTrackTarget : public component {
public:
    enum class targetVisibilityTypes { None, Raycast };  ///< By distance only, or also in plain view.

    bool targetEnabled = true;
    vector3 positionOffset;       ///< From `targetToLook`, in the world's axes; without one from here, in its own.
    float minDistanceToLook = 4;  ///< From farther away nobody looks.
    targetVisibilityTypes visibilityTypes = targetVisibilityTypes::None;
    std::vector<std::string> tagsToLocate;
    bool useCustomLayer = false;
    layerMask customLayer{1};          ///< What hides it, in place of the character's own idea.
    bool storeHeadTrackFound = false;  ///< Remembers who knows of it.
    std::vector<ref<headTrack>> headTrackFoundList;
    bool showGizmo = false;
    color gizmoColor = color::yellow;
    ref<transform> targetToLook;
    ref<collider> mainCollider;  ///< Its trigger; its own when empty.

    void checkTriggerInfo(ref<sceneObject> character, bool isEnter);
    bool lookTargetVisible(vector3 headPosition, layerMask layer);
    vector3 getLookPositon() const;

    void setEnableState(bool state) { targetEnabled = state; }

    void disableState() { targetEnabled = false; }

    void addTagToLocate(const std::string& tag);
    void removeTagToLocate(const std::string& tag);
    void removeAllHeadTracksFoundAndDisableHeadTrack();
    void enableHeadTrack();

private:
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void findCollider();
};
