#pragma once
#include "platform/physics/collider.h"

class boxCollider : public collider {
public:
    setting<vector3> center;
    setting<vector3> size;  ///< None given: it fits the mesh on its object, or is a metre wide.

    void setCenter(vector3);
    void setSize(vector3);

protected:
    void dataLoaded() override;
    void created() override;

private:
    void fillShape(colliderShape&) const override;
};
