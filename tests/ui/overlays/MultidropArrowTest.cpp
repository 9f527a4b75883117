/*
 * Starts a purchase, surrounds the building being placed with arrows, taps each of them and then
 * cancels. The arrows hang below the placed building and are looked up again through its children,
 * before and after the cancel.
 */
#include "world/market/windows/MultidropArrow.h"

#include <set>

#include "app/Main.h"
#include "app/MainContext.h"
#include "engine/ui/Templates.h"
#include "presentation/PresentationFixture.h"
#include "presentation/input/InputHandler.h"
#include "world/market/ItemPurchaser.h"

namespace game {
namespace {

struct MultidropArrowTest : PresentationFixture {
    MultidropArrowTest() {
        engine::Templates::SetFolder(SOURCE_DIR "/data/ui");
        Main::Context().pm = PlayerModel::CreateForLocalPlayer();
    }
    ~MultidropArrowTest() override {
        Main::ResetContext();
        engine::Templates::SetFolder("");
    }
};

TEST_F(MultidropArrowTest, FourSurroundThePlacementUntilItIsCancelled) {
    ItemPurchaser purchaser;
    ASSERT_TRUE(purchaser.StartPurchase(TagEnum::house, true));
    purchaser.CreateMultidropArrows();
    // A Ref turns null when its object is destroyed, so the lookup below still works if the cancel
    // takes the building away.
    const engine::Ref<engine::SceneObject> placed(&purchaser.ItemToPurchase()->Object());
    const auto arrows = [&placed] {
        std::vector<engine::SceneObject*> found;
        if (placed)
            for (engine::SceneObject* child : placed->Children())
                if (child->FindDescendant("multidropArrow")) found.push_back(child);
        return found;
    };
    // A corner is the pair of signs of x and y. The set drops duplicates, so a size of four means
    // that no corner is missing.
    std::set<std::pair<bool, bool>> corners;
    for (engine::SceneObject* arrow : arrows()) {
        const engine::Vector3 place = arrow->LocalPosition();
        corners.emplace(place.x > 0, place.y > 0);
        EXPECT_EQ(arrow->LocalScale().x, place.x > 0 ? 1 : -1) << "it points away from the building";
        arrow->FindDescendant("multidropArrow")->GetComponent<InputHandler>()->DoClick();
    }
    EXPECT_EQ(corners.size(), 4u);
    EXPECT_TRUE(purchaser.ItemToPurchase()) << "a tap doesn't end the placement";
    purchaser.CancelPurchase(true);
    EXPECT_TRUE(arrows().empty());
}

}  // namespace
}  // namespace game
