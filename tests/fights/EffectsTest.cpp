/*
 * Checks the numbers of effects by striking or casting once and comparing what the units lost.
 * Hit() and Blow() apply damage directly, so those checks need no walking or aiming, while lasting
 * effects are timed in simulation steps. Tactics that the sample lacks are written into the global
 * game config by DefineTactic(), and the fixture puts the sample's list back when a test ends.
 * Each test calls Start() or Begin() before it places a unit.
 */
#include <pugixml.hpp>

#include "battle/combat/AmmoBarHelper.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "config/bxml/BXmlDocument.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "engine/SceneObject.h"
#include "fights/DuelFixture.h"
#include "presentation/display/IsoBody.h"

namespace game {
namespace {

using engine::Vector3;

// The numbers of special units and of the rarer effects of tactics.
class EffectsTest : public DuelTest {
  protected:
    ~EffectsTest() override { Main::gameConfig().spells = m_sampleTactics; }

    // Until the test ends, it takes the place of the sample's tactic of that name.
    static void DefineTactic(const std::string& name, int radius, const std::string& effect) {
        pugi::xml_document xml;
        // The effect argument is pasted in as the attributes of the only effect element, so its
        // values bring their own quotes.
        const std::string text = "<spell name='" + name + "'><display canTargetLocation='1' radius='" +
                                 std::to_string(radius) + "'/><config level='1'><effect " + effect +
                                 "/></config></spell>";
        ASSERT_TRUE(xml.load_string(text.c_str()));
        BXmlDocument document;
        document.Load(xml);
        const auto tactic = std::make_shared<const SpellConfig>(SpellConfig::GetByXml(document.Root()));
        auto& tactics = Main::gameConfig().spells;
        // Goes by the name, so a second call with the same name replaces the earlier definition
        // instead of leaving two.
        std::erase_if(tactics, [&](const auto& other) { return other->name == tactic->name; });
        tactics.push_back(tactic);
    }
    // Strikes at once, with no simulation step in between, and leaves the victim set as the
    // attacker's target.
    static void Hit(const Unit& attacker, const Unit& victim) {
        TroopAttackHelper& attack = attacker->GetTroopHelper()->AttackHelper();
        attack.attackTarget = victim;
        attack.ApplyDamage();
    }
    // Counts this blow alone, whatever the victim had lost before.
    static float Blow(const Unit& attacker, const Unit& victim) {
        const float before = Lost(victim);
        Hit(attacker, victim);
        return Lost(victim) - before;
    }
    static Unit Guard(Vector3 place) { return Tough(Defender(TagEnum::defender_soldier, place)); }

