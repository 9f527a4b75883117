/*
 * Covers tag lists on entities and the index that finds entities by tag. A Tag starts out on the
 * list of its shared TagConfig and gets a list of its own at the first change. EntityIndex keeps a
 * listing per indexed tag and entity, which the fixture fills with two fake buildings whose tags
 * overlap. Several tests compare addresses or hold on to results, because sharing and liveness are
 * part of what is checked.
 */
#include "config/tags/Tag.h"

#include <gmock/gmock.h>

#include "config/bxml/BXmlDocument.h"
#include "config/tags/EntityIndex.h"
#include "config/tags/TagConfig.h"
#include "core/log/DBG.h"

namespace game {
namespace {

using testing::ElementsAre;
using enum TagEnum;

struct FakeEntity : engine::Referable {
    FakeEntity(TagEnum kind, TagList tags) : entityId(kind), tags(std::move(tags)) {}

    TagEnum entityId;
    bool dead = false;
    TagList tags;

    bool IsDead() const { return dead; }
    // The Ref is made from a non-const pointer, hence the cast in a const method.
    engine::Ref<FakeEntity> GetEntity() const { return const_cast<FakeEntity*>(this); }
    const TagList& GetTags() const { return tags; }
};

std::vector<TagEnum> Kinds(const auto& entities) {
    std::vector<TagEnum> kinds;
    for (const engine::Ref<FakeEntity>& entity : entities) kinds.push_back(entity->entityId);
    return kinds;
}

TEST(TagTest, EntitiesShareTheirDefinitionsTagsUntilTheyChange) {
    // town_hall is in the list twice, to show below that a removal takes out one occurrence.
    const auto config = std::make_shared<TagConfig>(TagList{town_hall, attackable, town_hall});
    const engine::Referable a, b;
    Tag first(a, config), second(b, config);
    EXPECT_EQ(ToText(first), "town_hall, attackable, town_hall");

    first.AddTag(trap);
    EXPECT_TRUE(first.HasTag(trap));
    EXPECT_FALSE(second.HasTag(trap));
    EXPECT_FALSE(config->HasTag(trap));

    second.AddTag(attackable);
    EXPECT_EQ(second.GetTags(), config->tags);
    // Adding a tag that is present changes no content, yet the entity has left the shared list:
    // equal lists, different addresses.
    EXPECT_NE(&second.GetTags(), &config->tags);
    second.RemoveTag(town_hall);
    EXPECT_TRUE(second.HasTag(town_hall));
    second.RemoveTag(town_hall);
    EXPECT_FALSE(second.HasTagByString("town_hall"));
    EXPECT_EQ(ToText(second), "attackable");
    second.Reset();
    EXPECT_EQ(&second.GetTags(), &config->tags);

    EXPECT_THROW(second.RemoveTag(trap), InvalidOperationError);
    // The failed removal must not leave a private copy behind, so the address is still the shared
    // one.
    EXPECT_EQ(&second.GetTags(), &config->tags);
}

TEST(TagTest, DefinitionsReadTheirTagsInOrder) {
    DBG::Reset();
    DBG::SetConsole([](DBG::LogSeverity, const std::string&) {});
    const BXmlDocument document;
    for (const char* name : {"house", "no_such_tag", "building", "MAX_COLLECTIBLES"})
        document.Root().AppendChild("tag").AppendAttribute("value", name);
    document.Root().AppendChild("tag");
    const TagList tags = TagConfig(document.Root().FindChildren("tag")).tags;
    // Unknown and missing values become NULL_TAG and keep their place, so five nodes give five
    // tags.
    EXPECT_THAT(std::vector(tags.begin(), tags.end()),
                ElementsAre(house, NULL_TAG, building, MAX_COLLECTIBLES, NULL_TAG));
    DBG::Reset();
}

struct EntityIndexTest : testing::Test {
    EntityIndex<FakeEntity> index;
    FakeEntity hall{town_hall, {town_hall, building, NULL_TAG}};
    FakeEntity home{house, {building, house, DAMAGE, town_hall}};
};

TEST_F(EntityIndexTest, ListsEntitiesByTheirIndexedTags) {
    EXPECT_TRUE(index.Get(building).IsEmpty());
    EXPECT_EQ(index.GetOne(building), nullptr);
    index.AddTag(home);
    const auto buildings = index.Get(building);
    index.AddTag(hall);
    // `buildings` was fetched before the hall was added and shows it all the same: Get returns the
    // live list.
    EXPECT_THAT(Kinds(buildings), ElementsAre(house, town_hall));
    EXPECT_THAT(Kinds(index.GetByString("house")), ElementsAre(house));
    EXPECT_THAT(Kinds(index.GetByEntityId(town_hall)), ElementsAre(town_hall));
    EXPECT_EQ(index.GetOneByEntityId(town_hall), &hall);
    // Both carry the tag town_hall, and the home was added first; by entity id only the hall
    // matches.
    EXPECT_EQ(index.GetOne(town_hall), &home);
    EXPECT_TRUE(index.Get(DAMAGE).IsEmpty());
    EXPECT_TRUE(index.Get(NULL_TAG).IsEmpty());

    home.dead = true;
    EXPECT_THAT(Kinds(index.GetAlive(building)), ElementsAre(town_hall));

    index.Clear();
    EXPECT_TRUE(index.Get(building).IsEmpty());
    // Clear lets go of the lists instead of emptying them, so one that is still held keeps its two
    // entries.
    EXPECT_EQ(buildings.Count(), 2);
}

TEST_F(EntityIndexTest, RemovesOneListingForEachThatWasMade) {
    home.tags.Add(house);
    index.AddTag(home);
    EXPECT_EQ(index.Get(house).Count(), 2);
    index.AddTag(home);
    index.RemoveTag(home);
    // The tag house is there twice, so listings go 2, 4 and back to 2; building goes 1, 2, 1.
    EXPECT_EQ(index.Get(house).Count(), 2);
    EXPECT_EQ(index.Get(building).Count(), 1);
}

TEST_F(EntityIndexTest, AWalkNoticesChanges) {
    index.AddTag(home);
    index.AddTag(hall);
    const auto walk = [&] {
        for (const auto& entity : index.Get(building)) index.RemoveTag(*entity);
    };
    EXPECT_THROW(walk(), InvalidOperationError);
    // Removing while walking the live list throws; the result of GetAlive isn't touched by the
    // removals.
    for (const auto& entity : index.GetAlive(building)) index.RemoveTag(*entity);
    EXPECT_TRUE(index.Get(building).IsEmpty());
}

}  // namespace
}  // namespace game
