/*
 * Checks which frame, flip and alpha an entity's sprites show while its display changes state,
 * fades or goes back to a pool. Tests create an entity, change its display state, move tweens
 * forward by hand and then read the sprite hanging under the display. Entities and sprites are
 * reused after dismissal, so some tests keep a pointer across it and check that the next user
 * finds the same object with neutral values. The last test carries the same pictures over to a UI
 * widget.
 */
#include "engine/Tween.h"
#include "engine/graphics/Sprite.h"
#include "presentation/PresentationFixture.h"
#include "presentation/display/DisplayStateHelper.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/sprites/ConvertedUISprite.h"

namespace game {
namespace {

struct SpritesTest : PresentationFixture {
    // Searches the direct children of the display and gives the first match, or null while no
    // state has built a body. The turret test asks for a plain Sprite instead of the default
    // animated one.
    template <class Sprite = engine::AnimatedSprite>
    static Sprite* BodyOf(const EntityController& entity) {
        for (const engine::SceneObject* child : entity.display->display->Children())
            if (auto* sprite = child->GetComponent<Sprite>()) return sprite;
        return nullptr;
    }
    // A fresh soldier has no body, so the walk state is set here before callers ask BodyOf for
    // one.
    EntityController& Walker() {
        EntityController& unit = Create(TagEnum::soldier);
        unit.display->ChangeCitizenDisplayState(TagEnum::walk);
        return unit;
    }
    static void Tweens(float seconds) { engine::Tween::Update(seconds, seconds); }
};

TEST_F(SpritesTest, AWalkerKeepsItsStepWhenItTurns) {
    EntityController& unit = Walker();
    engine::AnimatedSprite* body = BodyOf(unit);
    ASSERT_TRUE(body);
    // Step 1 is not the start of the clip, so a restart by the next state change would show.
    body->PlayFrom("walk_se", 1);
    unit.display->ChangeCitizenDisplayState(TagEnum::walk);
    EXPECT_EQ(body->PreviousFrame(), 1) << "nothing is new";
    // The turn swaps the clip but not the rhythm: step 1 of walk_se is followed by step 2 of
    // walk_ne, here flipped to face the other way.
    unit.ForceDirection({0, 1, 0});
    unit.display->ChangeCitizenDisplayState(TagEnum::walk);
    EXPECT_EQ(body->CurrentClip()->name, "walk_ne");
    EXPECT_EQ(body->PreviousFrame(), 2);
    EXPECT_EQ(body->Scale().x, -1);
}

TEST_F(SpritesTest, AUnitAppearsWholeWhereAnotherWasVanishing) {
    EntityController& unit = Walker();
    const engine::AnimatedSprite* body = BodyOf(unit);
    // The unit leaves after 0.2 s, in the middle of the fade, so this callback must stay silent
    // even when the tweens run on later.
    unit.display->FadeOut([] { FAIL() << "it has left"; });
    unit.display->DoWarpOutTween();
    Tweens(0.2f);
    unit.display->OnRemovedFromSimulation();
    EntityFactory::DismissObject(unit);

    // The pool has to return the same entity and body, or the checks below would look at an object
    // that never faded.
    ASSERT_EQ(&Walker(), &unit);
    ASSERT_EQ(BodyOf(unit), body);
    // Two more seconds give a leftover fade or warp time to show itself as a wrong alpha or scale.
    Tweens(2);
    EXPECT_EQ(body->GetAlpha(), 1);
    EXPECT_EQ(unit.display->display->LocalScale().x, 1);
}

TEST_F(SpritesTest, AFadeEndsAlsoWhenTheBodyChanges) {
    EntityController& unit = Create(TagEnum::soldier);
    int ended = 0;
    // Without a body the fade ends inside the call, so nobody waits for a callback that has
    // nothing to run on.
    unit.display->FadeOut([&] { ++ended; });
    EXPECT_EQ(ended, 1) << "there is no body yet";
    unit.display->ChangeCitizenDisplayState(TagEnum::walk);
    unit.display->FadeOut([&] { ++ended; });
    Tweens(0.5f);
    // The body changes 0.5 s into the fade. After another 0.6 s the callback has run once more,
    // which makes 2 with the immediate one.
    unit.display->displayStateHelper->Reset();
    unit.display->ChangeCitizenDisplayState(TagEnum::idle);
    Tweens(0.6f);
    EXPECT_EQ(ended, 2);
    // A new tint with full alpha must not bring back a body that has faded out.
    unit.display->EntityColor({1, 0, 0, 1});
    EXPECT_EQ(BodyOf(unit)->GetAlpha(), 0);
}

TEST_F(SpritesTest, APoolHandsOutNothingOfItsLastUser) {
    // Leaves a used sprite behind before the tower asks for its own.
    EntityFactory::DismissSprite(*EntityFactory::createSpriteByConfig("lost"));
    EntityController& tower = Create(TagEnum::cannon);
    tower.display->changeState("level_1", {.mirrored = true});
    const auto* sprite = tower.display->GetDisplayChild("default")->GetComponentInChildren<engine::Sprite>();
    ASSERT_TRUE(sprite) << "an image without a picture doesn't spoil its collection";
    EXPECT_EQ(sprite->Scale().x, -1);
    // The sprite goes back to the pool flipped, with scale -1. The next request gets the same
    // object, and its scale must be 1 again.
    tower.display->RemoveCurrentState();
    EXPECT_EQ(EntityFactory::createSpriteByConfig("tower"), &sprite->Object());
    EXPECT_EQ(sprite->Scale().x, 1);
}

TEST_F(SpritesTest, EachChildKnowsWhetherItIsMirrored) {
    Display& display = *Create(TagEnum::cannon).display;
    display.changeState("level_1", {.mirrored = true});
    display.ChangeSecondaryState("level_1");
    // The state name is the same as before and just the mirror flag differs, so the flag has to be
    // compared per child, even after a secondary state came in between.
    display.changeState("level_1");
    EXPECT_EQ(display.GetDisplayChild("default")->GetComponentInChildren<engine::Sprite>()->Scale().x, 1);
}

TEST_F(SpritesTest, ATurretTurnsOnTopOfItsBuilding) {
    using enum TagEnum;
    EntityController& tower = Create(cannon);
    // Frame and flip together make a direction: sw is gun_7SW with scale -1, ne is gun_3NW with
    // scale 1.
    tower.display->ChangeRotatingShooterDisplayState(idle, sw);
    const auto* gun = BodyOf<engine::Sprite>(tower);
    ASSERT_TRUE(gun);
    EXPECT_EQ(gun->CurrentFrame()->name, "gun_7SW");
    EXPECT_EQ(gun->Scale().x, -1);
    tower.display->ChangeRotatingShooterDisplayState(idle, ne);
    EXPECT_EQ(gun->CurrentFrame()->name, "gun_3NW");
    EXPECT_EQ(gun->Scale().x, 1);
    EXPECT_EQ(gun->Object().LocalPosition(), IsoTransform::iso2Screen({0, 0, -1}) + engine::Vector3(0, 0, 399.99f));
    // The gun is switched off rather than destroyed, so the pointer can still be read.
    tower.display->ChangeRotatingShooterDisplayState(none, ne);
    EXPECT_FALSE(gun->Object().IsActiveSelf());
}

TEST_F(SpritesTest, WindowsShowSpritesOfTheWorld) {
    auto* widget = engine::SceneObject::Create("picture")->AddComponent<ConvertedUISprite>();
    ASSERT_TRUE(SpriteConversionMgr::GetUISprite("flag", *widget));
    EXPECT_EQ(widget->SpriteName(), "step_0");
    const engine::AtlasPtr atlas = widget->GetAtlas();
    ASSERT_TRUE(SpriteConversionMgr::GetUISprite(SpriteConfig{SpriteType::Fixed, "drawn", "gun_7SW"}, *widget));
    EXPECT_EQ(widget->GetAtlas(), atlas);
    // A failed request returns false and leaves the widget as it was, which the name check after
    // the loop proves.
    for (const char* id : {"sparks", "lost", "unknown"}) EXPECT_FALSE(SpriteConversionMgr::GetUISprite(id, *widget));
    EXPECT_EQ(widget->SpriteName(), "gun_7SW");

    EXPECT_EQ(widget->LocalRect().height, widget->Height());
    widget->UsesKitMesh(true);
    EXPECT_EQ(widget->LocalRect().y, -5);
    const auto unit = ConfigMgr::GetCitizenSpriteConfig(TagEnum::Male, 1, TagEnum::MED, TagEnum::idle, TagEnum::se);
    ASSERT_TRUE(SpriteConversionMgr::GetUISprite(*unit, *widget));
    EXPECT_EQ(widget->SpriteName(), "step_2");

    // Clearing makes the next request build another atlas, while the widget keeps the frame it
    // already has.
    SpriteConversionMgr::ClearCache();
    EXPECT_NE(SpriteConversionMgr::GetUIAtlas("drawn"), atlas);
    EXPECT_TRUE(widget->Frame()) << "what is shown stays";
}

}  // namespace
}  // namespace game
