/*
 * Checks general helpers on top of the ApplicationTest fixture. The account test feeds JSON
 * replies in and takes the id from a callback; the scene test walks a small tree, notes the
 * visiting order in a string and then cuts one branch loose.
 */
#include "core/Util.h"

#include <gmock/gmock.h>

#include <numeric>

#include "ApplicationTest.h"
#include "core/UtilScene.h"

namespace game {
namespace {

class UtilTest : public ApplicationTest {};

TEST_F(UtilTest, NewPlayersIdComesFromTheReply) {
    const std::pair<const char*, int> cases[] = {
        {R"({"data":{"user":{"id":"42"}}})", 42},
        {R"({"data":{"user":{"id":42}}})", 42},
        {R"({"data":{"user":{"id":"-1"}}})", 0},
        {R"({"data":{"user":{"id":"abc"}}})", 0},
        {R"({"data":{"user":{}}})", 0},
        {R"({"data":{"user":7}})", 0},
        {R"({"data":[]})", 0},
    };
    int errors = 0;
    DBG::SetConsole([&errors](auto, const std::string& line) { errors += line.starts_with("Error in user data"); });
    for (const auto& [reply, id] : cases) {
        int given = 0;
        Util::GetIDFromCreatePlayerCall(reply, [&given](int value) { given = value; });
        EXPECT_EQ(given, id) << reply;
    }
    // The three are "abc", the user without an id and the bare 7; "-1" holds a number though it
    // yields 0, and the array has no user.
    EXPECT_EQ(errors, 3) << "only a user without a number is an error";
}

TEST_F(UtilTest, ShufflingKeepsEveryElement) {
    std::vector<int> list(50), expected(50);
    std::iota(list.begin(), list.end(), 0);
    expected = list;
    Util::ShuffleList(list);
    // The values are distinct, so a lost or doubled element would show; that a shuffle of 50 gives
    // back the starting order is too unlikely to matter.
    EXPECT_NE(list, expected);
    EXPECT_THAT(list, testing::UnorderedElementsAreArray(expected));
    std::vector<int> none;
    Util::ShuffleList(none);
}

TEST_F(UtilTest, BuildersKeepLittleMemory) {
    std::string builder(500, 'x');
    const auto capacity = builder.capacity();
    Util::ClearStringBuilder(builder);
    EXPECT_EQ(builder.capacity(), capacity);
    builder.assign(5000, 'x');
    Util::ClearStringBuilder(builder);
    EXPECT_TRUE(builder.empty() && builder.capacity() < 1000);
}

TEST_F(UtilTest, WalksTreesAndDetachesChildren) {
    using engine::SceneObject;
    auto* root = SceneObject::Create("root");
    auto* a = SceneObject::Create("a", root);
    SceneObject::Create("b", a);
    SceneObject::Create("c", root);
    std::string names;
    const auto note = [&names](SceneObject& node) { names += node.Name() + " "; };
    // This walk leaves out its root and the next one includes its start; both visit a parent
    // before its children.
    Util::ApplyToChildrenRecursive(*root, note);
    Util::ApplyToHierarchy(*a, note);
    EXPECT_EQ(names, "a b c a b ");

    root->SetLocalPosition({1, 2, 3});
    root->SetLocalScale(2);
    a->SetLocalPosition({1, 0, 0});
    // The world position is kept, 1 + 2 * 1 = 3 in x, with z moved by 0.001, while the scale stays
    // the local 1 and does not take on the parent's 2.
    Util::Orphan(*a, *root);
    EXPECT_EQ(a->Parent(), nullptr);
    EXPECT_EQ(a->LocalPosition(), engine::Vector3(3, 2, 3 - 0.001f));
    EXPECT_EQ(a->LocalScale(), engine::Vector3(1, 1, 1));
    EXPECT_TRUE(Util::HasType<Runner>(application->Object()));
    EXPECT_FALSE(Util::HasType<Runner>(*a));
}

}  // namespace
}  // namespace game
