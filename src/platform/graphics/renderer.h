#pragma once
#include "platform/graphics/material.h"
#include "platform/math/shapes.h"
#include "platform/reflection/setting.h"
#include "platform/scene/component.h"

/// Whatever shows itself to cameras: meshes, lines, trails, particles, text. Switched off it is not drawn.
class renderer : public component {
public:
    setting<std::vector<ref<material>>> materials;  ///< One for each part of the mesh; shared with others until written to.
    setting<::color> color;                         ///< Tints the materials; no copy of them is made for it.
    setting<bool> castsShadow = true;
    int sortingOrder = 0;  ///< Among transparent ones: later in front.

    void setMaterials(std::vector<ref<material>>);
    void setMaterial(int part, ref<material>);
    void setColor(::color);
    void setCastsShadow(bool);
    /// Copies of its own, made on first use: writing to them changes this renderer only. They outlive it for a
    /// minute, so that a fade may end.
    const std::vector<ref<material>>& useOwnMaterials();
    ref<material> useOwnMaterial(int part = 0);  ///< Empty when there is none.
    ref<material> materialOf(int part) const;    ///< What that part is drawn with: its own, else the mesh's, else the usual one.

    virtual int partCount() const { return 1; }

    virtual bounds box() const = 0;  ///< In the world.
    bool isVisible() const;          ///< A camera saw it in the last frame.
    bool isDrawn() const;            ///< Or it threw a shadow to where a camera may see it.

protected:
    virtual ref<material> defaultMaterial(int part) const = 0;

    virtual void onChanged() {}  ///< One of the settings.

    virtual void advance(float /*seconds*/) {}  ///< Once a frame, for what moves by itself: particles.

    virtual void recordPosition() {}  ///< Before each picture, for what keeps the way of its object: trails.

    virtual void addQuads(class billboards&) const {}  ///< What is made anew for each camera: lines, particles, text.

    void copiedFrom(const component&) override;
    void switchedOn() override;
    void switchedOff() override;
    void removedFromScene() override;

private:
    ref<material> makeOwnCopy(const ref<material>&);
    friend class batches;
    friend class renderSystem;
    int batchEntry_ = -1;  // in `batches`
    std::uint64_t lastSeenFrame_ = 0;
    std::vector<ref<material>> ownMaterials_;
};
