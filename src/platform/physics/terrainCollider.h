#pragma once
#include "platform/physics/collider.h"

/// Ground from a grid of heights. It begins at its object's position and reaches along x and z; turning it is ignored.
class terrainCollider : public collider {
public:
    setting<vector3> size{{100, 10, 100}};  ///< In metres; y is the height of a value of 1.
    setting<int> columns = 0;               ///< How many heights stand along x.
    setting<std::vector<float>> heights;    ///< 0 to 1, row after row along x, the first row at z = 0.

    // What it looks like, for whoever asks what he steps on.
    int textureCount = 0;               ///< How many kinds of ground are mixed.
    int texelColumns = 0;               ///< How many points of the mixture stand along x.
    std::vector<float> textureWeights;  ///< Each point's share of each kind; points in the order of the heights.

    int mainTextureAt(vector3 worldPosition) const;  ///< The kind that prevails there; the first of equals.
    void setHeights(std::vector<float> newHeights, int newColumns, vector3 newSize);

private:
    void fillShape(colliderShape&) const override;
};
