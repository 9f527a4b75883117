/*
 * Fills the window for researching the next level of one subject and carries out its three ways to
 * pay. SetSubject stores the building, tag and category; UpdateUI then draws the title, figures
 * and either a requirement or the ways to pay. The buttons don't rely on what was drawn: each asks
 * ResearchOffer::For again and passes RefuseBusy before anything is spent. Resources go through
 * Start, crowns through a question and StartInstant, and manuals through a server request whose
 * answer ends in OnManualsUsed. Callbacks may run after the window has moved on, so they carry the
 * type or level they were made for and compare it first.
 */
#include "progression/armory/windows/UpgradeWinHelperUnit.h"

#include <algorithm>

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "progression/armory/ArmoryHelper.h"
#include "progression/armory/ResearchUtils.h"
#include "progression/armory/windows/ResearchFigures.h"
#include "server/ServerHVMREST.h"
#include "ui/info/TroopInfoBars.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"
#include "world/rules/UtilUnlocks.h"
#include "world/upgrades/JobSpeedUps.h"
#include "world/upgrades/UtilUpgradeCosts.h"
#include "world/upgrades/windows/UpgradeOffer.h"
#include "world/upgrades/windows/UpgradeWinController.h"

namespace game {

namespace {

// The caption is a text key and is looked up here, while the text arrives ready to show.
InfoBarData MakeTrait(const char* caption, std::string text, const char* icon) {
    InfoBarData row;
    row.subtitle = MiscMessageMgr::GetWithLoc(caption);
    row.title = std::move(text);
    row.spriteId = icon;
    row.max = -1;
    return row;
}

using TraitRows = std::vector<InfoBarData>;

// Two levels are in play: the trade good bonus compares the next level with the researched one,
// while the war deployment is that of the researched level.
TraitRows GetTroopTraits(TagEnum troop, int32_t nextLevel) {
    const int32_t level = GetResearchedLevel(troop);
    TraitRows rows{MakeTrait("info_strength_title", TroopConfig::GetDamageBonusDesc(troop), "icon_action_strength"),
                   MakeTrait("info_weakness_title", TroopConfig::GetWeaknessDesc(troop), "icon_action_weakness"),
                   MakeTrait("info_favorite_title", TroopConfig::GetPreferredTargetDesc(troop),
                             "icon_action_favorite_target_large")};
    // The next level is passed by reference and so must exist; the researched one goes as a
    // pointer, since a locked troop may have no config for it.
    if (const auto next = TroopConfig::GetLevelConfig(troop, nextLevel))
        TroopInfoBars::AddTradeGoodBonus(rows, troop, *next, TroopConfig::GetLevelConfig(troop, level).get());
    TroopInfoBars::AddWarDeployment(rows, troop, level);
    return rows;
}

// A unit is tried as a troop, then as a tactic, and only then as an entity. One that is none of
// them gets no rows.
TraitRows GetTraits(TagEnum unit, int32_t nextLevel) {
    if (Util::IsTroop(unit)) return GetTroopTraits(unit, nextLevel);
    const SpellConfig* tactic = Util::GetSpellConfig(unit);
    const EntityConfig* coalition = tactic ? nullptr : EntityConfig::Get(unit);
    if (!tactic && !coalition) return {};
    TraitRows rows{
        MakeTrait("info_strength_title", tactic ? tactic->GetDamageBonusDesc() : coalition->GetStrengthDescription(),
                  "icon_action_strength"),
        MakeTrait("info_weakness_title", tactic ? tactic->GetWeaknessDesc() : coalition->GetWeaknessDescription(),
                  "icon_action_weakness")};
    // Without this, a tactic or coalition that has no strength or weakness text would show a
    // caption with nothing beside it.
    std::erase_if(rows, [](const InfoBarData& row) { return row.title.empty(); });
    return rows;
}

// The server has stored the new level already. The research is also finished here, for its other effects, once the
// player is at home: they may have left the city or restarted the game meanwhile.
void OnManualsUsed(TagEnum unit, int32_t armory, int wantedLevel, int newLevel) {
    // A failed request arrives here as -1, so it takes the same path as an answer that is too low.
    if (newLevel < wantedLevel) {
        DBG::Log("Manuals for {0} didn't raise it to level {1}: {2}", DBG::WARN, DBG::Main, unit, wantedLevel,
                 newLevel);
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("manual_item_apply_failed", GetResearchedName(unit, 1)));
    }
    // This can run much later, so it captures plain values and gets the building as an argument
    // instead of holding on to the window or the old entity.
    JobSpeedUps::OnceHome(armory, [unit, newLevel](EntityController& building) {
        WinMgr::HideUpgradeWin();
        // With a new level of 5, an offer of level 5 means the player's data still lacks it, so
        // the research is finished here. An offer of level 6 means it is there already, and
        // finishing again would add another level.
        if (ResearchOffer::For(unit).level <= newLevel) building.StartInstantResearch(unit, false);
    });
}

}  // namespace

