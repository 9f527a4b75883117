/*
 * Gives battle tests a player at home and a game config built from short XML snippets. A test
 * typically calls Define once with all its elements, which fills the shared config, then creates
 * entities of those kinds through the base fixture. Player and settings live in static state, so
 * the destructor resets both for the next test.
 */
#pragma once

#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"
#include "progression/library/TechConfig.h"
#include "world/EntityFixture.h"

namespace game {

// A player at home, with the definitions that a test writes down.
struct ArmyTest : EntityFixture {
    using Stats = std::vector<std::pair<TagEnum, int>>;

    ArmyTest() : EntityFixture("<entities/>") { NewPlayer(); }
    ~ArmyTest() override {
        Main::ResetContext();
        GlobalVars::Reset();
    }

    // Malformed text is reported with its content but doesn't stop the test.
    static BXmlNode Xml(const std::string& text) {
        pugi::xml_document xml;
        EXPECT_TRUE(xml.load_string(text.c_str())) << text;
        BXmlDocument document;
        document.Load(xml);
        return document.Root();
    }
    // Takes any number of <troop>, <spell>, <tech> and <entity> elements.
    static void Define(const std::string& entries) {
        // XML allows a single root, so the loose elements are wrapped in one. The lists for
        // troops, spells and techs are assigned, not extended: a second call drops what the first
        // one defined.
        const BXmlNode all = Xml("<config>" + entries + "</config>");
        GameConfig& config = Main::gameConfig();
        config.troops = TroopConfig::GetManyByXml(all.FindChildren("troop"));
        config.troopAges = TroopConfig::GetTroopAges(all.FindChildren("troop"));
        config.troopMaxLevels = TroopConfig::GetTroopMaxLevels(all.FindChildren("troop"));
        config.spells = SpellConfig::GetManyByXml(all.FindChildren("spell"));
        config.techs = TechConfig::GetManyByXml(all.FindChildren("tech"));
        EntityConfig::Use(EntityConfig::GetManyByXml(all.FindChildren("entity")));
    }
    // The helpers are put inside the EntityController component, next to the tags in their own
    // component.
    static std::string Kind(TagEnum id, const std::vector<TagEnum>& tags, const std::string& helpers = "") {
        std::string text = "<entity id='" + ToText(id) + "'><components><component type='Tag'><tags>";
        for (const TagEnum tag : tags) text += "<tag value='" + ToText(tag) + "'/>";
        return text + "</tags></component><component type='EntityController'>" + helpers +
               "</component></components></entity>";
    }
    // Replaces the current player, so references from an earlier call no longer mean Main::pm().
    static PlayerModel& NewPlayer(const Stats& stats = {}) {
        Main::Context().pm = PlayerModel::CreateForLocalPlayer();
        for (const auto& [stat, amount] : stats) Main::pm()->AddNonPersistent(stat, amount);
        return *Main::pm();
    }
    template <class Read>
    static std::string FailureOf(const Read& read) {
        // Catches only exceptions derived from std::exception; others pass through and fail the
        // test.
        try {
            read();
        } catch (const std::exception& error) {
            return error.what();
        }
        return "no failure";
    }
    bool HasLogged(std::string_view text) const {
        return std::ranges::any_of(lines, [text](const std::string& line) { return line.find(text) != line.npos; });
    }
};

}  // namespace game
