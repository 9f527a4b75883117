/*
 * Leads the player from a tap to the request that breaks artifacts down. A single artifact and a
 * list take separate entrances, but both show the payout in a question, then pass through the
 * check for full currencies and end in the same request. Each question carries the next step as a
 * callback, so refusing one simply ends the chain. ArtifactRequests guards the whole: it is asked
 * at the entrance and again before sending, and is held until the answer arrives.
 */
#include "progression/museum/windows/ArtifactBreakdown.h"

#include <algorithm>

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "config/settings/MuseumSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/museum/ArtifactRequests.h"
#include "progression/museum/MuseumData.h"
#include "progression/museum/UtilArtifacts.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"

namespace game::ArtifactBreakdown {
namespace {

using Action = std::function<void()>;

// Compares the worth after the home player's sale bonus, not the bare renown. An artifact of
// renown 1900 therefore becomes valuable once technologies raise its worth to 2000, and exactly
// 2000 is enough.
bool IsValuable(const Artifact& artifact) {
    constexpr int32_t VALUABLE = 2000;  // fragments
    return Util::GetModifiedArtifactMysteriousFragmentWorth(artifact.Renown()) >= VALUABLE;
}

std::vector<TagEnum> ResourcesOf(const Artifact::Payout& payout) {
    std::vector<TagEnum> resources;
    for (const auto& [resource, amount] : payout) resources.push_back(resource);
    return resources;
}

// Asks again whether a request is running, as time has passed in the popups since the entrance was
// checked. If one is, this returns without calling onEnd.
void BreakDown(const ArtifactList& artifacts, const Action& onEnd) {
    if (ArtifactRequests::SayToWait()) return;
    WinMgr::HideArtifactModLevelUpWin();
    WinMgr::HideUpgradeArtifactWin();
    WinMgr::ShowSavingAnimation();
    // Taken before the request is sent and released first thing in the callback, on success and
    // failure alike. A path through the callback without the release would keep later changes
    // waiting.
    ArtifactRequests::change.TryHold();
    // Captures onEnd by value, because the reference parameter may be gone by the time the server
    // answers.
    Main::pm()->sm.BreakdownArtifact(artifacts, [onEnd](bool success) {
        ArtifactRequests::change.Release();
        WinMgr::HideSavingAnimation();
        if (!success) GlobalMessage::Add(MiscMessageMgr::GetWithLoc("museum_breakdown_failed"));
        // Runs before the windows are refreshed, so that they are redrawn after the caller has put
        // its own state in order. An empty function would throw when called, hence the test.
        if (onEnd) onEnd();
        WinMgr::RefreshArtifactInventoryWin();
        WinMgr::RefreshMuseumWin(false);
    });
}

// Asks first if a currency is full, as the surplus would be lost. The name is empty for several artifacts.
void CheckMaxFragments(const std::string& name, const Action& breakDown) {
    // A currency exactly at the limit counts as full already.
    const auto isFull = [](TagEnum currency) {
        return Main::pm()->sm.GetCurrency(currency) >= GlobalVars::CurrencyOverflowLimit;
    };
    const bool noFragments = isFull(TagEnum::MYSTERIOUS_FRAGMENT), noBlueprints = isFull(TagEnum::ARTIFACT_LEVELUP1);
    if (!noFragments && !noBlueprints) return breakDown();
    // Matters only when a single currency is full; if both are, the texts chosen below name no
    // currency from here.
    const TagEnum full = noFragments ? TagEnum::MYSTERIOUS_FRAGMENT : TagEnum::ARTIFACT_LEVELUP1;
    const std::string currency = UIMarkup::GetResourceTextName(full) + " " + UIMarkup::GetResourceTextIcon(full);
    const bool isSingle = !name.empty(), isBoth = noFragments && noBlueprints;
    // Picks one of four texts by two questions: one artifact or several, one full currency or
    // both. Their arguments differ, so a new text has to be given the same ones in the same order.
    const std::string body =
        isSingle ? isBoth ? MiscMessageMgr::GetWithLoc("museum_breakdown_max_fragment_blueprint_body", name)
                          : MiscMessageMgr::GetWithLoc("museum_breakdown_max_fragment_body", currency, name)
        : isBoth ? MiscMessageMgr::GetWithLoc("artifact_break_max_fragment_blueprint_body")
                 : MiscMessageMgr::GetWithLoc("artifact_break_max_fragment_body", currency);
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc(isSingle ? "museum_breakdown_artifact_title"
                                                               : "artifact_break_high_renown_warn_title"),
                           body, breakDown);
}

}  // namespace

