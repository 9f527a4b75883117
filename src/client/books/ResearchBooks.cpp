/*
 * Notes the level, price, time and XP of each technology and unit, together with the research that
 * is running, and explains later changes by comparing two sets of notes. NoteResearch and
 * AccountForResearch both walk ForEachSubject, so they build the same note names from the same
 * ids. AccountForSubject then decides whether a subject was started, finished, cancelled or raised
 * in another way, and tells the ledger what to expect. Prices come from the earlier notes, since
 * after a rise the later ones describe the next level.
 */
#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "client/books/BookRows.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "progression/armory/ArmoryHelper.h"
#include "progression/armory/ResearchCategory.h"
#include "progression/library/LibraryHelper.h"
#include "progression/library/TechConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/BuyoutCalculator.h"

// Each technology and each level of a unit was paid for and took its time, or crowns for the rest of it; or it came
// from a manual.
namespace client {
namespace {

using game::TagEnum;

constexpr TagEnum RESEARCH_BUILDINGS[] = {TagEnum::library, TagEnum::armory};

const game::ResearchHelper* FindResearcher(TagEnum kind) {
    const auto building = game::TagQuery::First(kind);
    return building ? game::ResearchHelper::Of(*building) : nullptr;
}

// What is known of one that can be researched: its level, and what the next one takes.
struct Subject {
    std::string id;
    int32_t level = 0;
    bool isUnlocked = true;
    std::pair<TagEnum, int32_t> price;
    double time = 0;
    int32_t xp = 0;
};

// Technologies are visited only while there is a library, and units only while there is an armory,
// so a subject may be missing from one set of notes and present in the next.
template <class Visit>
void ForEachSubject(const Visit& visit) {
    const auto building = game::TagQuery::First(TagEnum::library);
    if (const auto* library = building ? building->Get<game::LibraryHelper>() : nullptr) {
        for (const auto& [id, tech] : game::Main::gameConfig().techs)
            visit(Subject{.id = id,
                          .level = library->HasResearchedTech(id),
                          .price = tech->GetCostWithBonus(),
                          .time = tech->GetTime(true),
                          .xp = tech->GetXP()});
    }
    const auto forge = game::TagQuery::First(TagEnum::armory);
    if (const auto* armory = forge ? forge->Get<game::ArmoryHelper>() : nullptr) {
        for (const game::ResearchCategory& category : game::ResearchCategory::All())
            for (const TagEnum unit : category.KindsOf(armory->Config())) {
                const auto offer = game::ResearchOffer::For(unit);
                visit(Subject{.id = ToText(unit),
                              .level = offer.isUnlocked ? game::GetResearchedLevel(unit) : 0,
                              .isUnlocked = offer.isUnlocked,
                              .price = {offer.resource, offer.amount},
                              .time = offer.time,
                              .xp = offer.xp});
            }
    }
}

int32_t CountItems(TagEnum category) {
    int32_t count = 0;
    if (const game::Player* player = game::Main::player())
        for (const auto& [item, held] : player->GetArchiveInventory())
            if (item.GetCategory() == category) count += held;
    return count;
}

void NoteResearch(BookNotes& notes) {
    notes["manuals"] = CountItems(TagEnum::upgrade_manual);
    notes["speedUps"] = CountItems(TagEnum::speed_up) + game::Main::pm()->GetSpeedupVideosRemaining();
    ForEachSubject([&notes](const Subject& subject) {
        const std::string name = "research_" + subject.id + "_";
        notes[name + "level"] = subject.level;
        notes[name + "locked"] = !subject.isUnlocked;
        notes[name + "resource"] = static_cast<int>(subject.price.first);
        notes[name + "price"] = subject.price.second;
        notes[name + "time"] = subject.time;
        notes[name + "xp"] = subject.xp;
    });
    for (const TagEnum building : RESEARCH_BUILDINGS) {
        const game::ResearchHelper* researcher = FindResearcher(building);
        if (!researcher) continue;
        // One slot, or two once the flag is true. A building that is absent leaves no note, which
        // reads as 0.
        notes["slots_" + ToText(building)] = 1 + researcher->HasSecondSlotUnlocked();
        for (const bool firstSlot : {true, false}) {
            if (!researcher->IsResearching(firstSlot)) continue;
            const game::ResearchSlot& slot = researcher->GetSlot(firstSlot);
            const std::string name = "research_" + slot.id + "_";
            notes[name + "runs"] = 1;
            // ForEachSubject has to run first, because a slot without a recorded payment falls
            // back on the price noted there.
            notes[name + "refund"] = slot.paid.first == TagEnum::NULL_TAG ? notes[name + "price"] : slot.paid.second;
            notes[name + "left"] = std::max(researcher->GetResearchTimeLeft(firstSlot), 0.0);
        }
    }
}

void AccountForSubject(const std::string& name, const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    const bool ran = before.Get(name + "runs") > 0, runs = now.Get(name + "runs") > 0;
    const bool hasRisen = now.Get(name + "level") > before.Get(name + "level");
    if (ran == runs && !hasRisen) return;
    const auto resource = static_cast<TagEnum>(before.Get(name + "resource"));
    const double price = before.Get(name + "price"), xp = before.Get(name + "xp");
    // A rise without a run in the earlier notes, together with fewer manuals, counts as a manual's
    // work: the XP is due, but no price.
    if (hasRisen && !ran && now.Get("manuals") < before.Get("manuals")) return ledger.Expect(TagEnum::XP, xp);
    if (hasRisen && !ran && before.Get(name + "locked") > 0) {  // or its building has unlocked it
        ledger.Expect(resource, -price, 0);
        ledger.Expect(TagEnum::GEMS, -game::BuyoutCalculator::ConvertTimeToGems(before.Get(name + "time"), false), 0);
        return ledger.Expect(TagEnum::XP, 0, xp);
    }
    // Not running before means that it was started since then, even if it has finished already, so
    // the price is due in full.
    if (!ran) ledger.Expect(resource, -price);
    if (hasRisen) {
        ledger.Expect(TagEnum::XP, xp);
        // Only the rest counts for research that was running; one begun and finished between the
        // notes needs its whole time.
        ledger.ExpectFinished(before.Get(name + (ran ? "left" : "time")));
    } else if (ran) {
        const double refund = before.Get(name + "refund");
        // Cancelled: with 101 paid, anything from 49.5 to 101 may come back.
        ledger.Expect(resource, refund / 2 - 1, refund);
    }
}

void AccountForResearch(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    ForEachSubject([&](const Subject& subject) {
        const std::string name = "research_" + subject.id + "_";
        if (before.numbers.contains(name + "level")) AccountForSubject(name, before, now, ledger);
    });
    for (const TagEnum building : RESEARCH_BUILDINGS) {
        const std::string slots = "slots_" + ToText(building);
        const game::ResearchHelper* researcher = FindResearcher(building);
        // Only a step from 1 to 2 is charged. An earlier 0 means that the building was not noted,
        // so its appearing is not taken for a purchase.
        if (!researcher || before.Get(slots) == 0 || now.Get(slots) <= before.Get(slots)) continue;
        const auto [resource, price] = researcher->GetSecondSlotPrice();
        ledger.Expect(resource, -price);
    }
}

// AccountForSubject recognises a manual only if the count falls and the level rises between the
// same two sets of notes, which may not hold while an item is in flight.
bool IsItemOnItsWay() {
    return game::GlobalVars::ManualsInFlight > 0 || game::GlobalVars::SpeedUpInFlight > 0;
}

const BookRows RESEARCH_ROWS = {{NoteResearch, AccountForResearch, nullptr, IsItemOnItsWay}};

}  // namespace
}  // namespace client
