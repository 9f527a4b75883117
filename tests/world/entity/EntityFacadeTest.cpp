#include "app/Main.h"
#include "app/MainContext.h"
#include "config/settings/GlobalVars.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoBodyConfig.h"
#include "ui/overlays/ActionIconData.h"
#include "world/EntityFixture.h"
#include "world/entity/EntityHelper.h"
#include "world/entity/HelperKinds.h"
#include "world/entity/IdEqualityComparer.h"

namespace game {
namespace {

using testing::ElementsAre;

// The cannon names its helpers in another order than the one in which they are asked, so a test
// can tell the two apart. Its width of 2.1 is there to be rounded, and the fruit tree has no
// EntityController entry at all.
constexpr const char* FACADE_KINDS = R"(<entities>
    <entity id="cannon"><components>
        <component type="Tag"><tags><tag value="building"/><tag value="moveable"/></tags></component>
        <component type="IsoBody" x="2.1" y="2" z="1"/>
        <component type="EntityController">
            <gridCodeExclusionHelper><coordinate x="0" y="0"/><coordinate x="1" y="1"/></gridCodeExclusionHelper>
            <rotatableHelper/><wonderHelper/><harvestHelper/><libraryHelper/><debrisHelper/><troopFactoryHelper/>
        </component>
    </components></entity>
    <entity id="fruit_tree"><components><component type="Tag"><tags><tag value="fruit_tree"/></tags></component>
    </components></entity>
    <entity id="wall"><components><component type="Tag"><tags/></component>
        <component type="EntityController"><wallHelper/><draggablePurchaseHelper/></component></components></entity>
</entities>)";

// Answers for one kind of helper and writes down that it was asked.
std::vector<HelperKind> asked;
// Every KIND makes a class of its own with its own switch, so a test can let one helper agree
// while the others refuse.
template <HelperKind KIND>
struct Answering : EntityHelper {
    using EntityHelper::EntityHelper;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override {
        asked.push_back(KIND);
        // The icon is left blank, so an entity found in it later was filled in by the controller.
        list.emplace_back();
    }
    bool IsConstructed() const override { return true; }
    bool CanHarvest() const override { return can; }
    void DoHarvest(HarvestOptions) override { asked.push_back(KIND); }
    double GetJobTimeLeft() const override { return 5; }
    // Only the library has a queue, and only while its switch is on; the others leave the question
    // to GetJobTimeLeft.
    std::optional<double> GetQueueTimeLeft() const override {
        return KIND == HelperKind::LibraryHelper && can ? std::optional(77.0) : std::nullopt;
    }
    inline static bool can = false;
};
template <HelperKind... KINDS>
void StandIn() {
    (HelperTypes::AddAs<Answering<KINDS>>(KINDS), ...);
    ((Answering<KINDS>::can = false), ...);
}

struct EntityFacadeTest : EntityFixture {
    using H = HelperKind;
    EntityFacadeTest()
        : EntityFixture(
              (StandIn<H::DebrisHelper, H::WonderHelper, H::HarvestHelper, H::LibraryHelper>(), FACADE_KINDS)) {
        asked.clear();
    }
    // One test changes the play state in the shared context.
    ~EntityFacadeTest() override { Main::ResetContext(); }
};

TEST_F(EntityFacadeTest, IconsComeInOneOrderAndKnowTheirEntity) {
    EntityController& entity = Make(TagEnum::cannon);
    const auto icons = entity.GetActionIconDataList();
    // The definition has the debris helper after the library, yet it is asked first: the order is
    // the controller's and not that of the XML.
    EXPECT_THAT(asked, ElementsAre(H::DebrisHelper, H::WonderHelper, H::HarvestHelper, H::LibraryHelper));
    ASSERT_EQ(icons.size(), 5u);
    EXPECT_EQ(icons[4].id.Text(), "action_rotate");
    for (const ActionIconData& icon : icons) EXPECT_EQ(icon.ent, &entity);

    GlobalVars::inMapEditorMode = true;
    const auto editorIcons = entity.GetActionIconDataList();
    // Turned off before the checks, because a failing ASSERT leaves the test at once and the flag
    // would stay on for the next one.
    GlobalVars::inMapEditorMode = false;
    ASSERT_EQ(editorIcons.size(), 2u);
    EXPECT_EQ(editorIcons[0].id, "remove");
    EXPECT_TRUE(editorIcons[0].showOnMove);
    EXPECT_TRUE(Make(TagEnum::fruit_tree).GetActionIconDataList().empty());
}

TEST_F(EntityFacadeTest, TheLastThatCanBeCollectedFromDecides) {
    EntityController& entity = Make(TagEnum::cannon);
    Answering<H::HarvestHelper>::can = true;
    EXPECT_FALSE(entity.CanHarvest()) << "generators count for what has levels only";
    Answering<H::WonderHelper>::can = true;
    EXPECT_TRUE(entity.CanHarvest());
    entity.DoHarvest({.single = true, .showParticles = false});
    // Asking CanHarvest records nothing, so these are the calls of DoHarvest alone. The library is
    // called although its switch is off, and the debris helper isn't called.
    EXPECT_THAT(asked, ElementsAre(H::HarvestHelper, H::WonderHelper, H::LibraryHelper));
}

TEST_F(EntityFacadeTest, JobTimes) {
    EntityController& entity = Make(TagEnum::cannon);
    // The library has no queue time yet, so the 5 of a plain job counts.
    EXPECT_EQ(entity.GetJobTimeLeft(), 5);
    Answering<H::LibraryHelper>::can = true;
    EXPECT_EQ(entity.GetJobTimeLeft(), 77) << "research before debris";
    EntityController& tree = Make(TagEnum::fruit_tree);
    EXPECT_EQ(tree.GetJobTimeLeft(), 0);
    // With no job the total is 1 and not 0, so time left divided by total gives 0 instead of a
    // division by zero.
    EXPECT_EQ(tree.GetJobTimeTotal(), 1);
    EXPECT_EQ(tree.GetJobSite().Size(), (engine::Vector3{0.5f, 0.5f, 0.5f}));
}

TEST_F(EntityFacadeTest, FootprintsMayHaveHoles) {
    // Put together by hand because Make adds no IsoBody. The body comes before the controller,
    // which has to find it during its initialization.
    auto* object = engine::SceneObject::Create("template");
    auto* body = object->AddComponent<IsoBody>();
    auto* entity = object->AddComponent<EntityController>();
    ASSERT_TRUE(entity->InitOnceOnCreateNew(TagEnum::cannon));
    ASSERT_EQ(entity->isobody, body);
    // The 2.1 of the definition has become 2.
    EXPECT_EQ(entity->c->isoBodyConfig->box, (engine::Vector3{2, 2, 1}));
    body->box({2, 2, 1});
    body->ForcePosition2({-19.5f, -9.5f, 0});  // columns 10 and 11, rows 20 and 21
    // The holes are at (0,0) and (1,1) of the footprint. Turning mirrors the columns, so they move
    // to (1,0) and (0,1), which in the world is (11,20) and (10,21).
    EXPECT_THAT(*entity->GetGridCodeExclusions(true), ElementsAre(engine::Vector2{10, 21}, engine::Vector2{11, 20}))
        << "turned: it faces e";
    // The four cells of the footprint less the two turned holes.
    EXPECT_THAT(entity->GetBlockedCoordinates(), ElementsAre(engine::Vector2{10, 20}, engine::Vector2{11, 21}));
    // No list at all, as opposed to an empty one, tells that the kind has no such helper.
    EXPECT_EQ(Make(TagEnum::fruit_tree).GetGridCodeExclusions(true), std::nullopt);
}

TEST_F(EntityFacadeTest, PicturesAreNamedAfterLevelAndShape) {
    EXPECT_EQ(Make(TagEnum::wall).GetUIDisplayState(false), "level_0_ne_nw");
    EXPECT_EQ(Make(TagEnum::wall).GetDestroyedState(), "destroyed");
    EXPECT_EQ(Make(TagEnum::fruit_tree).GetDisplayPrefix(false), "");
}

TEST_F(EntityFacadeTest, EffectsAreCountedByName) {
    EntityController& entity = Make(TagEnum::cannon);
    for (int i = 0; i < 2; ++i) entity.TrackParticleEffect(TagEnum::fire);
    entity.UntrackParticleEffect(TagEnum::fire);
    // This effect was not being tracked, so taking it away must leave the total at 1.
    entity.UntrackParticleEffect(TagEnum::destruction);
    EXPECT_EQ(entity.NumParticlesTracked(TagEnum::fire), 1);
    EXPECT_EQ(entity.TotalParticlesTracked(), 1);
}

TEST_F(EntityFacadeTest, IdsAtHomeAndAway) {
    // The battle ids come from a static counter, which must restart for the 0 and 1 expected
    // below.
    EntityController::ResetBattleIds();
    Main::Context().currentPlayState = GamePlayState::Attack_Multi_Player;
    EntityController& first = Make(TagEnum::cannon);
    EntityController& second = Make(TagEnum::cannon);
    first.FinalFactoryCall();
    second.FinalFactoryCall();
    // Away from home the ids begin at 50000. Only the lower bound and the step of one are checked,
    // so the test doesn't depend on how many ids were given out before.
    EXPECT_GE(first.uniqueId(), 50000);
    EXPECT_EQ(second.uniqueId(), first.uniqueId() + 1);
    EXPECT_EQ(first.battleId, 0);
    EXPECT_EQ(second.battleId, 1);
    first.Reset();
    EXPECT_EQ(first.uniqueId(), -1);
    EXPECT_EQ(second.GetNation(), TagEnum::DEFAULT);
    second.OverrideNation(TagEnum::CHINA);
    EXPECT_EQ(second.GetNation(), TagEnum::CHINA);
    // A reset object may be used for another entity, so the overridden nation has to go as well.
    second.Reset();
    EXPECT_EQ(second.GetNation(), TagEnum::DEFAULT);
}

TEST_F(EntityFacadeTest, WithoutTheHelperTheAnswerIsNeutral) {
    EntityController& tree = Make(TagEnum::fruit_tree);
    EXPECT_EQ(tree.GetMaxUpgradeLevel(), 100);
    EXPECT_EQ(tree.GetMaxLevel(), 0);
    EXPECT_EQ(tree.GetWallLevel(), 1);
    EXPECT_EQ(tree.GetWallType(), WallType::NONE);
    EXPECT_EQ(tree.GetFillResource(), TagEnum::OIL);
    EXPECT_EQ(tree.GetTimeUntilCap(), -1);
    EXPECT_EQ(tree.GetUIScaleInfo(), 1.5f);
    EXPECT_EQ(tree.GetEntityColor(), (engine::Color{0, 0, 0, 0}));
    EXPECT_TRUE(tree.HasCitizenAttackFinishedHunt(3));
    EXPECT_TRUE(tree.IsInLowestEntitiesSelection());
    EXPECT_TRUE(tree.GetGroupObjects().empty());
    // There is no trap here; the call only has to return.
    tree.DisarmTrap();
}

TEST_F(EntityFacadeTest, ALineThatComesFromTheInventoryIsNotBought) {
    EntityController& wall = Make(TagEnum::wall);
    EXPECT_TRUE(wall.IsDraggablePurchase());
    // The claim suspends the purchase, though the wall still has its draggablePurchaseHelper.
    // Reset ends both the claim and the drag.
    wall.StartInventoryClaim();
    EXPECT_FALSE(wall.IsDraggablePurchase());
    wall.SetDragger({4, 5, 0});
    EXPECT_TRUE(wall.IsDragging());
    wall.Reset();
    EXPECT_FALSE(wall.IsDragging()) << "the next use is another wall";
    EXPECT_TRUE(wall.IsDraggablePurchase());
}

TEST_F(EntityFacadeTest, TwoObjectsMayBeTheSameEntity) {
    SmallerDictionary<EntityController::Ref, int, IdEqualityComparer> sources;
    EntityController& entity = Make(TagEnum::cannon);
    EntityController& loadedAnew = Make(TagEnum::cannon);
    entity.SetUniqueId(17);
    sources.Set(EntityController::Ref(&entity), 1);
    // A new entity has the id -1 after its reset, so it doesn't match 17 yet. Once the ids agree
    // the key is found, though the two pointers differ.
    EXPECT_FALSE(sources.ContainsKey(&loadedAnew));
    loadedAnew.SetUniqueId(17);
    EXPECT_TRUE(sources.ContainsKey(&loadedAnew));
}

}  // namespace
}  // namespace game
