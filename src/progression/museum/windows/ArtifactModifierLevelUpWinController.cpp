/*
 * Raises one modifier of an artifact by a level, from the price to the result. Show remembers the
 * artifact, the index and the row it came from, and GetCost works out the price from the
 * modifier's current level each time it is asked. TryLevelUp compares that price with what the
 * player has and goes to DoLevelUp directly or by way of an offer. DoLevelUp holds
 * ArtifactRequests::leveling until the answer is in, and OnDisable looks at that same lock to
 * decide who shows the unseen upgrades.
 */
#include "progression/museum/windows/ArtifactModifierLevelUpWinController.h"

#include <fmt/format.h>
#include <algorithm>

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/ArtifactRequests.h"
#include "progression/museum/UtilArtifacts.h"
#include "progression/museum/windows/ArtifactModifierSlotController.h"
#include "progression/museum/windows/ArtifactPanels.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "services/analytics/events/DialogEvents.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilPriceTexts.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/market/windows/WinMgrMarket.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {
namespace {

// Describes the step for purchases and events. The id is padded to three digits: time 1000, id 7
// and modifier 12 give "artifact_1000007_12". The index isn't checked here; Show has already done
// so with at().
WinMgr::PurchaseSubject SubjectOf(const Artifact& artifact, int32_t index) {
    const ArtifactModifier& modifier = artifact.modifiers[static_cast<size_t>(index)];
    return {"level_artifact",
            fmt::format("artifact_{}{:03}_{}", artifact.createTimeSeconds, artifact.id, modifier.modifierId),
            modifier.level};
}

}  // namespace

void ArtifactModifierLevelUpWinController::Init() {
    WindowController::Init();
    SetTitle(MiscMessageMgr::GetWithLoc("artifact_modifier_level_up_title"));
    thisLevelTitle->SetText(MiscMessageMgr::GetWithLoc("artifact_this_level_title"));
    nextLevelTitle->SetText(MiscMessageMgr::GetWithLoc("artifact_next_level_title"));
    timeLabel->SetText(std::string(UIMarkup::timeIcon) + MiscMessageMgr::GetWithLoc("upgrade_instant_label"));
    // Only the pattern for the rows that ShowCosts lays out.
    resourceSlot->SetActive(false);
    Util::OnTap(&levelUpButton->Object(), "artifact_modifier_level_up_win_upgrade_click", [this] {
        // Taps during a running request are dropped here, because TryLevelUp doesn't check the
        // lock itself.
        if (!ArtifactRequests::leveling.IsHeld()) TryLevelUp();
    });
}

// While a leveling runs, its callback shows the unseen upgrades after the result, so they are left
// alone here. If the window just closes, nobody else would show them.
void ArtifactModifierLevelUpWinController::OnDisable() {
    WindowController::OnDisable();
    if (!ArtifactRequests::leveling.IsHeld()) WinMgr::ShowUnseenUpgrades();
}

// The two prices count levels differently: for a modifier at level 3 the resource is looked up
// under level 4, the blueprints under 3. Both then pass through the same adjustment for the
// player.
ArtifactModifierLevelUpWinController::Cost ArtifactModifierLevelUpWinController::GetCost() const {
    const ArtifactLevelingConfig& config = *Main::gameConfig().artifactLevelingConfig;
    const int32_t level = m_artifact->modifiers.at(static_cast<size_t>(m_index)).level;
    const TagEnum resource = m_artifact->GetLevelCostType();
    const auto modified = [](int32_t amount, TagEnum type) {
        return Util::GetArtifactModifiedResourceAmount(amount, type, *Main::pm());
    };
    return {resource, modified(config.GetLevelCostAmount(resource, level + 1), resource),
            modified(config.GetNextLevelResourceCost(level), TagEnum::ARTIFACT_LEVELUP1)};
}

void ArtifactModifierLevelUpWinController::Show(const ArtifactPtr& artifact, int32_t index,
                                                ArtifactModifierSlotController* slot) {
    m_artifact = artifact;
    m_index = index;
    m_slotController = slot;
    // Each opening starts again with the small offers before the store.
    m_numPushes = 0;
    // The guide to this window gives the player the price of the first level.
    const Cost cost = GetCost();
    // Only the resource is given, not the blueprints. It is added before UpdateUI, so the price is
    // already shown against the new amount, and saved at once.
    if (RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_ARTIFACT_LEVEL_UP, "Artifact_LevelUp")) {
        Main::pm()->SimAdd(cost.resource, cost.amount);
        Main::SavePlayerModelImmediate();
    }
    const ArtifactModifier& modifier = artifact->modifiers.at(static_cast<size_t>(index));
    artifactLabel->SetText(artifact->GetTitle());
    artifactLevelLabel->SetText(std::to_string(artifact->Level()) + "/" + std::to_string(artifact->MaxLevel()));
    // A modifier without a config shows an empty name.
    modifierLabel->SetText(modifier.Config() ? modifier.Config()->GetDisplayName() : "");
    thisLevelLabel->SetText(artifact->PrintAmount(index));
    // Nothing here stops at the highest level; the row that opens this window refuses such a
    // modifier beforehand.
    nextLevelLabel->SetText(artifact->PrintAmount(index, modifier.level + 1));
    picture->Show(*artifact);
    ShowArtifactStars(stars, static_cast<int>(artifact->quality));
    UpdateUI();
}

