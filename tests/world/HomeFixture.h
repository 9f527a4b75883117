#pragma once

#include <memory>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/GlobalVars.h"
#include "core/flow/ActionScheduler.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "world/EntityFixture.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/HelperKinds.h"
#include "world/entity/StatsHelper2.h"

namespace game {

// A stand-in that makes a building count as built, for tests that aren't about upgrades.
struct StandingBuilding : EntityHelper {
    using EntityHelper::EntityHelper;
    bool IsConstructed() const override { return true; }
    bool IsUpgrading() const override { return upgrading; }
    int GetLevel() const override { return 1; }
    // Static because the helpers are created out of the test's reach; one switch therefore serves
    // every building, and the constructor of HomeTest turns it off again.
    inline static bool upgrading = false;
};

// A small home city, at second 100000. Time passes for all of it in fixed steps.
struct HomeTest : EntityFixture {
    // Sizes are in IsoBody and roles in the tags, which is how the total of a resource and the
    // search for a building can find them. The fruit tree has two stages, for ages 1 and 3, with
    // different crews, times and amounts.
    static constexpr const char* KINDS = R"(<entities>
        <entity id="citizen" displayNameID="1"><components>
            <component type="IsoBody" x="0.5" y="0.5" z="1" speed="0.6"/>
            <component type="Tag"><tags><tag value="citizen"/></tags></component>
            <component type="EntityController"><citizenHelper/></component></components></entity>
        <entity id="citizen_f" displayNameID="2"><components>
            <component type="IsoBody" x="0.5" y="0.5" z="1" speed="0.6"/>
            <component type="Tag"><tags><tag value="citizen"/></tags></component>
            <component type="EntityController"><citizenHelper/></component></components></entity>
        <entity id="house" displayNameID="3"><components>
            <component type="IsoBody" x="2" y="2" z="2"/>
            <component type="Tag"><tags><tag value="building"/><tag value="path_blocker"/></tags></component>
            <component type="EntityController"><citizenHomeHelper/><upgradeHelper/></component></components></entity>
        <entity id="town_hall" displayNameID="7"><components>
            <component type="IsoBody" x="3" y="3" z="2"/>
            <component type="Tag"><tags><tag value="town_hall"/><tag value="building"/><tag value="path_blocker"/></tags>
            </component>
            <component type="EntityController"><townHallHelper/><upgradeHelper/></component></components></entity>
        <entity id="command_post" displayNameID="8"><components>
            <component type="IsoBody" x="3" y="3" z="2"/>
            <component type="Tag"><tags><tag value="building"/><tag value="path_blocker"/>
                <tag value="world_war_loot_container"/></tags></component>
            <component type="EntityController"><buildingHelper/><upgradeHelper/><worldWarLootHelper/></component>
            </components></entity>
        <entity id="alliance_gate" displayNameID="10"><components>
            <component type="IsoBody" x="3" y="3" z="2"/>
            <component type="Tag"><tags><tag value="alliance_gate"/></tags></component>
            <component type="EntityController"><upgradeHelper/></component></components></entity>
        <entity id="road" displayNameID="9"><components>
            <component type="IsoBody" x="1" y="1" z="0"/>
            <component type="Tag"><tags><tag value="road"/><tag value="path_blocker"/></tags></component>
            <component type="EntityController"><roadHelper/><upgradeHelper/></component></components></entity>
        <entity id="fruit_tree" displayNameID="4"><components>
            <component type="IsoBody" x="1" y="1" z="1"/>
            <component type="Tag"><tags><tag value="fruit_tree"/></tags></component>
            <component type="EntityController"><gatherableHelper>
                <gatherable age="1" resourceKey="FOOD" numCitizens="2" gatherTime="20" regenTime="120" amount="30"/>
                <gatherable age="3" resourceKey="FOOD" numCitizens="3" gatherTime="40" regenTime="240" amount="90"/>
            </gatherableHelper></component></components></entity>
        <entity id="food_mine" displayNameID="5"><components>
            <component type="IsoBody" x="3" y="3" z="1"/>
            <component type="Tag"><tags><tag value="food_mine"/></tags></component>
            <component type="EntityController"><upgradeHelper/>
                <harvestHelper resource="FOOD" maxResource="MAX_FOOD" resourceRate="MAX_GOLD_RATE"/></component>
            </components></entity>
        <entity id="food_storage" displayNameID="6"><components>
            <component type="IsoBody" x="3" y="3" z="2"/>
            <component type="Tag"><tags><tag value="food_store"/><tag value="storage"/></tags></component>
            <component type="EntityController"><upgradeHelper/>
                <resourceContainerHelper><list><element value="FOOD"/></list></resourceContainerHelper></component>
            </components></entity>
    </entities>)";

