#include "core/io/UtilJson.h"
#include "presentation/display/DisplayConfig.h"
#include "world/EntityFixture.h"
#include "world/buildings/DisplayCollectionHelperConfig.h"
#include "world/entity/EntityHelper.h"
#include "world/entity/HelperKinds.h"
#include "world/entity/HelperOrder.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"

namespace game {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Stand-ins that write down what they are called for.
std::vector<std::string> entityCalls;

struct FakeThreat : EntityHelper {
    using EntityHelper::EntityHelper;
    void InitOnceOnCreateNew() override { entityCalls.push_back("threat init"); }
    void SimTick() override { entityCalls.push_back("threat tick"); }
};
struct FakePartisan : EntityHelper {
    using EntityHelper::EntityHelper;
    // The threat helper's hook is called and this one isn't, since the call goes by the list and
    // not by what a class overrides. The text would show up in a failing comparison.
    void InitOnceOnCreateNew() override { entityCalls.push_back("never: not in the list of this hook"); }
    void SimTick() override {
        entityCalls.push_back("partisan tick");
        // Pauses the entity in the middle of its own tick, while the threat helper still waits for
        // its turn.
        ec.Pause(true);
    }
};
// Saves a bare number, which shows that the entry of a helper need not be a map.
struct FakeTreaty : EntityHelper {
    using EntityHelper::EntityHelper;
    JsonValue GetSaveObject() override { return end; }
    void LoadObject(const JsonValue& save) override { end = save.ToInt(); }
    int end = 0;
};

// The town hall has two collections of the same name and a helper that doesn't exist; the fruit
// tree has no components. These cases must load with no more than a console line.
constexpr const char* KINDS = R"(<entities>
    <entity id="town_hall" displayName="Town Hall" displayNameID="5"><components>
        <component type="Tag"><tags><tag value="building"/><tag value="air_unit"/></tags></component>
        <component type="EntityController">
            <partisanHelper/><threatHelper/><treatyHelper/><wonderHelper/><guitarPickHelper/><displayCollectionHelper>
                <collection name="trees"><asset name="oak"/><asset name="elm"/></collection>
                <collection name="trees"><asset name="fir"/></collection></displayCollectionHelper>
            <nothingHelper/>
        </component>
    </components></entity>
    <entity id="fruit_tree" displayName="Tree" displayNameID="7" displayNamePlural="Trees" displayNamePluralID="8"/>
</entities>)";

struct EntityTest : EntityFixture {
    EntityTest() : EntityFixture((Stand(), KINDS)) {}
    // Static, because it runs before the base constructor, when there is no complete object to
    // call a member on.
    static void Stand() {
        entityCalls.clear();
        HelperTypes::AddAs<FakeThreat>(HelperKind::ThreatHelper);
        HelperTypes::AddAs<FakePartisan>(HelperKind::PartisanHelper);
        HelperTypes::AddAs<FakeTreaty>(HelperKind::TreatyHelper);
    }
};

TEST_F(EntityTest, DefinitionsSayWhichHelpersAKindHas) {
    const EntityConfig* townHall = EntityConfig::Get(TagEnum::town_hall);
    ASSERT_TRUE(townHall);
    EXPECT_TRUE(townHall->wonderHelperConfig) << "present, though its class may not be built";
    EXPECT_TRUE(townHall->guitarPickHelperConfig);
    EXPECT_FALSE(townHall->upgradeHelperConfig);
    // Collections of one name are joined in order: oak and elm from the first, fir from the second
    // at index 2.
    const auto& trees = townHall->displayCollectionHelperConfig->assetConfigs["trees"];
    ASSERT_EQ(trees.size(), 3u);
    EXPECT_EQ(trees[2]->assetName, "fir");
    EXPECT_TRUE(trees[2]->hasImage);
    // No plural id is given for the town hall, so it takes the 5 of displayNameID.
    EXPECT_EQ(townHall->displayNamePluralID, LocID{5});
    const EntityConfig* tree = EntityConfig::Get(TagEnum::fruit_tree);
    EXPECT_EQ(tree->displayNamePluralID, LocID{8});
    // A kind without tags is reported but still usable, with an empty set instead of a missing
    // one.
    EXPECT_EQ(tree->tagConfig->tags.Count(), 0u);
    // Both lines date from the loading in the fixture's constructor, and the match is exact, so
    // any further message fails the test.
    EXPECT_THAT(lines, ElementsAre(HasSubstr("<nothingHelper>: there is no such helper"),
                                   HasSubstr("EntityConfigError (Missing Tags):fruit_tree")));
    EXPECT_EQ(EntityConfig::Get(TagEnum::cannon), nullptr);
}

