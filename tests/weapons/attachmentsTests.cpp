#include "tests/weapons/armed.h"
#include "weapons/attachments/weaponAttachmentSystem.h"

class attachmentsTests : public armedTests {
protected:
    void makeArmed() {
        makePlayer();
        for (const std::string name : {"Rifle", "Pistol"}) arms->getIKWeaponSystem(name)->enableAllAttachments();
        choose("", "Sight"), choose("", "Muzzle"), choose("", "Guard"), choose("", "Rail"), choose("", "Magazine");
    }
    weaponAttachmentSystem& fitted() const { return *weapon().getWeaponAttachmentSystem(); }
    /// Nothing with an empty name.
    void choose(const std::string& option, const std::string& place) const {
        for (std::size_t i = 0; i < fitted().attachmentInfoList.size(); ++i)
            if (fitted().attachmentInfoList[i]->Name == place) fitted().setAttachmentState(!option.empty(), static_cast<int>(i), 0, option);
    }
};

TEST_F(attachmentsTests, eachChangesTheWeaponAndGivesAllBack) {
    makeArmed();
    const weaponInfo& s = gun().weaponSettings;
    const float damage = s.projectileDamage;
    const int rounds = s.clipSize + s.remainAmmo, size = s.ammoPerClip;
    struct { const char *option, *place; std::function<bool()> works; } const cases[] = {
        {"Scope", "Sight", [&] { return gun().isUsingSight() && !s.useProjectileSpread; }},
        {"Silencer", "Muzzle", [&] { return s.projectileDamage < damage; }},
        {"Fore Grip", "Guard", [&] { return !weapon().useShotShakeInThirdPerson; }},
        {"Large Magazine", "Magazine", [&] { return s.ammoPerClip == 45; }}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.option);
        EXPECT_FALSE(each.works());
        choose(each.option, each.place);
        EXPECT_TRUE(each.works());
        choose("", each.place);
        EXPECT_FALSE(each.works());
    }
    choose("Large Magazine", "Magazine");
    gun().manualReload();
    seconds(3);
    EXPECT_EQ(s.clipSize, 45);
    choose("", "Magazine");
    EXPECT_EQ(s.clipSize, size);
    EXPECT_EQ(s.clipSize + s.remainAmmo, rounds);
}