    HomeTest() : EntityFixture((HelperTypes::AddAs<StandingBuilding>(HelperKind::UpgradeHelper), KINDS)) {
        StandingBuilding::upgrading = false;
        // The base starts the clock at 0; moving it on leaves room for times that lie before the
        // start of the test.
        engine::Clock::Advance(100000);
        Main::Context().pm = home;
        Main::Context().atHomeActionScheduler = std::make_shared<ActionScheduler>();
        GlobalVars::isWorldFinishedPopulating = true;
        CitizenManager::Reset();
    }
    // Runs before the destructor of EntityFixture, so the scene and the configs still exist while
    // citizens, context and factory are reset.
    ~HomeTest() override {
        CitizenManager::Reset();
        Main::ResetContext();
        GlobalVars::Reset();
        GlobalVars::isWorldFinishedPopulating = false;
        EntityFactory::Reset();
    }
    // The place is set before the entity joins the simulation, so it enters where it is meant to
    // stand. Without a place it stands at the origin, as does every other one built that way.
    EntityController& Build(TagEnum kind, engine::Vector3 place = {}) {
        EntityController* entity = EntityFactory::CreateEntityByConfig(kind, pm);
        EXPECT_TRUE(entity);
        entity->ForcePosition(place);
        Main::AddToSimulation(entity);
        Main::ProcessAddToSimulationQueueNow();
        return *entity;
    }
    // The capacity goes into the maximum stats of this one storage, and the contents are set after
    // it. The place is fixed, so a second storage would stand on the same spot.
    EntityController& BuildStorage(int capacity, int contents = 0) {
        EntityController& storage = Build(TagEnum::food_storage, {10, 10});
        storage.GetMaxStats().Set(TagEnum::FOOD, capacity);
        storage.SetResource(TagEnum::FOOD, contents);
        return storage;
    }
    static void Pass(double seconds) {
        // Adding one after rounding down keeps each step shorter than the fixed update time, while
        // the steps still add up to the whole span. Were the update time 0.25, Pass(1) would make
        // 5 steps of 0.2 seconds. Pass(0) makes one step in which the clock stands still.
        const auto steps = static_cast<int>(seconds / Main::FIXED_UPDATE_TIME) + 1;
        for (int step = 0; step < steps; ++step) {
            engine::Clock::Advance(seconds / steps);
            // A copy, because a tick may add or remove entities while the loop runs; entries may
            // also be null, hence the checks below.
            const auto entities = Main::GetSimEntitiesCopy();
            for (const auto& entity : entities)
                if (entity) entity->SimTick(true);
            // Bodies move in a second loop, after every entity has ticked, so no entity decides by
            // positions that are half updated.
            for (const auto& entity : entities)
                if (entity && entity->isobody) entity->isobody->FixedUpdate();
            // What was queued during this step joins now and gets its first tick in the next step.
            Main::ProcessAddToSimulationQueueNow();
            Main::Context().atHomeActionScheduler->Tick();
        }
    }
    int Food() const { return pm.GetTotalStat(TagEnum::FOOD); }

    // Members are initialized after the base constructor, so the player is created when the
    // configs are already in use.
    std::shared_ptr<PlayerModel> home = PlayerModel::CreateForLocalPlayer();
    // Bound once to the object that home holds, so home must be declared first and must not be
    // given another player.
    PlayerModel& pm = *home;
};

}  // namespace game
