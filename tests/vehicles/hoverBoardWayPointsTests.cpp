#include "tests/vehicles/vehicleScene.h"
#include "vehicles/driving/hoverBoardController.h"
#include "vehicles/driving/hoverBoardWayPoints.h"

class boardRails : public vehicleScene {
protected:
    boardRails() { beside = 1.7f; }

    void ride(const std::string& objects) {
        makeVehicle("board", objects);
        getIn();
        ASSERT_EQ(seats->driver(), body);
    }

    static std::string rail(const std::string& name, const std::string& from, const std::string& to, const std::string& settings = "") {
        return R"({ "name": ")" + name
                + R"(", "rigidBody": { "isKinematic": true }, "localPosition": [1.7, 0, 0], "hoverBoardWayPoints": { "movementSpeed": 8)"
                + settings + R"( }, "children": [
            { "name": "001", "template": "vehicles/rail", "localPosition": )"
                + from + R"( }, { "name": "002", "template": "vehicles/rail", "localPosition": )" + to + " } ] }";
    }
};

TEST_F(boardRails, oneRailLeadsToTheNext) {
    ride(rail("rail", "[0, 0.8, 6]", "[0, 2, 14]") + ", " + rail("next", "[0, 2, 15]", "[0, 3, 40]"));
    hold({keyCode::W}, 8);
    EXPECT_GT(car->transform.position().z, 40);
    EXPECT_FALSE(car->get<hoverBoardController>()->usingHoverBoardWaypoint);
}

TEST_F(boardRails, boardsSlideAlongARailSideways) {
    ride(rail("rail", "[0, 0.8, 6]", "[0, 2, 40]", R"(, "extraRotation": 90)"));
    hold({keyCode::W}, 3);
    ASSERT_TRUE(world().find("rail")->get<hoverBoardWayPoints>()->inside);
    EXPECT_NEAR(car->transform.eulerAngles().y, 90, 5);
}

TEST_F(boardRails, railsNeedNoBodyOfTheirOwn) {
    ride(R"({ "name": "rail", "localPosition": [1.7, 0, 0], "hoverBoardWayPoints": { "movementSpeed": 8 }, "children": [ { "template": "vehicles/rail", "localPosition": [0, 0.8, 6] }, { "template": "vehicles/rail", "localPosition": [0, 2, 40] } ] })");
    hold({keyCode::W}, 3);
    EXPECT_TRUE(world().find("rail")->get<hoverBoardWayPoints>()->inside);
}
