/*
 * Sets up a home player against a small configuration of troops, tactics, expansions and buildings
 * for the tests of armies, donations and offers. The constructor parses the XML, installs it as
 * the game configuration and then loads an empty player record. Load can be called again by a test
 * to start from other stats, and it clears the traces of loading. Tests then act on pm or history
 * and read the results through Text and TakeSaveRequest.
 */
#pragma once

#include "content/gameconfig/GameConfig.h"
#include "player/PlayerFixture.h"

namespace game {

// The home player with a few troops, tactics and buildings defined.
struct PlayerArmyTest : PlayerTest {
    // The numbers are chosen so that sums show which entries were counted. Soldiers take 1 place
    // at levels 1 and 2 but 2 at level 3, archers take 2, and spies none. The XP amounts differ by
    // source: a soldier of level 2 gives 1 + 10 = 11, trade_heal of level 2 gives 3 + 30 = 33.
    // Changing a size, a level or an amount here changes expected results in several test files.
    static constexpr const char* ARMY = R"(<config>
        <troops>
            <troop name="soldier" category="type_infantry" maxLevel="3">
                <config level="1" popValue="1" xp="1"/><config level="2" popValue="1" xp="10" appropriateAge="5"/>
                <config level="3" popValue="2" xp="100" appropriateAge="7"/></troop>
            <troop name="archer" maxLevel="2"><config level="1" popValue="2" xp="2"/><config level="2" xp="20"/></troop>
            <troop name="heavytank" maxLevel="1"><config level="1" popValue="10"/></troop>
            <troop name="fighter" category="type_air" maxLevel="1"><config level="1" popValue="3"/></troop>
            <troop name="mrl" maxLevel="1"><config level="1" popValue="1"/></troop>
            <troop name="spy" maxLevel="1"><config level="1" popValue="0"/></troop>
            <troop name="general_mongol" type="general" maxLevel="1"><config level="1"/></troop>
            <troop name="general_petra" type="general" maxLevel="1"><config level="1"/></troop>
            <troop name="bazooka" type="mercenary" maxLevel="1"><config level="1" mercValue="6"/></troop>
        </troops>
        <spells>
            <spell name="trade_heal" popValue="2"><config level="1" xp="3"/><config level="2" xp="30"/></spell>
            <spell name="trade_decoy" popValue="1"><config level="1"/></spell>
            <spell name="trade_sabotage" capExempt="true"><config level="1"/></spell>
            <spell name="trade_lockdown" generalAbility="true"><config level="1"/></spell>
            <spell name="offensive_missile" popValue="5"><config level="1"/></spell>
        </spells>
        <expansions><spawnGroups>
            <tier name="0"><group><resource name="GOLD" amount="9"/><resource name="XP" amount="1000"/>
                <resource name="XP" amount="7"/></group></tier>
            <tier name="0"><group><resource name="XP" amount="7"/></group></tier>
            <tier name="2"><group><resource name="XP" amount="5000"/></group></tier>
        </spawnGroups></expansions>
        <entities>
            <entity id="armory" displayNameID="1"><components><component type="EntityController"><armoryHelper>
                <troop type="soldier"/><troop type="archer"/><troop type="cavalry"/><spell type="trade_heal"/>
                <coalition type="coalition_egypt"/>
            </armoryHelper></component></components></entity>
            <entity id="coalition_egypt" displayNameID="2"><components><component type="EntityController">
                <coalitionHelper><config level="1" xp="4"/><config level="2" xp="40"/></coalitionHelper>
            </component></components></entity>
            <entity id="mrl" displayNameID="3"><components>
                <component type="Tag"><tags><tag value="event_troop"/></tags></component></components></entity>
            <entity id="town_hall" displayNameID="4"><components>
                <component type="Tag"><tags><tag value="town_hall"/></tags></component>
                <component type="EntityController"><townHallHelper/></component></components></entity>
            <entity id="mercenary_camp" displayNameID="5"><components>
                <component type="Tag"><tags><tag value="mercenary_camp"/></tags></component></components></entity>
            <entity id="gold_mine" displayNameID="6"><components>
                <component type="Tag"><tags><tag value="gold_store"/></tags></component>
                <component type="EntityController"><upgradeHelper/></component></components></entity>
            <entity id="boost_air_defense" displayNameID="7"><components><component type="EntityController">
                <boostHelper><config><effect type="STEALING_BONUS" amount="5"/></config></boostHelper>
            </component></components></entity>
            <entity id="wonder_pyramid" displayNameID="8"><components><component type="EntityController">
                <wonderHelper><bonuses><bonus bonusType="wonder_player_stat" key="BONUS_SPELLS"/>
                    <bonus bonusType="wonder_storage" key="GEMS"/></bonuses></wonderHelper>
            </component></components></entity>
        </entities>
    </config>)";

    // The configuration has to be in place before the record is loaded, because tests expect the
    // levels in a record to be cut to those that are configured.
    PlayerArmyTest() {
        pugi::xml_document xml;
        xml.load_string(ARMY);
        document.Load(xml);
        GameConfig::Initialize(std::make_shared<GameConfig>(), document);
        Main::Context().isInLoginKeep = true;  // saves are wanted without a login
        Load(R"({"stats":{},"attribs":{},"id":12})");
    }
    // ASSERT_TRUE needs a function that returns void, which is why loading isn't written straight
    // into the constructor. A failed assertion leaves only this function, and the caller goes on.
    void Load(std::string_view record) {
        ASSERT_TRUE(pm.LoadData(ReadJson(record)));
        // Drops any save request that came from loading, so that a later one can only come from
        // the test's own steps. The same goes for the lines.
        TakeSaveRequest();
        lines.clear();
    }
    // Reading the flag also clears it. A second call gives false unless something has asked for a
    // save in between, which lets tests check that repeating a step changes nothing.
    static bool TakeSaveRequest() { return std::exchange(Main::Context().savePlayerModelFlag, false); }
    // Comparing the counts as JSON text checks tags, numbers and their order in one expectation,
    // and a failure prints the whole content.
    static std::string Text(const TagCounts& counts) {
        return Util::JsonSerialize(Util::Convert2FastSerializableDictionary(counts));
    }

    BXmlDocument document;
    // A reference into pm, so that what a test writes here is what
    // pm.ProcessBattleConsumptionHistory works on. pm comes from the base and exists before this
    // member is bound.
    BattleConsumptionHistory& history = pm.battleConsumptionHistory;
};

}  // namespace game
