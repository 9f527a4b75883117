/*
 * Prices, sells and hands back the units a player has lost. The losses sit in the player's
 * records, one for each group, and a table gives each group its quote function, its deliver
 * function and the building it depends on. Buy turns an Order into a Quote, checks the crowns,
 * reports, pays and then calls Grant, which delivers, clears what was delivered and saves. A free
 * retrain skips the price: it waits behind a request lock or a pending flag until
 * Util::InstantRetrainAll grants it, and losses set aside in the meantime decide what it brings
 * back.
 */
#include "battle/training/Retrain.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopConfig.h"
#include "battle/rules/UtilTroopSpawning.h"
#include "battle/tactics/SpellMgr.h"
#include "battle/training/TroopFactoryHelper.h"
#include "battle/training/UtilGenerals.h"
#include "battle/training/UtilTraining.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/settings/ArmySettings.h"
#include "core/io/JsonValue.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/AdMgr.h"
#include "liveops/store/VipBonusConfig.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "progression/collections/Collectible.h"
#include "server/RequestLock.h"
#include "server/requests/ServerItems.h"
#include "services/analytics/Analytics.h"
#include "ui/manager/WinMgrHiding.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/trade/RecipeConfig.h"
#include "world/trade/TradeHelper.h"

namespace game::Retrain {
namespace {

using Mode = Order::Mode;

// Does two jobs: GetQuote enters the resources in this order before any group adds a need, and
// IsResource takes everything else for a trade good.
constexpr TagEnum RESOURCES_AS_LISTED[] = {TagEnum::FOOD, TagEnum::GOLD, TagEnum::OIL};

int32_t Held(TagEnum stat) {
    return Main::pm()->GetTotalStat(stat);
}

void AddNeed(Quote& quote, Cost<TagEnum> price, int32_t count) {
    // Free or empty entries are skipped, so a need is not created just to hold zero.
    if (price.Amount < 1 || count < 1) return;
    int32_t& need = quote.needs.GetOrAdd(price.ResourceType);
    // The sum is made in 64 bits and then capped: 50,000 units at 50,000 each come to 2.5 billion,
    // which is stored as 2,147,483,647 instead of wrapping round.
    need = static_cast<int32_t>(std::min<int64_t>(need + int64_t{price.Amount} * count, INT32_MAX));
}

// --- the army

TagEnum BuildingThatTrains(TagEnum kind) {
    // Air is tested first, so an air unit counts for the air barracks whatever else it is.
    if (TroopConfig::IsAir(kind)) return TagEnum::air_barracks;
    return TroopConfig::IsFactoryUnit(kind) ? TagEnum::oil_barracks : TagEnum::barracks;
}

// Kinds that no building can train at the moment are left out of both the quote and the delivery.
// They stay in the player's record for a later retrain.
Amounts GetTrainableArmy() {
    Amounts army;
    for (const auto& [kind, count] : Main::pm()->GetRetrainArmy())
        if (count > 0 && GetRetrainFactory(kind)) army.Set(kind, count);
    return army;
}

// The time is shared evenly among the buildings of a kind, and each share has its own price.
Quote QuoteArmy(Mode mode) {
    Quote quote;
    SmallerDictionary<TagEnum, double> secondsByBuilding;
    for (const auto& [kind, count] : GetTrainableArmy()) {
        AddNeed(quote, {Util::GetTroopCostType(kind), Util::GetTroopCostAmount(kind)}, count);
        secondsByBuilding.GetOrAdd(BuildingThatTrains(kind)) += Util::GetBuildTime(kind) * count;
    }
    for (const auto& [building, seconds] : secondsByBuilding) {
        // The quote shows the work of all building kinds added up, not divided by the number of
        // buildings.
        quote.seconds += seconds;
        // With 3600 seconds of work and two barracks, each takes 1800, and the price of 1800
        // seconds is charged twice. The test for at least one building prevents a division by
        // zero.
        const auto buildings = static_cast<int32_t>(TagQuery::AllAlive(building).size());
        if (mode == Mode::Instant && buildings > 0)
            quote.crowns += buildings * BuyoutCalculator::ConvertTimeToGems(seconds / buildings, false);
    }
    return quote;
}

// Expects a building for the kind, since the result is used untested. Planes count towards a stat
// of their own besides the usual training stats.
void AddTroopAtOnce(TagEnum kind) {
    EntityController& factory = *Util::GetInstantFactory(kind);
    Util::AddTroopToSimulation(factory, kind);
    factory.Get<TroopFactoryHelper>()->AddTroopTrainLifetimeStats(kind);
    if (TroopConfig::IsAir(kind)) QuestMgr::AddLifetimeStat(TagEnum::planes_trained, 1);
    Main::UpdateEntity(factory);
}

// Serves troops and tactics alike; each call enqueues and reports a single unit.
void AddToQueue(EntityController& factory, TagEnum kind) {
    TrainingQueue::Of(&factory)->Enqueue(kind);
    Main::UpdateEntity(factory);
    RailsMgr::OnPurchase(kind, 1);
}

// The slowest kinds are queued first, which spreads the time evenly.
void DeliverArmy(Mode mode) {
    // A snapshot taken before anything is delivered, so both the loops and the removal at the end
    // work on the same kinds.
    const Amounts army = GetTrainableArmy();
    std::vector<TagEnum> kinds;
    for (const auto& [kind, count] : army) kinds.push_back(kind);
    // Units delivered at once wait in no queue, so their order is left as it was.
    if (mode == Mode::Queued)
        std::ranges::stable_sort(kinds, std::greater(), [](TagEnum kind) {
            return TroopConfig::GetBuildTime(kind, TroopConfig::GetUpgradeLevel(kind));
        });
    // The factory is chosen anew for each unit, because every unit queued changes which one has
    // the least to do. Four equal units and two empty factories end up as two and two.
    for (const TagEnum kind : kinds)
        for (int32_t i = 0; i < *army.Find(kind); ++i)
            mode == Mode::Instant ? AddTroopAtOnce(kind) : AddToQueue(*GetRetrainFactory(kind), kind);
    // Removes the delivered kinds alone, so what could not be trained is still owed.
    for (const TagEnum kind : kinds) Main::pm()->GetRetrainArmy().Remove(kind);
}

// --- generals

// A general who has rested and joined an expedition since the battle stays with it.
std::vector<TagEnum> GetReturningGenerals() {
    // Generals already on duty are skipped, and a general listed twice comes back once. Without a
    // castle the list stays empty.
    std::vector<TagEnum> generals;
    const EntityController* castle = Util::GetHomeCastle();
    for (const TagEnum general : Main::pm()->GetRetrainGenerals())
        if (castle && !Util::IsGeneralActiveAt(*castle, general) && !castle->IsGeneralOnExpedition(general) &&
            std::ranges::count(generals, general) == 0)
            generals.push_back(general);
    return generals;
}

Quote QuoteGenerals(Mode) {
    Quote quote;
    const EntityController* castle = Util::GetHomeCastle();
    // A general's price depends on his place among the active ones. With two on duty, the first to
    // return is priced as the third and the next as the fourth.
    auto place = castle ? static_cast<int32_t>(castle->GetActiveGenerals().size()) : 0;
    for (const TagEnum general : GetReturningGenerals()) {
        AddNeed(quote, Util::GetGeneralCost(general, ++place), 1);
        // The buyout is charged in either mode, since generals come back at once and do not queue.
        quote.crowns += Util::GetGeneralBuyoutCost(general);
    }
    return quote;
}

void DeliverGenerals(Mode) {
    if (EntityController* castle = Util::GetHomeCastle()) {
        for (const TagEnum general : GetReturningGenerals()) {
            Util::AddTroopToSimulation(*castle, general);
            castle->FinishGeneralCooldown(general);
            castle->Get<TroopFactoryHelper>()->AddTroopTrainLifetimeStats(general);
            QuestMgr::AddLifetimeStat(TagEnum::train_general, 1);
        }
        // The garrison is emptied and filled again once, after all the generals have joined.
        castle->RemoveAllGarrisonedDefenders();
        castle->FillGarrisonWithDefenders();
    }
    // The whole record goes, including generals who were passed over above.
    Main::pm()->InvalidateRetrainGenerals();
}

// --- tactics; a missile comes back by refilling its silo

Quote QuoteTactics(Mode mode) {
    Quote quote;
    const EntityController::Ref silo = TagQuery::First(TagEnum::tower_silo);
    for (const auto& [kind, count] : Main::pm()->GetRetrainSpells()) {
        // A missile costs one filling of the silo in oil, whatever its count, and adds no time to
        // the quote. Without a silo it costs nothing and nothing is refilled.
        if (kind == TagEnum::offensive_missile) {
            if (silo) AddNeed(quote, {TagEnum::OIL, silo->GetFillCost()}, 1);
        } else if (count > 0) {
            AddNeed(quote, {SpellMgr::GetBuildCostKey(kind), SpellMgr::GetBuildCostAmount(kind)}, count);
            quote.seconds += SpellMgr::GetBuildTime(kind) * count;
        }
    }
    // All tactics are priced as one stretch of time, not split among buildings as the army's is.
    if (mode == Mode::Instant) quote.crowns = BuyoutCalculator::ConvertTimeToGems(quote.seconds, false);
    return quote;
}

void DeliverTactics(Mode mode) {
    // The queued branch uses this untested. It relies on Grant, which delivers only after
    // IsAvailable has found a living spell factory.
    const EntityController::Ref factory = TagQuery::First(TagEnum::spell_factory);
    for (const auto& [kind, count] : GetLost(Group::Tactics)) {
        if (kind != TagEnum::offensive_missile) {
            for (int32_t i = 0; i < count; ++i)
                mode == Mode::Instant ? Main::pm()->AddToSpellInventory(kind) : AddToQueue(*factory, kind);
        } else if (const EntityController::Ref silo = TagQuery::First(TagEnum::tower_silo)) {
            // The oil is part of the quote, so the refill itself takes no payment.
            silo->FreeFill();
        }
    }
    Main::pm()->InvalidateRetrainSpells();
}

// --- mercenaries, who are hired in blocks

EntityController* FindMercenaryCamp() {
    // Camps that belong to an event are skipped, so prices, deliveries and reports all refer to
    // the same regular camp.
    for (const EntityController::Ref& camp : TagQuery::All(TagEnum::mercenary_camp))
        if (!camp->IsEventBuilding()) return camp.Get();
    return nullptr;
}

TradeHelper* FindMercenaryTrade() {
    EntityController* camp = FindMercenaryCamp();
    return camp ? camp->Get<TradeHelper>() : nullptr;
}

std::vector<const RecipeConfig*> GetMercenaryDeliveries() {
    std::vector<const RecipeConfig*> deliveries;
    const TradeHelper* trade = FindMercenaryTrade();
    // The divisor further down, so it is kept at 1 or more.
    const int64_t block = std::max(GlobalVars::MercArmyBlockSize, 1);
    for (const auto& [kind, count] : Main::pm()->GetRetrainMercenaries()) {
        const RecipeConfig* recipe = trade ? trade->GetMercenaryRecipe(kind) : nullptr;
        // A unit larger than a block counts as one full block. Three units of size 25 with blocks
        // of 20 thus make three deliveries.
        const int64_t size = std::min<int64_t>(TroopConfig::GetMercenaryCost(kind, 1), block);
        // Started blocks are rounded up: seven units of size 5 fill 35 places, and with blocks of
        // 20, (35 + 19) / 20 gives two deliveries. The recipe is listed once for each.
        if (recipe && count > 0 && size > 0)
            deliveries.insert(deliveries.end(), static_cast<size_t>((count * size + block - 1) / block), recipe);
    }
    return deliveries;
}

Quote QuoteMercenaries(Mode) {
    Quote quote;
    for (const RecipeConfig* recipe : GetMercenaryDeliveries())
        for (const DeltaConfig& input : recipe->GetInputs(1)) {
            // Crowns in a recipe go straight to the crown price. As a need they would be treated
            // like a good that can be lacking and bought.
            if (input.tag == TagEnum::GEMS)
                quote.crowns += input.amount;
            else
                AddNeed(quote, {input.tag, input.amount}, 1);
        }
    return quote;
}

void DeliverMercenaries(Mode) {
    // A list with entries proves that the trade was found, which is why the pointer is used here
    // without a test.
    for (const RecipeConfig* recipe : GetMercenaryDeliveries())
        FindMercenaryTrade()->DeliverFreeMercenary(recipe->name);
    Main::pm()->InvalidateRetrainMercenaries();
}

// --- what the groups have in common

struct GroupRules {
    // Both functions must work from the same selection of losses, or a player would pay for
    // something other than what is delivered.
    Quote (*quote)(Mode);
    void (*deliver)(Mode);
    TagEnum building;
    const char* classification;  // for analytics
};

const GroupRules& RulesOf(Group group) {
    // Rows are found by the number of the Group value, so their order has to match that enum. A
    // new group needs its row in the same place.
    static constexpr GroupRules RULES[] = {
        {QuoteArmy, DeliverArmy, TagEnum::troop_factory, "troops_button"},
        {QuoteGenerals, DeliverGenerals, TagEnum::fort, "generals_button"},
        {QuoteTactics, DeliverTactics, TagEnum::spell_factory, "tactics_button"},
        {QuoteMercenaries, DeliverMercenaries, TagEnum::mercenary_camp, "retrain_mercenaries"},
    };
    return RULES[static_cast<size_t>(group)];
}

bool IsResource(TagEnum stat) {
    return std::ranges::count(RESOURCES_AS_LISTED, stat) > 0;
}

// Resources are converted by amount through the calculator, while goods have a fixed value apiece:
// three lacking at 10 crowns make 30.
int32_t PriceOfMissing(TagEnum stat, int32_t amount) {
    return IsResource(stat) ? BuyoutCalculator::ConvertResourcesToGems(amount, stat)
                            : amount * Collectible::GetCrownValue(stat);
}

// Queued troops are also reported by kind, like those that are bought in the training window.
void ReportQueuedTroops() {
    // Reads the record of lost troops, so it must run before the delivery empties it.
    for (const auto& [kind, count] : GetTrainableArmy()) {
        const TagEnum resource = Util::GetTroopCostType(kind);
        Analytics::SpendEvent({.action = "buy",
                               .category = "troops",
                               .currency = resource,
                               .cost = int64_t{Util::GetTroopCostAmount(kind)} * count,
                               .objectName = ToText(kind),
                               .objectLevel = TroopConfig::GetUpgradeLevel(kind),
                               .quantity = count,
                               .wallet_size = Held(resource),
                               .cap = Main::pm()->GetTotalMaxStat(resource)});
    }
}

// Crowns buy the trade goods that the mercenaries' recipes lack.
void ReportBoughtGoods() {
    const EntityController* camp = FindMercenaryCamp();
    if (!camp) return;
    // Compares with the stock as it is before payment. The mode passed makes no difference, as
    // mercenaries are priced alike in both.
    for (const auto& [good, missing] : QuoteMercenaries(Mode::Instant).Missing())
        Analytics::EarnEvent(Analytics::EarnOf(*camp, {.action = "buy",
                                                       .category = "rare",
                                                       .classification = "retrain_mercenaries",
                                                       .currency = good,
                                                       .free_amount = missing,
                                                       .base_amount = missing}));
}

// Hiring the lost mercenaries is reported as a recipe of their camp.
void ReportFinishedRecipe(int32_t crowns) {
    // The recipe report names the camp as the object and shifts its level by one, so level 0 is
    // reported as 1.
    const EntityController* camp = FindMercenaryCamp();
    if (!camp) return;
    Analytics::SpendEvent({.action = "finish",
                           .category = "recipe",
                           .classification = "retrain_mercenaries",
                           .currency = TagEnum::GEMS,
                           .cost = crowns,
                           .objectName = ToText(camp->entityId),
                           .objectLevel = camp->GetLevel() + 1,
                           .quantity = 1,
                           .wallet_size = Held(TagEnum::GEMS)});
}

// Trade goods pay for recipes, as at the camp itself.
void ReportUsedGood(TagEnum good, int32_t amount) {
    const EntityController* camp = FindMercenaryCamp();
    if (!camp) return;
    Analytics::SpendEvent(Analytics::SpendOf(*camp, {.action = "buy",
                                                     .category = "recipe",
                                                     .classification = ToText(camp->entityId),
                                                     .currency = good,
                                                     .cost = amount,
                                                     .quantity = 0}));
}

// Chooses the reports for an order from its mode and groups. It has to run before Pay and Grant,
// because the wallet sizes, the lacking goods and the queued troops are read from the player as
// they stand.
void ReportPayment(const Order& order, const Quote& quote) {
    const bool hasMercenaries = std::ranges::count(order.groups, Group::Mercenaries) > 0;
    if (hasMercenaries) ReportBoughtGoods();
    // A queued order with mercenaries ends here, with its crowns booked as a finished recipe and
    // no report by resource.
    if (hasMercenaries && order.mode == Mode::Queued) return ReportFinishedRecipe(quote.crowns);
    if (order.mode == Mode::Queued && std::ranges::count(order.groups, Group::Army) > 0) ReportQueuedTroops();
    const bool isInstant = order.mode == Mode::Instant;
    // An order for one group is filed under that group's button, and any other under the common
    // one.
    const char* classification = order.groups.size() == 1 ? RulesOf(order.groups[0]).classification : "all_button";
    // The classification is captured by reference, because it is changed between the calls below
    // and the last report must see the new value.
    const auto report = [&classification](const char* action, TagEnum stat, int32_t amount) {
        Analytics::SpendEvent({.action = action,
                               .category = "army_retrain",
                               .classification = classification,
                               .currency = stat,
                               .cost = amount,
                               .quantity = 0,
                               .wallet_size = Held(stat)});
    };
    // The full need is reported, including any part that crowns make up for.
    for (const auto& [stat, amount] : quote.needs)
        IsResource(stat) ? report(isInstant ? "instant" : "buy", stat, amount) : ReportUsedGood(stat, amount);
    // In a queued order the resources keep the button's name, but the crowns that follow are
    // reported without one.
    if (!isInstant) classification = "";
    // An instant order reports its crowns even at zero, a queued one only if there were some to
    // pay.
    if (isInstant || quote.crowns > 0) report(isInstant ? "instant" : "buy_missing", TagEnum::GEMS, quote.crowns);
}

RequestLock& VIPRetrainRequest() {
    // One lock for the whole program, created on first use. Holding it is what marks a VIP retrain
    // as pending.
    static RequestLock lock;
    return lock;
}

// What a free retrain was asked for, if a battle has cost other units since.
JsonValue& KeptLosses() {
    // Allocated once and not deleted, so no destructor runs for it at exit.
    static auto* losses = new JsonValue;
    return *losses;
}

constexpr const char* LAST_VIP_DELIVERY = "vipRetrainDelivery";  // in the player's attributes

double GetRetrainPeriodStart() {
    constexpr double DAY = 86400;
    const double reset = Main::pm()->GetDailyVideoResetTime();
    // If the next reset lies ahead, the current period began a day before it: a reset at 1,000,000
    // seen from 990,000 gives 913,600. Once the reset has passed, the period starts there.
    return Main::getUnwarpedTime() >= reset ? reset : reset - DAY;
}

bool IsVIPRetrainGranted() {
    // The last grant counts for today if it falls on or after the start of the period.
    return static_cast<double>(Main::pm()->GetLastVIPRetrainTime()) >= GetRetrainPeriodStart();
}

// Takes what is in stock; the crowns already include the price of whatever was lacking. The
// balance is not checked here, so Buy does that first.
void Pay(const Quote& quote) {
    for (const auto& [stat, amount] : quote.Taken()) Main::pm()->SimSubtract(stat, amount);
    if (quote.crowns > 0) Main::pm()->SimSubtract(TagEnum::GEMS, quote.crowns);
}

}  // namespace

Order Order::All() {
    Order order;
    // Groups whose building is gone or being upgraded are not ordered, and so are not charged
    // either.
    std::ranges::copy_if(ALL_GROUPS, std::back_inserter(order.groups), IsAvailable);
    return order;
}

// Together with Missing, this splits each need by the player's stock. A need of 500 with 300 held
// takes 300 and leaves 200 to be bought with crowns.
Amounts Quote::Taken() const {
    Amounts taken;
    for (const auto& [stat, need] : needs)
        if (Held(stat) > 0) taken.Set(stat, std::min(need, Held(stat)));
    return taken;
}

Amounts Quote::Missing() const {
    Amounts missing;
    for (const auto& [stat, need] : needs)
        if (need > Held(stat)) missing.Set(stat, need - Held(stat));
    return missing;
}

Amounts GetLost(Group group) {
    PlayerModel& player = *Main::pm();
    if (group == Group::Army) return player.GetRetrainArmy();
    if (group == Group::Tactics) return player.GetRetrainSpells();
    if (group == Group::Mercenaries) return player.GetRetrainMercenaries();
    // Generals are recorded as a list, not as counts, so each is entered with a count of 1; a name
    // listed twice still gives 1.
    Amounts generals;
    for (const TagEnum general : player.GetRetrainGenerals()) generals.Set(general, 1);
    return generals;
}

// What would come back now. For the army this is narrower than what was lost, as some kinds may
// have no building to train them.
Amounts GetReturning(Group group) {
    if (!IsAvailable(group)) return {};
    return group == Group::Army ? GetTrainableArmy() : GetLost(group);
}

bool CanRetrainAnything() {
    return std::ranges::any_of(ALL_GROUPS, [](Group group) { return GetReturning(group).Count() > 0; });
}

bool IsAvailable(Group group) {
    // One living building that is not being upgraded is enough. A fort does not count for the
    // army, even if it carries the troop_factory tag.
    return std::ranges::any_of(TagQuery::AllAlive(RulesOf(group).building), [group](const auto& building) {
        return !building->IsUpgrading() && (group != Group::Army || !building->HasTag(TagEnum::fort));
    });
}

// Each group is measured against the player's whole stock.
Quote GetQuote(const Order& order) {
    Quote total;
    // Zeros go in first to fix the order of the resources; those still at zero are removed at the
    // end.
    for (const TagEnum resource : RESOURCES_AS_LISTED) total.needs.Set(resource, 0);
    for (const Group group : order.groups) {
        if (!IsAvailable(group)) continue;
        const Quote quote = RulesOf(group).quote(order.mode);
        // The needs of a group are already totals, so they are added with a count of 1, which also
        // applies the cap in AddNeed.
        for (const auto& [stat, need] : quote.needs) AddNeed(total, {stat, need}, 1);
        for (const auto& [stat, missing] : quote.Missing()) total.crowns += PriceOfMissing(stat, missing);
        total.crowns += quote.crowns;
        total.seconds += quote.seconds;
    }
    for (const TagEnum resource : RESOURCES_AS_LISTED)
        if (total.needs[resource] == 0) total.needs.Remove(resource);
    return total;
}

bool Buy(const Order& order) {
    const Quote quote = GetQuote(order);
    // Crowns are the one thing that can stop a purchase, since lacking resources and goods are
    // already priced in them. On refusal nothing has been changed.
    if (Held(TagEnum::GEMS) < quote.crowns) return false;
    // The order matters: the reports read the stock before payment, and the delivery clears the
    // losses that the reports read.
    ReportPayment(order, quote);
    Pay(quote);
    Grant(order);
    return true;
}

// Shared by paid and free retrains, so it asks for no payment. Saving and the notice to the
// windows come once, after all groups are done.
void Grant(const Order& order) {
    for (const Group group : order.groups)
        if (IsAvailable(group)) RulesOf(group).deliver(order.mode);
    Main::SavePlayerState();
    WinMgr::OnArmyChanged();
}

// Picks the factory with the least housing in its queue, and the first one found on a tie. Null
// means that the kind cannot be trained now, which is how GetTrainableArmy uses it.
EntityController* GetRetrainFactory(TagEnum kind) {
    EntityController* best = nullptr;
    const auto queued = [](const EntityController* factory) {
        return TrainingQueue::Of(factory)->GetEnqueuedHousing();
    };
    for (const EntityController::Ref& factory : TagQuery::All(TagEnum::troop_factory))
        if (!factory->IsUpgrading() && Util::CanTrainAt(*factory, kind) &&
            (!best || queued(factory.Get()) < queued(best)))
            best = factory.Get();
    return best;
}

// --- for free. The server grants the day's retrain before the troops are there. If the game ends between the two, the
// player's record lacks the delivery, and the grant still counts.

bool IsVIPRetrainAvailable() {
    if (VipBonusConfig::GetLevelBonus(TagEnum::VIP_RETRAIN) < 1 || IsVIPRetrainPending()) return false;
    // A grant from this period whose delivery was never recorded can still be redeemed; a recorded
    // delivery closes the period.
    return !IsVIPRetrainGranted() || Main::pm()->attribs.GetNumber(LAST_VIP_DELIVERY) < GetRetrainPeriodStart();
}

bool IsVIPRetrainPending() {
    return VIPRetrainRequest().IsHeld();
}

// A free retrain may be under way in three ways: the VIP request, an awaited ad reward, or a grant
// that has not been handed out yet.
bool IsFreeRetrainPending() {
    return IsVIPRetrainPending() || AdMgr::IsAwaitingRetrainReward() || Main::Context().instantRetrainPending;
}

void KeepLossesForFreeRetrain(const ClientModel& player) {
    // Only the first set is kept. Further battles during the same wait leave it alone, so the
    // retrain brings back what it was asked for.
    if (IsFreeRetrainPending() && KeptLosses().IsNull()) KeptLosses() = player.GetRetrainSaveData();
}

void ForgetKeptLosses() {
    KeptLosses() = {};
}

void RetrainWithVIPBonus() {
    if (!VIPRetrainRequest().TryHold()) return;
    ForgetKeptLosses();
    // The server has already granted this period's retrain, so no second request is sent. The lock
    // stays held, which lets InstantRetrainAll recognise the delivery as the VIP one.
    if (IsVIPRetrainGranted()) {
        Main::Context().instantRetrainPending = true;
        return;
    }
    // Remembered so that a refusal can put it back; the new time is set before the server answers.
    const int64_t before = Main::pm()->GetLastVIPRetrainTime();
    Main::pm()->SetLastVIPRetrainResetTime(static_cast<int64_t>(Main::getUnwarpedTime()));
    ServerHVMREST::RetrainWithVIPBonus([before](bool isGranted) {
        if (isGranted) return;  // held until the troops are there
        VIPRetrainRequest().Release();
        // The reply arrives later, when there may be no player any more.
        if (Main::pm()) Main::pm()->SetLastVIPRetrainResetTime(before);
    });
}

}  // namespace game::Retrain

