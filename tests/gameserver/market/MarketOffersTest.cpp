/*
 * Defines small offers of its own or changes loaded ones, buys through cards and windows, and
 * compares their texts with what the totals lose. Most tests send a table of cases through one
 * body, which sets the totals anew for each case, though some cases build on what an earlier one
 * left behind. Three of the tests also restart the game, to see that limits, cooldowns and refunds
 * hold for a loaded city.
 */
#include <fmt/format.h>

#include "config/settings/CitySettings.h"
#include "gameserver/PurchasesFixture.h"
#include "player/session/PlayerStatusModel.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/citizens/CitizenManager.h"
#include "world/rules/UtilCosts.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/upgrades/windows/UpgradeWinController.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

// Wonders, treaties, discounts, and prices that rise with each copy.
namespace game {
namespace {

using testing::HasSubstr;
using enum TagEnum;

// Describes a building of two by two fields that can be placed. The tags and helpers go into the
// XML as they are, so they must be well formed, and may be empty. The result can be joined with
// other definitions and passed to Define in one go.
std::string KindForSale(TagEnum kind, const std::string& tags, const std::string& helpers) {
    return fmt::format(R"(<entity id="{0}"><components><component type="IsoBody" x="2" y="2" z="2"/>
        <component type="Tag"><tags><tag value="{0}"/><tag value="path_blocker"/>{1}</tags></component>
        <component type="EntityController"><draggablePlacementHelper/>{2}</component></components></entity>)",
                       ToText(kind), tags, helpers);
}

TEST_P(PurchasesTest, AnAgeHasOneWonder) {
    for (const TagEnum kind : {wonder_pyramid, wonder_stonehenge}) {
        Define(KindForSale(kind, R"(<tag value="wonder"/>)", "<wonderHelper/>") +
               fmt::format(R"(<marketItem name="{}" category="wonders" purchaseType="wonder"/>)", ToText(kind)));
        // Both wonders are allowed from age 3, one of each, so only the rule of one wonder per age
        // can hide the second.
        AllowFrom(3, kind, 1);
    }
    EXPECT_FALSE(Card(wonder_pyramid).IsEnabled()) << "before its age";
    AdvanceTo(3);
    const int gold = Total(GOLD);
    // The first round cancels the placing and the second confirms it. One number serves for both
    // counts, 0 and then 1: a cancelled wonder must not use up the age, or the second round would
    // have nothing to place.
    for (const auto& [button, built] : {std::pair{"m_cancelButton", 0}, {"m_confirmationButton", 1}}) {
        TapCard(wonder_pyramid);
        Press("OkCancelWin/doButton");
        Pass(2);
        Press(button);
        EXPECT_EQ(TagQuery::All(wonder).Count(), built);
        EXPECT_EQ(Total(AGE_3_WONDER_BUILT), built);
    }
    EXPECT_EQ(Total(GOLD), gold);
    WinMgr::ShowMarketCategory(MarketWinController::WONDERS);
    EXPECT_FALSE(engine::FindWidget("MarketWin/wonder_stonehenge")->IsActive()) << "of the same age";
    EXPECT_FALSE(WinMgr::marketWin()->noItemsLabel->Object().IsActive());

    // The wonder of the age has to be known from the saved city too, or the other one would be on
    // offer again.
    Restart();
    EXPECT_EQ(Total(AGE_3_WONDER_BUILT), 1);
    WinMgr::ShowMarketCategory(MarketWinController::WONDERS);
    EXPECT_FALSE(engine::FindWidget("MarketWin/wonder_stonehenge")->IsActive());
}

TEST_P(PurchasesTest, ATreatyIsPaidOnlyWhenItBegins) {
    AdvanceTo(3);
    // The shield's end is a moment in seconds. One that has passed, or 0, gives 0 hours rather
    // than a negative number.
    const auto hoursOfPeace = [] { return std::max(0.0, Main::psm()->shieldEndTime - Main::getTime()) / 3600; };
    // The hours are the peace expected afterwards, whether the treaty gave it or it was there
    // before. A price of 0 means that nothing may be paid.
    struct Case {
        const char* what;
        TagEnum treaty;
        bool endsPeace;
        int crowns, price, hours;
        const char* refusal = nullptr;  // a word of its banner
    };
    // The order matters. The small treaty bought for 60 crowns is what makes the next attempt too
    // soon, while the medium one isn't held back by it. The first case keeps the 24 hours that a
    // new player has anyway.
    const Case cases[] = {
        {"a new player's peace runs", treaty_store_small, false, 100, 0, 24, "treaty"},
        {"a crown short", treaty_store_small, true, 59, 0, 0},
        {"just enough", treaty_store_small, true, 60, 60, 8},
        {"too soon again", treaty_store_small, true, 200, 0, 0, "Truce"},
        {"another one", treaty_store_medium, true, 200, 150, 24},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.what);
        if (each.endsPeace) Main::psm()->shieldEndTime = 0;
        SetTotal(GEMS, each.crowns);
        const std::string length = UIMarkup::GetTimeString(each.hours * 3600);
        // Without a price the hours aren't the length of the treaty on the card, so the text is
        // compared only for treaties that begin.
        if (each.price > 0) EXPECT_THAT(Card(each.treaty).citizenLabel->Text(), HasSubstr(length));
        TapCard(each.treaty);
        if (each.refusal) EXPECT_THAT(Banner(), HasSubstr(each.refusal));
        // A refusal may come without a question. If there is one it is answered with yes, and even
        // then a refused treaty must leave crowns and peace as they were.
        if (WinMgr::IsActive(WindowId::okCancelWin)) {
            if (each.price > 0) EXPECT_THAT(Get<engine::Label>("OkCancelWin/bodyLabel")->Text(), HasSubstr(length));
            Press("OkCancelWin/doButton");
        }
        EXPECT_EQ(Total(GEMS), each.crowns - each.price);
        EXPECT_NEAR(hoursOfPeace(), each.hours, 0.1);
        // Windows and banners are cleared, so that the next case can't find the refusal of this
        // one.
        WinMgr::CloseUIs();
        GlobalMessage::ClearAll();
    }
    Restart();
    // What the last case left: 200 crowns less the 150 of the medium treaty.
    EXPECT_EQ(Total(GEMS), 50);
    EXPECT_NEAR(hoursOfPeace(), 24, 0.1);
    EXPECT_GT(Total(treaty_store_medium_cooldown_start), 0);
}

