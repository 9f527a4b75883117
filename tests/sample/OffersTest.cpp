/*
 * Checks the offers, the store and the loot tables against the limits that the town hall's levels
 * set. For each age in which something is on sale, ExpectUsable compares it with what AllowedAt
 * adds up for that age. ExpectFeatured and ExpectInChest then check what a package praises: first
 * that it is in the package, then that the praised chest can hold the praised content. As in a
 * list of complaints, Expect gathers each finding and TearDown fails with all of them, so one run
 * shows every wrong offer that the test came across.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <fstream>
#include <set>
#include <sstream>
#include <vector>

#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/JsonValue.h"
#include "core/io/UtilJson.h"
#include "support/BattleStage.h"
#include "world/entity/EntityConfig.h"
#include "world/items/ArchiveHelper.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/MarketItemConfig.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilUnlocks.h"
#include "world/upgrades/UpgradeConfig.h"

// What the sample game sells: each buyer can use it in the age in which it is offered, a chest may hold what it is
// praised for, and nothing costs 0 by mistake.
namespace game {
namespace {

constexpr int32_t FIRST_AGE = 2, AGES = 16;  // the tutorial has the first one
// The ids of the offers that must cost 0. The price check fails for them if they have a price.
const std::set<std::string> GIFTS = {"daily_gift", "three_visits"};

JsonValue ReadServerData(const std::string& name) {
    std::ifstream file(SOURCE_DIR "/data/server/" + name);
    std::stringstream text;
    text << file.rdbuf();
    return Util::JsonDeserialize(text.str());
}

// How many of a kind, or which level, a town hall of this age allows.
int32_t AllowedAt(int32_t age, TagEnum kind) {
    int32_t allowed = 0;
    // The deltas are increments, so those of all levels up to the age are added. If level 1 gives
    // 2 and level 3 gives 1 more, ages 1 and 2 allow 2 and age 3 allows 3.
    for (const UpgradeConfig& level : UpgradeConfigsOf(TagEnum::town_hall))
        for (const DeltaConfig& delta : level.nonPersistentMaxPlayerDeltas)
            if (level.level <= age && delta.tag == kind) allowed += delta.amount;
    return allowed;
}

class OffersTest : public testing::Test {
  protected:
    void TearDown() override { EXPECT_THAT(wrong, testing::IsEmpty()); }

    void Expect(bool isRight, const std::string& what) {
        if (!isRight) wrong.insert(what);
    }

    // `isNew`: it is sold for a new age, to players who have all that the one before allowed.
    void ExpectUsable(const JsonValue& item, int32_t age, bool isNew, const std::string& offer) {
        const std::string key = item["key"].ToText();
        // The offer, the age and the item are all in the text, so the same item is reported
        // separately for each age in which it is wrong.
        const int32_t level = item["level"].ToInt();
        // Kinds that none of the branches below covers pass without a check.
        const std::string what = offer + ", age " + std::to_string(age) + ": " + key + " " + std::to_string(level);
        const TagEnum kind = Tag::GetTagFromString(key);
        // The limit must reach what is needed and, for a new age, must not have reached it in the
        // age before. If the limit rises from 5 to 6 at age 5, a new upgrade to 6 passes there,
        // but one to 5 fails, since players may have it already.
        const auto isAllowed = [&](TagEnum limit, int32_t needed) {
            Expect(AllowedAt(age, limit) >= needed && (!isNew || AllowedAt(age - 1, limit) < needed), what);
        };
        // A consumable depends on the archive: the level that it requires must be one that the
        // town hall allows at this age. Whether it is new makes no difference here.
        if (Util::IsConsumable(kind))
            Expect(ArchiveHelper::GetLevelRequiredForConsumable(kind, level) <=
                       AllowedAt(age, Util::GetLevelKey(TagEnum::archive)),
                   what);
        else if (key.starts_with("item_") && key.ends_with("_upgrade"))
            isAllowed(Util::GetLevelKey(Tag::GetTagFromString(key.substr(5, key.size() - 13))), level);
        else if (Util::IsBuilding(kind) && !Util::IsEventBuilding(kind) && AllowedAt(AGES, kind) > 0)
            isAllowed(kind, std::max(AllowedAt(age, kind), 1));
    }
    void ExpectUsable(const JsonValue& offer, const JsonValue& items, const std::string& name) {
        // An item is checked only where its own ages overlap with the offer's. An offer for ages 1
        // to 6 with an item from age 4 on is checked at 4, 5 and 6.
        for (int32_t age = std::max(offer["firstAge"].ToInt(), FIRST_AGE); age <= offer["lastAge"].ToInt(AGES); ++age)
            for (const JsonValue& item : items.Items())
                if (age >= item["firstAge"].ToInt(1) && age <= item["lastAge"].ToInt(AGES))
                    ExpectUsable(item, age, false, name);
    }

    // What an offer puts first is in it, in each age.
    void ExpectFeatured(const JsonValue& offer, const JsonValue& package, const std::string& name) {
        struct Item {
            std::string key;
            int32_t level;
        };
        for (int32_t age = std::max(offer["firstAge"].ToInt(), FIRST_AGE); age <= offer["lastAge"].ToInt(AGES); ++age) {
            std::vector<Item> items;
            for (const JsonValue& item : package["items"].Items())
                if (age >= item["firstAge"].ToInt(1) && age <= item["lastAge"].ToInt(AGES))
                    items.push_back({item["key"].ToText(), item["level"].ToInt()});
            for (const std::string first : {"highlighted", "secondHighlighted"}) {
                // If a chest is named, it is the chest that must be in the package, and the tag
                // then names what is praised inside it, which ExpectInChest checks. Without a
                // chest the tag itself must be in the package.
                const std::string tag = package[first + "Chest"].ToText(package[first + "Tag"].ToText());
                Expect(tag.empty() || Util::GetFeaturedItem(items, tag),
                       name + ", age " + std::to_string(age) + ": " + tag + " isn't in it");
            }
        }
    }

    void ExpectInChest(const std::string& chest, const std::string& content, const std::string& offer) {
        // Only a chest and a content together make a promise about the chest.
        if (chest.empty() || content.empty()) return;
        const JsonValue& table = loot["lootTables"][loot["boxes"][chest]["lootTableId"].ToText()];
        bool isThere = false;
        // Contents are written as tag and level, such as food!3. It is enough if the item is
        // possible; it need not be guaranteed.
        for (const char* part : {"guaranteed", "possible"})
            for (const JsonValue& item : table[part].Items())
                isThere |= content == item["tag"].ToText() + "!" + std::to_string(item["level"].ToInt());
        Expect(isThere, offer + ": " + chest + " never holds " + content);
    }

    tests::BattleStage stage;
    const JsonValue offers = ReadServerData("offers.json")["offers"], store = ReadServerData("store.json"),
                    loot = ReadServerData("loot.json");
    std::set<std::string> wrong;
};

TEST_F(OffersTest, WhoIsOfferedSomethingCanUseItAndPaysForIt) {
    for (const char* kind : {"sales", "conditional", "advancement"})
        for (const JsonValue& offer : offers[kind].Items())
            for (const JsonValue& package : offer["packages"].Items()) {
                const std::string name = offer["id"].ToText();
                // Exactly one of the two must hold: a price above 0, or a place among the gifts.
                Expect((package["costAmount"].ToInt() > 0) != GIFTS.contains(name), name + " costs nothing");
                ExpectUsable(offer, package["items"], name);
                ExpectFeatured(offer, package, name);
                for (const char* first : {"highlighted", "secondHighlighted"})
                    ExpectInChest(package[std::string(first) + "Chest"].ToText(),
                                  package[std::string(first) + "Tag"].ToText(), name);
            }
    // The ages are the keys of a map and so arrive as text, which stoi turns into a number.
    for (const auto& [age, deal] : offers["ageUpDeals"]["ages"].Entries()) {
        Expect(deal["costAmount"].ToInt() > 0, deal["title"].ToText() + " costs nothing");
        for (const JsonValue& item : deal["items"].Items()) {
            ExpectUsable(item, std::stoi(age), true, deal["title"].ToText());
            // The deal runs for days, and the market only warns of buildings.
            Expect(!item["key"].ToText().ends_with("_upgrade"),
                   deal["title"].ToText() + ": the upgrade may be done before it is bought");
        }
    }
    for (const JsonValue& item : store["vipStore"].Items()) {
        Expect(item["cost"].ToInt() > 0, "VIP store: " + item["key"].ToText() + " costs nothing");
        // A store item stands alone, so it serves as the offer and as the only item in it, and its
        // own ages limit both.
        ExpectUsable(item, JsonValue::MakeList({item}), "VIP store");
    }
    for (const JsonValue& visit : store["merchant"]["visits"].Items())
        for (const JsonValue& trade : visit.Items()) {
            Expect(trade["costAmount"].ToInt() > 0, "merchant: " + trade["key"].ToText() + " costs nothing");
            ExpectUsable(store["merchant"], JsonValue::MakeList({trade}), "merchant");
        }
}

TEST_F(OffersTest, WhatIsMissingHasItsPrice) {
    Expect(BuyoutCalculator::ConvertBlueprintsToGems(1) > 0, "a blueprint");
    // One unit is the hardest case: a rate that rounds down would show up here as 0.
    for (const TagEnum resource : {TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL, TagEnum::RUBIES})
        Expect(BuyoutCalculator::ConvertResourcesToGems(1, resource) > 0, ToText(resource));
}

}  // namespace
}  // namespace game