// Also runs after a visit to the store, since the amounts that the player owns decide how the
// prices are shown.
void ArtifactModifierLevelUpWinController::UpdateUI() {
    const Cost cost = GetCost();
    const auto price = [](int32_t amount, TagEnum type) {
        return Util::FormatPrice(amount, type, Main::pm()->GetTotalStat(type));
    };
    ArtifactPanels::ShowCosts(
        *resourceGrid, *resourceSlot,
        {{cost.resource, cost.amount}, {TagEnum::ARTIFACT_LEVELUP1, cost.blueprints}, {TagEnum::GEMS, 0}});
    levelUpLabel->SetText(price(cost.amount, cost.resource) + " " + price(cost.blueprints, TagEnum::ARTIFACT_LEVELUP1));
}

void ArtifactModifierLevelUpWinController::TryLevelUp() {
    const Cost cost = GetCost();
    // With a price of 500 and 380 in stock 120 are missing; with 600 in stock the result is 0, not
    // -100.
    const int32_t missing = std::max(cost.amount - Main::pm()->GetTotalStat(cost.resource), 0);
    // With enough blueprints only the resource can be short, and that has offers of its own.
    // Otherwise one popup covers the blueprints together with whatever is missing of the resource.
    if (cost.blueprints <= Main::pm()->GetTotalStat(TagEnum::ARTIFACT_LEVELUP1))
        return missing > 0 ? BuyResource(cost, missing) : DoLevelUp();
    const auto onConfirm = [] {
        WinMgr::ShowSavingAnimation();
        // Held before the window hides, so that OnDisable finds the lock taken and leaves the
        // unseen upgrades to the callback of DoLevelUp.
        ArtifactRequests::leveling.TryHold();
        WinMgr::HideArtifactModLevelUpWin();
    };
    WinMgr::ShowMuseumResourcePopup(
        cost.blueprints, missing, missing > 0 ? cost.resource : TagEnum::NULL_TAG, [this] { DoLevelUp(); }, onConfirm,
        SubjectOf(*m_artifact, m_index));
}

void ArtifactModifierLevelUpWinController::BuyResource(const Cost& cost, int32_t missing) {
    constexpr int OFFERS = 2;  // after that many offers the store opens instead
    const WinMgr::PurchaseSubject subject = SubjectOf(*m_artifact, m_index);
    // If the player can hold 400 and the step costs 500, no purchase would help, so the player is
    // told instead of being sold something.
    if (Main::pm()->GetMaxResourceQuantity(cost.resource) < cost.amount) {
        Analytics::GetEvent<DialogEvent>().GlobalMessage("resource_cant_hold", subject.objectName, subject.objectLevel);
        return Util::ShowCantHoldResourceMessage(cost.resource);
    }
    // The count is compared before it grows: 0 and 1 lead to the popup, the third try finds 2,
    // opens the store and starts over.
    if (m_numPushes++ < OFFERS)
        return WinMgr::ShowResourceBuyPopup(
            missing, cost.resource, [this] { DoLevelUp(); }, subject);
    m_numPushes = 0;
    // The store doesn't level up by itself. It only renews the prices, and the player taps again.
    WinMgr::ShowPurchaseResources(missing, cost.resource, [self = engine::Ref(this)] {
        if (self && WinMgr::IsArtifactModLevelUpWinActive()) self->UpdateUI();
    });
}

void ArtifactModifierLevelUpWinController::DoLevelUp() {
    WinMgr::ShowSavingAnimation();
    // The lock may already be held from the confirmation in TryLevelUp, so the result isn't looked
    // at.
    ArtifactRequests::leveling.TryHold();
    // The callback takes copies of what it needs and not the window, which may be closed before
    // the answer arrives.
    Main::pm()->sm.LevelUpArtifactModifier(
        m_artifact, GetCost().blueprints, m_index,
        [artifact = m_artifact, index = m_index, slot = m_slotController](bool success) {
            WinMgr::HideSavingAnimation();
            if (slot) slot->UpdateUI();
            // Hidden before the release, so a window that is disabled at this point still sees the
            // lock held and doesn't show the unseen upgrades ahead of the result.
            WinMgr::HideArtifactModLevelUpWin();
            ArtifactRequests::leveling.Release();
            // What was restored meanwhile is shown after the new level.
            const auto onSeen = [] {
                WinMgr::RefreshArtifactWins();
                WinMgr::ShowUnseenUpgrades();
            };
            // After a success the rest waits until the animation has been seen; after a failure it
            // follows the message directly.
            if (success) return WinMgr::ShowArtifactModLevelUpAnimWin(artifact, index, onSeen);
            GlobalMessage::Add(MiscMessageMgr::GetWithLoc("museum_upgrade_failed"));
            onSeen();
        });
}

REGISTER_WINDOW(ArtifactModifierLevelUpWinController);

}  // namespace game
