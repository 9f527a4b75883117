/*
 * Gives the player tests a common world: a home player registered in the main context, a clock at
 * 1000 and a handful of entity kinds to build. The constructor first prepares the kinds, then the
 * entity world, then the player, and the destructor puts the global state back so that tests don't
 * affect each other. Tests add buildings through Build or BuildGoldStorage and read records with
 * ReadJson.
 */
#pragma once

#include <memory>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/settings/GlobalVars.h"
#include "core/io/UtilJson.h"
#include "player/PlayerModel.h"
#include "world/EntityFixture.h"
#include "world/entity/EntityHelper.h"
#include "world/entity/HelperKinds.h"
#include "world/entity/StatsHelper2.h"

namespace game {

// A stand-in that makes a storage count as built, for tests that aren't about upgrades.
struct StandingStorage : EntityHelper {
    using EntityHelper::EntityHelper;
    bool IsConstructed() const override { return true; }
};

// The home player at the peaceful home, at second 1000. Storages are built as a test needs them.
struct PlayerTest : EntityFixture {
    // The gold mine has an upgradeHelper element, which is what brings StandingStorage into play.
    // The other kinds carry little more than the tag they are found by.
    static constexpr const char* KINDS = R"(<entities>
        <entity id="gold_mine" displayNameID="1"><components>
            <component type="Tag"><tags><tag value="gold_store"/></tags></component>
            <component type="EntityController"><upgradeHelper/></component>
        </components></entity>
        <entity id="wonder_hanging_gardens" displayNameID="2"><components>
            <component type="Tag"><tags><tag value="wonder"/></tags></component>
        </components></entity>
        <entity id="event_power_plant" displayNameID="3"><components>
            <component type="Tag"><tags><tag value="blessing"/></tags></component>
        </components></entity>
        <entity id="command_post" displayNameID="4"><components>
            <component type="Tag"><tags><tag value="command_post"/></tags></component>
        </components></entity>
    </entities>)";

    PlayerTest() : EntityFixture((HelperTypes::AddAs<StandingStorage>(HelperKind::UpgradeHelper), KINDS)) {
        engine::Clock::Advance(1000);
        // Members are initialised before this body runs, so home already exists.
        Main::Context().pm = home;
    }
    ~PlayerTest() override {
        Main::ResetContext();
        GlobalVars::Reset();
        GlobalVars::CurrencyCode.clear();
    }
    EntityController& Build(TagEnum kind) {
        EntityController& entity = Make(kind);
        // Making an entity doesn't suffice for these tests: it must also be in the index to be
        // found by its tag.
        index.AddTag(*entity.GetTagComponent());
        return entity;
    }
    EntityController& BuildGoldStorage(int32_t capacity, int32_t contents = 0) {
        EntityController& storage = Build(TagEnum::gold_mine);
        // The capacity is this one storage's share of the player's maximum, which is the sum over
        // the storages.
        storage.GetMaxStats().Set(TagEnum::GOLD, capacity);
        storage.SetResource(TagEnum::GOLD, contents);
        return storage;
    }

    // Must be declared before pm, which is bound to the object that home owns.
    std::shared_ptr<PlayerModel> home = PlayerModel::CreateForLocalPlayer();
    PlayerModel& pm = *home;
};

inline JsonValue ReadJson(std::string_view text) {
    return Util::JsonDeserialize(text);
}

}  // namespace game
