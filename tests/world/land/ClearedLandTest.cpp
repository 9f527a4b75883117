/*
 * Checks that whatever a cleared plot leaves behind lies within that plot. The fixture supplies
 * three entity kinds and a table of what a clear yields; ClearAndCountOutside builds a plot,
 * finishes its clear, lets the queued things enter the simulation and compares cell ranges. The
 * test does this over and over at the same three places, so that the plots get crowded.
 */
#include "content/gameconfig/GameConfig.h"
#include "world/HomeFixture.h"
#include "world/land/ExpansionHelper.h"
#include "world/land/ExpansionsConfig.h"

namespace game {
namespace {

struct ClearedLandTest : HomeTest {
    ClearedLandTest() {
        pugi::xml_document xml;
        xml.load_string(R"(<entities>
            <entity id="forest_template"><components>
                <component type="IsoBody" x="6" y="6" z="1"/>
                <component type="Tag"><tags><tag value="expansion"/></tags></component>
                <component type="EntityController"><expansionHelper/></component></components></entity>
            <entity id="GoldMine"><components>
                <component type="IsoBody" x="2" y="2" z="1"/>
                <component type="Tag"><tags><tag value="mine"/></tags></component>
                <component type="EntityController"/></components></entity>
            <entity id="tree"><components>
                <component type="IsoBody" x="1" y="1" z="1"/>
                <component type="Tag"><tags><tag value="debris"/></tags></component>
                <component type="EntityController"/></components></entity>
        </entities>)");
        BXmlDocument document;
        document.Load(xml);
        EntityConfig::Use(EntityConfig::GetManyByXml(document.Root().FindChildren("entity")));
        auto land = std::make_shared<ExpansionsConfig>();
        using enum TagEnum;
        // Each tier yields the same mine and six trees, so the seven things expected below hold
        // whichever of these tiers applies.
        for (int tier = 0; tier <= 42; ++tier)
            land->expansionClears.push_back({tier, {GoldMine, tree, tree, tree, tree, tree, tree}, {}});
        Main::gameConfig().expansions = land;
    }
    // Clears the plot, and returns how many of the things that it brought reach beyond it.
    int ClearAndCountOutside(engine::Vector3 place) {
        EntityController& forest = Build(TagEnum::forest_template, place);
        const CellRange land = World::GetEntityExtents(forest);
        const size_t before = Main::GetObjectsInSimulation().size();
        forest.Get<ExpansionHelper>()->FinishClear();
        // What the clear brings waits in a queue, and without this call the copy taken next would
        // lack it.
        Main::ProcessAddToSimulationQueueNow();
        const EntityController::Entities all = Main::GetSimEntitiesCopy();
        EXPECT_EQ(all.size(), before + 7);
        // New entities stand at the end of the list: with 10 before the clear, indices 10 to 16
        // are checked.
        return static_cast<int>(
            std::count_if(all.begin() + static_cast<std::ptrdiff_t>(before), all.end(), [&](const auto& entity) {
                const CellRange cells = World::GetEntityExtents(*entity);
                // Lying on the plot's edge is allowed; only passing its first or last cell counts.
                return cells.startx < land.startx || cells.endx > land.endx || cells.starty < land.starty ||
                       cells.endy > land.endy;
            }));
    }
};

// With so many things the last ones find their places only by the search through all cells.
TEST_F(ClearedLandTest, WhatItHoldsStaysWithinThePlot) {
    // By body size a plot has an area of 36 and each clear adds 4 + 6 = 10, so from the fourth
    // round on the things no longer fit side by side, and still none may leave the plot.
    for (int i = 0; i < 20; ++i)
        for (const engine::Vector3 place : {engine::Vector3{11.5f, 5.5f}, {-12.5f, 5.5f}, {-12.5f, -18.5f}})
            EXPECT_EQ(ClearAndCountOutside(place), 0);
}

}  // namespace
}  // namespace game
