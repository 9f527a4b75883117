/*
 * Defines what a stat's total is made of and how it changes. GetTotalStat and GetTotalMaxStat add
 * up the parts; SimAdd and SimSubtract send a change to the right place, which is AddToResource
 * for resources with a storage, a special path for spent crowns, and m_stats for the rest. At the
 * peaceful home such resources lie in the storages, elsewhere changes gather in m_stats until
 * MoveResourcesToStorages brings them in. FTUE stats have a store of their own, and server crowns
 * and deals are added only when a total is read.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/lifecycle/MainPause.h"
#include "app/saving/MainSaving.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/ChecksSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GuideSettings.h"
#include "config/tags/ResourceEnum.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/Math.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "player/PlayerModel.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerPlayerBlobs.h"
#include "services/analytics/Analytics.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilResources.h"

// Reading and changing the player's stats.
namespace game {

namespace {

constexpr TagEnum STORED_RESOURCES[] = {TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL};

// The storage tag decides: a resource without a storage is kept purely as a stat.
bool IsStoredResource(TagEnum stat) {
    return Util::GetStorageTag(stat) != TagEnum::NULL_TAG;
}

bool IsFtueStat(TagEnum stat) {
    const auto& list = GlobalVars::FtueStats;
    return std::find(list.begin(), list.end(), stat) != list.end();
}

// Sums are made in 64 bits and cut off here, so a total that is too large stops at the 32-bit
// limit instead of wrapping round.
int32_t ClampedAmount(int64_t amount) {
    return static_cast<int32_t>(std::clamp<int64_t>(amount, INT32_MIN, INT32_MAX));
}

// The getter is a parameter because amounts and capacities are added up the same way.
int32_t SumOverStorages(TagEnum resource, int (EntityController::*amount)(TagEnum) const) {
    int64_t sum = 0;
    for (const engine::Ref<EntityController>& storage : TagQuery::All(Util::GetStorageTag(resource)))
        if (storage) sum += ((*storage).*amount)(resource);
    return ClampedAmount(sum);
}

// The fields with a resource's amount and capacity at home when the battle began.
struct HomeStorageFields {
    TagEnum resource;
    int32_t ClientModel::*contents;
    int32_t ClientModel::*capacity;
};
// Read by both total methods away from home. A further stored resource needs a row, or what lies
// at home would be missing from its total.
constexpr HomeStorageFields HOME_STORAGES[] = {
    {TagEnum::GOLD, &ClientModel::m_goldInStoragesAtHome, &ClientModel::m_maxGoldStorageAtHome},
    {TagEnum::FOOD, &ClientModel::m_foodInStoragesAtHome, &ClientModel::m_maxFoodStorageAtHome},
    {TagEnum::OIL, &ClientModel::m_oilInStoragesAtHome, &ClientModel::m_maxOilStorageAtHome},
};

void ShowPersistenceError() {
    const auto text = [](const char* id) { return MiscMessageMgr::GetWithLoc(id); };
    WinMgr::ShowConfirmPopup(
        text("error_connection_title"),
        text("error_connection_body") + "\n" + text("settings_win_player_id") + Main::pid(), [] { Main::SoftReset(); },
        text("action_try_again"));
    // SimSubtract reads this flag and stops checking for offers once it is set.
    GlobalVars::inPersistenceError = true;
}

}  // namespace

// The sum depends on where the player is. At home a stored resource is the stat plus what the
// storages hold. Away, the storages aren't asked: with 500 kept as a stat, 2000 at home when the
// battle began and 300 looted, the total is 2800.
int32_t ClientModel::GetTotalStat(TagEnum stat) const {
    int64_t total = m_stats.Get(stat);
    total += m_ftueStats.GetFtueStat(stat);
    if (IsStoredResource(stat) && Main::IsAtPeacefulHome()) {
        total += SumOverStorages(stat, &EntityController::GetResourceAvailable);
    } else if (!Main::IsAtPeacefulHome()) {
        for (const HomeStorageFields& home : HOME_STORAGES)
            if (stat == home.resource) total += int64_t{this->*home.contents} + GetResourceLooted(stat);
        // The cost noted in the battle history is taken off the result only; the stat itself isn't
        // changed here.
        if (stat == GlobalVars::nextMatchCostKey && stat != TagEnum::NULL_TAG)
            total -= battleConsumptionHistory.findNextMatchCost;
    }
    // A deal from the server stands in only while the player has none of the stat: 0 with a deal
    // of 1 gives 1, but 2 with the same deal stays 2.
    if (total <= 0)
        if (const int32_t* deal = m_serverDeals.Find(stat)) total += *deal;
    if (stat == TagEnum::GEMS) total += m_serverCrowns;
    return ClampedAmount(total);
}

int32_t ClientModel::GetTotalMaxStat(TagEnum stat) const {
    if (IsStoredResource(stat)) {  // amounts that are kept as stats don't add capacity
        // At home the capacity is read from the storages as they stand; away, the one noted when
        // the battle began is used.
        if (Main::IsAtPeacefulHome()) return SumOverStorages(stat, &EntityController::GetMaxResource);
        for (const HomeStorageFields& home : HOME_STORAGES)
            if (stat == home.resource) return this->*home.capacity;
    }
    // For a stat without a storage its own value is the limit. At home, an alliance gate adds its
    // capacity for rubies.
    int64_t total = int64_t{m_stats.Get(stat)} + m_ftueStats.GetFtueStat(stat);
    if (stat == TagEnum::RUBIES && Main::IsAtPeacefulHome())
        if (const auto gate = TagQuery::First(TagEnum::alliance_gate)) total += gate->GetMaxResource(stat);
    return ClampedAmount(total);
}

bool ClientModel::CanHoldMoreResource(TagEnum stat) const {
    return pm.GetTotalStat(stat) < GetTotalMaxStat(stat);
}

// Overflow kept as a stat is moved to the storages first. Away from home the change waits as a stat: the
// storages that stand there are somebody else's.
void ClientModel::AddToResource(TagEnum stat, int64_t change, int32_t& overflow) {
    overflow = 0;
    const int64_t stored = m_stats.GetPersistent(stat);
    // No capacity is checked here, so the overflow stays 0 and the whole change is kept.
    if (!Main::IsAtPeacefulHome()) return m_stats.Set(stat, ClampedAmount(stored + change));
    const int64_t total = SumOverStorages(stat, &EntityController::GetResourceAvailable) + stored + change;
    const int32_t left = Util::RedistributeResources(stat, ClampedAmount(total));
    // What doesn't fit may stay a stat only up to the amount that was one before; the rest is
    // overflow. With room for 1000, 900 in the storages, 50 as a stat and a gain of 200, the total
    // is 1150 and 150 are left: 50 are kept and 100 overflow.
    const int32_t kept = std::clamp(left, 0, ClampedAmount(std::max<int64_t>(stored, 0)));
    if (kept != stored) m_stats.Set(stat, kept);
    overflow = left - kept;
}

void ClientModel::MoveResourcesToStorages() {
    if (!Main::IsAtPeacefulHome()) return;
    bool hasMoved = false;
    for (const TagEnum resource : STORED_RESOURCES) {
        const int32_t before = m_stats.GetPersistent(resource);
        int32_t overflow = 0;
        // A change of 0 is enough, because AddToResource takes the stored stat along. A negative
        // one, from spending away from home, is taken out of the storages in the same way.
        if (before != 0) AddToResource(resource, 0, overflow);
        hasMoved |= before != m_stats.GetPersistent(resource);
    }
    if (hasMoved) Main::SavePlayerModel();  // together with the storages, or the next start would count both
}

// Returns the part of the amount that found no room, which is 0 for stats without a storage.
int32_t ClientModel::SimAdd(TagEnum stat, int32_t amount) {
    int32_t overflow = 0;
    if (IsFtueStat(stat)) {
        m_ftueStats.AddFtueStat(stat);
        // The FTUE store is then the only one written, and neither the regular stat nor the dirty
        // event follows.
        if (GlobalVars::RemoveFtueStats) return 0;
    }
    if (IsStoredResource(stat)) {
        const int32_t old = GetTotalStat(stat);
        AddToResource(stat, amount, overflow);
        // The announced amount leaves out the overflow: 900 plus 200 with 100 over becomes 1000.
        CurrencyChanged(
            {ResourceEnumExtensions::ToResourceEnum(stat), old, ClampedAmount(int64_t{old} + amount - overflow)});
    } else {
        if (stat == TagEnum::GEMS) {
            const int32_t old = GetTotalStat(stat);
            CurrencyChanged({ResourceEnum::GEMS, old, ClampedAmount(int64_t{old} + amount)});
        }
        m_stats.Add(stat, amount);
    }
    // Has to follow the change above, so that the level is worked out from the new XP.
    if (stat == TagEnum::XP) UpdatePlayerLevel();
    pm.eventMgr.Dispatch(PlayerModel::EVENT_DIRTY);
    return overflow;
}

// Paid crowns are used before gifted ones. For a total of 100 with 30 paid, 20 in PAID_JP_GEMS and
// 90 gifted, the result is 30, 20 and 70. PAID_JP_GEMS is capped by the total alone and doesn't
// lessen the gifted share.
ClientModel::GemCosts ClientModel::GetIndividualGemCosts(int32_t total) const {
    const int32_t paid = std::min(m_stats.Get(TagEnum::PAID_GEMS), total);
    return {paid, std::min(m_stats.Get(TagEnum::PAID_JP_GEMS), total),
            std::min(m_stats.Get(TagEnum::GIFTED_GEMS), total - paid)};
}

void ClientModel::SubtractCrowns(int32_t amount) {
    // Worked out before the first removal, because it reads the very stats that are lowered next.
    // GEMS falls by the full amount; the other three only track where crowns came from, so
    // lowering them isn't a second charge.
    const auto [paid, paidInJapan, gifted] = GetIndividualGemCosts(amount);
    m_stats.Remove(TagEnum::PAID_GEMS, paid);
    m_stats.Remove(TagEnum::PAID_JP_GEMS, paidInJapan);
    m_stats.Remove(TagEnum::GIFTED_GEMS, gifted);
    m_stats.Remove(TagEnum::GEMS, amount);
}

void ClientModel::SubtractFromResource(TagEnum stat, int32_t amount) {
    int32_t overflow = 0;
    AddToResource(stat, -int64_t{amount}, overflow);
    // Whatever isn't gold or food is booked as oil, so a further stored resource would need its
    // own case.
    const TagEnum paidStat = stat == TagEnum::GOLD   ? TagEnum::PAID_GOLD
                             : stat == TagEnum::FOOD ? TagEnum::PAID_FOOD
                                                     : TagEnum::PAID_OIL;
    // Capped by what is there, so that spending more than was paid for doesn't push the paid stat
    // below zero.
    m_stats.Remove(paidStat, std::min(m_stats.Get(paidStat), amount));
}

int32_t ClientModel::SimSubtract(TagEnum stat, int32_t amount) {
    // Read before anything changes: both the announcement and the check at the end compare against
    // it.
    const int32_t old = GetTotalStat(stat);
    if (IsFtueStat(stat)) {
        m_ftueStats.SubtractFtueStat(stat);
        if (GlobalVars::RemoveFtueStats) return 0;
    }
    const bool isCrowns = stat == TagEnum::GEMS, isResource = IsStoredResource(stat);
    if (isCrowns)
        SubtractCrowns(amount);
    else if (isResource)
        SubtractFromResource(stat, amount);
    else
        m_stats.Remove(stat, amount);
    if (isCrowns || isResource)
        CurrencyChanged({ResourceEnumExtensions::ToResourceEnum(stat), old, ClampedAmount(int64_t{old} - amount)});

    // Reads the total again to see whether the subtraction took hold. A mismatch is reported to
    // analytics in any case, and shown to the player only if the setting asks for it. An amount of
    // 0 rightly changes nothing and is left out.
    if (amount > 0 && GetTotalStat(stat) == old) {
        if (GlobalVars::ResourcePersistenceError) ShowPersistenceError();
        Analytics::ErrorEvent("resource_subtraction_error", "SimSubtract",
                              Tag::GetStringFromTag(stat) + " subtraction mismatch");
    }
    if (isCrowns && !GlobalVars::inPersistenceError) CheckOffersAfterSpending();
    pm.eventMgr.Dispatch(PlayerModel::EVENT_DIRTY);
    return 0;
}

// Some sales wait until the player has few crowns left.
void ClientModel::CheckOffersAfterSpending() {
    UpdateConditional(ConditionalID::MinCrownThreshold, pm.GetTotalStat(TagEnum::GEMS));
    // Looks the player up when the HUD is shown instead of capturing this one, since there may be
    // none by then.
    WinMgr::OnShowMainHud([] {
        if (PlayerModel* home = Main::pm()) home->CheckConditionalSaleStatus();
    });
}

// XP can come this way too, so the level is updated as in SimAdd, but no dirty event is sent.
void ClientModel::AddNonPersistent(TagEnum stat, int32_t amount) {
    m_stats.AddNonPersistent(stat, amount);
    if (stat == TagEnum::XP) UpdatePlayerLevel();
}

void ClientModel::DebugSetResource(TagEnum stat, int32_t amount) {
    if (IsFtueStat(stat)) {
        if (amount >= 1)
            m_ftueStats.AddFtueStat(stat);
        else
            m_ftueStats.SubtractFtueStat(stat);
        if (GlobalVars::RemoveFtueStats) return;
    }
    if (IsStoredResource(stat)) {
        const int32_t old = GetTotalStat(stat);
        int32_t overflow = 0;
        // AddToResource takes only a change, so the target is turned into a difference: from 700
        // to 1000 is +300.
        AddToResource(stat, int64_t{amount} - old, overflow);
        CurrencyChanged({ResourceEnumExtensions::ToResourceEnum(stat), old, amount});
        return;
    }
    // Announced before the stat is set, while GetTotalStat still gives the old amount.
    if (stat == TagEnum::GEMS) CurrencyChanged({ResourceEnum::GEMS, GetTotalStat(stat), amount});
    m_stats.Set(stat, amount);
}

// Tells the server what the crowns were turned into, then charges all costs at once: 50, 20 and 5
// make a single subtraction of 75. OnComplete goes along with the blueprint request, so without
// blueprints to buy it isn't called.
int32_t ClientModel::DeductCrowns(TagEnum resource, int32_t needAmount, int32_t resourceCost, int32_t timeCost,
                                  int32_t blueprintNeedAmount, int32_t blueprintCost,
                                  std::function<void()> OnComplete) {
    if (resourceCost > 0 && IsStoredResource(resource))
        ServerHVMREST::ConvertedCrownsToResources(id(), Tag::GetStringFromTag(resource), needAmount);
    if (blueprintNeedAmount > 0)
        ServerHVMREST::ConvertedCrownsToWallet(id(), Tag::GetStringFromTag(TagEnum::ARTIFACT_LEVELUP1),
                                               blueprintNeedAmount, std::move(OnComplete));
    SimSubtract(TagEnum::GEMS, ClampedAmount(int64_t{resourceCost} + timeCost + blueprintCost));
    return 0;
}

void ClientModel::SetServerStats(int32_t crowns, const JsonValue& deals) {
    // The crowns are taken in any case; if the deals aren't a list, the earlier ones stay.
    m_serverCrowns = crowns;
    InitMinCrownThresholdConditionals();
    if (!deals.IsList()) return;
    m_serverDeals.Clear();
    for (int32_t i = 0; i < deals.Count(); ++i) {
        // Deals are matched by position, with entry 0 belonging to config 1. An entry without a
        // config is skipped but still holds its place.
        const SpecialDealConfig* deal = SpecialDealConfig::Get(i + 1);
        if (!deal) continue;
        // When two deals share a kill stat the first one counts, and the later one is only logged.
        if (m_serverDeals.ContainsKey(deal->killStat))
            DBG::Log("Duplicate special deal detected: {0}", DBG::WARN, DBG::Player,
                     Tag::GetStringFromTag(deal->killStat));
        else
            m_serverDeals.Set(deal->killStat, deals[i].ToInt());
    }
}

}  // namespace game
