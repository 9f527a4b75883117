/*
 * Draws the upgrade window for a building, or for a run of them that is upgraded together.
 * SetSubject stores the building, Show sets the group and resource flags and asks the window for a
 * redraw, and UpdateUI then fills in the heading, either a requirement or an offer, the unlock
 * slots and the figures. Group() decides in most steps whether numbers come from the whole
 * selection or from the one building, and it is looked up anew each time. UpdateUI has to find
 * Levels() first, since the later steps use ec without checking it.
 */
#include "world/upgrades/windows/UpgradeWinHelperBuilding.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/store/VipBonusConfig.h"
#include "player/PlayerModel.h"
#include "services/platform/GameReviewRatingMgr.h"
#include "ui/info/InfoBarData.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/Age.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/rules/UtilCosts.h"
#include "world/rules/UtilNames.h"
#include "world/rules/UtilUnlocks.h"
#include "world/upgrades/ExpandSelectionHelper.h"
#include "world/upgrades/UpgradeHelper.h"

// The window's description of a building's next level.
namespace game {

UpgradeHelper* UpgradeWinHelperBuilding::Levels() const {
    return ec ? ec->Get<UpgradeHelper>() : nullptr;
}

// Null also when the building is gone or no run is found for it, so callers fall back to the
// figures of ec alone even while the flag is still set.
ExpandSelectionHelper* UpgradeWinHelperBuilding::Group() const {
    return m_expandSelection && ec ? ExpandSelectionHelper::OfRun(*ec) : nullptr;
}

void UpgradeWinHelperBuilding::SetSubject(const Subject& subject) {
    ec = subject.entity;
}

// Both flags have to be set before the redraw: Group() and MakeOffer read them while the window is
// being filled.
void UpgradeWinHelperBuilding::Show(bool isGroup, bool useAlternateResource) {
    m_expandSelection = isGroup;
    m_useAlternateResource = useAlternateResource;
    upgradeWin.UpdateUI(false);
    GameReviewRatingMgr::TryToBeginReviewFlow();
}

void UpgradeWinHelperBuilding::ShowHeading() const {
    const auto* group = Group();
    // A group is described by its lowest level: if that is 3, the title names level 4, even when
    // ec itself already stands at 5.
    const int next = (group ? group->GetLowestLevelInSelection() : ec->GetLevel()) + 1;
    // The order of the cases matters: a group wins over the tags of ec. For an alliance gate, next
    // <= 1 holds while it is still at level 0, and from level 1 on it gets the ordinary level
    // text.
    upgradeWin.SetTitle(
        group ? MiscMessageMgr::GetWithLoc("upgrade_upgrade_number_level", group->GetLowestEntitiesInSelection().size(),
                                           ec->GetDisplayNamePlural(), next)
        : ec->HasTag(TagEnum::town_hall) ? MiscMessageMgr::GetWithLoc("upgrade_sure_advance_age", Age::GetAgeName(next))
        : ec->HasTag(TagEnum::alliance_gate) && next <= 1
            ? MiscMessageMgr::GetWithLoc("upgrade_sure_alliance_gate", ec->GetDisplayName())
            : MiscMessageMgr::GetWithLoc("upgrade_sure_level", next));
    upgradeWin.nameLabel->SetText(ec->GetDisplayName());
    upgradeWin.descriptionLabel->SetText(ec->GetDescription());
    upgradeWin.ShowIcon(ec->entityId, next);
    // AddXPDataList appends, so without clearing the grid each redraw would leave another XP row.
    Util::DestroyChildren(*upgradeWin.duoInfoBarGrid, true);
    upgradeWin.AddXPDataList(*upgradeWin.duoInfoBarGrid, *upgradeWin.duoInfoBar);
}

Util::ManualCost UpgradeWinHelperBuilding::GetUpgradeManualCost() const {
    const auto* group = Group();
    return group ? group->GetUpgradeSelectionManualCost()
                 : Util::GetManualUpgradeCostForLevel(ec->entityId, ec->GetLevel() + 1);
}

// An age below 1 stands for no further level at all, and gives the text for that instead of an age
// name.
std::string UpgradeWinHelperBuilding::AgeRequirement() const {
    const int age = Util::GetAgeRequirementForNextLevel(*ec);
    return age < 1 ? MiscMessageMgr::GetWithLoc("upgrade_no_more")
                   : MiscMessageMgr::GetWithLoc("global_requires_age", Age::GetAgeName(age));
}

// Returns the first obstacle found: the player's level for a town hall, then the command post for
// an embassy, then the level limit. An empty string lets UpdateUI show the offer.
std::string UpgradeWinHelperBuilding::FindRequirement() const {
    const auto isAtTop = [](const EntityController& entity) {
        const auto* levels = entity.Get<UpgradeHelper>();
        return !levels || levels->AtMaxUpgrades();
    };
    if (ec->HasTag(TagEnum::town_hall) && ec->pm) {
        // The level asked for is that of the age to come: a player in age 4 is measured against
        // the entry for age 5.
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
    // A group is blocked only when all of its lowest members are at their limit; one that can
    // still rise is enough for an offer. An empty list counts as done, because all_of is true for
    // it.
    const bool isDone = group ? std::ranges::all_of(group->GetLowestEntitiesInSelection(),
                                                    [&](const auto& entity) { return isAtTop(*entity); })
                              : isAtTop(*ec);
    return isDone ? AgeRequirement() : std::string();
}

// Needs a building that still has its UpgradeHelper, as Levels() is dereferenced at once; UpdateUI
// makes sure of that.
UpgradeOffer UpgradeWinHelperBuilding::MakeOffer() const {
    const UpgradeHelper& levels = *Levels();
    const ExpandSelectionHelper* group = Group();
    const bool isAlternate = m_useAlternateResource;
    UpgradeOffer offer;
    offer.resource = levels.TypeOf(isAlternate);
    offer.amount = group ? group->GetUpgradeSelectionAmount(isAlternate) : levels.AmountOf(isAlternate);
    offer.undiscounted = isAlternate ? levels.GetOriginalAlternateUpgradeAmount() : levels.GetOriginalUpgradeAmount();
    offer.percentOff = isAlternate ? levels.GetAlternatePercentDiscount() : levels.GetUpgradePercentDiscount();
    // The fraction of the bonus is dropped: 12.5 counts as 12.
    offer.vipPercentOff = engine::RoundTowardZero(VipBonusConfig::GetLevelBonus(TagEnum::BUILD_UPGRADE_COST_REDUCTION));
    offer.citizens = group ? group->GetSelectionNumCitizensConsumed() : levels.NumCitizensConsumed();
    offer.undiscountedCitizens =
        group ? group->GetSelectionOriginalUpgradeCitizenCost() : levels.GetOriginalCitizenAmount();
    offer.time = levels.GetUpgradeTimeWithBurjBonus();
    // Counts against the building's own player where it has one, and otherwise against the main
    // player; ShowOffer makes the same choice.
    offer.Count(ec->pm ? *ec->pm : *Main::pm(), ec->FreeUnderFive());
    return offer;
}

void UpgradeWinHelperBuilding::UpdateUI(bool displayOnly) {
    if (!Levels()) return;
    // ShowOffer reads this flag directly and not through Group(), so it has to be cleared here
    // once the run no longer exists.
    if (!Group()) m_expandSelection = false;
    ShowHeading();
    if (const std::string requirement = FindRequirement(); !requirement.empty()) {
        upgradeWin.ShowRequirementLabelWithText(requirement);
        upgradeWin.UpdateButtonLabels(false, false, true);
    } else {
        ShowOffer(MakeOffer(), displayOnly);
    }
    // The slots come before the figures: ShowStats picks its layout by the number of children in
    // upgradesGrid.
    AddUnlockSlots();
    ShowStats();
}

void UpgradeWinHelperBuilding::ShowOffer(const UpgradeOffer& offer, bool displayOnly) {
    const bool isClaim = Util::HasUpgradeInInventory(ec->entityId);
    // A group, or an upgrade waiting in the inventory, is passed on in the same way as a
    // display-only view.
    offer.Show(upgradeWin, ec->pm ? *ec->pm : *Main::pm(), displayOnly || m_expandSelection || isClaim);
    upgradeWin.upgradeButton->SetActive(!isClaim);
    upgradeWin.claimButton->SetActive(isClaim);
    ShowManuals(offer);
}

// The cost is optional; without one the button is hidden and its labels stay untouched. Otherwise
// the price lists the manuals and the offer's citizens, each marked by whether the player has
// enough.
void UpgradeWinHelperBuilding::ShowManuals(const UpgradeOffer& offer) {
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
    // Both grids are emptied, not just the one about to be filled, because the layout may have
    // been the other one at the last redraw.
    for (auto* grid : {&upgradeWin.soloInfoBarGrid, &upgradeWin.largeInfoBarGrid}) Util::DestroyChildren(**grid, true);
    engine::SceneObject& grid = hasUnlocks ? *upgradeWin.soloInfoBarGrid : *upgradeWin.largeInfoBarGrid;
    const engine::SceneObject& row = hasUnlocks ? *upgradeWin.soloInfoBar : *upgradeWin.largeInfoBar;
    // Goes before the level's figures so that its row comes first in the grid.
    upgradeWin.AddAdvancementRewardsInfoAndButton(grid, row);
    upgradeWin.AddInfoDataList(grid, row, ec->GetNextLevelDataList());
}

}  // namespace game