TEST_F(EntityTest, HelpersAreCalledInTheirOrder) {
    EntityController& entity = Make(TagEnum::town_hall);
    EXPECT_THAT(entityCalls, ElementsAre("threat init"));
    entityCalls.clear();
    // The entity hasn't been added yet, so a plain tick does nothing; passing true ticks it all
    // the same.
    entity.SimTick(false);
    EXPECT_THAT(entityCalls, ElementsAre()) << "outside the simulation";
    entity.SimTick(true);
    EXPECT_THAT(entityCalls, ElementsAre("partisan tick", "threat tick"));
    entityCalls.clear();
    entity.OnAddedToSimulation();
    entity.SimTick(false);
    EXPECT_THAT(entityCalls, ElementsAre("partisan tick", "threat tick")) << "pausing in a tick doesn't cut it short";
    // The entity is paused by now, so no helper is reached and the two entries from the tick
    // before are still the only ones.
    entity.SimTick(false);
    EXPECT_EQ(entityCalls.size(), 2u);
    EXPECT_TRUE(entity.Find(HelperKind::TreatyHelper));
    EXPECT_TRUE(entity.IsWonder());
    // Null is the answer for a helper that the kind doesn't have.
    EXPECT_FALSE(entity.Find(HelperKind::BuildingHelper));
    EXPECT_TRUE(entity.IsAirUnit());
}

TEST_F(EntityTest, AKindWithoutDefinitionIsRefused) {
    auto* entity = engine::SceneObject::Create("template")->AddComponent<EntityController>();
    // The refusal comes back as false, with the name of the kind in the console, so the caller has
    // to check the result.
    EXPECT_FALSE(entity->InitOnceOnCreateNew(TagEnum::cannon));
    EXPECT_THAT(lines.back(), HasSubstr("cannon"));
}

TEST_F(EntityTest, TheSimulationCountsAndListsEntities) {
    EntityController& first = Make(TagEnum::town_hall);
    EntityController& second = Make(TagEnum::town_hall);
    // Making an entity isn't enough to be counted; joining the simulation is.
    EXPECT_EQ(EntityController::GetCountByType(TagEnum::town_hall), 0);
    first.OnAddedToSimulation();
    second.OnAddedToSimulation();
    EXPECT_EQ(EntityController::GetCountByType(TagEnum::town_hall), 2);
    EXPECT_EQ(index.Get(TagEnum::building).Count(), 2);

    int told = 0;
    // Replaced by the listener after it. Were both kept, told would end at 101.
    first.AddListenerOnRemoveFromSimulation([&](EntityController&) { told += 100; });
    first.AddListenerOnRemoveFromSimulation([&](EntityController&) { ++told; });
    first.OnRemovedFromSimulation();
    second.OnRemovedFromSimulation();
    // A second removal in a row must not lower the count again, which would leave it at -1.
    second.OnRemovedFromSimulation();
    // Back in and out once more: the listener was used up by the first removal, so told stays at
    // 1.
    first.OnAddedToSimulation();
    first.OnRemovedFromSimulation();
    EXPECT_EQ(told, 1) << "the last listener, once";
    EXPECT_EQ(EntityController::GetCountByType(TagEnum::town_hall), 0);
    EXPECT_EQ(index.Get(TagEnum::building).Count(), 0);
}