namespace game {

bool Util::InstantRetrainAll(bool charge) {
    if (!charge) {
        // Has to come before the release below, because the held lock is the sign that this is the
        // VIP retrain.
        if (Retrain::IsVIPRetrainPending())
            Main::pm()->attribs.SetNumber(Retrain::LAST_VIP_DELIVERY, Main::getUnwarpedTime());
        Retrain::VIPRetrainRequest().Release();
        // Takes the losses that were set aside and empties their place in one step, so they cannot
        // be granted twice.
        const JsonValue asked = std::exchange(Retrain::KeptLosses(), {});
        // The current losses are saved first, as loading the earlier set replaces them and the
        // delivery clears records. They are loaded again afterwards and remain open for another
        // retrain.
        const JsonValue later = Main::pm()->GetRetrainSaveData();
        if (!asked.IsNull()) Main::pm()->LoadRetrainData(asked);
        Retrain::Grant(Retrain::Order::All());
        if (!asked.IsNull()) Main::pm()->LoadRetrainData(later);
    } else if (!Retrain::Buy(Retrain::Order::All())) {
        // Too few crowns: the window stays open and the selection is kept.
        return false;
    }
    WinMgr::HideRetrainArmyWin();
    GameInputArbitrator::DoUnselect(false);
    return true;
}

void Util::OnRetrainRewarded() {
    // The flag is set even without a player, so the reward stays pending; the view count needs one
    // and is skipped.
    Main::Context().instantRetrainPending = true;
    if (!Main::pm()) return;
    Main::pm()->AddRetrainVideoViews(1);
    Main::SavePlayerModel();
}

}  // namespace game