  private:
    // Taken when the fixture is built, before a test can call DefineTactic(), so the destructor
    // restores the untouched list.
    const SpellConfig::List m_sampleTactics = Main::gameConfig().spells;
};

TEST_F(EffectsTest, EffectsThatNoSampleTacticHasTakeHold) {
    constexpr Vector3 OWN{12, 18}, FAR{-18, -18}, SPAWNER{12, 12};
    Unit archer, commando, spawner;
    // Asking has a cost: it strikes for 10, which the archer loses unless he is spared.
    const auto isSpared = [&] {
        const float before = Lost(archer);
        archer->ApplyAttackDamage(10, spawner->pm);
        return Lost(archer) == before;
    };
    // 50 lost before the cast, less the 30 of heal_self.
    const auto isHealed = [&] { return Lost(archer) == 20; };
    const auto aimsFar = [&] { return commando->GetCurrentTarget() == Find(TagEnum::barracks); };
    const struct {
        const char* effect;
        int radius;
        Vector3 place;
        // Points at the test's variable, not at a unit, because each round fills that variable
        // after this table is built.
        const Unit* target;
        // Must be false before the cast and turn true within two seconds after it.
        std::function<bool()> holds;
    } cases[] = {
        {"type='invulnerable' amount='5'", 2, OWN, nullptr, isSpared},
        {"type='invulnerable_self' amount='5'", 1, OWN, &archer, isSpared},
        {"type='heal_self' amount='30'", 1, OWN, &archer, isHealed},
        {"type='target_radial' targetType='can_rally' radius='5'",
         5,
         {15, 18},
         nullptr,
         [&] { return archer->IsRallying(); }},
        {"type='combat_tactic' targetType='barracks' radius='100'", 1, FAR, nullptr, aimsFar},
        {"type='volley' targetType='archer' radius='100'",
         1,
         {0, 0},
         nullptr,
         [] { return Lost(Find(TagEnum::barracks)) > 0; }},
        {"type='halt_defender_production' amount='5'", 3, SPAWNER, nullptr, [&] { return spawner->IsLockdown(); }},
        {"type='event_missile_launch' amount='50' radius='2'", 2, SPAWNER, nullptr,
         [] { return Lost(Find(TagEnum::house)) == 50; }},
        {"type='summon_troops_only_forced' amount='1' summonedTroopKeys='soldier' summonedTroopAmounts='3' "
         "summonedTroopLevels='1' summonedTroopNations='DEFAULT'",
         2, FAR, nullptr, [] { return Living(TagEnum::soldier).size() == 3; }},
    };
    Add(TagEnum::house, SPAWNER, 3);
    Add(TagEnum::general_defender, {15, 12});
    for (const auto& test : cases) {
        SCOPED_TRACE(test.effect);
        DefineTactic("trade_smoke", test.radius, test.effect);
        Start();
        spawner = Find(TagEnum::general_defender);
        if (!spawner->HasTag(TagEnum::disabled_by_blitzkrieg))
            spawner->GetTagComponent()->AddTag(TagEnum::disabled_by_blitzkrieg);
        archer = Tough(Attacker(TagEnum::archer, OWN));
        commando = Tough(Attacker(TagEnum::commando, {20, 20}));
        Step(2);
        archer->UpdateHealth(-50);
        EXPECT_FALSE(test.holds());
        // Brings the loss back to exactly 50 after the check above. If isSpared struck him, he has
        // lost 60 and gets 10 back; otherwise he has lost 50 and gets 0.
        archer->UpdateHealth(Lost(archer) - 50);
        EXPECT_TRUE(SpellMgr::CastUnitSpell(Tag::GetTagFromString("trade_smoke"), 1, test.place,
                                            test.target ? test.target->Get() : nullptr, nullptr, false, false));
        EXPECT_TRUE(RunUntil(test.holds, 2));
    }
}

TEST_F(EffectsTest, AConeSparesThoseBehindAndAMortarKnocksBack) {
    Start();
    const Unit tank = Attacker(Tag::GetTagFromString("merc_industrial_heavytank"), {15, 15});
    // The tank at 15 strikes along x towards 16. The second guard is about 0.45 from the first and
    // some 18 degrees off that line, and must take the same damage. The third is as near to the
    // tank as the first, but on the other side.
    const Unit aimedAt = Guard({16, 15}), beside = Guard({16.2f, 15.4f}), behind = Guard({14, 15});
    EXPECT_GT(Blow(tank, aimedAt), 0);
    EXPECT_EQ(Lost(beside), Lost(aimedAt));
    EXPECT_EQ(Lost(behind), 0);

    const Unit victim = Guard({-15, -15});
    Tough(Attacker(TagEnum::lightsiege, {-19, -15}))->ForceAttackTarget(victim.Get());
    victim->StartSuppression(100, 1, 0);
    // More than 0 means that the push came after some steps: a timeout would give -1.
    EXPECT_GT(StepsUntil([&] { return victim->GetTroopHelper()->IsBeingKnockedBack(); }), 0);
    EXPECT_LE(StepsUntil([&] { return !victim->GetTroopHelper()->IsBeingKnockedBack(); }), 3);
}

TEST_F(EffectsTest, AMortarHurtsBystandersWhereTheyStoodBeforeItPushedThem) {
    Start();
    const Unit mortar = Attacker(TagEnum::lightsiege, {-19, -15});
    const Unit victim = Guard({-15, -15}), bystander = Guard({-15, -14.25f});
    bystander->isobody->SetSpeed(0);  // a push moves it at once
    TroopAttackHelper& attack = mortar->GetTroopHelper()->AttackHelper();
    attack.attackTarget = victim;
    // Uses the distance before the push, from -15 to -14.25, which is 0.75. The share falls in a
    // straight line from a half at the point of impact to nothing at the rim: a radius of 1.5
    // would give 0.25. Measured after the push, the distance would be greater and the damage less.
    const float share = 0.5f * (1 - 0.75f / mortar->GetTroopHelper()->splashRadius());
    attack.ApplyMortarDamage(victim->isobody->position());
    EXPECT_GT(bystander->isobody->position().y, -14.25f);
    EXPECT_NEAR(Lost(bystander), share * attack.GetDamageDoneToTarget(*victim), 1);
}

TEST_F(EffectsTest, RageSuppressionAndArmourChangeABlowByTheirFactors) {
    Start();
    const Unit guard = Defender(TagEnum::defender_soldier, {15, 15}), barracks = Find(TagEnum::barracks);
    Tough(guard);
    const Unit soldier = Tough(Attacker(TagEnum::soldier, {-18, 18}));
    const float plain = Blow(guard, soldier);
    EXPECT_NEAR(Blow(guard, Tough(Attacker(TagEnum::heavytank, {-18, -18}))), 0.7 * plain, 1);
    // Only the suppression that this leaves on the guard matters, so the damage is not read. It
    // cuts the guard's next blow to 0.8.
    Hit(Attacker(TagEnum::machinegun, {17, 15}), guard);
    EXPECT_NEAR(Blow(guard, soldier), 0.8 * plain, 1);

    const Unit general = Attacker(TagEnum::general_torvald, {18, -18});
    const float calm = Blow(general, barracks);
    // Leaves him 39% of his health, and the rage must show one step later.
    general->UpdateHealth(-0.61f * general->GetMaxHealth());
    Step();
    EXPECT_NEAR(Blow(general, barracks), 1.5 * calm, 1);
    // A step lasts about 0.13 s, hence 77 steps, give or take one.
    EXPECT_NEAR(StepsUntil([&] { return !general->GetTroopHelper()->IsEnraged(); }), 77, 1) << "10 s";
    // The test has not healed him, so low health alone must not enrage him again.
    Step(2);
    EXPECT_FALSE(general->GetTroopHelper()->IsEnraged()) << "once in a life";
}

TEST_F(EffectsTest, AurasStrengthenSuppressAndLockDownWithinTheirRadius) {
    Add(TagEnum::tower_troop, {15, -15}, 9);
    Start();
    // Both strike the same target, but the first stands 1 away from general_haldor and the second
    // 36, so the second gives the blow without his aura.
    const Unit near = Tough(Attacker(TagEnum::soldier, {18, 19})), far = Tough(Attacker(TagEnum::soldier, {-18, 19}));
    const Unit guard = Guard({-18, -17}), barracks = Find(TagEnum::barracks);
    Attacker(TagEnum::general_haldor, {18, 18});
    Attacker(TagEnum::general_ysenne, {-18, -18});
    Attacker(TagEnum::general_dorrin, {17, -15});
    Step(6);
    EXPECT_NEAR(Blow(near, barracks), 1.2 * Blow(far, barracks), 1);
    EXPECT_TRUE(guard->IsSuppressed());
    // Stronger than the machinegun's suppression in the test above, which leaves 0.8 of a blow.
    EXPECT_FLOAT_EQ(guard->GetTroopHelper()->GetSuppressionDamage(), 0.7f);
    EXPECT_TRUE(Find(TagEnum::tower_troop)->IsLockdown());
}

TEST_F(EffectsTest, APowderRunnersDeathHurtsBuildingsButNoWall) {
    Add(TagEnum::wall, {3.5f, 0.5f}, 16);
    Start();
    // The wall is 1 away from him and the middle of the barracks about 2.5, so it is not distance
    // that spares the wall.
    Kill(Attacker(Tag::GetTagFromString("merc_gunpowder_soldier"), {2.5f, 0.5f}));
    Run(1);
    EXPECT_GT(Lost(Find(TagEnum::barracks)), 0);
    EXPECT_EQ(Lost(Find(TagEnum::wall)), 0);
}

TEST_F(EffectsTest, AnAmmunitionBarStartsFullAndGoesWithTheLastRound) {
    Start();
    const Unit archer = Attacker(TagEnum::archer, {15, 15});
    AmmoBarHelper ammunition(*archer);
    // The test made this helper itself, so it also has to tell it that the archer has entered the
    // simulation.
    ammunition.OnAddedToSimulation();
    const EntityBar bar(engine::SceneObject::Find("ammoBar"));
    ASSERT_TRUE(bar.Object());
    EXPECT_EQ(bar.GetFill(), 1);
    ammunition.UpdateAmmo(0.4f);
    EXPECT_FLOAT_EQ(bar.GetFill(), 0.4f);
    // At 0 the bar is switched off, not just drawn without a filling.
    ammunition.UpdateAmmo(0);
    EXPECT_FALSE(bar.Object()->IsActive());
}

TEST_F(EffectsTest, TheHealingBlessingHealsTheWoundedEveryFourSeconds) {
    ASSERT_TRUE(Begin());
    Main::pm()->AddNonPersistent(TagEnum::boost_attack_healing, 8);
    Drop(TagEnum::soldier, {20, 20});
    Step(2);
    const Unit soldier = Tough(Find(TagEnum::soldier));
    soldier->UpdateHealth(-20);
    // Each healing gives 8, the last one only what is still missing: 20, 12, 4, 0.
    for (const float left : {12.0f, 4.0f, 0.0f}) {
        const float before = Lost(soldier);
        const int steps = StepsUntil([&] { return Lost(soldier) < before; });
        // The first wait is not checked, since it may begin in the middle of an interval. The
        // later ones begin right after a healing and take the full four seconds, which are 31
        // steps.
        if (before < 20) EXPECT_EQ(steps, 31);
        EXPECT_EQ(Lost(soldier), left);
    }
    // The bonus sits on the global player model, not in the fixture, so the test takes it off
    // itself.
    Main::pm()->SubtractNonPersistent(TagEnum::boost_attack_healing, 8);
}

}  // namespace
}  // namespace game
