#pragma once
#include "platform/ui/uiRect.h"

/// Binds what pointers do with an element to operations, in scene data; also with a thing that a `scenePointer` reaches.
/// Code overrides `pointerDown` and its siblings instead.
class uiEvents : public component {
public:
    event<ref<sceneObject>> onDown, onUp, onClick, onEnter, onExit, onBeginDrag, onDrag, onEndDrag;  ///< Pass the element's object.

    bool isBound(callbackKind) const;  ///< Whether anybody listens to that moment; otherwise elements above may take it.

protected:
    void created() override;

    void pointerDown(const pointerInfo&) override { onDown(&object()); }

    void pointerUp(const pointerInfo&) override { onUp(&object()); }

    void pointerClicked(const pointerInfo&) override { onClick(&object()); }

    void pointerEntered(const pointerInfo&) override { onEnter(&object()); }

    void pointerLeft(const pointerInfo&) override { onExit(&object()); }

    void dragBegan(const pointerInfo&) override { onBeginDrag(&object()); }

    void dragged(const pointerInfo&) override { onDrag(&object()); }

    void dragEnded(const pointerInfo&) override { onEndDrag(&object()); }
};
