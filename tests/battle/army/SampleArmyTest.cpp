/*
 * Checks that the sample game's configuration is complete and consistent, by reading it through
 * the config classes. One test goes through the troops, tactics and technologies and requires
 * readable texts and an existing portrait for them. The other compares the levels that buildings
 * unlock with the levels that troops and tactics have. SetUp starts the game and loads the
 * portraits first, since both the configs and ExpectShown depend on that.
 */
#include "app/MainFixture.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/training/TroopFactoryHelperConfig.h"
#include "config/bxml/DeferredConfigDictionary.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/graphics/SpriteCollection.h"
#include "progression/armory/ArmoryHelperConfig.h"
#include "progression/library/TechConfig.h"
#include "ui/toolkit/UIImageConfig.h"
#include "world/entity/EntityConfig.h"
#include "world/rules/UtilSpriteNames.h"
#include "world/rules/UtilUnlocks.h"
#include "world/upgrades/UpgradeConfig.h"

// The sample game's own troops, tactics and technologies.
namespace game {
namespace {

class SampleArmyTest : public MainTest {
  protected:
    void SetUp() override {
        MainTest::SetUp();
        StartAlone();
        portraits = engine::SpriteCollection::Load(BUILD_DIR "/data/pictures", "portraits");
        // A fatal failure here keeps the test body from running, so ExpectShown can rely on the
        // collection.
        ASSERT_TRUE(portraits);
    }
    void ExpectShown(const std::string& pictureId, std::initializer_list<std::string> texts) const {
        const auto image = UIImageConfig::Get(pictureId);
        EXPECT_TRUE(image && image->collection == "portraits" && portraits->FindFrame(image->spriteName) >= 0)
            << pictureId;
        // A < or { in a text points to markup or a placeholder that was not resolved, so such a
        // text fails just like an empty one.
        for (const std::string& text : texts)
            EXPECT_TRUE(!text.empty() && text.find_first_of("<{") == text.npos) << pictureId << ": '" << text << "'";
    }
    // All that the building's levels allow.
    static int LevelsIn(TagEnum building, TagEnum kind) {
        // The amounts are added up over the building's upgrades: three levels that each raise the
        // kind's key by 1 give 3, and a kind that no upgrade mentions gives 0.
        int levels = 0;
        for (const UpgradeConfig& level : UpgradeConfigsOf(building))
            for (const DeltaConfig& delta : level.nonPersistentMaxPlayerDeltas)
                if (delta.tag == Util::GetLevelKey(kind)) levels += delta.GetAmount();
        return levels;
    }

    engine::SpriteCollectionPtr portraits;
};

TEST_F(SampleArmyTest, EverythingHasItsTextsAndItsPicture) {
    const GameConfig& config = Main::gameConfig();
    // Without this, empty lists would let the loops below pass without checking anything.
    ASSERT_TRUE(config.troops->Count() > 0 && !config.spells.empty() && config.techs.Count() > 0);
    EXPECT_EQ(TroopMgr::GetCurrentTroops().Count(), config.troops->Count());
    for (const auto& [troop, last] : config.troopMaxLevels) {
        EXPECT_TRUE(EntityConfig::Get(troop)) << ToText(troop);
        if (TroopConfig::GetType(troop) == TagEnum::defender) {  // no window describes them further
            ExpectShown(Util::GetUnitSpriteName(troop, last), {TroopConfig::GetDisplayName(troop, last)});
            continue;
        }
        for (int level = 1; level <= last; ++level)
            ExpectShown(
                Util::GetUnitSpriteName(troop, level),
                {TroopConfig::GetDisplayName(troop, level), TroopConfig::GetDescription(troop, level),
                 TroopConfig::GetPreferredTargetDesc(troop, level), TroopConfig::GetDamageBonusDesc(troop, level),
                 TroopConfig::GetWeaknessDesc(troop, level), FlavorTextMgr::GetWithLoc(ToText(troop))});
    }
    for (const auto& tactic : config.spells)
        ExpectShown(Util::GetSpellSpriteName(tactic->name, tactic->GetMaxLevel()),
                    {tactic->GetDisplayName(), tactic->GetDescription(), tactic->GetDamageBonusDesc(),
                     tactic->GetWeaknessDesc()});
    for (const auto& [id, tech] : config.techs) {
        ExpectShown(id, {tech->GetDisplayName(), tech->GetFormattedDescriptionText(), tech->GetFlavorText()});
        for (const auto& needed : tech->requirements) {
            // A needed technology has to exist, and a needed level has to be below the number of
            // the library's upgrade configs: with 6 of them, 5 passes and 6 fails.
            if (needed.type == "TECH") EXPECT_TRUE(TechConfig::TryGet(needed.value)) << id;
            if (needed.type == "LEVEL")
                EXPECT_LT(std::stoul(needed.value), UpgradeConfigsOf(TagEnum::library).size()) << id;
        }
    }
}

TEST_F(SampleArmyTest, BuildingsAllowEveryLevelAndEachIsAGain) {
    for (const TagEnum home : {TagEnum::barracks, TagEnum::oil_barracks, TagEnum::air_barracks, TagEnum::fort})
        for (const TagEnum troop : EntityConfig::Get(home)->troopFactoryHelperConfig->troopTypes) {
            const int last = TroopConfig::GetMaxLevel(troop);
            // The rules for room and retraining take whatever is of the air as housed on airstrips.
            EXPECT_EQ(TroopConfig::IsAir(troop), home == TagEnum::air_barracks) << ToText(troop);
            // Troops of the barracks get their levels from the armory, the others from the
            // building that trains them. The sum has to match exactly: too small, and the last
            // levels are out of reach; too large, and it allows levels that the troop doesn't
            // have.
            const TagEnum teacher = home == TagEnum::barracks ? TagEnum::armory : home;
            EXPECT_EQ(LevelsIn(teacher, troop), last) << ToText(troop);
            // Health has to rise with each level, while the cost may stay the same. A troop with a
            // single level has nothing to compare and skips this.
            for (int level = 2; level <= last; ++level) {
                EXPECT_GT(TroopConfig::GetMaxHealth(troop, level), TroopConfig::GetMaxHealth(troop, level - 1));
                EXPECT_GE(TroopConfig::GetBuildCostAmount(troop, level),
                          TroopConfig::GetBuildCostAmount(troop, level - 1));
            }
        }
    // Tactics are listed with the armory, but their levels come from the spell factory.
    for (const TagEnum tactic : EntityConfig::Get(TagEnum::armory)->armoryHelperConfig->spellTypes)
        EXPECT_EQ(LevelsIn(TagEnum::spell_factory, tactic), SpellConfig::Get(tactic)->GetMaxLevel()) << ToText(tactic);
}

}  // namespace
}  // namespace game
