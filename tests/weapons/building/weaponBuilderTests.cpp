#include "tests/weapons/armed.h"
#include "weapons/building/objectTransformData.h"
#include "weapons/building/weaponBuilder.h"
#include "weapons/building/weaponTransformInfoSystem.h"

/// What tools make of a weapon.
class buildingTests : public armedTests {
protected:
    void SetUp() override {
        armedTests::SetUp();
        makePlayer();
        rifle = &arms->getIKWeaponSystem("Rifle")->object();
    }

    ref<sceneObject> rifle;
};

TEST_F(buildingTests, placesComeBackAfterTheyWereMoved) {
    expectLog("A list called 'thirdPerson' already exists!");
    expectLog("stored positions from another weapon");
    const auto sets = rifle->add<weaponTransformInfoSystem>();
    sets->mainWeaponTransformData = asset::make<weaponTransformData>("places");
    sets->weaponID = 7;
    sets->newListToAddParent = rifle->transform.find("thirdPerson");
    sets->addNewList();
    ASSERT_EQ(sets->weaponsTransformInfoList.size(), 1u);
    EXPECT_EQ(sets->weaponsTransformInfoList[0]->Name, "thirdPerson");
    sets->newListToAddParent = rifle->transform.find("thirdPerson");
    sets->addNewList();  // the name is taken
    EXPECT_EQ(sets->weaponsTransformInfoList.size(), 1u);

    transform& aim = *rifle->transform.find("thirdPerson/aim");
    const vector3 place = aim.localPosition();
    sets->copyTransformValuesToBuffer();
    sets->copyTransformValuesToBuffer();
    EXPECT_EQ(sets->mainWeaponTransformData->objectsTransformInfoList.size(), 1u);
    aim.setLocalPosition({1, 2, 3});
    sets->weaponID = 8;  // another weapon's
    sets->pasteTransformValuesToBuffer();
    EXPECT_EQ(aim.localPosition(), vector3(1, 2, 3));
    sets->weaponID = 7;
    sets->weaponsTransformInfoList[0]->objectTransformInfoList.resize(3);  // fewer than there were
    sets->pasteTransformValuesToBuffer();
    EXPECT_EQ(aim.localPosition(), place);
    EXPECT_EQ(sets->numberOfElements, 3);
    asset::discard(sets->mainWeaponTransformData);
}

TEST_F(buildingTests, aGroupOfPlacesRisesAsAWhole) {
    const auto sets = rifle->add<weaponTransformInfoSystem>();
    sets->mainWeaponPositionsParentThirdPerson = {rifle->transform.find("hands")};
    sets->currentOffsetParentThirdPerson = 0.5f;
    sets->getMainWeaponPositionChildsThirdPerson();
    const transform &elbow = *rifle->transform.find("hands/rightElbow"), &point = *rifle->transform.find("hands/rightElbow/point");
    const vector3 above = elbow.position() + vector3::up * 0.5f, ahead = point.localPosition();
    sets->setCurrentOffsetParentOnThirdPerson();
    EXPECT_LT(distance(elbow.position(), above), 1e-4f);
    EXPECT_LT(distance(point.localPosition(), ahead), 1e-4f);
}

TEST_F(buildingTests, aPlaceIsCopiedFromOneWeaponToAnother) {
    expectLog("there is no previous transform info saved");
    arms->mainObjectTransformData = asset::make<objectTransformData>("buffer");
    const auto from = rifle->get<IKWeaponSystem>(), to = arms->getIKWeaponSystem("Pistol");
    const auto place = to->thirdPersonWeaponInfo->aimPosition;
    const vector3 before = place->localPosition();
    to->pasteTransformValuesToBuffer(place);  // nothing has been copied
    EXPECT_EQ(place->localPosition(), before);
    from->copyTransformValuesToBuffer(from->thirdPersonWeaponInfo->keepPosition);
    to->pasteTransformValuesToBuffer(place);
    EXPECT_EQ(place->localPosition(), from->thirdPersonWeaponInfo->keepPosition->localPosition());
    asset::discard(arms->mainObjectTransformData);
}

TEST_F(buildingTests, aWeaponGetsOtherPartsNumbersAndAName) {
    expectLog("Pocket of weapon Rifle");  // this player has none
    const auto builder = rifle->add<weaponBuilder>();
    builder->mainIKWeaponSystem = rifle->get<IKWeaponSystem>();
    builder->mainPlayerWeaponSystem = builder->mainIKWeaponSystem->getWeaponSystemManager();
    builder->weaponMeshParent = &builder->mainPlayerWeaponSystem->weaponSettings.weaponMesh->transform;
    builder->checkWeaponBuilder(arms);

    const ref<sceneObject> stock = world().create("stock"), barrel = world().create("barrel");
    for (const auto& old : {stock, barrel}) old->transform.setParent(builder->weaponMeshParent);
    const ref<transform> grip = &world().create("grip")->transform;
    grip->setParent(&barrel->transform);
    const auto gone = std::make_shared<weaponBuilder::partInfo>(), changed = std::make_shared<weaponBuilder::partInfo>();
    gone->currentWeaponMesh = stock, gone->removeWeaponPartIfNoNewMesh = true;
    changed->currentWeaponMesh = barrel, changed->weaponMeshParent = builder->weaponMeshParent,
    changed->newWeaponMesh = world().create("long barrel");
    changed->containsIKTransform = true, changed->IKPositionsListOnMesh = {grip};
    builder->weaponPartInfoList = {gone, changed};
    const auto rate = std::make_shared<weaponBuilder::settingsInfo>();
    rate->useFloatValue = true, rate->floatValue = 0.5f;
    rate->eventToSetFloatValue.bind(builder->mainPlayerWeaponSystem, "setFireRateFromEditor");
    builder->weaponSettingsInfoList = {rate};
    builder->setNewWeaponName("Rifle");
    builder->setNewWeaponName("Long Rifle");
    builder->buildWeapon();

    EXPECT_FALSE(stock || barrel);
    ASSERT_TRUE(changed->currentWeaponMesh && grip);
    EXPECT_EQ(grip->parent(), &changed->currentWeaponMesh->transform);
    EXPECT_EQ(builder->mainPlayerWeaponSystem->getWeaponSystemName(), "Long Rifle");
    EXPECT_FLOAT_EQ(builder->mainPlayerWeaponSystem->weaponSettings.fireRate, 0.5f);
    EXPECT_EQ(builder->previousWeaponName, "Rifle");
    EXPECT_EQ(arms->getIKWeaponSystem("Long Rifle"), builder->mainIKWeaponSystem);
}
