/*
 * Keeps two lists of buckets, the server's tray and the items left waiting in the stronghold, and
 * brings the army into line with the tray. UpdateTroopSpellsInStronghold derives the waiting items
 * as inventory less tray, so it has to run after a change to either. Activating or deactivating an
 * item goes through RequestTrayChange, whose answer changes the tray's count. When the server
 * sends its whole tray, the counts are cleared, set kind by kind and then checked against the
 * army. One static flag holds back further changes until the running request is answered.
 */
#include "battle/army/TroopSpellContainerHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/ArmyRows.h"
#include "battle/army/TroopComparer.h"
#include "battle/army/TroopContainerHelper.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/rules/UtilTroopSpawning.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "presentation/display/Display.h"
#include "server/requests/ServerItems.h"
#include "server/requests/ServerPlayerBlobs.h"
#include "server/requests/ServerStronghold.h"
#include "social/war/WorldWarMgr.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/production/ResourceRows.h"

namespace game {
namespace {

constexpr int32_t MAX_TRAY_COUNT = 100;  // of one kind, whatever the server says

int32_t CountInBuckets(const std::vector<SpellBucket>& buckets, TagEnum kind) {
    const auto bucket = std::ranges::find(buckets, kind, &SpellBucket::spellType);
    return bucket == buckets.end() ? 0 : bucket->count;
}

// Keeps the rule that a kind has at most one bucket and that its count is above 0: 0 or less
// removes the bucket. A changed bucket keeps its place, so a sorted list stays in order by name
// and level; a new kind goes to the end.
void SetBucketCount(std::vector<SpellBucket>& buckets, TagEnum kind, int32_t count) {
    const auto bucket = std::ranges::find(buckets, kind, &SpellBucket::spellType);
    if (bucket == buckets.end()) {
        if (count > 0) buckets.push_back({kind, count});
    } else if (count > 0) {
        bucket->count = count;
    } else {
        buckets.erase(bucket);
    }
}

}  // namespace

bool TroopSpellContainerHelper::IsOwnAtHome() const {
    // The test for a player comes last but matters: callers use Main::player() without testing it
    // again.
    return Main::IsAtPeacefulHome() && ec.pm == Main::pm() && Main::player();
}

void TroopSpellContainerHelper::Reset() {
    m_spellBuckets.clear();
    m_activeSpells.clear();
    // The flag is static, so this releases it for the whole class, not just for this stronghold.
    requestInFlight = m_loggedToSplunk = false;
}

void TroopSpellContainerHelper::OnAddedToSimulation() {
    if (!IsOwnAtHome()) return;
    // The list of used tactics is cleared right after it is worked through, so that a second call
    // doesn't count them twice. The waiting items are worked out last, from the inventory as it is
    // then.
    for (const TagEnum used : ec.pm->GetTroopTacticsUsed()) Main::player()->DoDonateTroopSpell(used);
    ec.pm->ClearTroopTacticsUsed();
    UpdateTroopSpellsInStronghold();
}

void TroopSpellContainerHelper::OnNewWorldWakeup() {
    if (!IsOwnAtHome()) return;
    Main::player()->ForceSpellInventoryUpdate(false);
    if (GlobalVars::returningFromBattle) ServerHVMREST::GetPlayerMailInventory(ec.pm->id());
    ServerHVMREST::GetActiveTroopSpellsInStronghold(ec.pm->id());
    // Works from the inventory and tray held at this moment. The tray requested above comes in
    // through the clear, count and check calls.
    UpdateTroopSpellsInStronghold();
}

void TroopSpellContainerHelper::OnLevelUp(bool) {
    if (!IsOwnAtHome()) return;
    if (ec.GetLevel() == 1) Main::player()->ForceSpellInventoryUpdate(true);
    ServerHVMREST::UpdateStrongholdObject(ec.pm->id(), ec.GetLevel(), ec.pm->GetActiveWarBaseLayout());
}

void TroopSpellContainerHelper::SimTick() {
    if (!Main::IsAtPeacefulHome() || ec.GetLevel() < 1 || ec.IsUpgrading() || !m_reminder.IsDue()) return;
    if (CanActivateTroopSpells() && !m_spellBuckets.empty())
        m_reminder.Remind(ec, "reminder_tactics", TrainingReminder::CYAN);
    // Runs whether or not the reminder was shown: a full tray or an empty stronghold postpones it
    // too.
    m_reminder.Postpone();
}

// --- the items that wait in the stronghold

void TroopSpellContainerHelper::UpdateTroopSpellsInStronghold() {
    if (!IsOwnAtHome()) return;
    const TagCounts& inventory = Main::player()->GetTroopSpellInventory();
    // The loop below visits just the kinds in the inventory, so buckets of kinds that have left it
    // must go here.
    std::erase_if(m_spellBuckets, [&](const SpellBucket& bucket) { return !inventory.ContainsKey(bucket.spellType); });
    // With 5 owned and 2 in the tray, 3 wait; with 2 and 2, the bucket disappears.
    for (const auto& [kind, owned] : inventory)
        SetBucketCount(m_spellBuckets, kind, owned - CountInBuckets(m_activeSpells, kind));
    UpdateSecondaryDisplay();
    WinMgr::OnArmyChanged();
}

int32_t TroopSpellContainerHelper::GetAvailableCountByTroopSpell(TagEnum spellType) const {
    return CountInBuckets(m_spellBuckets, spellType);
}

void TroopSpellContainerHelper::DonateTroopSpell(TagEnum spellType) {
    // Takes one off the waiting items but leaves the inventory alone. The next update from an
    // unchanged inventory would therefore bring the item back.
    SetBucketCount(m_spellBuckets, spellType, GetAvailableCountByTroopSpell(spellType) - 1);
}

void TroopSpellContainerHelper::SortSpellBuckets(SortType sortType, bool ascending) {
    const auto sortBy = [this](bool up, auto keyOf) {
        // Descending order swaps the operands instead of reversing the result, so equal items keep
        // their order in both directions.
        std::ranges::stable_sort(m_spellBuckets, [&](const SpellBucket& a, const SpellBucket& b) {
            return up ? keyOf(a) < keyOf(b) : keyOf(b) < keyOf(a);
        });
    };
    const auto level = [](const SpellBucket& item) { return TroopComparer::GetStrongholdItemLevel(item.spellType); };
    const auto name = [](const SpellBucket& item) { return TroopComparer::GetStrongholdItemName(item.spellType); };
    switch (sortType) {
        case SORT_ALPHA:
            // The stable sort by name keeps this order among equal names. From B1, A3, A2 (name
            // and level) comes A2, A3, B1, and descending B1, A2, A3: levels rise either way.
            sortBy(true, level);
            return sortBy(ascending, name);
        case SORT_RECENT:
            return sortBy(ascending, [](const SpellBucket& item) {
                return Main::player()->GetInventoryTimeByTroopSpellType(item.spellType);
            });
        case SORT_AMOUNT:
            return sortBy(ascending, [](const SpellBucket& item) { return item.count; });
        case SORT_LEVEL:
            return sortBy(ascending, level);
    }
}

// --- the tray

std::vector<std::pair<TagEnum, int>> TroopSpellContainerHelper::GetActiveTroopSpells() const {
    std::vector<std::pair<TagEnum, int>> active;
    for (const auto& [kind, count] : m_activeSpells) active.emplace_back(kind, count);
    return active;
}

int32_t TroopSpellContainerHelper::GetActiveTroopSpellCount() const {
    int32_t sum = 0;
    for (const SpellBucket& bucket : m_activeSpells) sum += bucket.count;
    return sum;
}

int32_t TroopSpellContainerHelper::CountActive(TagEnum spellType) const {
    return CountInBuckets(m_activeSpells, spellType);
}

int32_t TroopSpellContainerHelper::GetTroopSpellCapacity(bool includeBonus) const {
    return ec.pm->GetTotalMaxStat(TagEnum::TROOP_SPELLS) +
           (includeBonus ? ec.pm->GetTotalStat(TagEnum::boost_troop_spell_capacity) : 0);
}

int32_t TroopSpellContainerHelper::GetTroopSpellCapacity(bool includeBonus, bool& foundBonus) const {
    // Reports the boost even if includeBonus is false and the returned capacity leaves it out.
    foundBonus = ec.pm->GetTotalStat(TagEnum::boost_troop_spell_capacity) > 0;
    return GetTroopSpellCapacity(includeBonus);
}

bool TroopSpellContainerHelper::RefuseWhileWaiting() const {
    if (requestInFlight) GlobalMessage::Add(MiscMessageMgr::GetWithLoc("settings_please_wait"));
    return requestInFlight;
}

void TroopSpellContainerHelper::ActivateTroopSpell(TagEnum spellType) {
    if (IsAtTroopSpellCapacity()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("global_object_limit"));
    if (!RefuseWhileWaiting() && GetAvailableCountByTroopSpell(spellType) > 0) RequestTrayChange(spellType, true);
}

// The army loses the item in the request's batch, and gains one only after the answer. If the game ends in between,
// the tray holds more than the army, which CheckTroopSpellDesyncs makes good.
void TroopSpellContainerHelper::DeactivateTroopSpell(TagEnum spellType) {
    // Counts what the army holds, not the tray, because the army is what loses the item first.
    if (RefuseWhileWaiting() || CountInArmy(spellType) < 1) return;
    ChangeArmy(spellType, -1);
    RequestTrayChange(spellType, false);
}

void TroopSpellContainerHelper::RequestTrayChange(TagEnum spellType, bool add) {
    // Raised before the request goes out, since the answer lowers it. Together with m_requested it
    // lets IsProcessing name the kind under way.
    requestInFlight = true;
    m_requested = spellType;
    const ServerHVMREST::TrayItem item{spellType, ec.pm->sm.ProcessTroopTacticsRequest(spellType, add),
                                       Util::IsStrongholdAirMerc(spellType)};
    // Holds a reference to the entity instead of this, because the stronghold may be gone when the
    // answer comes.
    const auto onAnswer = [stronghold = engine::Ref(&ec), spellType, add](bool isDone) {
        // Lowered before the early return below; otherwise an answer that finds no stronghold
        // would block later changes of the tray.
        requestInFlight = false;
        auto* self = stronghold ? stronghold->Get<TroopSpellContainerHelper>() : nullptr;
        if (!self || !self->IsOwnAtHome()) return;
        // A refused removal leaves the tray's count as it was while the army has already lost the
        // item. The next desync check then finds the army one short and adds it back.
        if (isDone) self->ChangeActiveCount(spellType, add ? 1 : -1);
        if (isDone && add) self->ChangeArmy(spellType, 1);
        if (!isDone && add) GlobalMessage::Add(MiscMessageMgr::GetWithLoc("traintroopspell_refused"));
        self->UpdateTroopSpellsInStronghold();
    };
    if (add)
        ServerHVMREST::AddTroopSpellToTroopTray(ec.pm->id(), ec.GetLevel(), item, onAnswer);
    else
        ServerHVMREST::RemoveTroopSpellFromTroopTray(ec.pm->id(), ec.GetLevel(), item, onAnswer);
    WinMgr::OnArmyChanged();
}

void TroopSpellContainerHelper::ChangeActiveCount(TagEnum spellType, int32_t change) {
    SetBucketCount(m_activeSpells, spellType, CountInBuckets(m_activeSpells, spellType) + change);
}

int32_t TroopSpellContainerHelper::CountInArmy(TagEnum spellType) const {
    // Tactics are counted in the player's spell inventory, air mercenaries in this entity's troop
    // container. Without a container the count is 0.
    if (!Util::IsStrongholdAirMerc(spellType)) return ec.pm->GetSpellCount(spellType);
    const auto* container = ec.Get<TroopContainerHelper>();
    return container ? container->GetTroopCount(spellType) : 0;
}

void TroopSpellContainerHelper::ChangeArmy(TagEnum spellType, int32_t change) {
    const bool isUnit = Util::IsStrongholdAirMerc(spellType);
    // Units and tactics are moved one at a time. A change of 2 runs this loop twice and ends at 0,
    // so the next loop is skipped; -2 does the reverse.
    for (; change > 0; --change)
        isUnit ? (void)Util::AddTroopToSimulation(ec, spellType) : ec.pm->AddToSpellInventory(spellType);
    for (; change < 0; ++change) isUnit ? ec.RemoveTroop(spellType) : ec.pm->RemoveSpell(spellType);
    // Saved once after the loops: units with the stronghold, tactics with the player model.
    if (isUnit)
        Main::OnHarvestSave(ec);
    else
        Main::SavePlayerModelImmediate();
}

void TroopSpellContainerHelper::CheckActiveTroopSpellCount(TagEnum spellType, int32_t count) {
    // Other kinds are ignored. A count of 250 is stored as 100, and 0 removes the kind.
    if (Util::IsStrongholdSpell(spellType) || Util::IsStrongholdAirMerc(spellType))
        SetBucketCount(m_activeSpells, spellType, std::min(count, MAX_TRAY_COUNT));
}

// An army that holds more than the tray keeps it: such tactics were claimed before the stronghold stood.
void TroopSpellContainerHelper::CheckTroopSpellDesyncs() {
    if (!IsOwnAtHome()) return;
    for (const auto& [kind, inTray] : m_activeSpells) {
        const int32_t inArmy = CountInArmy(kind);
        // An army with none of the kind is filled up without a log entry. The exchange stands last
        // so that the flag is set by a real mismatch, and one entry is written until Reset.
        if (inArmy != 0 && inArmy != inTray && !std::exchange(m_loggedToSplunk, true))
            DBG::Log("Stronghold desync for {0}! Client: {1}, Server: {2}", DBG::WARN, DBG::Main, kind, inArmy, inTray);
        // With 3 in the tray and 1 in the army, 2 are added; with 5 in the army nothing changes.
        if (inArmy < inTray) ChangeArmy(kind, inTray - inArmy);
    }
    UpdateTroopSpellsInStronghold();
}

// --- presentation

void TroopSpellContainerHelper::UpdateSecondaryDisplay() {
    if (!ec.display || ec.IsUpgrading()) return;
    const std::string filled = "level_" + std::to_string(ec.GetLevel()) + "_filled";
    // A filled stronghold of level 3 needs the state "level_3_filled"; if the display lacks it,
    // the secondary state is removed as for an empty tray.
    if (!m_activeSpells.empty() && ec.display->HasSecondaryState(filled))
        ec.display->ChangeSecondaryState(filled);
    else
        ec.display->RemoveCurrentState("secondary");
}

void TroopSpellContainerHelper::DoDoubleTapAction() {
    if (ec.IsUpgrading()) return;
    WinMgr::ShowTrainTroopSpells(ec, false);
    // Opening the window by hand starts the reminder's wait anew.
    m_reminder.Restart();
}

void TroopSpellContainerHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (ec.IsUpgrading()) return;
    ActionIconData tactics = ActionIconData::Make("troop_tactics_button", "stronghold_action");
    tactics.id = "troop_tactics";
    // The icon may outlive the stronghold, so the action looks the helper up again when it is
    // tapped.
    tactics.action = [self = engine::Ref(&ec)] {
        if (auto* store = self ? self->Get<TroopSpellContainerHelper>() : nullptr) store->DoDoubleTapAction();
    };
    list.push_back(std::move(tactics));
}

