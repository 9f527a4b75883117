/*
 * Takes a technology from the click to its research, either over time in a slot or at once for
 * crowns. TryStartLibraryResearch opens the purchase popup, whose buttons lead to
 * AttemptResearchTech or to ConfirmInstant, and the latter goes on to ResearchAtOnce after a yes.
 * Time passes while a popup is open, so each step finds the library and the technology anew and
 * repeats its checks. A price is compared with a fresh one before it is acted on.
 */
#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "progression/library/LibraryHelper.h"
#include "progression/library/TechConfig.h"
#include "progression/library/windows/LibraryWinController.h"
#include "progression/research/windows/ResearchActions.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/DialogEvents.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/CrownPrice.h"
#include "world/rules/UtilCosts.h"
#include "world/rules/UtilResourceMessages.h"

// The ways to research a technology: in its time, or at once for crowns.
namespace game {

namespace {

// These actions are static and have no window to ask, so they take the first entity tagged as a
// library. Callers treat null as nothing to do.
LibraryHelper* FindLibrary() {
    const auto library = TagQuery::First(TagEnum::library);
    return library ? library->Get<LibraryHelper>() : nullptr;
}

// Shown and fresh prices both come from here, so StillHolds compares values that were worked out
// in the same way.
CrownPrice PriceOf(const TechConfig& tech) {
    const auto [resource, cost] = tech.GetCostWithBonus();
    return CrownPrice::For(*Main::pm(), resource, cost, tech.GetTime(true), true);
}

// Captures the technology's id, as a new configuration may replace the object before the callback runs.
template <class Act>
auto WithTech(const TechConfig& tech, Act act) {
    return [id = tech.id, act] {
        // If the technology has gone from the configuration by then, the callback does nothing.
        if (const TechConfig* found = TechConfig::TryGet(id)) act(*found);
    };
}

// The banner that says why not; null: nothing stands in the way.
const char* FindObstacle(const LibraryHelper& library, const TechConfig& tech) {
    // An upgrade in progress is tested first, so the player reads that reason rather than the
    // general one. Capstones have a check of their own.
    if (library.Entity().IsUpgrading()) return "library_finish_upgrading";
    const bool isAllowed = tech.isCapstone ? library.CanResearchCapstone(tech) : library.CanStartLibraryResearch(tech);
    return isAllowed ? nullptr : "library_must_upgrade";
}

// Receives the price that the player agreed to. The order is strict: state, obstacles, price,
// payment, and only then the research, so that a refusal at any step leaves the technology
// unresearched.
void ResearchAtOnce(const TechConfig& tech, const CrownPrice& price) {
    LibraryHelper* library = FindLibrary();
    if (!library || library->HasResearchedTech(tech) || library->IsBeingResearched(tech.id)) return;
    if (const char* obstacle = FindObstacle(*library, tech))
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc(obstacle));
    // If the price has changed since the question, the player is asked again with the new one
    // instead of being charged.
    if (!price.StillHolds(PriceOf(tech))) return LibraryWinController::ConfirmInstant(tech);
    if (!price.PayCrowns(*Main::pm(), {.category = "tech_track", .name = tech.id, .action = "instant"})) return;
    // Sent before SimSubtract, so the wallet size is the balance before this amount is taken.
    Analytics::SpendEvent({.action = "instant",
                           .category = "tech_track",
                           .currency = price.resource,
                           .cost = price.amount,
                           .objectName = tech.id,
                           .wallet_size = Main::pm()->GetTotalStat(price.resource),
                           .cap = Main::pm()->GetTotalMaxStat(price.resource)});
    Main::pm()->SimSubtract(price.resource, price.amount);
    library->InstantResearch(tech);
}

}  // namespace