// The category can be null, in which case UpdateUI draws nothing; the other methods use it
// unchecked.
void UpgradeWinHelperUnit::SetSubject(const Subject& subject) {
    m_armory = subject.entity;
    m_type = subject.type;
    m_category = ResearchCategory::Of(m_type);
}

// --- what it shows

std::string UpgradeWinHelperUnit::GetTitle(const ResearchOffer& offer, bool displayOnly) const {
    // Both texts of a pair take the same values, so only the key depends on displayOnly.
    const auto say = [displayOnly](const char* question, const char* running, auto... values) {
        return MiscMessageMgr::GetWithLoc(displayOnly ? running : question, values...);
    };
    const std::string name = GetResearchedName(m_type, GetResearchedLevel(m_type));
    // Subjects of the castle and the embassy are titled by name and level number. A troop's name
    // can change with its level, so its title gives the old and the new name, or one name when
    // level 1 unlocks it.
    const bool isNamed = m_category->building == TagEnum::castle || m_category->building == TagEnum::embassy;
    if (!m_category->isTroop && !isNamed) return say("upgrade_sure_level", "upgrade_upgrading_sure_level", offer.level);
    if (isNamed) return say("upgrade_sure_level_two", "upgrade_upgrading_sure_level_two", name, offer.level);
    const std::string next = GetResearchedName(m_type, offer.level);
    return offer.level == 1 ? say("upgrade_unlock", "upgrade_unlocking", name)
                            : say("upgrade_upgrade_level", "upgrade_upgrading_level", name, next);
}

void UpgradeWinHelperUnit::UpdateUI(bool displayOnly) {
    if (!m_category || !m_armory) return;
    const ResearchOffer offer = ResearchOffer::For(m_type);
    upgradeWin.SetTitle(GetTitle(offer, displayOnly));
    upgradeWin.nameLabel->SetText(GetResearchedName(m_type, offer.level));
    upgradeWin.ShowImage(GetResearchedPicture(m_type, offer.level));
    upgradeWin.descriptionLabel->SetText(GetResearchedDescription(m_type, offer.level));
    ShowFigures(offer);
    // Both are switched off before the early returns below, so that a redraw doesn't keep what an
    // earlier state had shown.
    upgradeWin.claimButton->SetActive(false);
    upgradeWin.reqLabel->Object().SetActive(false);
    if (displayOnly) return upgradeWin.DisableAllUpgradeButtons(true);
    // A requirement ends the drawing here, so no price is offered for a level that can't be
    // started.
    if (const std::string requirement = FindRequirement(offer); !requirement.empty())
        return upgradeWin.ShowRequirementLabelWithText(requirement);
    // Manuals and prices can stand side by side; the prices are left out only if ShowManuals
    // reports that there are none.
    if (!ShowManuals(offer)) ShowPrices(offer);
}

// The first obstacle found is the one shown. RefuseBusy also calls this and blocks the buttons on
// any text, so a condition added here affects both the window and the clicks.
std::string UpgradeWinHelperUnit::FindRequirement(const ResearchOffer& offer) const {
    if (offer.isAtMaximum) return MiscMessageMgr::GetWithLoc("research_no_more_upgrades");
    if (const char* special = ResearchUtils::GetSpecialUnlockText(m_type)) return MiscMessageMgr::GetWithLoc(special);
    // A required level of 0 is raised to 1, so a building level of 0 is never enough.
    const int32_t needed = std::max(offer.requiredLevel, 1);
    if (m_category->GetBuildingLevel() >= needed) return {};
    return MiscMessageMgr::GetWithLoc("global_building_level_required", needed, m_category->GetBuildingName());
}

void UpgradeWinHelperUnit::ShowFigures(const ResearchOffer& offer) {
    upgradeWin.upgradesWin->SetActive(false);
    upgradeWin.statTopPanel->SetActive(false);
    upgradeWin.statTopLargePanel->SetActive(true);
    // The rows below are added to the grids, so those of the previous drawing have to go first.
    for (auto* grid : {&upgradeWin.duoInfoBarGrid, &upgradeWin.largeInfoBarGrid}) Util::DestroyChildren(**grid, true);
    if (offer.xp > 0) {
        const InfoBarData xp = InfoBarData::MakeXpReward(offer.xp);
        UpgradeWinController::AddInfoDataList(*upgradeWin.duoInfoBarGrid, *upgradeWin.duoInfoBar, {&xp, 1});
    }
    // An unlocked subject at level 2 compares 2 with 3. A locked one passes the offered level
    // twice, so its figures show no gain over a level the player never had.
    const int32_t now = offer.isUnlocked ? GetResearchedLevel(m_type) : offer.level;
    std::vector<InfoBarData> rows = GetResearchFigures(m_type, now, offer.level);
    std::ranges::move(GetTraits(m_type, offer.level), std::back_inserter(rows));
    UpgradeWinController::AddInfoDataList(*upgradeWin.largeInfoBarGrid, *upgradeWin.largeInfoBar, rows);
}