TEST_P(PurchasesTest, ADiscountIsShownExactlyWhenItIsGiven) {
    // Each case buys a gate and keeps it, so four of the nine allowed are used.
    AllowFrom(2, alliance_gate, 9);
    AdvanceTo(2);
    // The card sells level 1 and the upgrade window offers level 2. Both get the same numbers, so
    // one expectation fits both. 150 instead of 200 is 25 percent off.
    for (const size_t level : {1u, 2u}) {
        UpgradeConfig& sale = LevelOf(alliance_gate, level);
        sale.numCitizens = 3;
        sale.overrideNumCitizens = 2;
        sale.persistentCostDeltas = {DeltaConfig::Get(GOLD, 150)};
        sale.persistentCostDeltas[0].originalAmount = 200;
    }
    struct Case {
        bool isSale;
        int fewerCitizens, citizens;
    };
    // The citizens are 3, or 2 during the sale, less the reduction and not below 0: 3 - 0 = 3, 2 -
    // 0 = 2, 3 - 2 = 1, and 2 - 5 gives 0.
    for (const auto& [isSale, fewerCitizens, citizens] :
         {Case{false, 0, 3}, {true, 0, 2}, {false, 2, 1}, {true, 5, 0}}) {
        SCOPED_TRACE(fmt::format("sale {}, {} fewer", isSale, fewerCitizens));
        // The price is 150 either way. The switch decides whether the former 200 is shown beside
        // it, and whether two citizens are enough.
        GlobalVars::TimeCitizenConfigEnabled = isSale;
        SetTotal(alliance_gate_citizen_reduction, fewerCitizens);
        SetTotal(GOLD, 400);
        const int free = CitizenManager::GetNumCitizensAvailable();

        const MarketSlotController& card = Card(alliance_gate);
        EXPECT_EQ(card.costDiscount->IsActive(), isSale);
        EXPECT_EQ(card.costLabel->Object().IsActive(), !isSale);
        EXPECT_EQ((isSale ? card.costDiscountLabel : card.costLabel)->Text(), Util::AmountWithIcon(150, GOLD));
        if (isSale) EXPECT_THAT(card.percentOffLabel->Text(), HasSubstr("25"));
        // A reduction can make the work need fewer citizens without any sale on the price, so the
        // label is chosen by what the card shows and not by isSale.
        const auto& workers = card.citizenDiscount->IsActive() ? card.citizenDiscountLabel : card.citizenLabel;
        EXPECT_EQ(workers->Text(), Util::AmountWithIcon(citizens, BUILDERS));
        EntityController& gate = Buy(alliance_gate);
        EXPECT_EQ(Total(GOLD), 250);
        EXPECT_EQ(CitizenManager::GetNumCitizensAvailable(), free - citizens);
        // The gate is finished at once, which frees its citizens and lets the upgrade window offer
        // the next level.
        gate.Get<UpgradeHelper>()->DoFreeBuyThrough(false);
        Pass(0.5);

        WinMgr::ShowUpgradeWin(gate, false);
        Pass(0.5);
        const UpgradeWinController& window = *WinMgr::upgradeWin();
        EXPECT_EQ(window.percentOffContainer->IsActive(), isSale);
        // Fewer than three citizens are a discount too, so this container also shows in the third
        // case, where nothing is off the price.
        EXPECT_EQ(window.discountContainer->IsActive(), citizens < 3);
        // The bracket ends the markup in front of each amount and so pins where the amount's text
        // begins.
        EXPECT_THAT((citizens < 3 ? window.costDiscountLabel : window.upgradeLabel)->Text(),
                    testing::AllOf(HasSubstr("]" + Util::AmountWithIcon(150, GOLD)),
                                   HasSubstr("]" + Util::AmountWithIcon(citizens, BUILDERS))));
        Press("UpgradeWin/upgradeButton");
        EXPECT_EQ(Total(GOLD), 100);
        EXPECT_EQ(CitizenManager::GetNumCitizensAvailable(), free - citizens);
        // Cancelling gives the citizens back, so the next case starts with as many free ones. The
        // gold is set anew anyway.
        gate.CancelUpgrade();
        EXPECT_EQ(CitizenManager::GetNumCitizensAvailable(), free);
    }
}

