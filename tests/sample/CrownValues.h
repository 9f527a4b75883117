/*
 * Turns lists of items into crowns, so that what an offer holds can be set against its price. The
 * public Of() adds up the items that an age can get and passes each to the private Of(), which
 * picks a way to value it by its key. For a chest that goes on to OfTable(), which calls the
 * private Of() again for what the loot table holds. For() converts money instead, and the
 * configuration it all rests on is read when the object is made.
 */
#pragma once

#include <fmt/format.h>

#include <algorithm>
#include <string>

#include "config/tags/Tag.h"
#include "sample/SampleData.h"
#include "world/rules/BuyoutCalculator.h"

namespace game {

// What the items of the sample game are worth in crowns: as many as would buy the same.
class CrownValues {
  public:
    explicit CrownValues(const SampleData& sample) : data(sample) {}

    // Buildings and troops count as a present, apart from houses.
    double Of(const JsonValue& items, int age) const {
        double total = 0;
        // An item that names no ages counts in all of them. The key falls back to the tag and the
        // amount to the quantity.
        for (const JsonValue& item : items.Items())
            if (age >= item["firstAge"].ToInt(1) && age <= item["lastAge"].ToInt(SampleData::AGES))
                total += Of(item["key"].ToText(item["tag"].ToText()), item["level"].ToInt(),
                            item["amount"].ToDouble(item["quantity"].ToDouble()), age);
        return total;
    }
    // The gold that a wall manual saves: a share of the price of the highest wall.
    double GoldForAManual(int age) const {
        const int level = std::max(2, data.HighestLevel("wall", age));
        // Manuals are priced by the level that the wall is upgraded from: for wall level 5 the row
        // that spans 4 applies. This is why the level above is at least 2.
        const std::string path =
            fmt::format("//consumable[@id='archive_upgrade_wall']/cost[@minLevel<={0} and @maxLevel>={0}]", level - 1);
        return data.LevelsOf("wall")[static_cast<size_t>(level) - 1].price /
               consumables.select_node(path.c_str()).node().attribute("amount").as_double(1);
    }
    // The most crowns that the store sells for so much money.
    double For(int cents) const {
        // Tries each package that the money can pay for and spends the rest in the same way. With
        // 1000 cents and packages of 50 for 400 and 140 for 1000, two small ones give 100, so the
        // answer is 140. The recursion ends because each price is above 0.
        double most = 0;
        for (const pugi::xpath_node found :
             packages.select_nodes("//resource[@costType='CASH' and @resourceKey='GEMS']"))
            if (const int price = found.node().attribute("costAmount").as_int(); price <= cents)
                most = std::max(most, found.node().attribute("amount").as_double() + For(cents - price));
        return most;
    }

  private:
    double Of(const std::string& key, int level, double amount, int age) const {
        constexpr double SURPRISE = 1.5;  // a chest may cost more than what it holds on average
        constexpr double HOUSE = 250;     // stays for good, and can't be had otherwise
        const auto resource = [](double value, TagEnum kind) {
            return BuyoutCalculator::ConvertResourcesToGems(static_cast<int>(value), kind);
        };
        if (key == "GEMS") return amount;
        if (key == "GOLD" || key == "FOOD" || key == "OIL") return resource(amount, Tag::GetTagFromString(key));
        if (key == "archive_upgrade_wall") return resource(amount * GoldForAManual(age), TagEnum::GOLD);
        if (const JsonValue& box = loot["boxes"][key]; !box.IsNull())
            return amount * SURPRISE * OfTable(loot["lootTables"][box["lootTableId"].ToText()], age);
        if (data.HasTag(key, "citizen_home")) return amount * HOUSE;
        const pugi::xml_node item = consumables.document_element().find_child_by_attribute("id", key.c_str());
        if (item.attribute("category").value() == std::string("speed_up")) {
            const std::string row = std::to_string(std::max(level, 1));
            const double seconds = item.find_child_by_attribute("level", row.c_str()).attribute("amount").as_double();
            return amount * BuyoutCalculator::ConvertTimeToGems(seconds, false);
        }
        // A key that nothing above knows and that has no entry here is worth 0.
        const pugi::xml_node good = goods.document_element().find_child_by_attribute("id", key.c_str());
        return amount * good.attribute("crownValue").as_double();
    }
    double OfTable(const JsonValue& table, int age) const {
        const auto worth = [&](const JsonValue& item) {
            const double amount = item["quantitiesByAge"][age - 1].ToDouble(item["quantity"].ToDouble());
            return Of(item["tag"].ToText(), item["level"].ToInt(), amount, age);
        };
        // Possible items count by their chance, a fraction: 3 rolls at 0.2 for something worth 50
        // add 30.
        double total = 0;
        for (const JsonValue& item : table["guaranteed"].Items()) total += worth(item);
        for (const JsonValue& item : table["possible"].Items())
            total += table["numRolls"].ToInt() * item["percentChance"].ToDouble() * worth(item);
        return total;
    }

    // Only a reference is kept, so the sample data has to outlive this object.
    const SampleData& data;
    const pugi::xml_document consumables = SampleData::Config("consumables.xml"),
                             goods = SampleData::Config("goods/collectibles.xml"),
                             packages = SampleData::Config("store/packages.xml");
    const JsonValue loot = SampleData::Server("loot.json");
};

}  // namespace game
