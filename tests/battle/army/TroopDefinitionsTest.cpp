/*
 * XML for troops is parsed here, both as a lone level and as a whole definition, to pin down
 * defaults, refusals, the choice of a level by nation, and saving. Level parses one config element
 * directly. Define loads whole troops, whose levels are read when TroopConfig is first asked for
 * them and then cached, so a fault in a level shows up later than one in the troop element.
 */
#include "battle/ArmyFixture.h"
#include "battle/army/TroopModel.h"
#include "config/bxml/DeferredConfigDictionary.h"
#include "config/settings/ArmySettings.h"
#include "content/texts/LocMgr.h"
#include "core/io/JsonValue.h"

namespace game {
namespace {

using testing::HasSubstr;

struct TroopDefinitionsTest : ArmyTest {
    // Gives a level with no troop around it, so that a test sees the outcome of parsing alone. The
    // attributes are pasted in as they are and must bring their own quotes.
    static TroopLevelConfig Level(const std::string& attributes, const std::string& children = "") {
        return TroopLevelConfig::GetByXml(Xml("<config " + attributes + ">" + children + "</config>"), false);
    }
};

TEST_F(TroopDefinitionsTest, ValuesAreCutAndFallBack) {
    const TroopLevelConfig read = Level(
        "level='7' damage='12.9' maxHealth='-3.7' researchTime='59.99' attackSpeed='1.5' rangedAttackRadius='x' "
        "projectileHitAnimSize='x' lockdownDelay='x' nation='nowhere' buildCostType='MAX_GOLD' "
        "researchCostType='MAX_GOLD' onDeathInfoWin='boom'");
    // Cutting goes towards zero, so -3.7 becomes -3 and not -4. The attack speed keeps its
    // fraction.
    EXPECT_EQ(std::tuple(read.damage, read.maxHealth, read.researchTime, read.attackSpeed),
              std::tuple(12, -3, 59, 1.5));
    // Unreadable text and a missing attribute are different cases: rangedAttackRadius is 0 for 'x'
    // but 5 when absent, as the last check of this test shows.
    EXPECT_EQ(std::tuple(read.rangedAttackRadius, read.projectileHitAnimationSize, read.lockdownDelay),
              std::tuple(0, 3, -1));
    // The same text MAX_GOLD is taken as GOLD for building but as no resource for research.
    EXPECT_EQ(std::tuple(read.nation, read.buildCostType, read.researchCostType),
              std::tuple(TagEnum::DEFAULT, TagEnum::GOLD, TagEnum::NULL_TAG));
    // No displayLevel is given, so the level's own number is shown.
    EXPECT_EQ(read.displayLevel, 7);
    EXPECT_EQ(read.onDeathInfoWin, "boom");
    EXPECT_EQ(read.dualAttack, TroopLevelConfig::gDefault());
    EXPECT_FALSE(read.ActivationCooldowns);
    EXPECT_EQ(Level("").rangedAttackRadius, 5);
}

TEST_F(TroopDefinitionsTest, ALevelHoldsListsAndASecondAttack) {
    // Fills in for a defenseSeconds that the XML leaves out, so it has to be set before the level
    // is read.
    GlobalVars::generalCooldownDefense = 90;
    const TroopLevelConfig read = Level("damageBonusTarget='wall' damageBonusModifier='1.5'", R"(
        <damageMultipliers><damageMultiplier target="wall" multiplier="9"/><damageMultiplier multiplier="4"/>
          <damageMultiplier target="building" multiplier="2"/></damageMultipliers>
        <defenders><defender name="archer" level="2" amount="3" upgradedAmount="5"/></defenders>
        <troopNetworkEffectCaps><troopNetworkEffectCap effectType="soldier" percentAmount="40"/></troopNetworkEffectCaps>
        <activationCooldown offenseSeconds="3600"/><dualAttack damage="8"/><dualAttack damage="99"/>)");
    EXPECT_EQ(read.DamageMultipliers.size(), 3u);
    // For the wall, the attribute pair's 1.5 wins over the child element's 9. The multiplier
    // without a target does not become a general one: the house still gets 1.
    for (const auto& [target, factor] : {std::pair(TagEnum::wall, 1.5f), {TagEnum::building, 2}, {TagEnum::house, 1}})
        EXPECT_EQ(read.GetDamageMultiplierForTarget(target), factor);
    EXPECT_EQ(read.defenders.at(0).upgradedAmount, 5);
    EXPECT_EQ(read.GetTroopNetworkEffectCap(TagEnum::soldier), 40);
    // -1 tells an effect without a cap from one capped at 0.
    EXPECT_EQ(read.GetTroopNetworkEffectCap(TagEnum::archer), -1);
    EXPECT_EQ(read.ActivationCooldowns->OffenseSeconds, 3600);
    EXPECT_EQ(read.ActivationCooldowns->DefenseSeconds, 90);
    // Of several dualAttack elements the first one counts.
    EXPECT_EQ(read.dualAttack->damage, 8);
    // A modifier of 0 is read as 1, so it leaves the damage unchanged instead of wiping it out.
    EXPECT_EQ(Level("damageBonusTarget='wall' damageBonusModifier='0'").DamageMultipliers.at(0).Multiplier, 1);
}

TEST_F(TroopDefinitionsTest, NonsenseIsRefusedWithItsPlace) {
    // maxLevel is checked while loading, before any level is asked for.
    EXPECT_THAT(FailureOf([] { Define("<troop name='archer' maxLevel='2000000000'/>"); }),
                HasSubstr("troop archer: maxLevel is 2000000000, expected 0 to"));
    // This Define succeeds; the negative count is refused only when Get reads the levels.
    Define("<troop name='mrl' maxLevel='3'><config level='3' multiAttackCount='-1'/></troop>");
    EXPECT_THAT(FailureOf([] { TroopConfig::Get(TagEnum::mrl); }), HasSubstr("troop mrl: level 3: multiAttackCount"));
}

TEST_F(TroopDefinitionsTest, ANationHasItsOwnLevelOrTheCommonOne) {
    using enum TagEnum;
    Define(R"(<troop name="archer" maxLevel="4"><config level="1" damage="10"/>
        <config level="2" damage="20" appropriateAge="5"/><config level="2" damage="21"/>
        <config level="2" damage="22" nation="CHINA"/><config level="4" damage="40" appropriateAge="5"/></troop>)");
    // China has its own level 2. Korea has none and gets the common one without an age (21),
    // whereas DEFAULT gets the one listed first (20). Level 9 is brought down to the maximum of 4.
    for (const auto& [people, number, damage] :
         {std::tuple(CHINA, 2, 22), {KOREA, 2, 21}, {DEFAULT, 2, 20}, {CHINA, 9, 40}})
        EXPECT_EQ(TroopConfig::GetDamage(archer, people, number), damage);
    EXPECT_FALSE(TroopConfig::HasNation(archer, KOREA, 2));
    // Falling back to a common level is normal and logs nothing; a gap such as level 3 gives 0 and
    // a log line.
    EXPECT_TRUE(lines.empty());
    EXPECT_EQ(TroopConfig::GetDamage(archer, KOREA, 3), 0);
    EXPECT_TRUE(HasLogged("troop level config not found for: archer level: 3 nation: KOREA"));

    const auto ages = Main::gameConfig().troopAges->At(archer);
    EXPECT_EQ(ages->Count(), 1);
    // Age 5 is named by levels 2 and 4, and the lower level is the one recorded.
    EXPECT_EQ(ages->At(5), 2);
    // Whoever holds a level keeps it alive after the caches are cleared. Holding it here also
    // keeps its address from being reused, which would spoil the comparison.
    const auto held = TroopConfig::GetLevelConfig(archer, 1);
    TroopConfig::ClearCaches();
    EXPECT_NE(TroopConfig::GetLevelConfig(archer, 1), held);
    EXPECT_EQ(held->damage, 10);
}

TEST_F(TroopDefinitionsTest, ATextWithoutANumberIsNotLost) {
    // The handoff has to be open before the troop is read, since that is when a name without an ID
    // is given one and stored.
    LocMgr::BeginTextHandoff();
    Define("<troop name='archer' maxLevel='1'><config level='1' displayName='Bowman'/></troop>");
    const std::string* text =
        LocMgr::TextsOfHandoff()->Find(TroopConfig::GetLevelConfig(TagEnum::archer, 1)->displayNameID);
    EXPECT_EQ(text ? *text : "", "Bowman");
    // LocMgr is shared, so the handoff must not stay open for the next test.
    LocMgr::Reset();
}

TEST_F(TroopDefinitionsTest, AnEntryIsSavedAndADamagedOneRefused) {
    TroopModel minion(TagEnum::archer, 3, TagEnum::CHINA, 2, true, 1, 44, 7), read;
    minion.SetTroopSource(TroopModel::TroopSource::TRAINED);
    JsonValue save = minion.GetSaveObject();
    ASSERT_TRUE(read.LoadObject(save));
    EXPECT_EQ(std::tuple(read.isMinionInReplay, read.numOffset, read.targetUniqueId, read.masterBattleId),
              std::tuple(true, 1, 44, 7));
    EXPECT_EQ(read.source, TroopModel::TroopSource::DONATED) << "it is only written";
    EXPECT_FALSE(TroopModel().GetSaveObject().Find("masterBattleId"));
    // The level is readable and numDiff is not. The load must then change nothing: taking over the
    // good value first would leave level 9 in a model reported as failed.
    save.Set("level", "9");
    save.Set("numDiff", "many");
    EXPECT_FALSE(read.LoadObject(save));
    EXPECT_EQ(read.level, 3);
}

}  // namespace
}  // namespace game
