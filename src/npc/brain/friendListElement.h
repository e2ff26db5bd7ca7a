#pragma once
#include "platform/scene/component.h"

class remoteEventSystem;
class uiButton;
class uiText;

/// A friend, and the row of the menu that stands for him.
struct friendInfo {
    std::string Name;
    ref<transform> friendTransform;
    ref<uiText> nameText, currentState;
    ref<sceneObject> friendListElement;
    ref<uiButton> attackButton, followButton, waitButton, hideButton, switchCharacterButton;
    ref<remoteEventSystem> friendRemoteEventSystem;
};

/// Names the texts and buttons of a row.
class friendListElement : public component {
public:
    shared<friendInfo> friendListElementInfo = std::make_shared<friendInfo>();
};