CrownPrice UpgradeWinHelperUnit::GetCrownPrice(const ResearchOffer& offer) const {
    // The button, the question and the check before paying all use this one calculation, so they
    // can be compared with each other.
    return CrownPrice::For(*Main::pm(), offer.resource, offer.amount, offer.time, false);
}

void UpgradeWinHelperUnit::ShowPrices(const ResearchOffer& offer) {
    const bool canAfford = ResearchUtils::CanAffordResearch(offer.resource, offer.amount);
    // The button stays active when the player can't afford the price, because Upgrade then offers
    // to buy what is missing.
    upgradeWin.upgradeButton->SetActive(true);
    upgradeWin.upgradeLabel->SetText(UpgradeOffer::PriceText(offer.amount, offer.resource, canAfford));
    upgradeWin.costDiscountLabel->SetText(UpgradeOffer::PriceText(offer.amount, offer.resource, canAfford, true));
    upgradeWin.percentOffLabel->SetText(
        MiscMessageMgr::GetWithLoc("sale_event_discount_label",
                                   NumericFormatter::ToDelimitedString(offer.percentDiscount)) +
        " " + UIMarkup::GetResourceTextIcon(offer.resource));
    upgradeWin.upgradeTimeLabel->SetText(UpgradeOffer::WithClock(UIMarkup::GetTimeString(offer.time)));
    upgradeWin.UpdateButtonLabels(offer.percentDiscount > 0, false, true);
    const CrownPrice price = GetCrownPrice(offer);
    // There is no instant button when the time costs no crowns, nor in the first age. The labels
    // are set regardless.
    upgradeWin.instantButton->SetActive(price.timeCrowns > 0 && Main::pm()->GetAge() > 1);
    upgradeWin.instantLabel->SetText(price.GetButtonText());
    upgradeWin.instantTimeLabel->SetText(UpgradeOffer::WithClock(MiscMessageMgr::GetWithLoc("upgrade_instant_label")));
}

// Shows the button for paying with manuals. Returns true if the level can't be paid in another way.
bool UpgradeWinHelperUnit::ShowManuals(const ResearchOffer& offer) {
    const Util::ManualCost cost = Util::GetManualUpgradeCostForLevel(m_type, offer.level);
    // The offer itself may be priced in a consumable, apart from any manual cost of the level.
    const bool isOnlyWay = Util::IsConsumable(offer.resource);
    upgradeWin.useManualsButton->SetActive(cost || isOnlyWay);
    if (!cost && !isOnlyWay) return false;
    // A manual cost takes precedence over the offer's own consumable and amount.
    const TagEnum manual = cost ? cost->first.id : offer.resource;
    const int32_t amount = cost ? cost->second : offer.amount;
    upgradeWin.useManualsLabel->SetText(
        UpgradeOffer::PriceText(amount, manual, ResearchUtils::CanAffordResearch(manual, amount)));
    upgradeWin.useManualsTimeLabel->SetText(
        UpgradeOffer::WithClock(MiscMessageMgr::GetWithLoc("upgrade_instant_label")));
    // With a manual cost and an offer in food, both buttons show and false is returned, so
    // ShowPrices fills in the rest. With an offer in a consumable or in no resource, only the
    // manuals remain.
    const bool hasPrice = !isOnlyWay && offer.resource != TagEnum::NULL_TAG;
    upgradeWin.upgradeButton->SetActive(hasPrice);
    // ShowPrices won't run in this case, so the instant button must be hidden here.
    if (!hasPrice) upgradeWin.instantButton->SetActive(false);
    return !hasPrice;
}

// --- the buttons

bool UpgradeWinHelperUnit::RefuseBusy(const ResearchOffer& offer) const {
    // While a manual request is under way every button is refused; otherwise the same level could
    // be paid for twice.
    if (m_manualRequest.IsHeld()) {
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("manual_wait"));
        return true;
    }
    // No message is needed here, since the window already shows the requirement.
    if (!m_armory || offer.isAtMaximum || !FindRequirement(offer).empty()) return true;
    if (!m_armory->IsUpgrading()) return false;
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("research_finish_upgrading", m_armory->GetDisplayName(),
                                                  GetResearchedName(m_type, offer.level)));
    return true;
}