// The first copy costs 101 food and the second 30 crowns, so each refund shows which copy it
// belongs to. The gold must not change at all, though the other offers here are paid in it.
TEST_P(PurchasesTest, ARampingPriceComesBackInTheResourceThatWasPaid) {
    const std::string ramp = R"(<marketItem name="tower_troop" category="defenses" purchaseType="upgradeable_building">
        <rampingCosts><cost costType="FOOD" costAmount="101"/><cost costType="GEMS" costAmount="30"/></rampingCosts>
        </marketItem>)";
    Define(ramp);
    AllowFrom(2, tower_troop, 9);
    AdvanceTo(2);
    // Both copies are under construction at the same time, and each keeps one citizen busy.
    LevelOf(tower_troop, 1).numCitizens = LevelOf(tower_troop, 1).overrideNumCitizens = 1;
    const auto wallet = [] { return std::array{Total(FOOD), Total(GOLD), Total(GEMS)}; };
    struct Case {
        int copies;
        bool isLate, restarts;
        // Food, gold and crowns once all copies are cancelled. A late cancel returns half, rounded
        // down: 299 + 50 = 349 food and 70 + 15 = 85 crowns.
        std::array<int, 3> left;
    };
    const Case cases[] = {
        {1, false, false, {400, 400, 100}},
        {2, false, false, {400, 400, 100}},
        {2, true, false, {349, 400, 85}},
        {2, false, true, {400, 400, 100}},
    };
    for (const Case& each : cases) {
        for (const auto& [resource, amount] : {std::pair{FOOD, 400}, {GOLD, 400}, {GEMS, 100}})
            SetTotal(resource, amount);
        for (int i = 0; i < each.copies; ++i) Buy(tower_troop);
        ASSERT_EQ(wallet(), (std::array{299, 400, each.copies == 2 ? 70 : 100}));
        // After a restart the copies come from the save, and their refunds must still be paid in
        // food and crowns.
        if (each.restarts) {
            Restart();
            Define(ramp);
        }
        // With 0 any cancel is too late for the full refund. With an hour, each one here is in
        // time.
        GlobalVars::FREE_CANCEL_BUFFER = each.isLate ? 0 : 3600;
        for (int i = 0; i < each.copies; ++i) {  // the oldest first
            TagQuery::First(tower_troop)->CancelUpgrade();
            Pass(0.3);
        }
        EXPECT_EQ(wallet(), each.left) << each.copies << " copies, restarts: " << each.restarts;
    }
}