// Allies donate tactics only for a war.
static int32_t CountTacticsOfAllies() {
    const WorldWarState day = WorldWarMgr::GetState();
    const WorldWarDotData* own =
        day == WorldWarState::PLANNING_DAY || day == WorldWarState::BATTLE_DAY ? WorldWarMgr::GetMyDotData() : nullptr;
    // Outside the planning and battle days, or without data of one's own, the count is 0.
    return own ? static_cast<int32_t>(own->currentDonatedTroopSpells.size()) : 0;
}

void TroopSpellContainerHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    list.push_back(ArmyRows::Capacity("action_sub_troop_spell_capacity", GetActiveTroopSpellCount(),
                                      GetTroopSpellCapacity(false), ArmyRows::TACTICS_ICON));
    if (!ec.pm->IsInAlliance()) return;
    list.push_back(ArmyRows::Capacity("action_sub_donated_troop_spell_capacity", CountTacticsOfAllies(),
                                      ec.pm->GetTotalMaxStat(TagEnum::DONATED_TROOP_SPELLS), ArmyRows::TACTICS_ICON));
}

void TroopSpellContainerHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    const auto addRow = [&](const char* subtitle, TagEnum stat) {
        list.push_back(ResourceRows::NextLevel(subtitle, ec.pm->GetTotalMaxStat(stat), ec.GetMaxLevelAmount(stat),
                                               ec.GetNextLevelAmount(stat)));
        list.back().spriteId = ArmyRows::TACTICS_ICON;
    };
    addRow("action_sub_troop_spell_capacity", TagEnum::TROOP_SPELLS);
    if (ec.pm->IsInAlliance()) addRow("action_sub_donated_troop_spell_capacity", TagEnum::DONATED_TROOP_SPELLS);
}

// A specialization must be declared before the first use that would instantiate the general
// template, so it stays above the registration.
template <>
inline constexpr bool TICKS_AT_HOME_ONLY<TroopSpellContainerHelper> = true;
REGISTER_HELPER(TroopSpellContainerHelper, TroopSpellContainerHelperConfig);

}  // namespace game
