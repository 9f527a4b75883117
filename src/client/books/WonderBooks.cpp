/*
 * Compares the wonders of two notes and expects payments and refunds for stages, experience and
 * rebates for finished ones, and the price and time of exchanges. Each wonder's numbers share a
 * prefix made of its unique id, and its kind note serves as the entry by which the accounting
 * finds it. A wonder that kept its kind is checked for stages, one that changed or vanished for an
 * exchange. The last function stands apart from the notes and tells what share of a harvest the
 * wonders add.
 */
#include <algorithm>
#include <cmath>
#include <string>

#include "app/Main.h"
#include "app/MainContext.h"
#include "client/books/BookRows.h"
#include "config/settings/CitySettings.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "progression/wonders/WonderHelper.h"
#include "progression/wonders/WonderHelperConfig.h"
#include "world/boosts/UtilBoosts.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// Stages of wonders, their refunds and experience, and exchanges.
namespace client {
namespace {

using game::TagEnum;

constexpr std::string_view PREFIX = "wonder_", KIND = "_kind";

void NoteWonder(BookNotes& notes, game::EntityController& building) {
    auto* wonder = building.Get<game::WonderHelper>();
    // A building without the component or with a negative id gets no notes, so nothing is expected
    // of it.
    if (!wonder || building.uniqueId() < 0) return;
    const std::string id = std::string(PREFIX) + std::to_string(building.uniqueId());
    const std::string state = wonder->GetSaveObject()["nextState"].ToText();
    const bool isWorking = state == game::WonderHelper::STATE_WORKING;
    const bool isExchanging = state == game::WonderHelper::STATE_REPLACING;
    notes[id + std::string(KIND)] = static_cast<double>(building.entityId);
    notes[id + "_built"] = wonder->IsConstructed();
    notes[id + "_paid"] = wonder->NumStagesComplete();
    // The stage being worked on already counts among the complete ones: with 3 complete and the
    // work still going on, 3 are paid and 2 are done.
    notes[id + "_done"] = wonder->NumStagesComplete() - (isWorking ? 1 : 0);
    notes[id + "_stage"] = wonder->GetContributionAmount();
    notes[id + "_refund"] = wonder->GetPaidForStage();
    notes[id + "_left"] = isWorking || isExchanging ? wonder->GetJobTimeLeft() : 0;
    notes[id + "_exchanging"] = isExchanging;
    // An unfinished wonder gets an exchange price of 0, which the accounting takes as not to be
    // exchanged.
    notes[id + "_exchange"] = wonder->IsConstructed() ? wonder->GetReplaceTerms().amount : 0;
    notes[id + "_exchangeTime"] = wonder->IsConstructed() ? wonder->GetReplaceTerms().time : 0;
}

// A wonder that replaces another joins the simulation a frame after the old one has left it.
void NoteWonders(BookNotes& notes) {
    for (const auto& building : game::TagQuery::All(TagEnum::wonder)) NoteWonder(notes, *building);
    for (const auto& building : game::Main::Context().entitiesToAddQueue)
        if (building) NoteWonder(notes, *building);
}

bool IsExchanging(const BookNotes& notes) {
    return std::ranges::any_of(notes.numbers, [](const auto& note) {
        return note.first.starts_with(PREFIX) && note.first.ends_with("_exchanging") && note.second > 0;
    });
}

void AccountForStages(const std::string& id, const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    // Turns the number back into the tag that NoteWonder stored as a double.
    const auto kind = static_cast<TagEnum>(static_cast<uint16_t>(now.Get(id + std::string(KIND))));
    const game::EntityConfig* config = game::EntityConfig::Get(kind);
    if (!config || !config->wonderHelperConfig) return;
    const game::WonderHelperConfig& rules = *config->wonderHelperConfig;
    // Fewer paid stages than before mean a refund: with paid at -1, the minus sign makes it
    // positive. What comes back is at least half of it less 1 for rounding, and at most all of it.
    const double paid = now.Get(id + "_paid") - before.Get(id + "_paid"), refund = -paid * before.Get(id + "_refund");
    if (paid > 0) ledger.Expect(rules.contributionType, -paid * before.Get(id + "_stage"));
    if (paid < 0) ledger.Expect(rules.contributionType, refund / 2 - 1, refund);
    const double done = now.Get(id + "_done") - before.Get(id + "_done");
    if (done <= 0) return;
    ledger.Expect(TagEnum::XP, done * (rules.totalXp / rules.stages));
    const double rebate = game::Util::GetBuildingRebateAmount(*game::Main::pm()) / 100.0;
    // The rebate is rounded up for each stage: 20 percent of 1001 gives 201. The lower end is 0,
    // so that a missing rebate is accepted too.
    ledger.Expect(rules.contributionType, 0, done * std::ceil(before.Get(id + "_stage") * rebate));
    // More paid than done means that work was under way, so only the noted rest had to pass.
    // Otherwise the stage was both paid and finished since, and needed its whole work time.
    const bool ran = before.Get(id + "_paid") > before.Get(id + "_done");
    ledger.ExpectFinished(ran ? before.Get(id + "_left") : static_cast<double>(rules.workTime));
}

void AccountForWonders(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    for (const auto& [name, kind] : now.numbers) {
        if (!name.starts_with(PREFIX) || !name.ends_with(KIND)) continue;
        // Cuts the ending off, so that "wonder_12_kind" gives "wonder_12", to which the other
        // endings are added.
        const std::string id = name.substr(0, name.size() - KIND.size());
        // A wonder that is new, or has another kind under the same id, has no earlier stages to
        // compare with.
        if (before.Get(name) != kind) continue;
        AccountForStages(id, before, now, ledger);
        if (before.Get(id + "_exchanging") > now.Get(id + "_exchanging"))
            ledger.ExpectFinished(before.Get(id + "_left"));
    }
    for (const auto& [name, kind] : before.numbers) {  // wonders that were replaced by another one
        if (!name.starts_with(PREFIX) || !name.ends_with(KIND) || now.Get(name) == kind) continue;
        const std::string id = name.substr(0, name.size() - KIND.size());
        const double price = before.Get(id + "_exchange");
        if (price <= 0) continue;
        ledger.Expect(game::GlobalVars::WONDER_REPLACE_COST_TYPE, -price);
        // While some wonder is still exchanging the time has not passed yet; the loop above
        // expects it once the mark is gone. With no mark left, the exchange began and ended
        // between the two notes, so its full time is due.
        if (!IsExchanging(now)) ledger.ExpectFinished(before.Get(id + "_exchangeTime"));
    }
}

const BookRows WONDER_ROWS = {{NoteWonders, AccountForWonders}};

}  // namespace

// The percentages are added, not multiplied: bonuses of 10 and 5 give 0.15. Unfinished wonders add
// nothing, and without any wonder the share is 0.
double WondersShareOfHarvest(TagEnum resource) {
    double percent = 0;
    for (const auto& building : game::TagQuery::All(TagEnum::wonder)) {
        const auto* wonder = building->Get<game::WonderHelper>();
        if (!wonder || !wonder->IsConstructed()) continue;
        for (const game::WonderBonus& bonus : wonder->Config().GetWonderBonus(TagEnum::wonder_harvest))
            if (bonus.key == resource) percent += bonus.GetAmountWithTechModifier(*game::Main::pm());
    }
    return percent / 100;
}

}  // namespace client
