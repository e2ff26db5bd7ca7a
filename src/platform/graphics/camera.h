#pragma once
#include "platform/graphics/texture.h"
#include "platform/math/matrix.h"
#include "platform/math/shapes.h"
#include "platform/scene/component.h"

/// Looks along its object's forward axis. Several may draw at once, each into its part of the screen or into a texture.
class camera : public component {
public:
    enum class clearing { sky, color, depthOnly, nothing };

    /// Of the screen, from the bottom left.
    struct viewportRect {
        float x = 0, y = 0, width = 1, height = 1;
    };

    float fieldOfView = 60;  ///< Degrees, from bottom to top.
    bool orthographic = false;
    float orthographicSize = 5;              ///< Half the height it sees, in metres.
    float nearest = 0.05f, farthest = 1000;  ///< What lies outside is not drawn.
    int drawOrder = 0;                       ///< Later ones draw over earlier ones.
    layerMask layers = layerMask::all;       ///< Those in game.json's `layersApart` are drawn only if it has no others.
    viewportRect viewport;
    ref<texture> target;              ///< None: the screen.
    clearing clears = clearing::sky;  ///< What becomes of the picture so far.
    color background = {0.1f, 0.1f, 0.12f, 1};

    layerMask drawnLayers() const;
    bool seesOnlyLayersApart() const;  ///< As for previews of things: these are lit by daylight, whatever the scene has.

    bool drawsToScreen() const { return !target && !target.isLost(); }  ///< Whose target is gone draws nothing.

    vector2 pixelSize() const;  ///< Of its viewport.
    float aspect() const;       ///< Width by height.

    // Pixels of the screen (or its target) from the bottom left, y up; z is the depth in metres. Behind the camera z is
    // negative, and x and y come out mirrored. The viewport's own measures run from 0 to 1.
    vector3 worldToScreen(vector3 point) const;
    vector3 worldToViewport(vector3 point) const;
    vector3 screenToWorld(vector3 pixelsAndDepth) const;
    vector3 viewportToWorld(vector3 placeAndDepth) const;
    ray screenRay(vector2 pixels) const;  ///< Starts at the nearest plane.
    ray viewportRay(vector2 position) const;

    matrix4 view() const;  ///< From the world into its frame.
    matrix4 projection() const;
    void setProjection(const matrix4&);  ///< From now on it holds, whatever the fields say.

    void drawNow();  ///< Once, also when it is switched off.

protected:
    void created() override;
    void switchedOn() override;
    void switchedOff() override;

private:
    vector2 targetSize() const;
    layerMask layersApart_;
    shared<matrix4> customProjection_;
};