// The limit on the card, its price and the amount taken must agree on how many copies there are,
// even if a related kind stands beside them. Some relatives count as copies, while a bastion that
// merely carries the tag of walls doesn't.
TEST_P(PurchasesTest, CardLimitAndChargeCountTheSameCopies) {
    struct Case {
        TagEnum kind, beside;  // one of that stands already
        bool counts;
        const char* helpers;
    };
    constexpr const char* LEVELS = R"(<upgradeHelper><upgrade level="0"/><upgrade level="1"/></upgradeHelper>)";
    const Case cases[] = {
        {GoldMine2, GoldMine, true, ""},
        {house, starter_house, true, LEVELS},
        {wall, bastion, false, LEVELS},  // it has the tag of walls
    };
    for (const Case& each : cases) {
        Define(KindForSale(each.kind, "", each.helpers) +
               KindForSale(each.beside, each.counts ? "" : R"(<tag value="wall"/>)", ""));
        std::string costs;
        // The nth copy costs n gold, so the price itself tells which copy the game believes it is
        // selling.
        for (int copy = 1; copy < 20; ++copy) costs += fmt::format(R"(<cost costType="GOLD" costAmount="{}"/>)", copy);
        Define(fmt::format(R"(<marketItem name="{}" category="economy" purchaseType="upgradeable_building">
            <rampingCosts>{}</rampingCosts></marketItem>)",
                           ToText(each.kind), costs));
    }
    // The place moves on by 3 per case, which keeps the neighbours apart, as they are two fields
    // wide.
    for (int place = 0; const Case& each : cases) {
        SCOPED_TRACE(ToText(each.kind));
        const int wild = each.kind == GoldMine2 ? TagQuery::All(GoldMine).Count() : 0;  // found around the city
        // The neighbour is built only further down, so it is added here in advance. If no copy
        // stands and the neighbour counts, standing is 1 and the limit 3: the card says 1 of 3 and
        // asks 2 gold, then says 2 of 3 and asks 3.
        const int standing = TagQuery::All(each.kind).Count() + each.counts + wild, limit = standing + 2;
        // Gold mines get their two more through a technology's total. For the others the kind's
        // own maximum is topped up by whatever it lacks to reach the limit.
        if (each.kind == GoldMine2)
            Main::pm()->AddNonPersistent(TECH_PURCHASE_GOLDMINE, 2);
        else
            Main::pm()->AddNonPersistent(
                each.kind,
                limit - (each.kind == house) - Main::pm()->GetTotalMaxStat(each.kind));  // raised by the offer's
        Build(each.beside, 1, place += 3);
        for (int copy = standing + 1; copy <= limit; ++copy) {
            EXPECT_EQ(Card(each.kind).limitLabel->Text(), fmt::format("{}\\{}", copy - 1, limit));
            EXPECT_EQ(Card(each.kind).costLabel->Text(), Util::AmountWithIcon(copy, GOLD));
            const int before = Total(GOLD);
            Buy(each.kind);
            EXPECT_EQ(before - Total(GOLD), copy);
        }
        // Two copies were bought, so the limit is reached and the card must be off.
        EXPECT_FALSE(Card(each.kind).IsEnabled());
    }
}

// The tree is placed from its usual card, but one held in the inventory pays for it: the gold
// stays the same, and the held tree is used up.
TEST_P(PurchasesTest, ATreeFromTheInventoryCostsNothing) {
    Give("fruit_tree!1", 1);
    const int gold = Total(GOLD), trees = TagQuery::All(fruit_tree).Count();
    TapCard(fruit_tree);
    Press("m_confirmationButton");
    EXPECT_EQ(TagQuery::All(fruit_tree).Count(), trees + 1);
    EXPECT_EQ(Total(GOLD), gold);
    Settle();
    EXPECT_EQ(Held("fruit_tree!1"), 0);
}

}  // namespace
}  // namespace game