TEST_F(EntityTest, SavingLoadingAndSavingGivesTheSameText) {
    // Entries of helpers that the kind doesn't have, and of those that nobody knows, stay as they came.
    const std::string saved =
        R"({"goldMineHelper":{"m_state":"idle"},"treatyHelper":7,"tomorrowHelper":[1,2.5],)"
        R"("statsHelper":{"GOLD":250,"stat_of_tomorrow":3,"HEALTH":0},"uniqueId":17,"initialOwnerId":0})";
    const auto data = Util::JsonDeserialize<>(saved);
    EntityController& entity = Make(TagEnum::town_hall);
    // The null and the 5 are no components and have to be skipped on the way to the right entry.
    entity.LoadPersistenceData(JsonValue::MakeMap(
        {{"components",
          JsonValue::MakeList(
              {nullptr, 5, JsonValue::MakeMap({{"componentType", "EntityController"}, {"data", data}})})}}));
    EXPECT_EQ(entity.uniqueId(), 17);
    EXPECT_EQ(entity.Find(HelperKind::TreatyHelper)->GetSaveObject(), 7);
    EXPECT_EQ(entity.GetStats().Get(TagEnum::GOLD), 250);
    const std::string first = Util::JsonSerialize(entity.GetSaveObject());
    EntityController& copy = Make(TagEnum::town_hall);
    copy.LoadObject(Util::JsonDeserialize<>(first));
    // Compared with the first save and not with the loaded text, because the entity writes its
    // entries in its own order.
    EXPECT_EQ(Util::JsonSerialize(copy.GetSaveObject()), first);
    for (const char* part : {R"("goldMineHelper":{"m_state":"idle"})", R"("tomorrowHelper":[1,2.5])",
                             R"("stat_of_tomorrow":3)", R"("uniqueId":17)"})
        EXPECT_THAT(first, HasSubstr(part));
    // Entries kept for unknown helpers belong to one entity and must not pass to the next use of
    // the object.
    copy.Reset();
    EXPECT_THAT(Util::JsonSerialize(copy.GetSaveObject()), testing::Not(HasSubstr("tomorrow")));
}

TEST_F(EntityTest, LegacyUniqueIds) {
    EntityController& entity = Make(TagEnum::town_hall);
    for (const char* text : {"unique_id_17", "unique_id_counter17", "unique_id_17counter"}) {
        // Set to another id each time, so the 17 can't be left over from the round before.
        entity.SetUniqueId(3);
        entity.LoadObject(JsonValue::MakeMap({{"uniqueId", text}}));
        EXPECT_EQ(entity.uniqueId(), 17) << text;
    }
    // Without any digits there is nothing to take, and the id stays what it was.
    entity.LoadObject(JsonValue::MakeMap({{"uniqueId", "unique_id_?"}}));
    EXPECT_EQ(entity.uniqueId(), 17);
}

TEST(StatsHelper2Test, TwoLayersOfWhichOneIsSaved) {
    StatsHelper2 stats;
    // Removing from a stat that isn't there starts at 0 and gives -5; nothing stops at zero.
    stats.Remove(TagEnum::GOLD, 5);
    EXPECT_EQ(stats.GetPersistent(TagEnum::GOLD), -5);
    stats.Set(TagEnum::GOLD, 10);
    stats.AddNonPersistent(TagEnum::GOLD, 7);
    // Get adds the layers, 10 and 7, while the plain save below has the 10 alone.
    EXPECT_EQ(stats.Get(TagEnum::GOLD), 17);
    EXPECT_EQ(Util::JsonSerialize(stats.GetSaveObject()), R"({"GOLD":10})");

    StatsHelper2 full;
    // The full save carries both layers, so the copy can tell the 7 from the 10 again.
    full.LoadObject(stats.GetFullSaveObject());
    EXPECT_EQ(full.GetNonPersistent(TagEnum::GOLD), 7);
    EXPECT_EQ(full.Get(TagEnum::GOLD), 17);
}

