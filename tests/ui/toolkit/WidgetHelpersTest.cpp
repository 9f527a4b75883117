/*
 * Tests small helpers for buttons, fades, parenting, clip callbacks and particle effects. Timed
 * effects are started, given time with Wait and judged by their state or by the callbacks that
 * came. For click handlers and fades, a second call on the same object replaces the first instead
 * of adding to it.
 */
#include "engine/Animation.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/Sprite.h"
#include "engine/ui/Widgets.h"
#include "presentation/sprites/UtilSprites.h"
#include "ui/WindowsFixture.h"
#include "ui/toolkit/UIBehaviours.h"
#include "ui/toolkit/UIMultistateImageButton.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

using WidgetHelpersTest = WindowsTest;

TEST_F(WidgetHelpersTest, AGreyButtonIsStillClicked) {
    auto* button = Build("button buy 200x80\n")->GetComponent<engine::Button>();
    int clicks = 0;
    Util::SetOnClick(&button->Object(), {this, [&clicks](engine::SceneObject*) { clicks += 10; }});
    // Same owner and same button, so this handler takes the first one's place: one tap counts 1,
    // not 11.
    Util::SetOnClick(&button->Object(), {this, [&clicks](engine::SceneObject*) { ++clicks; }});
    Util::EnableButton(button, true, Util::ButtonColor::Red);
    // Grey for an enabled button leaves the red picture as it was.
    Util::EnableButton(button, true, Util::ButtonColor::Grey);
    EXPECT_EQ(button->target->SpriteName(), "ButtonRed");
    Util::EnableButton(button, false, Util::ButtonColor::Red);
    Tap({0, 0});
    EXPECT_EQ(button->target->SpriteName(), "ButtonDEAD");
    EXPECT_EQ(clicks, 1);
}

TEST_F(WidgetHelpersTest, APictureThatTakesNoTouchesLooksLocked) {
    engine::SceneObject* object =
        Build("image step touch with=UIMultistateImageButton normal=a locked=b completed=c\n");
    auto* button = object->GetComponent<UIMultistateImageButton>();
    button->state(UIMultistateImageButton::ImageButtonState::COMPLETED);
    EXPECT_EQ(button->target->SpriteName(), "c");
    // The completed state is kept while the locked picture covers it, and shows again when the
    // button is enabled.
    button->isEnabled(false);
    EXPECT_EQ(button->target->SpriteName(), "b");
    button->isEnabled(true);
    EXPECT_EQ(button->target->SpriteName(), "c");
}

TEST_F(WidgetHelpersTest, OfTwoFadesOnlyTheLaterEnds) {
    auto& widget = *Build("group faded alpha=0.8\n")->GetComponent<engine::Widget>();
    engine::SceneObject& sprite = *engine::SceneObject::Create("sprite");
    std::string ends;
    // There is no sprite yet to fade, and this callback is expected not to run.
    Util::FadeOut(sprite, 0.1f, [&ends] { ends += "without a sprite "; });
    sprite.AddComponent<engine::Sprite>();
    for (const char* name : {"first", "second"}) {
        Util::FadeOut(widget, 0.3f, [&ends, name] { ends += std::string(name) + " widget "; });
        // The second round drops the first fades without running their callbacks. The widget's
        // fade ends after 0.3 and the sprite's after 0.5, which gives the order of the text.
        Util::FadeOut(sprite, 0.5f, [&ends, name] { ends += std::string(name) + " sprite"; });
    }
    EXPECT_FLOAT_EQ(widget.GetAlpha(), 0.8f);
    Wait(0.7);
    EXPECT_EQ(ends, "second widget second sprite");
    widget.SetAlpha(1);
    // Starts from 0 although the alpha was just 1, and stops at 0.5 instead of going on to full.
    Util::FadeInSpecific(widget, 0.5f, 0.3f);
    EXPECT_EQ(widget.GetAlpha(), 0);
    Wait(0.5);
    EXPECT_EQ(widget.GetAlpha(), 0.5f);
}

TEST_F(WidgetHelpersTest, ChildrenComeNearerAndGoAtTheEndOfTheFrame) {
    engine::SceneObject* parent = engine::SceneObject::Create("parent");
    parent->SetLocalPosition({10, 20, 0});
    for (int i = 0; i < 3; ++i) Util::Parent(engine::SceneObject::Create("child"), parent);
    EXPECT_EQ(parent->Child(2)->LocalPosition().XY(), engine::Vector2{});
    EXPECT_FLOAT_EQ(parent->Child(2)->Position().z, -0.003f);
    // With true the change shows at once, here from three children to two. The call without it
    // leaves them counted until the frame ends.
    Util::DestroyChildren(*parent, true, 2);
    EXPECT_EQ(parent->ChildCount(), 2);
    Util::DestroyChildren(*parent);
    EXPECT_EQ(parent->ChildCount(), 2);
    Frame();
    EXPECT_EQ(parent->ChildCount(), 0);
}

TEST_F(WidgetHelpersTest, AClipTellsItsEnd) {
    engine::SceneObject* object = Build("group crafted with=UIAnimationController\n");
    auto* animation = object->AddComponent<engine::Animation>();
    // Only the marker named OnAnimationComplete counts, at 0.8. The one at 0.2 has passed by the
    // first check and calls nothing.
    animation->AddClip(std::make_shared<const engine::AnimationClip>(engine::AnimationClip{
        .name = "craft", .length = 1, .markers = {{0.2f, "spark"}, {0.8f, "OnAnimationComplete"}}}));
    int ends = 0;
    object->GetComponent<UIAnimationController>()->Init([&ends] { ++ends; });
    animation->Play("craft");
    Wait(0.5);
    EXPECT_EQ(ends, 0);
    Wait(0.7);
    EXPECT_EQ(ends, 1);
}

TEST_F(WidgetHelpersTest, AnEffectJoinsAnotherInStep) {
    const auto makeEffect = [] {
        return engine::SceneObject::Create("effect")->AddComponent<engine::ParticleEmitter>(
            engine::ParticleSettings{.duration = 10});
    };
    auto* both = engine::SceneObject::Create("both")->AddComponent<UIParticleSynchronizer>();
    both->Source = makeEffect();
    both->Target = makeEffect();
    both->Play();
    Wait(0.5);
    both->Play();
    EXPECT_GT(both->Target->PlaybackTime(), 0.4f) << "alone it goes on where it is";
    // The source starts half a second behind the target, so the next Play has to move the target
    // back to match it.
    both->Source->Play();
    Wait(1);
    both->Play();
    EXPECT_NEAR(both->Target->PlaybackTime(), both->Source->PlaybackTime(), 0.001f);
}

}  // namespace
}  // namespace game
