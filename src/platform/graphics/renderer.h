#pragma once
#include "platform/graphics/material.h"
#include "platform/math/shapes.h"
#include "platform/reflection/setting.h"
#include "platform/scene/component.h"

/// Whatever shows itself to cameras: meshes, lines, trails, particles, text. Switched off it is not drawn.
class renderer : public component {
public:
    setting<std::vector<ref<material>>> materials;  ///< One for each part of the mesh; shared with others until written to.
    setting<::color> color;                   ///< Tints the materials; no copy of them is made for it.
    bool castsShadow = true;
    int sortingOrder = 0;                     ///< Among transparent ones: later in front.

    void setMaterials(std::vector<ref<material>>);
    void setMaterial(int slot, ref<material>);
    void setColor(::color);
    /// Copies of its own, made on first use: writing to them changes this renderer only. They outlive it for a
    /// while, so that a fade may end.
    const std::vector<ref<material>>& ownMaterials();
    ref<material> ownMaterial(int slot = 0);  ///< Empty when there is none.

    virtual bounds box() const = 0;           ///< In the world.
    bool isVisible() const { return seenIn_ != 0; }      ///< A camera saw it in the last frame.

protected:
    void switchedOn() override;
    void switchedOff() override;
    void removedFromScene() override;

private:
    friend class pictureSystem;
    int place_ = -1;                          // in the picture's lists
    unsigned seenIn_ = 0;
    bool ownsMaterials_ = false;
};