// Adds up payouts by resource and skips amounts that aren't positive. Two artifacts that give 20
// and 15 of one resource yield a single entry of 35, and a resource that none of them gives has no
// entry at all.
Artifact::Payout SumOf(const ArtifactList& artifacts) {
    Artifact::Payout sum;
    for (const ArtifactPtr& artifact : artifacts)
        for (const auto& [resource, amount] : MuseumData::GetBreakdownPayout(*artifact))
            if (amount > 0) sum.GetOrAdd(resource) += amount;
    return sum;
}

// The prefix goes before each amount, the separator only between two. With the defaults, 20 and 1
// become "+20" and "+1" with a space between, each followed by its icon; an empty payout gives an
// empty text.
std::string PrintPayout(const Artifact::Payout& payout, std::string_view prefix, std::string_view separator) {
    std::string text;
    for (const auto& [resource, amount] : payout) {
        if (!text.empty()) text += separator;
        text.append(prefix) += NumericFormatter::ToDelimitedString(amount) + UIMarkup::GetResourceTextIcon(resource);
    }
    return text;
}

// An empty payout, as from an empty selection, gets the plain label, since the other one needs
// amounts to fill in.
std::string GetButtonText(const Artifact::Payout& payout) {
    const std::string text = PrintPayout(payout);
    return text.empty() ? MiscMessageMgr::GetWithLoc("museum_breakdown_selected")
                        : MiscMessageMgr::GetWithLoc("artifact_break_button_label", text);
}

// Being exhibited is tested first, so an artifact that is also upgrading gets one banner, not two.
bool SayIfLocked(const Artifact& artifact) {
    const char* reason = Main::pm()->sm.IsArtifactActive(artifact) ? "artifact_is_locked"
                         : artifact.IsUpgrading()                  ? "artifact_is_upgrading"
                                                                   : nullptr;
    if (reason) GlobalMessage::Add(MiscMessageMgr::GetWithLoc(reason, artifact.GetDisplayName()));
    return reason != nullptr;
}

void TryBreakArtifact(const ArtifactPtr& artifact, Action onEnd) {
    if (ArtifactRequests::SayToWait()) return;
    // If the tutorial starts here, the tap only raises its statistic. No question follows, nothing
    // is broken down and onEnd isn't called.
    if (RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_ARTIFACT_BREAK_SINGLE, "Artifact_BreakSingle"))
        return void(Main::pm()->SimAdd(TagEnum::STAT_FTUE_ARTIFACT_BREAK, 1));
    if (SayIfLocked(*artifact)) return;
    const Artifact::Payout payout = MuseumData::GetBreakdownPayout(*artifact);
    WinMgr::ShowYesNoPopup(
        MiscMessageMgr::GetWithLoc("museum_breakdown_artifact_title"),
        MiscMessageMgr::GetWithLoc(
            IsValuable(*artifact) ? "museum_breakdown_hq_artifact_body" : "museum_breakdown_artifact_body",
            artifact->GetDisplayName(), PrintPayout(payout, "", ", ")),
        [artifact, onEnd = std::move(onEnd)] {
            // The artifact and onEnd are held by value in both callbacks, as the popups are
            // answered after this function has returned.
            CheckMaxFragments(artifact->GetDisplayName(), [artifact, onEnd] { BreakDown({artifact}, onEnd); });
        },
        {}, ResourcesOf(payout));
}

void TryBreakArtifacts(ArtifactList artifacts, Action onEnd) {
    if (ArtifactRequests::SayToWait()) return;
    const Artifact::Payout payout = SumOf(artifacts);
    // This and the sum must be worked out before the next statement, which moves the list away and
    // leaves nothing to look at.
    const bool isValuable =
        std::ranges::any_of(artifacts, [](const ArtifactPtr& artifact) { return IsValuable(*artifact); });
    // The common last part of both ways below, with or without the extra warning. The empty name
    // selects the texts for several artifacts.
    const Action goOn = [artifacts = std::move(artifacts), onEnd = std::move(onEnd)] {
        CheckMaxFragments("", [artifacts, onEnd] { BreakDown(artifacts, onEnd); });
    };
    WinMgr::ShowYesNoPopup(
        MiscMessageMgr::GetWithLoc("artifact_break_header"),
        MiscMessageMgr::GetWithLoc("artifact_break_result", PrintPayout(payout)),
        [isValuable, goOn] {
            // Valuable artifacts cost the player one more question. With a full currency as well,
            // that makes three before the request is sent.
            if (!isValuable) return goOn();
            WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("artifact_break_high_renown_warn_title"),
                                   MiscMessageMgr::GetWithLoc("artifact_break_high_renown_warn_body"), goOn);
        },
        {}, ResourcesOf(payout));
}

}  // namespace game::ArtifactBreakdown
