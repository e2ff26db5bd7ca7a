#pragma once
#include "platform/graphics/mesh.h"
#include "platform/graphics/renderer.h"

/// Shows a mesh at its object's place.
class meshRenderer : public renderer {
public:
    setting<ref<::mesh>> mesh;  ///< None is legal and shows nothing.

    void setMesh(ref<::mesh>);
    ref<::mesh> useOwnMesh();  ///< Shows one to fill by code, made on first use; it goes with the renderer.
    bounds box() const override;

protected:
    int partCount() const override;
    ref<material> defaultMaterial(int part) const override;
    void onChanged() override;
    void copiedFrom(const component&) override;
    void switchedOn() override;
    void switchedOff() override;
    void removedFromScene() override;

private:
    ref<::mesh> ownMesh_;
};