void UpgradeWinHelperUnit::Upgrade() {
    const ResearchOffer offer = ResearchOffer::For(m_type);
    if (RefuseBusy(offer)) return;
    if (!m_armory->HasOpenResearchSlot()) return upgradeWin.OnNoResearchSlotsAvailable();
    // An amount of 500 with 350 in stock leaves 150 to buy; 0 or less means that the stock is
    // enough.
    const int32_t missing = offer.amount - Main::pm()->GetTotalStat(offer.resource);
    if (missing <= 0) return Start();
    // After the purchase Upgrade runs again from the top, with a new offer and all checks. It does
    // nothing if the window has been given another subject meanwhile.
    const auto start = [this, type = m_type] {
        if (m_type == type) Upgrade();
    };
    const char* category = m_category->isTroop                        ? "troops"
                           : m_category->building == TagEnum::embassy ? "coalition"
                                                                      : "spells";
    WinMgr::ShowResourceBuyPopup(missing, offer.resource, start, {category, "research_" + ToText(m_type), offer.level});
}

void UpgradeWinHelperUnit::Start() {
    if (!m_armory) return;
    std::vector<TagEnum>& retrained = Main::pm()->GetRetrainGenerals();
    if (std::ranges::count(retrained, m_type) > 0) Main::pm()->InvalidateRetrainGenerals();
    m_armory->StartResearch(m_type);
    m_armory->DisableFTUE();  // the player knows it already
    WinMgr::HideUpgradeWin();
}

void UpgradeWinHelperUnit::Instant() {
    const ResearchOffer offer = ResearchOffer::For(m_type);
    if (RefuseBusy(offer)) return;
    const CrownPrice price = GetCrownPrice(offer);
    if (!upgradeWin.StorageCheck(price.missing, price.resource)) return;
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_finish_instant_title"), price.GetQuestion(),
                           [this, price, type = m_type, level = offer.level] {
                               // The player may answer late, so the agreed price counts only for
                               // the same subject and the same level.
                               if (m_type == type && ResearchOffer::For(type).level == level) StartInstant(price);
                           });
}

void UpgradeWinHelperUnit::StartInstant(const CrownPrice& agreed) {
    const ResearchOffer offer = ResearchOffer::For(m_type);
    // The checks of Instant are repeated because the state can change while the question is open.
    if (RefuseBusy(offer) || m_armory->IsItemBeingResearched(m_type)) return;
    // If the price has changed too much to hold, the player is asked again and nothing is charged
    // yet.
    if (!agreed.StillHolds(GetCrownPrice(offer))) return Instant();
    const CrownPrice::Subject subject{m_category->isTroop ? "troop" : "spell", ToText(m_type), offer.level};
    // Payment comes before the research, so a failed payment starts nothing and leaves the window
    // open.
    if (!agreed.PayCrowns(*Main::pm(), subject)) return;
    WinMgr::HideUpgradeWin();
    m_armory->StartInstantResearch(m_type, true);
}

void UpgradeWinHelperUnit::UseManuals() {
    const ResearchOffer offer = ResearchOffer::For(m_type);
    if (RefuseBusy(offer)) return;
    const Util::ManualCost cost = Util::GetManualUpgradeCostForLevel(m_type, offer.level);
    if (!Util::HasManuals(cost)) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("manual_item_use_error"));
    // The result needs no check: RefuseBusy would have returned already if the lock were held.
    m_manualRequest.TryHold();
    WinMgr::ShowSavingAnimation();
    Consumable::Counts used;
    used.Set(cost->first, cost->second);
    // The lock lives in this panel, so it is touched only while the window exists. Everything else
    // uses captured values, with the building kept by id because the entity may be gone by then.
    const auto done = [self = engine::Ref(&upgradeWin), this, type = m_type, armory = m_armory->uniqueId(),
                       wanted = offer.level](int newLevel) {
        if (self) m_manualRequest.Release();
        WinMgr::HideSavingAnimation();
        OnManualsUsed(type, armory, wanted, newLevel);
    };
    const std::string stat = ToText(m_type) + (offer.isUnlocked ? "_level" : "_unlocked");
    // Success and failure share one callback, so the lock and the saving animation end either way.
    // The -1 lies below any wanted level.
    Util::ApplyUpgradeManual(m_type, stat, used, done, [done] { done(-1); });
    ServerHVMREST::FlushAllBatches();  // the player waits for the answer
}

}  // namespace game
