#include "tests/vehicles/vehicleScene.h"

class skidMarks : public vehicleScene {};

TEST_F(skidMarks, stayOnTheRoadWhoeverCarriesThem) {
    makeVehicle("car", "", "",
            R"("children": [ { "name": "body", "skidsManager": { "originalMesh": "marks" }, "children": [ { "name": "marks", "meshRenderer": { "materials": ["plain"] } } ] } ])");
    getIn(), seconds(3);
    hold({keyCode::W}, 3);
    hold({keyCode::Space, keyCode::A}, 1);
    EXPECT_LT(length(world().find("it/body/marks")->transform.position()), 0.01f);
}