TEST(StatsHelper2Test, OldSavesHeldMaximaAmongTheStats) {
    // One old map feeds both objects: stats takes HEALTH and skips MAX_HEALTH, and maxStats takes
    // MAX_HEALTH under the name HEALTH. The text under GOLD is no number and is dropped by both.
    const JsonValue save = JsonValue::MakeMap({{"MAX_HEALTH", 900}, {"HEALTH", 700}, {"GOLD", "much"}});
    StatsHelper2 stats, maxStats;
    stats.LoadObject(save);
    maxStats.LoadObject_MaxStats(save);
    EXPECT_EQ(Util::JsonSerialize(stats.GetSaveObject()), R"({"HEALTH":700})");
    EXPECT_EQ(Util::JsonSerialize(maxStats.GetSaveObject()), R"({"HEALTH":900})");
}

// A hook that no list names would never run, and what such a helper saves would be lost.
TEST(HelperOrderTest, EveryHookOfAHelperHasItsTurn) {
    // Indexed by HelperKind, so the two names written out have to stay ahead of those from
    // Helpers.inc, which the macro turns into strings.
    constexpr std::string_view NAMES[] = {
        "SelectedInfoHelper",
        "GateControlHelper",
#define ENTITY_HELPER(Class, config) #Class,
#include "world/entity/Helpers.inc"
#undef ENTITY_HELPER
    };
    // Indexed by Turn. The assertion below compares only the length, so the order has to be kept
    // by hand.
    constexpr const char* LISTS[] = {"INIT",          "INIT_LATE", "RESET",  "PRE_ADDED",  "ADDED", "POST_ADDED",
                                     "REMOVED_FIRST", "REMOVED",   "WAKEUP", "SOFT_RESET", "TICK",  "FRAME"};
    static_assert(std::size(LISTS) == HelperOrder::TURN_COUNT);
    constexpr auto bit = [](HelperOrder::Turn turn) { return 1u << static_cast<unsigned>(turn); };
    using enum HelperOrder::Turn;
    // These hooks can be called from either of two lists, and a place in one of them is enough.
    constexpr unsigned EITHER_OF_TWO[] = {bit(INIT) | bit(INIT_LATE), bit(REMOVED_FIRST) | bit(REMOVED)};
    for (size_t kind = 0; kind < HELPER_KIND_COUNT; ++kind) {
        const HelperType& type = HelperTypes::Get(static_cast<HelperKind>(kind));
        unsigned listed = static_cast<HelperKind>(kind) == HelperKind::SelectedInfoHelper
                              ? bit(RESET)  // EntityController::Reset calls it itself
                              : 0;
        for (size_t turn = 0; turn < HelperOrder::TURN_COUNT; ++turn)
            if (std::ranges::count(HelperOrder::BY_TURN[turn], static_cast<HelperKind>(kind))) listed |= 1u << turn;
        // A helper found only in INIT_LATE gets the bit of INIT too, and so isn't reported as
        // missing there.
        for (unsigned turns : EITHER_OF_TWO)
            if (listed & turns) listed |= turns;
        std::string missing;
        // The shift binds tighter than the ands, so this tests one bit: implemented by the class
        // but not listed. If turns were 0b101 and listed 0b001, only index 2 would be left, and
        // RESET would be named.
        for (size_t turn = 0; turn < HelperOrder::TURN_COUNT; ++turn)
            if (type.turns & ~listed & 1u << turn) missing += std::string(" ") + LISTS[turn];
        EXPECT_EQ(missing, "") << NAMES[kind] << " belongs into these lists of HelperOrder.h";
        if (!type.saves) continue;
        // Exactly one, so a helper entered twice fails just like one that was forgotten.
        EXPECT_EQ(std::ranges::count(HelperOrder::SAVE, static_cast<HelperKind>(kind), &HelperOrder::SavedHelper::kind),
                  1)
            << NAMES[kind] << " saves: add it to SAVE in HelperOrder.h";
        EXPECT_EQ(std::ranges::count(HelperOrder::LOAD, static_cast<HelperKind>(kind)), 1)
            << NAMES[kind] << " saves: add it to LOAD in HelperOrder.h";
    }
}

}  // namespace
}  // namespace game
