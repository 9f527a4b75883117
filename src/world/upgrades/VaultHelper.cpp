/*
 * Keeps one load of a single resource for the player and gives it back, with interest once the
 * waiting time is over. Deposit moves the amount from the player into the vault and notes the
 * capacity bonuses of that moment; Withdraw pays out what GetAmountAfterInterest yields and clears
 * the load. The capacity, the sign above the building and the info rows are worked out from the
 * same stored fields, so these must change together and be saved. SimTick shows or hides the sign
 * as the load becomes ready.
 */
#include "world/upgrades/VaultHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/text/NumericFormatter.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "progression/library/TechConfig.h"
#include "services/analytics/events/EconomyEvents.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {

namespace {

// Adding 0.5 and cutting off the fraction rounds halves up: 150 plus 15 percent is 172.5 and
// becomes 173. The product is formed in 64 bits because a large amount times the percentage can
// exceed an int. A percentage below 1 changes nothing, so a negative one cannot shrink the amount.
int AddPercent(int amount, int percent) {
    if (percent < 1) return amount;
    return engine::RoundTowardZero(static_cast<float>(int64_t{amount} * (percent + 100)) / 100.0f + 0.5f);
}

}  // namespace

void VaultHelper::Reset() {
    m_storedAmount = m_wonderBonusAmount = m_artifactBonusAmount = 0;
    m_storedKey = TagEnum::NULL_TAG;
    m_hideDisabledPick = m_hideGuitarPick = false;
}

// With the pointer cleared, ShowPick attaches a new sign when one is next due.
void VaultHelper::OnRemovedFromSimulation() {
    m_guitarPick = nullptr;
}

// --- what it holds

int VaultHelper::LevelStat(TagEnum stat) const {
    return ec.GetStats().Get(stat);
}

// The artifact bonus noted at the deposit still counts if the artifact is gone: noted 20 and now 0
// gives 20, noted 20 and now 30 gives 30. Otherwise a stored load could suddenly exceed its
// capacity. With forceCurrentAmount only today's value is used.
int VaultHelper::GetVaultCapBonusPercent(bool forceCurrentAmount) const {
    const int artifact = OwnerTotal(TagEnum::artifactMod_IncreasedCapacity_Vault);
    return OwnerTotal(TagEnum::TECH_VAULT_CAPACITY_PERCENTAGE_BONUS) +
           (forceCurrentAmount ? artifact : std::max(artifact, m_artifactBonusAmount));
}

// The percentage raises the capacity of the level alone; the fixed bonuses are added afterwards. A
// level with 1000, 20 percent, 100 from technology and 50 from a wonder holds 1200 + 100 + 50 =
// 1350.
int VaultHelper::GetFoodGoldCapacity() const {
    return AddPercent(LevelStat(TagEnum::vault_capacity), GetVaultCapBonusPercent(false)) +
           OwnerTotal(TagEnum::TECH_VAULT_CAPACITY_BONUS) +
           std::max(OwnerTotal(TagEnum::WONDER_VAULT_CAP_BONUS), m_wonderBonusAmount);
}

int VaultHelper::GetOilCapacity() const {
    return OwnerTotal(TagEnum::TECH_vault_oil_capacity) +
           AddPercent(LevelStat(TagEnum::vault_oil_capacity), GetVaultCapBonusPercent(false));
}

// The oil capacity as it would be with this one technology, read from its definition whether or
// not the player has it. If the technology or its delta is absent, the plain capacity of the level
// is returned.
int VaultHelper::GetPotentialOilCapacity() const {
    const int base = LevelStat(TagEnum::vault_oil_capacity);
    if (const TechConfig* tech = TechConfig::TryGet("ep_industrial_x_03"))
        for (const DeltaConfig& delta : tech->nonPersistentDeltas)
            if (delta.tag == TagEnum::TECH_vault_oil_capacity)
                return AddPercent(base, GetVaultCapBonusPercent(true)) + delta.amount;
    return base;
}

// --- the load

double VaultHelper::GetTimeLeft() const {
    // Zero or less means that the wait is over. A deposit at 1000 with a wait of 600 has 100 left
    // at 1500.
    return GetDepositTime() + LevelStat(TagEnum::vault_withdrawal_time) - Main::getTime();
}

bool VaultHelper::IsBoosted() const {
    return GetTimeLeft() <= 0 && OwnerTotal(TagEnum::TECH_VAULT_INTEREST) > 0;
}

// Each part is held at 0 or more by itself, so a negative one cannot eat up the other.
int VaultHelper::GetInterestPercent() const {
    return std::max(0, OwnerTotal(TagEnum::TECH_VAULT_INTEREST)) +
           std::max(0, OwnerTotal(TagEnum::artifactMod_IncreasedInterest_Vault));
}