void LibraryWinController::TryStartLibraryResearch(const TechConfig& tech) {
    const CostTimeStrings cost = GetResearchCostStrings(tech);
    DBG::AddEventHistory("library_leaf_click: " + tech.GetDisplayName());
    const std::string body =
        tech.GetFormattedDescriptionText() + "\n" + Extensions::Colorized(tech.GetXPText(), UIMarkup::darkGreenColor);
    // Makes the callback of a button, which remembers the price at the time the popup opened. If
    // it no longer holds at the click, the popup opens again with current figures. The reference
    // to tech is used only while this function runs; the callback itself keeps the id.
    const auto forThisPrice = [&tech](void (*research)(const TechConfig&)) {
        return WithTech(tech, [research, shown = PriceOf(tech)](const TechConfig& chosen) {
            shown.StillHolds(PriceOf(chosen)) ? research(chosen) : TryStartLibraryResearch(chosen);
        });
    };
    WinMgr::ShowPurchasePopup(MiscMessageMgr::GetWithLoc("popup_research", tech.GetDisplayName()), body,
                              forThisPrice(&AttemptResearchTech), cost.ResearchPriceMessage,
                              forThisPrice(&ConfirmInstant), cost.InstantPriceMessage, cost.ResearchTimeMessage,
                              cost.InstantTimeMessage);
}

LibraryWinController::CostTimeStrings LibraryWinController::GetResearchCostStrings(const TechConfig& tech) {
    const CrownPrice price = PriceOf(tech);
    const std::string clock(UIMarkup::timeIcon), amount = Util::AmountWithIcon(price.amount, price.resource);
    // The timed price turns to the error colour when part of it is missing, but the button can
    // still be used, as AttemptResearchTech offers to buy the rest.
    return {.ResearchPriceMessage = price.missing > 0 ? Extensions::Colorized(amount, UIMarkup::errorColor) : amount,
            .ResearchTimeMessage = clock + UIMarkup::GetTimeString(tech.GetTime(true)),
            .InstantPriceMessage = price.GetButtonText(),
            .InstantTimeMessage = clock + MiscMessageMgr::GetWithLoc("upgrade_instant_label")};
}

void LibraryWinController::AttemptResearchTech(const TechConfig& tech) {
    LibraryHelper* library = FindLibrary();
    if (!library || library->HasResearchedTech(tech) || library->IsBeingResearched(tech.id)) return;
    // A free slot is asked for first, so with both slots busy the banner speaks of the running
    // research and not of an upgrade.
    const char* obstacle =
        library->HasOpenResearchSlot() ? FindObstacle(*library, tech) : "library_already_researching";
    if (obstacle) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc(obstacle));
    const auto [resource, cost] = tech.GetCostWithBonus();
    // With a cost of 500 and 320 in stock, 180 are missing. Zero or less means that the stock
    // suffices.
    const int32_t missing = cost - Main::pm()->GetTotalStat(resource);
    if (missing <= 0 || Main::GodMode()) {
        library->StartLibraryResearch(tech);
        return;
    }
    // The popup gets this same function as its follow-up, so slot, obstacles and cost are all
    // checked again before the research starts.
    WinMgr::ShowResourceBuyPopup(missing, resource, WithTech(tech, &AttemptResearchTech), {"tech_track", tech.id, 0});
}

void LibraryWinController::ConfirmInstant(const TechConfig& tech) {
    const LibraryHelper* library = FindLibrary();
    if (!library || library->IsBeingResearched(tech.id)) return;
    const CrownPrice price = PriceOf(tech);
    // Compares the price with the most that the player can hold, not with the current stock. An
    // amount beyond that is refused before any question is asked.
    if (Main::pm()->GetMaxResourceQuantity(price.resource) < price.amount) {
        Analytics::GetEvent<DialogEvent>().GlobalMessage("resource_cant_hold", tech.id, 1);
        return Util::ShowCantHoldResourceMessage(price.resource);
    }
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_finish_instant_title"), price.GetQuestion(),
                           WithTech(tech, [price](const TechConfig& agreed) { ResearchAtOnce(agreed, price); }));
}

void LibraryWinController::SpeedUpResearch(bool firstSlot) {
    if (LibraryHelper* library = FindLibrary()) ResearchActions::Finish(*library, firstSlot);
}

LibraryWinController::SpeedUpString LibraryWinController::GetSpeedUpString(bool firstSlot) {
    const LibraryHelper* library = FindLibrary();
    // Without a library the caller gets an empty caption and no speed-up.
    if (!library) return {};
    const auto [text, isSpeedUp] = ResearchActions::GetFinishCaption(*library, firstSlot);
    return {text, isSpeedUp};
}

}  // namespace game
