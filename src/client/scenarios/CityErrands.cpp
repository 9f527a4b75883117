#include <fmt/format.h>

#include <vector>

#include "client/scenarios/CityHabits.h"
#include "config/tags/Tag.h"
#include "engine/ui/Touches.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// What a diligent player looks after now and then. Each errand is a short script, which ends at the first tap that
// can't be made: most have nothing to do on most days.
namespace client {
namespace {

struct Errand {
    game::TagEnum building;  // none: it needs no building
    std::vector<Words> lines;
};

const std::vector<Errand>& Errands() {
    using enum game::TagEnum;
    static const std::vector<Errand> errands = {
        {library,
         {{"double-tap", "library"},
          {"tap", "bookcase0/browseButton"},
          {"tap", "researchButton"},
          {"tap", "OkPurchaseWin/doButton"}}},
        {armory, {{"double-tap", "armory"}, {"tap", "ResearchWin/soldier"}, {"tap", "UpgradeWin/upgradeButton"}}},
        {university,
         {{"double-tap", "university"},
          {"tap", "a001_001_merchant"},
          {"tap", "skill101"},
          {"tap", "UpgradeWin/upgradeButton"}}},
        {leagueDock, {{"tap", "leagueDock"}, {"tap", "action_expedition"}, {"tap", "expedition0/actionButton"}}},
        {NULL_TAG, {{"tap", "combatLogButton"}, {"tap", "inventoryTab"}, {"tap", "claimButton"}}},
        {NULL_TAG, {{"expect", "downloads", "done"}, {"offline"}, {"wait", "20"}, {"online"}, {"wait", "5"}}},
    };
    return errands;
}

}  // namespace

engine::Task RunErrand(Scenario& scenario, int number) {
    const auto& errands = Errands();
    const Errand& errand = errands[static_cast<size_t>(number) % errands.size()];
    if (errand.building != game::TagEnum::NULL_TAG) {
        const auto building = game::TagQuery::FirstOfKind(errand.building);
        if (!building || building->GetLevel() < 1 || building->IsUpgrading()) co_return;
        co_await Try(scenario, {"look-at", game::Tag::GetStringFromTag(errand.building)});
    }
    std::string reason;
    for (size_t i = 0; i < errand.lines.size() && reason.empty(); ++i) {
        co_await Try(scenario, errand.lines[i], &reason);
        co_await Scenario::Wait(1);
    }
    fmt::print("      errand {}: {}\n", errand.lines.front().back(), reason.empty() ? "done" : reason);
    co_await CloseWindows(scenario);
}

}  // namespace client
