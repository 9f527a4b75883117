#include "world/upgrades/windows/UpgradeWinHelperBuilding.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/store/VipBonusConfig.h"
#include "player/PlayerModel.h"
#include "services/platform/GameReviewRatingMgr.h"
#include "ui/info/InfoBarData.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/Age.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/rules/UtilCosts.h"
#include "world/rules/UtilNames.h"
#include "world/rules/UtilUnlocks.h"
#include "world/upgrades/ExpandSelectionHelper.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/upgrades/windows/UpgradeOffer.h"

// The window's description of a building's next level.
namespace game {

UpgradeHelper* UpgradeWinHelperBuilding::Levels() const {
    return ec ? ec->Get<UpgradeHelper>() : nullptr;
}

ExpandSelectionHelper* UpgradeWinHelperBuilding::Group() const {
    return m_expandSelection && ec ? ec->Get<ExpandSelectionHelper>() : nullptr;
}

void UpgradeWinHelperBuilding::SetSubject(const Subject& subject) {
    ec = subject.entity;
}

void UpgradeWinHelperBuilding::SetBuilding(EntityController& target, bool useAlternateResource) {
    const int next = target.GetLevel() + 1;
    const std::string title = target.HasTag(TagEnum::town_hall)
                                  ? MiscMessageMgr::GetWithLoc("upgrade_sure_advance_age", Age::GetAgeName(next))
                              : target.HasTag(TagEnum::alliance_gate) && next <= 1
                                  ? MiscMessageMgr::GetWithLoc("upgrade_sure_alliance_gate", target.GetDisplayName())
                                  : MiscMessageMgr::GetWithLoc("upgrade_sure_level", next);
    m_expandSelection = false;
    ShowBuilding(useAlternateResource, title, next);
}

void UpgradeWinHelperBuilding::SetBuildings(const Entities&, EntityController& target, bool useAlternateResource) {
    m_expandSelection = true;
    if (!Group()) return SetBuilding(target, useAlternateResource);
    const int next = Group()->GetLowestLevelInSelection() + 1;
    const size_t count = Group()->GetLowestEntitiesInSelection().size();
    const std::string title =
        MiscMessageMgr::GetWithLoc("upgrade_upgrade_number_level", count, target.GetDisplayNamePlural(), next);
    ShowBuilding(useAlternateResource, title, next);
}

void UpgradeWinHelperBuilding::ShowBuilding(bool useAlternateResource, const std::string& title, int level) {
    m_useAlternateResource = useAlternateResource;
    upgradeWin.SetTitle(title);
    upgradeWin.nameLabel->SetText(ec->GetDisplayName());
    upgradeWin.descriptionLabel->SetText(ec->GetDescription());
    upgradeWin.ShowIcon(ec->entityId, level);
    Util::DestroyChildren(*upgradeWin.duoInfoBarGrid, true);
    upgradeWin.AddXPDataList(*upgradeWin.duoInfoBarGrid, *upgradeWin.duoInfoBar);
    upgradeWin.UpdateUI(false);
    GameReviewRatingMgr::TryToBeginReviewFlow();
}

Util::ManualCost UpgradeWinHelperBuilding::GetUpgradeManualCost() const {
    const auto* group = Group();
    return group ? group->GetUpgradeSelectionManualCost()
                 : Util::GetManualUpgradeCostForLevel(ec->entityId, ec->GetLevel() + 1);
}

std::string UpgradeWinHelperBuilding::AgeRequirement() const {
    const int age = Util::GetAgeRequirementForNextLevel(*ec);
    return age < 1 ? MiscMessageMgr::GetWithLoc("upgrade_no_more")
                   : MiscMessageMgr::GetWithLoc("global_requires_age", Age::GetAgeName(age));
}

std::string UpgradeWinHelperBuilding::FindRequirement() const {
    const auto isAtTop = [](const EntityController& entity) {
        const auto* levels = entity.Get<UpgradeHelper>();
        return !levels || levels->AtMaxUpgrades();
    };
    if (ec->HasTag(TagEnum::town_hall) && ec->pm) {
        const int needed = GlobalVars::AgeLevelReqs(ec->pm->GetAge() + 1);
        if (ec->pm->GetLevel() < needed) return MiscMessageMgr::GetWithLoc("global_requires_level", needed);
    }
    if (GlobalVars::embassyRequiresCommandPost && ec->HasTag(TagEnum::embassy)) {
        const auto post = TagQuery::First(TagEnum::command_post);
        if (!post || post->GetLevel() < 1)
            return MiscMessageMgr::GetWithLoc("global_requires_constructed_building",
                                              Util::GetDisplayName(TagEnum::command_post)) +
                   " " + AgeRequirement();
    }
    const auto* group = Group();
    const bool isDone = group ? std::ranges::all_of(group->GetLowestEntitiesInSelection(),
                                                    [&](const auto& entity) { return isAtTop(*entity); })
                              : isAtTop(*ec);
    return isDone ? AgeRequirement() : std::string();
}

UpgradeWinHelperBuilding::Offer UpgradeWinHelperBuilding::MakeOffer() const {
    const UpgradeHelper& levels = *Levels();
    const ExpandSelectionHelper* group = Group();
    const float time = levels.GetUpgradeTimeWithBurjBonus();
    const int amount =
        group ? group->GetUpgradeSelectionAmount(m_useAlternateResource) : levels.AmountOf(m_useAlternateResource);
    Offer offer{CrownPrice::For(ec->pm ? *ec->pm : *Main::pm(), levels.TypeOf(m_useAlternateResource), amount, time,
                                ec->FreeUnderFive())};
    offer.undiscounted =
        m_useAlternateResource ? levels.GetOriginalAlternateUpgradeAmount() : levels.GetOriginalUpgradeAmount();
    offer.citizens = group ? group->GetSelectionNumCitizensConsumed() : levels.NumCitizensConsumed();
    offer.undiscountedCitizens =
        group ? group->GetSelectionOriginalUpgradeCitizenCost() : levels.GetOriginalCitizenAmount();
    offer.available = CitizenManager::GetNumCitizensAvailable();
    offer.time = time;
    return offer;
}

void UpgradeWinHelperBuilding::UpdateUI(bool displayOnly) {
    if (!Levels()) return;
    if (const std::string requirement = FindRequirement(); !requirement.empty()) {
        upgradeWin.ShowRequirementLabelWithText(requirement);
        upgradeWin.UpdateButtonLabels(false, false, true);
    } else {
        upgradeWin.reqLabel->Object().SetActive(false);
        ShowOffer(MakeOffer(), displayOnly);
    }
    AddUnlockSlots();
    ShowStats();
}

void UpgradeWinHelperBuilding::ShowOffer(const Offer& offer, bool displayOnly) {
    ShowPrice(offer);
    upgradeWin.upgradeTimeLabel->SetText(UpgradeOffer::WithClock(UIMarkup::GetTimeString(offer.time)));
    upgradeWin.instantLabel->SetText(offer.GetButtonText());
    upgradeWin.instantTimeLabel->SetText(UpgradeOffer::WithClock(MiscMessageMgr::GetWithLoc("upgrade_instant_label")));

    const bool isBeyondFirstAge = ec->pm && ec->pm->GetAge() > 1, isClaim = Util::HasUpgradeInInventory(ec->entityId);
    upgradeWin.upgradeButton->SetActive(!isClaim);
    upgradeWin.claimButton->SetActive(isClaim);
    upgradeWin.instantButton->SetActive(!m_expandSelection && offer.timeCrowns > 0 && isBeyondFirstAge &&
                                        !displayOnly && !isClaim);
    ShowManuals(offer);
}

// Plainly and with its discounts: the window shows one of the two.
void UpgradeWinHelperBuilding::ShowPrice(const Offer& offer) {
    const bool hasCitizenDiscount = offer.HasCitizens() && offer.citizens != offer.undiscountedCitizens;
    const auto price = [&offer](bool isCheaper, bool takesFewer) {
        return UpgradeOffer::PriceText(offer.amount, offer.resource, offer.missing <= 0, isCheaper) + "  " +
               UpgradeOffer::PriceText(offer.citizens, TagEnum::BUILDERS, offer.HasCitizens(), takesFewer);
    };
    upgradeWin.upgradeLabel->SetText(price(false, false));
    upgradeWin.costDiscountLabel->SetText(price(offer.undiscounted != offer.amount, hasCitizenDiscount));
    const int percent =
        m_useAlternateResource ? Levels()->GetAlternatePercentDiscount() : Levels()->GetUpgradePercentDiscount();
    upgradeWin.percentOffLabel->SetText(
        MiscMessageMgr::GetWithLoc("sale_event_discount_label", NumericFormatter::ToDelimitedString(percent)) + " " +
        UIMarkup::GetResourceTextIcon(offer.resource));
    const int vip = engine::RoundTowardZero(VipBonusConfig::GetLevelBonus(TagEnum::BUILD_UPGRADE_COST_REDUCTION));
    upgradeWin.UpdateButtonLabels(percent - vip > 0, hasCitizenDiscount, true);
}

void UpgradeWinHelperBuilding::ShowManuals(const Offer& offer) {
    const Util::ManualCost cost = GetUpgradeManualCost();
    upgradeWin.useManualsButton->SetActive(cost.has_value());
    if (!cost) return;
    upgradeWin.useManualsLabel->SetText(
        UpgradeOffer::PriceText(cost->second, cost->first.id, HasEnoughUpgradeManuals()) + "  " +
        UpgradeOffer::PriceText(offer.citizens, TagEnum::BUILDERS, offer.HasCitizens()));
    upgradeWin.useManualsTimeLabel->SetText(UpgradeOffer::WithClock(UIMarkup::GetTimeString(offer.time)));
}

void UpgradeWinHelperBuilding::ShowStats() {
    const bool hasUnlocks = upgradeWin.upgradesGrid->ChildCount() > 0;
    upgradeWin.upgradesWin->SetActive(hasUnlocks);
    upgradeWin.statTopPanel->SetActive(hasUnlocks);
    upgradeWin.statTopLargePanel->SetActive(!hasUnlocks);
    for (auto* grid : {&upgradeWin.soloInfoBarGrid, &upgradeWin.largeInfoBarGrid}) Util::DestroyChildren(**grid, true);
    engine::SceneObject& grid = hasUnlocks ? *upgradeWin.soloInfoBarGrid : *upgradeWin.largeInfoBarGrid;
    const engine::SceneObject& row = hasUnlocks ? *upgradeWin.soloInfoBar : *upgradeWin.largeInfoBar;
    upgradeWin.AddAdvancementRewardsInfoAndButton(grid, row);
    upgradeWin.AddInfoDataList(grid, row, ec->GetNextLevelDataList());
}

}  // namespace game
