/*
 * Tests how a pooled copy of a template passes between the objects that show it, and how animation
 * clips are played by enum value. A PooledTemplateInstance gets its copy when its owner is shown
 * and gives it up a little after the owner is hidden, not at once. The fixture installs an
 * application component in the global hook for the length of a test.
 */
#include "core/ApplicationHooks.h"
#include "presentation/sprites/LegacyAnimationPlayer.h"
#include "ui/WindowsFixture.h"
#include "ui/toolkit/GameObjectPool.h"
#include "ui/toolkit/PooledTemplateInstance.h"

namespace game {
namespace {

class PooledTemplatesTest : public WindowsTest {
  protected:
    void SetUp() override {
        WindowsTest::SetUp();
        application = Build("group application\n")->AddComponent<Runner>();
        Application().GetInstance = [this] { return static_cast<engine::Component*>(application); };
    }
    void TearDown() override {
        // The hook holds this fixture, so it has to be replaced before the fixture is gone.
        Application().GetInstance = [] { return nullptr; };
        GameObjectPool::ResetPools(GameObjectPool::Category::UI_FX);
        WindowsTest::TearDown();
    }
    struct Runner : engine::Component {};
    Runner* application = nullptr;
};

TEST_F(PooledTemplatesTest, ACopyServesWhoIsShown) {
    engine::SceneObject *first = Build("group first\n"), *second = Build("group second\n");
    int setups = 0;
    const auto show = [&](engine::SceneObject& owner) {
        // The owner is off while the component gets its bundle name and setup action, since
        // switching it on is what fetches the copy.
        owner.SetActive(false);
        auto* pooled = owner.AddComponent<PooledTemplateInstance>();
        pooled->UIBundleName = "LoadingSnakeWin";
        pooled->SetupAction = [&setups](engine::SceneObject&) { ++setups; };
        owner.SetActive(true);
        return pooled;
    };
    auto* shown = show(*first);
    engine::SceneObject* copy = shown->GetExistingInstance();
    ASSERT_TRUE(copy);
    first->SetActive(false);
    first->SetActive(true);
    Wait(0.1);
    EXPECT_EQ(shown->GetExistingInstance(), copy) << "hidden and shown within a frame";
    first->SetActive(false);
    Wait(0.1);
    EXPECT_FALSE(shown->GetExistingInstance());
    EXPECT_EQ(show(*second)->GetExistingInstance(), copy);
    // One setup for each owner that got the copy; the quick hide and show didn't cost another.
    EXPECT_EQ(setups, 2);
    first->SetActive(true);
    EXPECT_NE(shown->GetExistingInstance(), copy);
}

TEST_F(PooledTemplatesTest, ClipsPlayByNumberAloneOrTogether) {
    enum class Clip { RISE, GROW };
    const auto make = [](const char* name, engine::AnimationClip::Property property) {
        engine::AnimationClip clip;
        clip.name = name;
        clip.length = 1;
        clip.tracks.push_back({"", property, {{0, 0}, {1, 10}}});
        return std::make_shared<const engine::AnimationClip>(clip);
    };
    for (const bool together : {false, true}) {
        engine::SceneObject* object = Build("group moved\n");
        auto* animation = object->AddComponent<engine::Animation>();
        animation->AddClip(make("rise", engine::AnimationClip::Property::Y));
        animation->AddClip(make("grow", engine::AnimationClip::Property::ScaleX));
        LegacyAnimationPlayer<Clip> player(*animation, together);
        player.PlayAnimation(Clip::RISE);
        Wait(0.5);
        EXPECT_EQ(player.PlayFromStart(Clip::GROW), "grow");
        const float before = object->LocalPosition().y;
        Wait(0.2);
        // Together, the rise goes on beside the grow; alone, the grow has stopped it and y stands
        // still.
        EXPECT_EQ(object->LocalPosition().y > before, together);
        player.Stop(Clip::GROW, true);
        // Stopping with true puts the clip back to its start, where the scale is 0.
        EXPECT_EQ(object->LocalScale().x, 0);
    }
}

}  // namespace
}  // namespace game
