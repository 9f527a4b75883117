/*
 * Checks how entities look: which sprites a state builds, and how shadows, footprints, colours,
 * discs and directions follow what happens to the entity. Most tests create an entity through the
 * fixture, call its Display or a helper and then read the scene objects below it, comparing
 * pointers where a sprite must be kept rather than rebuilt. Others cover the factory's pool, which
 * hands the same object out again, so nothing of its former use may remain. The last two tests
 * need no entity and check a plain calculation and the reading of a config.
 */
#include "presentation/display/Display.h"

#include "app/Main.h"
#include "core/io/JsonValue.h"
#include "engine/Scene.h"
#include "engine/graphics/Sprite.h"
#include "engine/ui/Image.h"
#include "presentation/PresentationFixture.h"
#include "presentation/display/DisplayConfig.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/display/RenderComponents.h"
#include "presentation/display/UtilDirections.h"
#include "presentation/effects/Blinkers.h"
#include "presentation/sprites/UtilSprites.h"
#include "ui/overlays/UtilArrows.h"
#include "world/buildings/Weakening.h"

namespace game {
namespace {

struct DisplayTest : PresentationFixture {};

TEST_F(DisplayTest, BuildsTheSpritesOfAStateOnce) {
    EntityController& house = Create(TagEnum::house);
    Display& display = *house.display;
    display.changeState("level_1");
    const engine::SceneObject* child = display.GetDisplayChild("default");
    ASSERT_EQ(child->ChildCount(), 2);
    EXPECT_FLOAT_EQ(child->Child(0)->LocalPosition().z, 400);
    EXPECT_FLOAT_EQ(child->Child(1)->LocalPosition().z, 820 - 0.01f);
    const engine::SceneObject* sprite = child->Child(0);
    // Asking for the state already shown must keep the sprites: the same pointer proves that
    // nothing was built again.
    display.changeState("level_1");
    EXPECT_EQ(child->Child(0), sprite);

    // A secondary state has a child of its own and leaves the default sprites alone, but GetState
    // reports it until the next changeState.
    display.ChangeSecondaryState("construction");
    EXPECT_EQ(display.GetState(), "construction");
    EXPECT_EQ(display.GetDisplayChild("secondary")->ChildCount(), 1);
    EXPECT_EQ(child->ChildCount(), 2);

    display.changeState("level_2");
    ASSERT_EQ(child->ChildCount(), 1);
    EXPECT_EQ(child->Child(0)->LocalPosition().XY(), IsoTransform::iso2Screen({1.5f, -2, 0}).XY());

    // For a state that the config doesn't know, the old sprites go, the name is still taken over
    // and the log tells of it.
    display.changeState("level_9");
    EXPECT_EQ(child->ChildCount(), 0);
    EXPECT_EQ(display.GetState(), "level_9");
    EXPECT_TRUE(HasLine("Display.changeState:error for entity: house displayname: default state: level_9"));
}

TEST_F(DisplayTest, PooledEntitiesComeBackFresh) {
    EntityController& house = Create(TagEnum::house);
    const engine::Ref<EntityController> held(&house);
    house.display->changeState("level_1");
    // Hiding, selecting and dropping the sprites each leave a trace that the next user of the
    // pooled object mustn't see.
    house.display->HideForMapEditor();
    house.display->SetSelectMode(true);
    house.display->DismissSprites();
    const int built = EntityFactory::CreateNewEntityCount();
    EntityFactory::DismissObject(house);
    // The second dismissal is only logged. Were the house pooled twice, two later calls of Create
    // would get the same object.
    EntityFactory::DismissObject(house);
    EXPECT_TRUE(HasLine("re-pooling house"));
    EXPECT_EQ(EntityFactory::PooledEntities(TagEnum::house), 1);
    // The object lives on in the pool, yet a reference from before the dismissal counts as empty,
    // so nobody holds on to a house that has become another one.
    EXPECT_FALSE(held);

    EXPECT_EQ(&Create(TagEnum::house), &house);
    EXPECT_EQ(EntityFactory::CreateNewEntityCount(), built);
    EXPECT_FALSE(house.display->IsHidden());
    house.display->changeState("level_1");
    const auto* blinker = house.display->GetDisplayChild("default")->GetComponent<Blinker2>();
    EXPECT_TRUE(!blinker || !blinker->IsEnabled());

    EntityFactory::AllocateEntityPool(TagEnum::house, 3);
    // The number is the size the pool should at least have, not an amount to add: 3 and then 2
    // leave 3 entities.
    EntityFactory::AllocateEntityPool(TagEnum::house, 2);
    EXPECT_EQ(EntityFactory::PooledEntities(TagEnum::house), 3);
}

TEST_F(DisplayTest, NothingBlinksAfterABattleThatEndedWhileItWasWeakened) {
    EntityController& house = Create(TagEnum::house);
    Weakening weakening(house);
    weakening.Start(10, 50);
    const auto* blinker = house.display->display->GetComponent<Blinker2>();
    ASSERT_TRUE(blinker && blinker->IsEnabled());
    // Reset ends the effect before its time. The blinker is only disabled, so the pointer from
    // above can still be read.
    weakening.Reset();
    EXPECT_FALSE(blinker->IsEnabled());
}

TEST_F(DisplayTest, AnArrowGoesWithWhatItPointsAt) {
    EntityController& soldier = Create(TagEnum::soldier);
    const engine::SceneObject* arrow = Util::BounceArrowOnObject(soldier);
    ASSERT_TRUE(arrow);
    soldier.ForcePosition({4, 7, 0});
    // The arrow takes over the new position when the scene runs a frame, not in ForcePosition
    // itself. Only x and y are compared, as depth may differ.
    engine::Scene::RunFrame();
    EXPECT_EQ(arrow->LocalPosition().XY(), IsoTransform::iso2Screen({4, 7, 0}).XY());
}

TEST_F(DisplayTest, AFootprintShowsTheCellsThatCount) {
    EntityController& house = Create(TagEnum::house);
    house.display->SetMoveMode(true);
    const engine::SceneObject* grid = house.display->display->FindChild("footprint_grid");
    ASSERT_TRUE(grid);
    EXPECT_EQ(grid->ChildCount(), 3 * 2);
    house.display->SetMoveMode(false);
    EXPECT_FALSE(house.display->isInMoveMode());

    house.display->changeState("grid");
    const engine::SceneObject* child = house.display->GetDisplayChild("default");
    ASSERT_EQ(child->ChildCount(), 2) << "the grid goes with its state";
    EXPECT_EQ(child->Child(1)->ChildCount(), 25);
    house.display->RemoveCurrentState();
    // Removed sprites are marked first and are still children here, which is why the old child can
    // be asked.
    EXPECT_TRUE(child->Child(0)->IsDying());
}

TEST_F(DisplayTest, AShadowChangesWithItsPictureOnly) {
    EntityController& soldier = Create(TagEnum::soldier);
    soldier.display->OnAddedToSimulation();
    const engine::SceneObject* sprite = soldier.display->shadowSprite.Get();
    ASSERT_TRUE(sprite);
    // Nothing about the picture has changed, so the shadow is looked at again but its sprite is
    // kept.
    soldier.display->InvalidateShadow();
    EXPECT_EQ(soldier.display->shadowSprite, sprite);
    EXPECT_FLOAT_EQ(sprite->LocalPosition().z, 450);
}

TEST_F(DisplayTest, InterruptionsEndWhereTheFirstBegan) {
    using enum TagEnum;
    EntityController& unit = Create(soldier);
    unit.ChangeDisplayState(walk);
    unit.DoInteruptingAnimation(celebrate, 5);
    // Interrupts an interruption. The action to return to must stay the one from before celebrate,
    // or the unit would be left celebrating when salute is cancelled.
    unit.DoInteruptingAnimation(salute, 5);
    EXPECT_TRUE(unit.isInAnimationInterrupt);
    EXPECT_EQ(unit.currentDisplayAction, salute);
    unit.CancelInterruptingAnimation_EndWithCurrentAction();
    EXPECT_FALSE(unit.isInAnimationInterrupt);
    EXPECT_EQ(unit.currentDisplayAction, unit.GetLastDisplayStateAction());
    EXPECT_NE(unit.currentDisplayAction, celebrate);
}

TEST_F(DisplayTest, ADamagedRecordCostsItsEntityOnly) {
    const auto record = [](const char* places) {
        return JsonValue::MakeMap(
            {{"entityId", "house"},
             {"components", JsonValue::MakeList({JsonValue::MakeMap({{"componentType", "I2"}, {"data", places}})})}});
    };
    // The two records differ in the data of their I2 component only; the second can't be read.
    const JsonValue good = record("PwHA"), damaged = record("P*");
    EXPECT_NE(EntityFactory::CreateEntityByConfig(TagEnum::house, player, &good), nullptr);
    EXPECT_EQ(EntityFactory::CreateEntityByConfig(TagEnum::house, player, &damaged), nullptr);
    // The entity that was begun for the damaged record has gone back to the pool; the good one is
    // in use and isn't counted.
    EXPECT_EQ(EntityFactory::PooledEntities(TagEnum::house), 1);
}

TEST_F(DisplayTest, FacesTheWayThatItHasPicturesFor) {
    struct Case {
        engine::Vector3 facing;
        TagEnum diagonal, eight, sixteen;
    };
    using enum TagEnum;
    // Grid axes run diagonally on the screen: (1, 0) faces ne and (1, 1) faces n. With only the
    // diagonal pictures, n and w fall back to nw, e and s to se. The facings are all multiples of
    // 45 degrees, so sixteen directions give the same answer as eight.
    const Case cases[] = {{{1, 0, 0}, ne, ne, ne}, {{0, 1, 0}, nw, nw, nw}, {{1, 1, 0}, nw, n, n},
                          {{1, -1, 0}, se, e, e},  {{-1, 1, 0}, nw, w, w},  {{-1, -1, 0}, se, s, s},
                          {{0, -1, 0}, se, se, se}};
    for (const Case& c : cases) {
        EXPECT_EQ(Util::GetDirectionFromV3(c.facing, false, false, false), c.diagonal) << c.facing.x << c.facing.y;
        EXPECT_EQ(Util::GetDirectionFromV3(c.facing, true, true, false), c.eight) << c.facing.x << c.facing.y;
        EXPECT_EQ(Util::GetDirectionFromV3(c.facing, true, true, true), c.sixteen) << c.facing.x << c.facing.y;
    }
    // A turn goes by one step of the sixteen: from n towards e that is n_ne. For the opposite
    // direction, where both ways are equally long, it goes by the west.
    EXPECT_EQ(Display::GetSmoothedDirectionName(n, e), n_ne);
    EXPECT_EQ(Display::GetSmoothedDirectionName(n, s), nw_n);
    EXPECT_EQ(Display::GetSmoothedDirectionName(nw_n, n_ne), n);
}

TEST_F(DisplayTest, ColoursDontUndoEachOther) {
    engine::SceneObject* sprite = engine::SceneObject::Create("sprite");
    auto* look = sprite->AddComponent<SpriteLook>();
    auto* picture = sprite->AddComponent<engine::Sprite>();
    look->overlay = Display::COLOR_WEAKEN_OVERLAY;
    Util::ChangeBrightness(sprite, 0.5f);
    // Half of the overlay's red, which is about 0.514.
    EXPECT_NEAR(picture->GetColor().r, 0.257f, 1e-3f);
    Util::ChangeAlpha(sprite, 0.4f);
    // Brightness is worked out from the overlay, not from the colour now shown; otherwise the
    // earlier 0.5 would stay in the result.
    Util::ChangeBrightness(sprite, 1);
    EXPECT_EQ(picture->GetColor(), Display::COLOR_WEAKEN_OVERLAY);
    EXPECT_EQ(picture->Glow().r, 0);
    // Above 1 the colour stays at the overlay and the rest goes into the glow, which was 0 before.
    Util::ChangeBrightness(sprite, 1.3f);
    EXPECT_EQ(picture->GetColor(), Display::COLOR_WEAKEN_OVERLAY);
    EXPECT_GT(picture->Glow().r, 0.2f);
}

TEST_F(DisplayTest, ADiscShowsForWhomATroopFights) {
    EntityController& soldier = Create(TagEnum::soldier);
    // Looked up anew each time, since the disc comes with EntityColor and goes with OnDeath.
    const auto disc = [&soldier] { return soldier.display->display->GetComponentInChildren<engine::Sprite>(true); };
    Main::SetCurrentPlayState(GamePlayState::Attack_Single_Player);
    soldier.display->EntityColor({1, 0, 0, 1});
    ASSERT_TRUE(disc());
    EXPECT_EQ(disc()->GetColor(), engine::Color(1, 0, 0, 1));
    soldier.display->EntityColor({0, 0, 1, 1});
    EXPECT_EQ(disc()->GetColor(), engine::Color(0, 0, 1, 1));
    soldier.display->OnDeath();
    EXPECT_FALSE(disc());

    Main::SetCurrentPlayState(GamePlayState::Home);
    soldier.display->EntityColor({0, 0, 1, 1});
    EXPECT_FALSE(disc());
}

TEST_F(DisplayTest, APictureShowsWhenNobodyHidesIt) {
    engine::SceneObject* object = engine::SceneObject::Create("picture");
    const auto* picture = object->AddComponent<engine::Sprite>();
    auto* asset = object->AddComponent<Asset>();
    // A Show without a Hide before it isn't saved up. After it, two calls of Hide need two of
    // Show: the first leaves the picture hidden, the second brings it back.
    asset->Show();
    EXPECT_TRUE(picture->IsVisible());
    asset->Hide();
    asset->Hide();
    asset->Show();
    EXPECT_FALSE(picture->IsVisible());
    asset->Show();
    EXPECT_TRUE(picture->IsVisible());
}

TEST_F(DisplayTest, ParticlesStayBesideTheirWidget) {
    engine::SceneObject* object = engine::SceneObject::Create("effect");
    auto* widget = engine::SceneObject::Create("widget")->AddComponent<engine::Widget>();
    widget->SetDepth(7);
    auto* modifier = object->AddComponent<RenderQueueModifier>();
    modifier->m_target = widget;
    modifier->Init();
    // Each call works the depth out again from the widget's 7: one above it by default, one below
    // for BACK.
    modifier->LateUpdate(0);
    EXPECT_EQ(object->GetComponent<engine::DrawableHost>()->Depth(), 8);
    modifier->m_type = RenderQueueModifier::RenderType::BACK;
    modifier->LateUpdate(0);
    EXPECT_EQ(object->GetComponent<engine::DrawableHost>()->Depth(), 6);
}

TEST(Blinker2Test, GoesUpAndDown) {
    // At 1.25 waves a second one wave takes 0.8 seconds: lowest at 0, highest at 0.4 and back at
    // the lowest at 0.8.
    EXPECT_FLOAT_EQ(Blinker2::Wave(0, 1.25f, 0.66f, 1), 0.66f);
    EXPECT_FLOAT_EQ(Blinker2::Wave(0.4, 1.25f, 0.66f, 1), 1);
    EXPECT_NEAR(Blinker2::Wave(0.8, 1.25f, 0.66f, 1), 0.66f, 1e-5f);
}

TEST(DisplayConfigTest, ChoosesShadowsByLevel) {
    pugi::xml_document xml;
    xml.load_string(R"(<component shadow="1" eastWestAssets="perhaps"><shadowAssets>
        <shadow level="2" shadowAsset="A"/><shadow level="5" shadowAsset="B"/><shadow level="5" shadowAsset="C"/>
        <shadow shadowAsset="never"/></shadowAssets></component>)");
    BXmlDocument document;
    document.Load(xml);
    const DisplayConfig config(document.Root());
    // Even a word like "perhaps" switches the flag on.
    EXPECT_TRUE(config.eastWestAssets);
    // The highest level not above the asked one wins: 4 gets the shadow of level 2, and 1 gets
    // none. Of two entries for level 5 the first counts, and the entry without a level isn't
    // chosen for any of the three.
    EXPECT_EQ(config.GetShadow(1), "");
    EXPECT_EQ(config.GetShadow(4), "A");
    EXPECT_EQ(config.GetShadow(7), "B");
}

}  // namespace
}  // namespace game