// The load is cut to the capacity first, and interest is paid on the rest, so the result may lie
// above the capacity. With 1200 stored, room for 1000 and 10 percent interest, 1100 come out after
// the wait and 1000 before it.
int VaultHelper::GetAmountAfterInterest() const {
    const int capacity = m_storedKey == TagEnum::OIL ? GetOilCapacity() : GetFoodGoldCapacity();
    const int amount = std::max(0, std::min(m_storedAmount, capacity));
    const int interest = GetInterestPercent();
    if (interest == 0 || GetTimeLeft() > 0) return amount;
    return engine::RoundHalfEven<int>(static_cast<float>(interest + 100) * static_cast<float>(amount) / 100.0f);
}

// The vault holds one load at a time, so a second deposit does nothing until the first is
// withdrawn. The amount should fit the capacity, because GetAmountAfterInterest pays nothing for
// what lies above it.
void VaultHelper::Deposit(TagEnum resourceKey, int resourceAmount) {
    if (!IsEmpty() || !ec.pm || resourceAmount < 1) return;
    Analytics::GetEvent<SpendEvent>().Deposit(ec, resourceKey, resourceAmount);
    m_storedKey = resourceKey;
    m_storedAmount = resourceAmount;
    m_depositTime = static_cast<int64_t>(Main::getTime());
    // Noted now so that the capacity for this load does not fall when the wonder or the artifact
    // is lost later.
    m_wonderBonusAmount = std::max(0, OwnerTotal(TagEnum::WONDER_VAULT_CAP_BONUS));
    m_artifactBonusAmount = std::max(0, OwnerTotal(TagEnum::artifactMod_IncreasedCapacity_Vault));
    ec.pm->SimSubtract(resourceKey, resourceAmount);
    // The load has moved from the player to the building, so both have to be saved.
    Main::UpdateEntity(ec);
    Main::SavePlayerState();
}

// All or nothing: if the player lacks room for the whole amount, interest included, the load stays
// where it is.
void VaultHelper::Withdraw() {
    if (IsEmpty() || !ec.pm) return;
    const int amount = GetAmountAfterInterest();
    if (ec.pm->GetTotalMaxStat(m_storedKey) - ec.pm->GetTotalStat(m_storedKey) < amount) return;
    Analytics::GetEvent<EarnEvent>().Withdraw(ec, m_storedKey, amount);
    ec.pm->SimAdd(m_storedKey, amount);
    // Cleared last, because the amount depends on the noted bonuses, and the event and the payment
    // need the resource key.
    m_storedAmount = m_wonderBonusAmount = m_artifactBonusAmount = 0;
    m_storedKey = TagEnum::NULL_TAG;
    m_depositTime = 0;
    Main::UpdateEntity(ec);
    Main::SavePlayerState();
}

bool VaultHelper::CanHarvest() const {
    return !ec.IsUpgrading() && !IsEmpty() && GetTimeLeft() <= 0 && GetAmountAfterInterest() > 0;
}

// --- its sign

void VaultHelper::SimTick() {
    // Worked out before m_hideDisabledPick is cleared below. Once the player has room again, the
    // flag falls in this step and the sign returns in the next.
    const bool hasRoom = ec.pm && !IsEmpty() && ec.pm->CanHoldMoreResource(m_storedKey);
    const bool isSignDue = Main::IsAtPeacefulHome() && !m_hideDisabledPick && !m_hideGuitarPick && CanHarvest();
    if (m_hideDisabledPick && hasRoom) m_hideDisabledPick = false;
    if (isSignDue) return ShowPick();
    // A sign that belongs to another entity is left alone.
    if (m_guitarPick && m_guitarPick->IsOf(ec)) m_guitarPick->Object().SetActive(false);
}

void VaultHelper::ShowPick() {
    // The sign is made when first needed. If the overlay or the sign itself cannot be had yet,
    // nothing is kept and the next step tries again.
    if (!m_guitarPick || !m_guitarPick->IsOf(ec)) {
        if (!ec.GetOverlayComponent()) return;
        m_guitarPick = Util::AttachGuitarpickToGameObject(ec, GuitarPick::Icon::Vault);
        if (!m_guitarPick) return;
    }
    m_guitarPick->Object().SetActive(true);
    // Checked at each step, since the player's room changes while the sign is up.
    if (ec.pm->CanHoldMoreResource(m_storedKey))
        m_guitarPick->ShowEnabledBackground();
    else
        m_guitarPick->ShowDisabledBackground();
}

// --- windows

void VaultHelper::DoDoubleTapAction() {
    // At level 0 the vault is not yet built, so there is no window for it.
    if (!ec.IsUpgrading() && !ec.IsResearching() && ec.GetLevel() >= 1) WinMgr::ShowVaultWin(ec);
}

void VaultHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (ec.IsUpgrading()) return;
    ActionIconData icon = ActionIconData::Make("action_vault", "vaulticon");
    icon.ent = engine::Ref(&ec);
    icon.canDo = [] { return true; };
    // The icon may outlive the building, so it keeps a reference that is tested on the tap.
    icon.action = [self = engine::Ref(&ec)] {
        if (self) WinMgr::ShowVaultWin(*self);
    };
    list.push_back(std::move(icon));
}

void VaultHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    const auto add = [&](const char* subtitle, std::string title) {
        InfoBarData row;
        row.subtitle = MiscMessageMgr::GetWithLoc(subtitle);
        row.title = std::move(title);
        row.spriteId = "icon_action_vault";
        list.push_back(std::move(row));
    };
    // The amount already includes the interest that is due, so the row shows what a withdrawal
    // would pay.
    const int amount = GetAmountAfterInterest();
    add("action_vault", amount < 1 ? MiscMessageMgr::GetWithLoc("vault_empty")
                                   : (IsBoosted() ? std::string(UIMarkup::bonusColor) : std::string()) +
                                         NumericFormatter::ToDelimitedString(amount) +
                                         UIMarkup::GetResourceTextIcon(m_storedKey));
    const auto addBonus = [&](const char* subtitle, TagEnum stat) {
        if (const int bonus = OwnerTotal(stat); bonus > 0)
            add(subtitle, std::string(UIMarkup::bonusColor) + "+" + NumericFormatter::ToDelimitedString(bonus) +
                              std::string(UIMarkup::endMarkup));
    };
    addBonus("tech_bonus", TagEnum::TECH_VAULT_CAPACITY_BONUS);
    addBonus("wonder_bonus", TagEnum::WONDER_VAULT_CAP_BONUS);
}

void VaultHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    const auto* upgrade = ec.Get<UpgradeHelper>();
    if (!upgrade) return;
    // The same fixed bonuses go into the current and the highest value, so the bar compares like
    // with like. A level with 1000, a highest level with 5000 and bonuses of 150 give 1150 of
    // 5150.
    const int bonus = OwnerTotal(TagEnum::TECH_VAULT_CAPACITY_BONUS) + OwnerTotal(TagEnum::WONDER_VAULT_CAP_BONUS);
    const int current = LevelStat(TagEnum::vault_capacity) + bonus;
    InfoBarData row;
    row.subtitle = MiscMessageMgr::GetWithLoc("action_vault");
    row.title = NumericFormatter::ToDelimitedString(current);
    row.current = static_cast<float>(current);
    row.max = static_cast<float>(upgrade->GetMaxLevelAmount(TagEnum::vault_capacity) + bonus);
    // Without a positive increase, changedAmount keeps its default.
    if (const int increase = upgrade->GetNextLevelAmount(TagEnum::vault_capacity); increase > 0)
        row.changedAmount = NumericFormatter::ToDelimitedString(increase);
    row.spriteId = "icon_action_vault";
    list.push_back(std::move(row));
}

// --- saving

JsonValue VaultHelper::GetSaveObject() {
    // Each noted bonus is saved as a flag and an amount. LoadObject needs both, so the two must be
    // written together.
    return JsonValue::MakeMap({{"m_storedAmount", std::to_string(m_storedAmount)},
                               {"m_storedKey", Tag::GetStringFromTag(m_storedKey)},
                               {"m_depositTime", std::to_string(m_depositTime)},
                               {"m_hadWonder", m_wonderBonusAmount > 0 ? "1" : "0"},
                               {"m_wonderBonusAmount", std::to_string(m_wonderBonusAmount)},
                               {"m_hadArtifact", m_artifactBonusAmount > 0 ? "1" : "0"},
                               {"m_artifactBonusAmount", std::to_string(m_artifactBonusAmount)}});
}

void VaultHelper::LoadObject(const JsonValue& save) {
    m_storedAmount = std::max(0, save["m_storedAmount"].ToInt());
    m_storedKey = Tag::GetTagFromString(save["m_storedKey"].ToText());
    // Read as a double, which holds whole numbers exactly far beyond the range of an int.
    m_depositTime = static_cast<int64_t>(save["m_depositTime"].ToDouble());
    // The amount counts only with its flag: a flag of 0 beside an amount of 50 loads as 0.
    // Negative amounts load as 0 too.
    const auto bonus = [&](const char* had, const char* amount) {
        return save[had].ToInt() >= 1 ? std::max(0, save[amount].ToInt()) : 0;
    };
    m_wonderBonusAmount = bonus("m_hadWonder", "m_wonderBonusAmount");
    m_artifactBonusAmount = bonus("m_hadArtifact", "m_artifactBonusAmount");
}

REGISTER_HELPER(VaultHelper, VaultHelperConfig);

}  // namespace game
