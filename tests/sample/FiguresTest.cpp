/*
 * Checks the sample game's data against a list of rules, for one age after the other, and fails
 * with all the faults together. Each rule takes an age, works out figures from building levels,
 * XML configuration and the server's JSON, and hands its verdict to Expect(), which collects
 * faults in m_wrong instead of failing at once. Helpers such as Income() and Room() tell several
 * rules what a city of that age makes and can hold, while CrownValues tells what offers are worth.
 * The rules share no results, so their order doesn't matter.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <map>
#include <set>

#include "sample/CrownValues.h"
#include "sample/SampleData.h"

// What the sample game's figures have to keep to in each age: whatever a player pays for makes a difference, is worth
// its price, and can be used.
namespace game {
namespace {

// Apart from m_entities, which is filled on demand, and m_wrong, the members are constant once the
// fixture is built.
struct FiguresTest : testing::Test {
    using Node = pugi::xml_node;
    static constexpr int AGES = SampleData::AGES;
    // Caps what a building yields: it can be emptied only this often, and holds no more than its
    // room in between.
    static constexpr double VISITS = 4;      // of a diligent player, in a day
    // Lets prices and earnings in different resources be compared. Food counts like gold.
    static constexpr double OIL_WORTH = 50;  // gold for one oil

    // Each fault is reported once, with the first age and the figures that show it.
    void Expect(bool isRight, int age, const std::string& fault, const std::string& figures = "") {
        // The fault's text is the key, and a second entry with the same key is dropped. Figures
        // that change with the age belong in the last argument, or the same fault is listed again
        // for another age.
        if (!isRight) m_wrong.try_emplace(fault, fmt::format("age {}: {}{}", age, fault, figures));
    }

    // --- levels
    // Calls back for each level that the age newly allows.
    void ForNewLevels(int age, const std::function<void(const std::string& kind, int level)>& look) const {
        // If a kind may reach level 4 in one age and 6 in the next, the next age calls back for 5
        // and 6. Levels without data are left out, so the callbacks can use level - 1 as an index
        // without checking it.
        for (const auto& [kind, levels] : data.Kinds())
            for (int level = data.HighestLevel(kind, age - 1) + 1; level <= data.HighestLevel(kind, age); ++level)
                if (level <= std::ssize(levels) && kind != "town_hall") look(kind, level);
    }

    // Hitpoints count only where they are what the building is for.
    double Difference(const std::string& kind, int level) const {
        // A general defends the city as long as the tent stands, and a house brings citizens. The parliament's levels
        // raise what contributions to laws are worth.
        static const std::set<std::string> OTHERS = {"wall", "gate_base", "general_defender", "house", "parliament"};
        // Any number above 0 will do, as the rule asks only whether there is a difference.
        if (OTHERS.contains(kind)) return 1;
        double difference = 0;
        // These are the amounts that this level adds, not the totals. The absolute value lets a
        // stat that goes down count as a difference, too.
        for (const auto& [stat, amount] : data.LevelsOf(kind)[static_cast<size_t>(level) - 1].gives) {
            if (stat == "XP" || stat == "MAX_HEALTH") continue;
            if (stat == "MAX_MERCENARIES") {  // they come as whole armies
                // With armies of 5, going from 12 to 14 mercenaries brings nothing, as both make 2
                // whole armies. Going from 14 to 15 brings one.
                const auto armies = [&](int l) { return std::floor(data.Total(kind, l, stat) / mercenaryArmy); };
                difference += armies(level) - armies(level - 1);
            } else
                difference += std::abs(amount);
        }
        return difference;
    }
    void EachLevelMakesADifference(int age) {
        ForNewLevels(age, [&](const std::string& kind, int level) {
            Expect(Difference(kind, level) > 0, age, fmt::format("{} {} brings only hitpoints", kind, level));
        });
    }

    // --- what buildings earn
    static double Worth(const std::string& resource) { return resource == "OIL" ? OIL_WORTH : 1; }

    // What one building of that level makes in a day, in gold.
    double MadeInADay(const std::string& kind, int level) const {
        // Throws for a kind that isn't in GENERATORS, so callers have to sort out the others
        // first.
        const auto& [made, room] = GENERATORS.at(kind);
        // The rate is per hour. At 100 an hour and with room for 500, a day would make 2400, but
        // four visits fetch only 2000, so 2000 counts.
        return std::min(24 * data.Total(kind, level, "MAX_GOLD_RATE"), VISITS * data.Total(kind, level, room)) *
               Worth(made);
    }
    // Takes all buildings of a kind at the highest level of the age. Roads are left out, so income
    // in gold means the caravans. The result is in gold for oil as well: 10 oil a day come out as
    // 500.
    double Income(const std::string& resource, int age) const {
        double income = 0;
        for (const auto& [kind, makes] : GENERATORS)
            if (makes.resource == resource && kind != "road")
                income += data.Count(kind, age) * MadeInADay(kind, data.HighestLevel(kind, age));
        return income;
    }
    // The interest of a vault that is filled each day. Technologies count as soon as the library may teach them.
    double InterestInADay(int level, int age) const {
        // The percentages of the vault and of the technologies are added, not multiplied. A vault
        // of 10000 at 5 percent with technologies for 1 more brings 600 a day.
        double percent = data.Total("vault", level, "TECH_VAULT_INTEREST");
        for (const Node tech : techs.document_element().children("tech"))
            if (LibraryLevelFor(tech) <= data.HighestLevel("library", age))
                percent += Gift(tech, "TECH_VAULT_INTEREST");
        return data.Total("vault", level, "vault_capacity") * percent / 100;
    }
    double EarnedInADay(const std::string& kind, int level, int age) const {
        if (kind == "vault") return InterestInADay(level, age);
        // Embassy and museum make nothing themselves. They add a percentage to what the city's
        // other buildings make in that age, so they are worth more the larger the city is.
        if (kind == "embassy") return Income("FOOD", age) * data.Total(kind, level, "HARVEST_FOOD_BONUS") / 100;
        if (kind == "museum") return Income("GOLD", age) * data.Total(kind, level, "HARVEST_GOLD_BONUS") / 100;
        // For roads, the tolls of all pieces are set against the price of one level. For the other
        // kinds it is what a single building makes.
        return MadeInADay(kind, level) * (kind == "road" ? data.Count(kind, age) : 1);
    }
    void WhatEarnsIsWorthItsPrice(int age) {
        // The time to earn a price back grows with the age: 12 days in age 3. There a level for
        // 6000 gold has to bring at least 500 more a day.
        const double days = 4 * age;
        ForNewLevels(age, [&](const std::string& kind, int level) {
            // Has to come before EarnedInADay(), which can't look up kinds that earn nothing.
            if (!GENERATORS.contains(kind) && kind != "vault" && kind != "embassy" && kind != "museum") return;
            const SampleData::Level& bought = data.LevelsOf(kind)[static_cast<size_t>(level) - 1];
            // Both levels are measured in the same age, so that the difference comes from the
            // level alone and not from a larger city.
            const double more = EarnedInADay(kind, level, age) - EarnedInADay(kind, level - 1, age);
            // Multiplying instead of dividing lets a level that earns nothing more fail like any
            // other. Only the report divides, and then speaks of infinitely many days.
            Expect(bought.price * Worth(bought.pays) <= days * more, age,
                   fmt::format("{} {} isn't worth its price", kind, level),
                   fmt::format(", which takes {:.0f} days", bought.price * Worth(bought.pays) / more));
        });
    }

    // Who hasn't upgraded the post yet in a new age has room for a war: two attacks, which the result raises sixfold.
    void WarLootFindsRoom(int age) {
        // Where the post is new in this age, there is no level from the age before, and level 1 is
        // taken.
        const int level = std::max(1, data.HighestLevel("command_post", age - 1));
        if (data.Count("command_post", age) == 0) return;
        // The list begins with age 1 and needs an entry for each age. A loot of 1000 has to find
        // room for 12000. Rubies aren't checked.
        for (const auto& [resource, amount] : warLoot[age - 1].Entries())
            if (resource != "RUBIES")
                Expect(data.Total("command_post", level, "MAX_" + resource) >= 2 * 6 * amount.ToDouble(), age,
                       fmt::format("command_post {} has no room for a war's {}", level, resource));
    }

    // What the city can hold of a resource, with the town hall at the level that equals the age
    // and all stores at their highest. In spite of its name, gold_mine counts as a store here; it
    // isn't among the GENERATORS.
    double Room(const std::string& resource, int age) const {
        double room = data.Total("town_hall", age, "MAX_" + resource);
        for (const char* store : {"food_storage", "gold_mine", "oil_storage"})
            room += data.Count(store, age) * data.Total(store, data.HighestLevel(store, age), "MAX_" + resource);
        return room;
    }

    // --- goods
    double RoomForGoods(int age) const {
        // Counts a single storehouse, whereas Room() multiplies by the number of stores.
        return data.Total("town_hall", age, "MAX_COLLECTIBLES") +
               data.Total("trade_good_storage", data.HighestLevel("trade_good_storage", age), "MAX_COLLECTIBLES");
    }
    void GoodsFitIntoTheStorehouse(int age) {
        for (const char* kind : {"temple", "mercenary_camp", "food_storage", "gold_mine", "oil_storage"})
            for (const pugi::xpath_node found : Entity(kind).select_nodes(".//recipe")) {
                const Node recipe = found.node();
                // Only recipes that the building offers at its highest level of this age are
                // looked at. Both bounds are inclusive.
                if (recipe.attribute("minLevel").as_int() > data.HighestLevel(kind, age)) continue;
                if (recipe.attribute("maxLevel").as_int() < data.HighestLevel(kind, age)) continue;
                // A recipe may name its price in either of these places. Each amount is compared
                // with the room on its own, not their sum.
                for (const pugi::xpath_node price : recipe.select_nodes("cost | inputs/input"))
                    Expect(price.node().attribute("amount").as_double() <= RoomForGoods(age), age,
                           fmt::format("{}: {} costs more goods than anybody can hold", kind,
                                       recipe.attribute("name").value()));
            }
    }
    void AShipmentIsNoticedAndFits(int age) {
        constexpr double MINUTES = 10;  // of all that makes this resource
        for (const char* kind : {"food_storage", "gold_mine", "oil_storage"})
            for (const pugi::xpath_node found : Entity(kind).select_nodes(".//shipmentHelper/recipe")) {
                const Node offer = found.node(), contents = offer.child("contents");
                const int level = data.HighestLevel(kind, age);
                if (level < offer.attribute("minLevel").as_int() || level > offer.attribute("maxLevel").as_int())
                    continue;
                const std::string resource = contents.attribute("type").value();
                // Both sides are in gold, as Income() already contains the worth of oil. A
                // shipment of 1000 against an income of 72000 a day stands for 20 minutes.
                const double minutes =
                    contents.attribute("amount").as_double() * Worth(resource) / Income(resource, age) * 24 * 60;
                Expect(minutes >= MINUTES, age,
                       fmt::format("{}: {} brings next to nothing", kind, offer.attribute("name").value()),
                       fmt::format(", what the city makes in {:.0f} minutes", minutes));
                // A tenth has to be left over: a shipment of 1000 needs room for 1100.
                Expect(
                    contents.attribute("amount").as_double() * 1.1 <= Room(resource, age), age,
                    fmt::format("{}: {} brings more than the city can store", kind, offer.attribute("name").value()));
            }
    }

    // --- what can be used
    void BlessingsFindWhatTheyBless(int age) {
        const pugi::xml_document blessings = SampleData::Config("goods/kinds.xml");
        for (const pugi::xpath_node found : Entity("temple").select_nodes(".//tradeHelper/recipe")) {
            if (found.node().attribute("minLevel").as_int() > data.HighestLevel("temple", age)) continue;
            // The recipe names the blessing that it makes, and the blessing's entity names the tag
            // that it boosts. Only the first match of each is followed.
            const std::string blessing = found.node().select_node("outputs/output/@name").attribute().value();
            const std::string path = "//entity[@id='" + blessing + "']//boostTags/tag/@value";
            const std::string blessed = blessings.select_node(path.c_str()).attribute().value();
            // What is blessed may be a kind of building itself or a tag that several kinds carry.
            // One such building in this age is enough.
            const bool isThere = std::ranges::any_of(data.Kinds(), [&](const auto& kind) {
                return (kind.first == blessed || data.HasTag(kind.first, blessed)) && data.Count(kind.first, age) > 0;
            });
            Expect(isThere, age, blessing + " is sold before there is any " + blessed);
        }
    }
    void NobodyIsOfferedOilTooEarly(int age) {
        // From the first oil storage on, oil may be offered, and the rule has nothing more to say.
        if (data.Count("oil_storage", age) > 0) return;
        // The gift has to start after each age without a storage. If the storage comes in age 5, a
        // minAge of 5 passes, but 4 fails in age 4. A gift without a minAge reads as 0 and fails.
        for (const pugi::xpath_node gift : leagues.select_nodes("//reward[@resourceKey='OIL']"))
            Expect(gift.node().attribute("minAge").as_int() > age, age, "the league's gift offers oil");
        // A table without a row for this age reads as 0 and passes.
        for (const char* table : {"victoryOilBonus", "ostBonusOil", "oilCapThatCanBeStolen"})
            Expect(Setting(table)
                           .find_child_by_attribute("age", std::to_string(age).c_str())
                           .attribute("value")
                           .as_int() == 0,
                   age, std::string(table) + " has oil");
        for (const JsonValue& gift : rules["victoryChest"]["rewards"].Items())
            Expect(gift["key"].ToText() != "OIL" || gift["firstAge"].ToInt() > age, age,
                   "the victory chest offers oil");
    }

    // --- goals
    void GoalsCanBeReached(int age) {
        for (const Node quest : quests.document_element().children("quest")) {
            // A quest is judged only in the age that it belongs to.
            if (quest.attribute("age").as_int() != age) continue;
            const std::string name = quest.attribute("name").value(), stat = quest.attribute("lifetimeStatId").value();
            const int amount = quest.attribute("amount").as_int();
            // The number of pieces is limited, so those that stand already have to count.
            Expect(stat != "purchase_road" ||
                       quest.attribute("quest_type").value() == std::string("lifetime_stat_absolute"),
                   age, name + " doesn't count the roads that are there");
            // The school that teaches a sort of unit, and how its levels begin.
            static const std::map<std::string, std::pair<std::string, std::string>> SCHOOLS = {
                {"spell_level", {"spell_factory", "MAX_LEVEL_TRADE_"}},
                {"general_level", {"fort", "MAX_LEVEL_GENERAL_"}}};
            // Quests of other types have no school and skip this check.
            if (const auto school = SCHOOLS.find(quest.attribute("quest_type").value()); school != SCHOOLS.end())
                Expect(amount <= HighestTaught(school->second.first, school->second.second, age), age,
                       name + " asks for a level that can't be studied yet");
            // Compares with all technologies open by this age, including those of earlier ages.
            if (stat == "library_research")
                Expect(amount <= Technologies(age), age,
                       fmt::format("{} asks for {} technologies, and there are {}", name, amount, Technologies(age)));
        }
    }
    double HighestTaught(const std::string& school, const std::string& prefix, int age) const {
        // Adds up by stat, as each level of the school gives only its own share. If a general's
        // stat gets 5 from each of two levels and another's gets 5 from one, the sums are 10 and
        // 5.
        std::map<std::string, double> levels;
        for (int level = 0; level < data.HighestLevel(school, age); ++level)
            for (const auto& [stat, amount] : data.LevelsOf(school)[static_cast<size_t>(level)].gives)
                if (stat.starts_with(prefix)) levels[stat] += amount;
        // The best single stat counts, since one unit at the level asked for is enough. Without
        // any level of the school it stays 0.
        double highest = 0;
        for (const auto& [stat, level] : levels) highest = std::max(highest, level);
        return highest;
    }
    int Technologies(int age) const {
        int count = 0;
        // The comparison counts as 1 or 0.
        for (const Node tech : techs.document_element().children("tech"))
            count += LibraryLevelFor(tech) <= data.HighestLevel("library", age);
        return count;
    }

    // --- peace
    void ARobbedCityIsLeftInPeace(int age) {
        // From half of the city on, the attacker has a star, and a treaty follows from that.
        Expect(Setting("blessingDamageThreshold").attribute("value").as_int() < 50, age,
               "a raid without a star never brings peace");
    }

    // --- the store
    void ExpectWorth(double crowns, const JsonValue& price, int age, const std::string& name) {
        // A price that names no resource is in cents.
        const bool isMoney = price["resourceType"].ToText(price["costType"].ToText()).empty();
        // The offers come from several lists that name their price differently. The first of these
        // fields that is there counts.
        const int cost =
            price["costAmount"].ToInt(price["cost"].ToInt(price["purchaseCost"].ToInt(price["cents"].ToInt())));
        // Money is turned into the crowns that it would buy in the store. Any other price is taken
        // as crowns already, so callers mustn't pass prices in gold or food.
        const double others = isMoney ? values.For(cost) : cost;
        Expect(crowns >= others, age, name + " isn't worth its price",
               fmt::format(": {:.0f} crowns' worth for {:.0f}", crowns, others));
    }
    void WhatIsSoldIsWorthItsPrice(int age) {
        if (age < 3) return;  // the first offers come then
        for (const char* kind : {"sales", "conditional"})
            for (const JsonValue& offer : offers[kind].Items())
                for (const JsonValue& package : offer["packages"].Items())
                    ExpectWorth(values.Of(package["items"], age), package, age, package["saleName"].ToText());
        // Not every age needs a deal, and one without is passed over.
        if (const JsonValue& deal = offers["ageUpDeals"]["ages"][std::to_string(age)]; !deal.IsNull())
            ExpectWorth(values.Of(deal["items"], age), deal, age, "the deal of the age");
        // A pass is valued as if all its days were used. With 100 crowns at once and 20 on each of
        // 30 days it is worth 700.
        for (const auto& [id, pass] : rules["treasurePasses"].Entries())
            ExpectWorth(
                values.Of(pass["initialItems"], age) + pass["numDays"].ToInt() * values.Of(pass["itemsPerDay"], age),
                pass, age, id);
        // Of() expects a list, so the single item is wrapped in one. Items that come out at 0
        // can't be judged and are left out, and so are prices in anything but crowns.
        for (const JsonValue& item : store["vipStore"].Items())
            if (const double crowns = values.Of(JsonValue::MakeList({item}), age);
                crowns > 0 && item["costType"].ToText() == "GEMS")
                ExpectWorth(crowns, item, age, "VIP store: " + item["key"].ToText());
        // The XML tells in which ages a deal is offered, the server's JSON what it holds and
        // costs. The product's id joins the two.
        for (const Node deal : deals.document_element().children("specialDeal"))
            if (age >= deal.attribute("ageReq").as_int() && age <= deal.attribute("endAge").as_int()) {
                const std::string id = deal.attribute("productId").value();
                ExpectWorth(values.Of(store["store"]["deals"][id]["items"], age), store["store"]["deals"][id], age, id);
            }
        const JsonValue& advancement = offers["advancement"][0];
        if (age <= advancement["lastAge"].ToInt()) {
            // Whoever buys in age 3 is counted the initial crowns of age 3 and the upgrade crowns
            // of each later age. So the offer is worth less the later it is bought, and the price
            // has to hold in its last age, too.
            double crowns = 0;
            for (const Node row : advancementRewards.document_element().children())
                if (const int rowAge = row.attribute("age").as_int(); rowAge >= age)
                    crowns += row.attribute(rowAge == age ? "initial" : "upgrade").as_double();
            ExpectWorth(crowns, advancement["packages"][0], age, "crowns for each age");
        }
    }
    // Who pays more gets more for it, also while some packages are on sale.
    void TheLargestPackageIsTheBest(int age) {
        for (const JsonValue& sale : offers["crownSales"].Items()) {
            // Holds the best crowns per cent so far, so the packages have to be listed from the
            // cheapest to the dearest. With 100 crowns for 100 cents and 550 for 500, the values 1
            // and 1.1 pass. If a sale adds 20 to the first, its 1.2 makes the second fail.
            double best = 0;
            for (const pugi::xpath_node found : packages.select_nodes("//resource[@costType='CASH']")) {
                const std::string product = found.parent().child("store").attribute("google").value();
                // The sale's crowns come on top of the usual amount and are found by the store's
                // product id.
                const double crowns =
                    found.node().attribute("amount").as_double() + sale["products"][product]["crowns"].ToDouble();
                const double value = crowns / found.node().attribute("costAmount").as_double();
                Expect(value >= best, age, product + " holds less for its price than smaller packages on sale");
                best = std::max(best, value);
            }
        }
    }
    void MoneyBringsVipPoints(int age) {
        // The points may stand in a field of their own or among the items. Either is enough.
        const auto expect = [&](const JsonValue& product, const std::string& name) {
            const auto isPoints = [](const JsonValue& item) { return item["key"].ToText() == "vip_points"; };
            Expect(product["vipPoints"].ToInt() > 0 || std::ranges::any_of(product["items"].Items(), isPoints), age,
                   name + " brings no VIP points");
        };
        for (const char* kind : {"sales", "conditional"})
            for (const JsonValue& offer : offers[kind].Items())
                for (const JsonValue& package : offer["packages"].Items())
                    if (package["resourceType"].ToText().empty()) expect(package, package["saleName"].ToText());
        for (const auto& [id, pass] : rules["treasurePasses"].Entries()) expect(pass, id);
    }
    // The deal of an age runs for days. What it sells mustn't be worth nothing by then.
    void PlansStayUsefulUntilTheDealEnds(int age) {
        // The duration is in seconds, the building time in minutes: 259200 seconds are 4320
        // minutes, or three days.
        const double minutes = offers["ageUpDeals"]["targetDuration"].ToDouble() / 60;
        for (const JsonValue& item : offers["ageUpDeals"]["ages"][std::to_string(age)]["items"].Items()) {
            const std::string key = item["key"].ToText();
            if (!key.starts_with("item_") || !key.ends_with("_upgrade")) continue;
            // Cuts off the 5 letters in front and the 8 at the end, 13 together. The example has
            // 19, which leaves the 6 of "temple".
            const std::string kind = key.substr(5, key.size() - 13);  // item_temple_upgrade
            // Levels count from 1 and the list from 0, so an item of this sort has to name its
            // level.
            Expect(data.LevelsOf(kind)[item["level"].ToInt() - 1].minutes > minutes, age,
                   "the deal of the age sells a level that players can build before it ends: " + kind);
        }
    }
    void TheMerchantAsksNoMoreThanAnUpgradeCosts(int age) {
        const JsonValue& merchant = store["merchant"];
        if (age < merchant["firstAge"].ToInt()) return;
        for (const JsonValue& visit : merchant["visits"].Items())
            for (const JsonValue& trade : visit.Items()) {
                if (trade["key"].ToText() != "archive_upgrade_wall") continue;
                // The price grows by a factor with each age after the trade's first. 1000 with a
                // growth of 1.5 costs 2250 two ages later. Without a growth it stays the same.
                const double price = trade["costAmount"].ToDouble() *
                                     std::pow(trade["costGrowth"].ToDouble(1), age - trade["firstAge"].ToInt());
                // Uses the same figure by which CrownValues prices a manual, so both rules agree
                // on what one is worth.
                const double saved = trade["amount"].ToDouble() * values.GoldForAManual(age);
                Expect(price <= saved, age, "the merchant's manuals cost more than they save",
                       fmt::format(": {:.0f} and {:.0f}", price, saved));
            }
    }

    // A voyage can be finished for some crowns, and the next one begins at once. So it mustn't stand for a day's
    // income.
    void VoyagesDontReplaceTheCity(int age) {
        constexpr double HOURS = 5;
        for (const auto& [id, table] : loot["lootTables"].Entries()) {
            // The underscore belongs to the comparison: without it, a table for age 11 would also
            // match age 1.
            if (!id.starts_with("expedition_") || !id.ends_with(fmt::format("_{}", age))) continue;
            for (const JsonValue& item : table["guaranteed"].Items())
                if (const std::string resource = item["tag"].ToText(); resource == "GOLD" || resource == "FOOD") {
                    // A voyage with 8000 gold stands for 4 hours where the city makes 48000 a day.
                    // Each guaranteed item is judged by itself.
                    const double hours = item["quantity"].ToDouble() / Income(resource, age) * 24;
                    Expect(hours <= HOURS, age, "a voyage brings too much " + resource,
                           fmt::format(": the income of {:.0f} hours", hours));
                }
        }
    }

    // --- laws and events
    // A fixed sum that a law takes off has to be noticed in the last ages, too.
    void LawsSaveSomething(int age) {
        // One percent of the dearest caravan level of this age: at a price of 50000, a law has to
        // save at least 500. The price is read before the check below, so the caravan needs a
        // level in each age.
        const double one =
            0.01 * data.LevelsOf("caravan")[static_cast<size_t>(data.HighestLevel("caravan", age)) - 1].price;
        if (data.Count("command_post", age) == 0) return;
        // Only a law's last level is judged, and only amounts above 100 are taken for fixed sums.
        for (const pugi::xpath_node found : laws.select_nodes("//law"))
            for (const pugi::xpath_node effect : found.node().select_nodes(".//level[last()]/effect"))
                if (const double amount = effect.node().attribute("amount").as_double(); amount > 100)
                    Expect(amount >= one, age,
                           found.node().attribute("id").value() + std::string(" saves next to nothing"),
                           fmt::format(": {}", amount));
    }
    void EventsCanBeWon(int age) {
        if (age < events["firstAge"].ToInt()) return;
        for (const JsonValue& event : events["rounds"].Items()) {
            // The points that can be had without the pass, and those that the last free reward on
            // the track asks for.
            int free = 0, last = 0;
            for (const JsonValue& stage : event["stages"].Items())
                for (const JsonValue& goal : stage["goals"].Items()) {
                    if (!goal["pass"].ToBool()) free += goal["rewardPoints"].ToInt();
                    const double armies =
                        data.Total("mercenary_camp", data.HighestLevel("mercenary_camp", age), "MAX_MERCENARIES") /
                        mercenaryArmy;
                    // Only what finds room is counted. A complete city has nothing to build, and makes room by armies.
                    const std::string stat = goal["stat"].ToText();
                    // Goals grow with each age after the first age of the events. An amount of 10
                    // with a growth of 2 is 40 two ages later.
                    const double amount = goal["amount"].ToDouble() *
                                          std::pow(goal["growth"].ToDouble(1), age - events["firstAge"].ToInt());
                    // Applies only in the last age, to goals whose stat begins with event_collect.
                    // In earlier ages the first condition lets each goal pass.
                    Expect(age < AGES || !stat.starts_with("event_collect") || amount <= Room("FOOD", age) / 100, age,
                           fmt::format("{}: {} can't be reached with full storages", event["title"].ToText(), stat));
                    // With room for 45 mercenaries and armies of 5, a camp holds 9 armies, so a
                    // goal may ask for 18 at most.
                    Expect(stat != "event_hire_mercs" || goal["amount"].ToInt() <= 2 * armies, age,
                           event["title"].ToText() + " asks for more mercenaries than two full camps");
                }
            // Each free place overwrites the one before, so the track has to be listed by rising
            // points.
            for (const JsonValue& place : event["track"].Items())
                if (!place["free"].IsNull()) last = place["points"].ToInt();
            Expect(free >= last, age, fmt::format("{}: {} of {} points are free", event["title"].ToText(), free, last));
        }
    }

    const SampleData data;
    // Keeps a reference to data and therefore has to be declared after it.
    const CrownValues values{data};

    // What a kind makes, and the stat that limits how much of it waits in the building.
    struct Generator {
        std::string resource, room;
    };
    static inline const std::map<std::string, Generator> GENERATORS = {{"food_mine", {"FOOD", "MAX_FOOD"}},
                                                                       {"caravan", {"GOLD", "MAX_GOLD"}},
                                                                       {"oil_mine", {"OIL", "MAX_OIL"}},
                                                                       {"road", {"GOLD", "MAX_TOLL_GOLD"}}};

    // For an unknown name this is an empty node, whose attributes read as 0.
    Node Setting(const std::string& name) const {
        return settings.document_element().find_child_by_attribute("tag", name.c_str());
    }
    const pugi::xml_document& Entity(const std::string& kind) {
        // Each file is read once and then kept for all ages. The document has to stay in the map,
        // since the nodes that the rules loop over belong to it. Adding others doesn't move it.
        if (!m_entities.contains(kind)) m_entities[kind] = SampleData::Config("entities/" + kind + ".xml");
        return m_entities[kind];
    }
    static int LibraryLevelFor(const Node& tech) {
        // A technology that names no library level gets one above the last age, so that it doesn't
        // count as open while the library's levels go no higher than AGES.
        return tech.child("requirements").find_child_by_attribute("type", "LEVEL").attribute("value").as_int(AGES + 1);
    }
    static double Gift(const Node& tech, const char* stat) {
        return tech.child("nonPersistentPlayerDeltas")
            .find_child_by_attribute("name", stat)
            .attribute("amount")
            .as_double();
    }

    const pugi::xml_document settings = SampleData::Config("globalVars.xml"),
                             leagues = SampleData::Config("leagues.xml"), techs = SampleData::Config("army/techs.xml"),
                             quests = SampleData::Config("quests/quests.xml");
    const pugi::xml_document laws = SampleData::Config("laws/laws.xml"), deals = SampleData::Config("offers/deals.xml"),
                             packages = SampleData::Config("store/packages.xml"),
                             advancementRewards = SampleData::Config("offers/advancement.xml");
    const JsonValue rules = SampleData::Server("rules.json"), loot = SampleData::Server("loot.json"),
                    store = SampleData::Server("store.json"), offers = SampleData::Server("offers.json")["offers"],
                    events = SampleData::Server("events.json")["liveEvents"];
    const std::vector<JsonValue> warLoot = SampleData::Server("warLoot.json")["warLootOfAge"].Items();
    // Reads the settings while the fixture is being built, so it has to stay below them. Armies
    // are counted by dividing by this, so the setting must be there and not be 0.
    const double mercenaryArmy = Setting("MercArmyBlockSize").attribute("value").as_double();
    std::map<std::string, pugi::xml_document> m_entities;
    std::map<std::string, std::string> m_wrong;
};

TEST_F(FiguresTest, MakeSenseInEveryAge) {
    using Rule = void (FiguresTest::*)(int age);
    // A rule runs only if it is listed here. It has to be a member that takes the age and returns
    // nothing.
    constexpr Rule RULES[] = {
        &FiguresTest::EachLevelMakesADifference,
        &FiguresTest::WhatEarnsIsWorthItsPrice,
        &FiguresTest::WarLootFindsRoom,
        &FiguresTest::GoodsFitIntoTheStorehouse,
        &FiguresTest::AShipmentIsNoticedAndFits,
        &FiguresTest::BlessingsFindWhatTheyBless,
        &FiguresTest::NobodyIsOfferedOilTooEarly,
        &FiguresTest::GoalsCanBeReached,
        &FiguresTest::ARobbedCityIsLeftInPeace,
        &FiguresTest::LawsSaveSomething,
        &FiguresTest::EventsCanBeWon,
        &FiguresTest::WhatIsSoldIsWorthItsPrice,
        &FiguresTest::TheMerchantAsksNoMoreThanAnUpgradeCosts,
        &FiguresTest::TheLargestPackageIsTheBest,
        &FiguresTest::MoneyBringsVipPoints,
        &FiguresTest::PlansStayUsefulUntilTheDealEnds,
        &FiguresTest::VoyagesDontReplaceTheCity,
    };
    // Ages run upwards in the outer loop, which is what makes the age in a report the first one
    // with that fault.
    for (int age = 1; age <= AGES; ++age)
        for (const Rule rule : RULES) (this->*rule)(age);
    std::string faults;
    // The map is sorted by the text of the fault, so the report is in that order and not by age.
    for (const auto& [fault, report] : m_wrong) faults += "\n" + report;
    EXPECT_EQ(faults, "");
}

}  // namespace
}  // namespace game
