/*
 * Fixes which picture and clip ConfigMgr picks for each kind of unit, by level, art set, action
 * and direction. Answers are turned into short texts by Shown and compared in tables, so one row
 * stands for one question. Regular troops take their art from ArtConfig, which tests fill through
 * UseArt, while event troops, defenders, citizens, boats and turrets are asked for without it.
 * ConfigMgr keeps its answers between questions, so that store and the art have to be emptied
 * between tests.
 */
#include "app/Main.h"
#include "config/settings/GlobalVarsTagLists.h"
#include "core/log/Errors.h"
#include "presentation/PresentationFixture.h"
#include "presentation/sprites/ArtConfig.h"
#include "presentation/sprites/ConfigMgr.h"

namespace game {
namespace {

struct SpriteLookupsTest : PresentationFixture {
    // "path clip", with " mirrored" and " fixed" where that is so.
    static std::string Shown(const ConfigMgr::Config& config) {
        // Three kinds of gap stay apart: "nothing" is no configuration at all, "-" is a missing
        // path or clip, and a text that begins with a blank has a path that is there but empty.
        if (!config) return "nothing";
        return config->Path.value_or("-") + " " + config->Animation.value_or("-") +
               (config->ShouldFlipHorizontal ? " mirrored" : "") + (config->Type == SpriteType::Fixed ? " fixed" : "");
    }
    // All lookups of a table are made before the first comparison, so lines they log can be
    // checked once Expect returns.
    static void Expect(std::initializer_list<std::pair<ConfigMgr::Config, const char*>> cases) {
        for (const auto& [config, expected] : cases) EXPECT_EQ(Shown(config), expected);
    }
    // Puts the parts that vary most in front and gives the others defaults. Note that the level
    // comes after the kind in the real call but fourth here.
    static ConfigMgr::Config Troop(TagEnum kind, TagEnum action, TagEnum direction, int level = 1,
                                   TagEnum artSet = TagEnum::DEFAULT, TagEnum mode = TagEnum::display_mode_a) {
        return ConfigMgr::GetBarracksTroopSpriteConfig(kind, level, artSet, action, direction, mode);
    }
    // Replaces the art of all entities, not just of those listed. The entries get a root element
    // here, so callers pass bare artConfig elements.
    static void UseArt(const std::string& entries) {
        pugi::xml_document xml;
        xml.load_string(("<artConfigs>" + entries + "</artConfigs>").c_str());
        BXmlDocument document;
        document.Load(xml);
        ArtConfig::Use(ArtConfig::GetManyByXml(document.Root()));
    }
    // Runs before the destructor of PresentationFixture, which then drops the answers ConfigMgr
    // made from this art.
    ~SpriteLookupsTest() override { ArtConfig::Use({}); }
};

TEST(ConfigMgrTest, NamesClipsByDirection) {
    using enum TagEnum;
    // Pins the arithmetic of the key with all parts at zero. The number is negative, so keys have
    // to be kept as signed values.
    EXPECT_EQ(ConfigMgr::GetKey({}, {}, {}, {}, {}, {}), -1778357183);
    SpriteConfig config;
    EXPECT_EQ(ConfigMgr::GetDirection(w, config), "e");
    // Pictures exist for one side only. West is shown with the clip for east and the flag to
    // mirror it, so the function gives its result in two places.
    EXPECT_TRUE(config.ShouldFlipHorizontal);
    EXPECT_EQ(ConfigMgr::GetDirection(NULL_TAG, config), "NULL");
    // An unknown direction leaves the flag as the call before it set it. It isn't reset to false.
    EXPECT_TRUE(config.ShouldFlipHorizontal);
    EXPECT_EQ(*ConfigMgr::GetAircraftSpriteConfig("x", walk, ne, BANK_RIGHT_FULL)->Animation, "bank_R2_ne");
    // The turn is used only when the second argument is true, otherwise the rotation is zero.
    EXPECT_EQ(ConfigMgr::GetParticleRotation(n_ne, true), (engine::Vector3{67.5f, -90, -90}));
    EXPECT_EQ(ConfigMgr::GetParticleRotation(n_ne, false), engine::Vector3{});
}

TEST_F(SpriteLookupsTest, QuestionsThatHashAlikeGetTheirOwnAnswers) {
    using enum TagEnum;
    // One more in a part weighs as much as 23 more in the next.
    const auto otherSet = static_cast<TagEnum>(static_cast<int>(MED) - 23);
    ASSERT_EQ(ConfigMgr::GetKey(event_bazooka, TagEnum{1}, MED, walk, se, display_mode_a),
              ConfigMgr::GetKey(event_bazooka, TagEnum{2}, otherSet, walk, se, display_mode_a));
    const ConfigMgr::Config first = Troop(event_bazooka, walk, se, 1, MED);
    EXPECT_EQ(Shown(first), "Units/9m_bazooka/animation walk_se");
    // If the key alone decided, this would give the answer kept for level 1, "animation", where
    // "animation2" is right.
    EXPECT_EQ(Shown(Troop(event_bazooka, walk, se, 2, otherSet)), "Units/9m_bazooka/animation2 walk_se");
    // Compares the configurations themselves, not their texts: a repeated question gets the very
    // same object, and after StaticInit a new one.
    EXPECT_EQ(Troop(event_bazooka, walk, se, 1, MED), first);
    ConfigMgr::StaticInit();
    EXPECT_NE(Troop(event_bazooka, walk, se, 1, MED), first);
}

TEST_F(SpriteLookupsTest, TheConfigurationDressesRegularTroops) {
    using enum TagEnum;
    // Archer appears twice, and the later entry replaces the earlier one as a whole, so "replaced"
    // must not turn up. Its attack is renamed to the clip "shoot".
    UseArt(R"(<artConfig entityId="archer"><level level="1"><nation tag="MED" path="replaced"/></level></artConfig>
        <artConfig entityId="archer"><action tag="attack" animationName="shoot"/>
          <level level="5"><nation tag="MED" path="five"/></level>
          <level level="1"><nation tag="MED" path="one"/><nation tag="ASIA" path="east"/></level></artConfig>
        <artConfig entityId="soldier"><level level="2"><nation tag="MED" path="two"/></level>
          <level level="3"><nation tag="MED" path="three"/></level></artConfig>)");
    // NEURO has no art of its own and falls back to MED, and a garrisoned archer dresses as an
    // archer. "shoot" takes no direction, yet west still mirrors it. Take the soldier rows as they
    // stand: level 3 shows "two" and level 1 shows "three", so the entry isn't simply the one with
    // the number asked for.
    Expect({{Troop(archer, walk, se, 1, NEURO), "one walk_se"},
            {Troop(garrisoned_archer, walk, nw, 1, ASIA), "east walk_ne mirrored"},
            {Troop(archer, attack, w, 4), "five shoot mirrored"},
            {Troop(soldier, walk, se, 3), "two walk_se"},
            {Troop(soldier, walk, se, 1), "three walk_se"},
            {ConfigMgr::GetUniqueDefenderSpriteConfig(defender_unique_soldier, 3, KOREA, idle, n), "three idle_n"},
            {ConfigMgr::GetUniqueDefenderSpriteConfig(soldier, 3, KOREA, idle, n), "nothing"},
            {Troop(cavalry, walk, se), " -"}});
    EXPECT_TRUE(HasLine("[ArtConfig] Missing entity (cavalry) art config.  Did you add to artConfig.xml?"));

    // With level 1 given twice the later one counts, and so does the later of two equal nations,
    // which leaves "last". The repeated level is logged.
    UseArt(R"(<artConfig entityId="archer"><level level="1"><nation tag="MED" path="first"/></level>
              <level level="1"><nation tag="MED" path="second"/><nation tag="MED" path="last"/></level></artConfig>)");
    // Asks for archer at level 1 with the default art set, which the first table didn't, so no
    // answer kept from the earlier art can come back.
    Expect({{Troop(archer, walk, se), "last walk_se"}});
    EXPECT_TRUE(HasLine("The art of archer has level 1 twice"));
}

TEST_F(SpriteLookupsTest, EventTroopsHaveTheirOwnPictures) {
    using enum TagEnum;
    // Many of these clips lack a direction, such as "salute" or "jump", but are still mirrored for
    // west. Others borrow: the rabbit attacks with its idle clip. An event troop can have a clip
    // without a path, and a kind that isn't a troop here gets nothing at all.
    Expect({{Troop(event_korean_archer, walk, sw), "Units/4k_ranged/animation walk_se mirrored"},
            {Troop(event_immortal, salute, w), "Units/event_immortal/animation2 salute mirrored"},
            {Troop(event_paratrooper_car, jump, se), "Units/event_armoredcar/animation jump"},
            {Troop(event_soviet_paratrooper, salute, se), "Units/event_sovietparatrooper/animation salute_se"},
            {Troop(event_marine_paratrooper, jump, se), "Units/event_marineparatrooper/animation jump"},
            {Troop(event_super_stallion, salute, e), "Units/event_superstallion/animation1 salute_e"},
            {Troop(event_super_stallion, salute, e, 1, DEFAULT, display_mode_b),
             "Units/event_superstallion_2/animation salute_e"},
            {Troop(decoy_soldier, walk, w), "Units/decoy_tactic/animation2 walk"},
            {Troop(event_rabbit_warrior, attack, se), "Units/animals/animation Rabbit_idle_se"},
            {Troop(event_rabbit_warrior, die, w), "Units/animals/animation Rabbit_die mirrored"},
            {Troop(event_information_fighter, walk, se), "- walk_se"},
            {Troop(event_defender_executioner, walk, se), "nothing"},
            {Troop(house, walk, se), "nothing"}});
}

TEST_F(SpriteLookupsTest, MercenariesAndGenerals) {
    using enum TagEnum;
    // Southwest shows the southeast clip mirrored, so each row tests both the name and the flag.
    const auto hired = [](TagEnum kind) { return ConfigMgr::GetMercenarySpriteConfig(kind, 1, DEFAULT, die, sw); };
    Expect({{hired(merc_gunpowder_warelephant), "Units/merc_6_elephant/animation die mirrored"},
            {hired(merc_classical_warelephant), "Units/merc_elephant/animation die_se mirrored"},
            {hired(merc_classical_rangedcav), "Units/merc_3_cav/animation2 die_se mirrored"},
            {hired(event_merc_global_elephantsiege), "Units/merc_elephantmortar/animation die_se mirrored"},
            {hired(house), "Units/2m_soldier/animation die_se mirrored"},
            {ConfigMgr::GetGeneralSpriteConfig(general_mongol, false, 1, DEFAULT, idle_castle, se),
             "Units/g_mongol/animation idle_castle"},
            {ConfigMgr::GetGeneralSpriteConfig(general_mongol, true, 1, DEFAULT, idle_castle, se),
             "Units/g_mongol_tank/animation idle_castle"}});
    // A path with nothing between "g_" and the slash means that no name was found for the general.
    // Going through the whole list catches a type that is added there but not given a picture.
    for (const TagEnum kind : GlobalVars::generalTypes)
        EXPECT_NE(ConfigMgr::GetGeneralSpriteConfig(kind, false, 1, DEFAULT, walk, se)->Path, "Units/g_/animation");
}

TEST_F(SpriteLookupsTest, AircraftStandStillAtHomeOnly) {
    using enum TagEnum;
    EntityController& plane = Create(soldier);
    // The fixture describes no aircraft, so a soldier is created and its id changed, as the lookup
    // takes an entity and not just a tag.
    plane.entityId = event_information_fighter;
    const auto idleIn = [&](GamePlayState state) {
        // The play state is global, so ResetContext at the end has to undo it for later tests.
        // Outside of Home an idle plane shows its flying clip, "walk".
        Main::SetCurrentPlayState(state);
        return Shown(ConfigMgr::GetAirBarracksTroopSpriteConfig(plane, idle));
    };
    EXPECT_EQ(idleIn(GamePlayState::Home), "Units/14m_plane/animation idle_se");
    EXPECT_EQ(idleIn(GamePlayState::Replay), "Units/14m_plane/animation walk_se");
    Main::ResetContext();
}

TEST_F(SpriteLookupsTest, DefendersGrowWithTheirLevel) {
    using enum TagEnum;
    // The number in a path is that of the art, not of the level: a cavalry defender of level 3
    // wears "5n". At level 4 the soldier rows differ by art set, ASIA having its own picture and
    // CHINA the common one. A kind that is no defender gets "_" as its name.
    const std::tuple<TagEnum, int, TagEnum, const char*> cases[] = {
        {defender_soldier, 2, ASIA, "2m_soldier/animation"},
        {defender_soldier, 4, ASIA, "4a_soldier/animation"},
        {defender_soldier, 4, CHINA, "4_soldier/animation"},
        {defender_cavalry, 3, ASIA, "5n_cavalry/animation2"},
        {defender_cavalry, 6, ASIA, "8m_cavalry/animation"},
        {defender_cavalry, 8, MED, "9m_cavalry_2/animation"},
        {defender_cavalry, 13, MED, "14m_calvary/animation"},
        {defender_cavalry, 14, MED, "16m_cavalry/animation"},
        {defender_rangedcav, 7, MED, "4m_cavalry/animation2"},
        {defender_heavytank, 4, MED, "9m_heavytank/animation2"},
        {defender_heavytank, 9, MED, "8m_heavytank/animation"},
        {defender_machinegun, 10, MED, "13m_machinegunner/animation"},
        {defender_bazooka, 2, MED, "12m_bazooka/animation"},
        {spawned_afv, 7, MED, "13m_afv/animation"},
        {house, 1, MED, "_/animation"},
    };
    for (const auto& [kind, unitLevel, artSet, art] : cases)
        EXPECT_EQ(ConfigMgr::GetDefenderSpriteConfig(kind, unitLevel, artSet, walk, se)->Path,
                  std::string("Units/") + art);
    // Level 10 still gets a picture in the table above, but the gap is logged, so a missing case
    // shows up without leaving the unit invisible.
    EXPECT_TRUE(HasLine("No case added to handle sprite config for defender_machinegun (level 10)!"));
    // Level 0 has no path, though the clip and its mirroring are still worked out.
    EXPECT_EQ(Shown(ConfigMgr::GetSpawnedAFV(0, salute, w)), "- salute mirrored");
}

TEST_F(SpriteLookupsTest, WhoLivesInACityOrComesToIt) {
    using enum TagEnum;
    // The rows differ in how they treat the direction. North becomes "ne" for a talking citizen
    // but stays "n" for a walking one. The emissary and the boats face southeast when asked for
    // west and aren't mirrored, while the guard at southwest is.
    Expect({{ConfigMgr::GetFaunaSpriteConfig(deer, die, n), "Units/animals/animation Deer_die_ne"},
            {ConfigMgr::GetFaunaSpriteConfig(event_wolf, die, w), "Units/animals/animation Wolf_die mirrored"},
            {ConfigMgr::GetFaunaSpriteConfig(boar, graze, w_nw), "Units/animals/animation Boar_idle_w_nw"},
            {ConfigMgr::GetCitizenSpriteConfig(Male, 10, KOREA, talk, n), "Units/8a_citizen/animation talk_ne"},
            {ConfigMgr::GetCitizenSpriteConfig(Female, 5, NEURO, walk, n), "Units/3n_citizen/animation2 walk_n"},
            {ConfigMgr::GetCaravanSpriteConfig(16, build, w), "Units/8m_caravan/animation5 build mirrored"},
            {ConfigMgr::GetCaravanSpriteConfig(26, walk, e), "Units/8m_caravan/animation walk_e"},
            {ConfigMgr::GetEmissarySpriteConfig(1, walk, w), "Units/emissary_01/animation walk_se"},
            {ConfigMgr::GetEmissaryGuardSpriteConfig(2, walk, sw), "Units/emissary_01/animation4 walk_se mirrored"},
            {ConfigMgr::GetLeagueBoatSpriteConfig(5, idle, w), "Units/league_boat_3_5/animation2 idle_se"},
            {ConfigMgr::GetLeagueBoatSpriteConfig(7, idle, w), "Units/league_boat_/animation idle_se"},
            {ConfigMgr::GetExpeditionBoatSpriteConfig(12, idle, w), "Units/expedition_boat_lvl10/animation idle_se"},
            {ConfigMgr::GetCrownPassBoatSpriteConfig(2, idle, w), "Units/royal_treasure_boat_01/animation2 idle_se"}});
    // Level 7 leaves the number out of the boat's path and logs it. The expedition boat of level
    // 12 instead uses the art of level 10 without such a check here.
    EXPECT_TRUE(HasLine("Art for league boat level: 7 not found"));
}

TEST_F(SpriteLookupsTest, TurretsHaveAFrameForEachDirection) {
    using enum TagEnum;
    const auto turret = [](TagEnum kind, int towerLevel, TagEnum action, TagEnum rotation) {
        // Null stands for no display settings of the kind's own, so these rows come from the
        // built-in names.
        return ConfigMgr::GetRotatingShooterSpriteConfig(kind, towerLevel, action, rotation, nullptr);
    };
    // One side is drawn and the other mirrored: the air tower shows "5W" mirrored for east, the
    // heavy one "5W" as it is for west. Whether north is mirrored depends on the level, as the
    // cannon's firing clips of level 2 and 5 show. The rows marked fixed are single frames from a
    // collection and the others are clips.
    Expect({{turret(cannon, 2, attack, n), "Buildings/military_extras/animation Catapult_3m_Fire_NE mirrored"},
            {turret(cannon, 5, attack, n), "Buildings/military_extras/animation Catapult_5m_Fire_NE"},
            {turret(cannon, 5, idle, n), "Buildings/military_extras/collection Catapult_5m_Rotate_1N mirrored fixed"},
            {turret(tower_air, 1, attack, e), "Buildings/military/collection Air_Defense_6m_Rotate_5W mirrored fixed"},
            {turret(defender_tower_heavy, 5, attack, w), "Buildings/8/collection Ballista_6m_Fire_5W fixed"}});
    const EntityController& configured = Create(cannon);
    // The cannon's own settings supply one display, which serves level 1: "gun_{0}" becomes
    // "gun_7SW" in the atlas "drawn". Level 2 has none, so the built-in names are used again.
    Expect({{ConfigMgr::GetRotatingShooterSpriteConfig(configured, 1, idle, sw), "drawn gun_7SW fixed"},
            {ConfigMgr::GetRotatingShooterSpriteConfig(configured, 2, idle, sw),
             "Buildings/military_extras/collection Catapult_3m_Rotate_7SW fixed"}});
}

}  // namespace
}  // namespace game
