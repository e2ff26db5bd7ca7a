#include "core/templatesManager.h"
#include "tests/support/testScene.h"

using templates = testScene;

TEST_F(templates, areFoundWhateverTheirCaseAndTheFirstOneWins) {
    build(R"([ { "name": "small" }, { "name": "big" }, { "name": "catalogue", "templatesManager": { "templateCategoryInfoList": [
        { "Name": "Toys", "templateInfoList": [ { "Name": "car", "templateSceneObject": "scene:small", "positionToSpawnOffset": 2 }, { "Name": "Kite" } ] },
        { "Name": "Vehicles", "templateInfoList": [ { "Name": "Car", "templateSceneObject": "scene:big", "positionToSpawnOffset": 3 } ] } ] } } ])");
    const auto all = world().first<templatesManager>();
    EXPECT_EQ(all->getTemplateSceneObject("CAR"), world().find("small"));
    EXPECT_EQ(all->getTemplateSpawnOffset("CAR"), 2);
    EXPECT_TRUE(!all->getTemplateSceneObject("bus") && all->getTemplateSpawnOffset("bus") == 0);

    all->spawnTemplateByName("cAr");
    all->placeTemplateInSceneBySceneObject(world().find("big"));
    EXPECT_EQ(all->lastTemplateCreated->name, "big");
    EXPECT_EQ(all->lastTemplateCreated->transform.position(), (vector3{0, 3, 0}));
    expectLog("No template found with the name bus.");
    all->spawnTemplateByName("Bus");
    expectLog("template object is empty");
    all->spawnTemplateByName("kite");

    all->templateNameToSearch = "CA";
    all->makeTemplatesSearchByName();
    EXPECT_EQ(all->templateSearchResultList.size(), 2u);
    all->templateCategoryNameToSearch = "toy";
    all->makeTemplatesSearchByCategory();
    ASSERT_EQ(all->templateSearchResultList.size(), 1u);
    EXPECT_EQ(all->templateSearchResultList[0]->templateInfoList.size(), 2u);
}
