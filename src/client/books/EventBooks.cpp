#include <algorithm>
#include <string>

#include "app/simulation/MainSimulation.h"
#include "client/books/BookRows.h"
#include "config/settings/CitySettings.h"
#include "core/io/JsonValue.h"
#include "liveops/events/buildings/EventHarvestHelper.h"
#include "liveops/events/buildings/EventPresentWorkshopHelper.h"
#include "liveops/events/buildings/EventPresentWorkshopV2Helper.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/land/GoodyHutHelper.h"

namespace client {
namespace {

using game::TagEnum;

constexpr TagEnum RESOURCES[] = {TagEnum::FOOD, TagEnum::GOLD, TagEnum::OIL};

std::string NoteOf(TagEnum resource) {
    return "eventHarvest:" + ToText(resource);
}

// What is ready in the buildings that events lend. Part of it may have found no room yet.
void NoteEventHarvests(BookNotes& notes) {
    for (const auto& entity : game::Main::GetObjectsInSimulation()) {
        auto* building = entity ? entity->Get<game::EventHarvestHelper>() : nullptr;
        const game::EventHarvestBonus* bonus =
            building && building->ShouldHarvestOnTap() ? building->GetBonus() : nullptr;
        if (!bonus) continue;
        const int left = building->GetSaveObject()["mRemainingResourceAmount"].ToInt();
        notes[NoteOf(bonus->Key)] += left > 0 ? left : bonus->GetAmount(*entity);
    }
}

// The harvest may also have disappeared with its building.
void AccountForEventHarvests(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    for (const TagEnum resource : RESOURCES)
        if (const double taken = before.Get(NoteOf(resource)) - now.Get(NoteOf(resource)); taken > 0)
            ledger.Expect(resource, 0, taken);
}

// --- presents

constexpr TagEnum CRATE_RESOURCES[] = {TagEnum::FOOD, TagEnum::GOLD, TagEnum::OIL, TagEnum::GEMS};

// A workshop sells one present after the other for crowns, and some give their contents at once. Nothing in the city
// tells of either, so the books allow for one of each.
void NotePresents(BookNotes& notes) {
    for (const auto& entity : game::Main::GetObjectsInSimulation()) {
        const auto* workshop = entity ? entity->c->eventPresentWorkshopHelperConfig.Get() : nullptr;
        if (!workshop) continue;
        for (const game::Shipment& present : workshop->shipments) {
            if (present.cost.first == TagEnum::GEMS) notes["presentPrice"] += present.cost.second;
            const game::EntityConfig* crate =
                workshop->spawnPresent ? nullptr : game::EntityConfig::Get(present.reward.first);
            const game::GoodyHutHelperConfig* contents = crate ? crate->goodyHutHelperConfig.Get() : nullptr;
            if (!contents) continue;
            for (const game::RampingReward& reward : contents->rampingRewards)
                notes["crate:" + ToText(reward.type)] += reward.amount;
        }
    }
}

void AccountForPresents(const BookNotes& before, const BookNotes&, BookLedger& ledger) {
    ledger.Expect(TagEnum::GEMS, -before.Get("presentPrice"), 0);
    for (const TagEnum resource : CRATE_RESOURCES) {
        const double share = resource == TagEnum::GEMS ? 0 : game::GlobalVars::SHIPMENT_RANDOMNESS / 100.0;
        ledger.Expect(resource, 0, before.Get("crate:" + ToText(resource)) * (1 + share));
    }
}

// The newer workshops keep a present that was paid for until it is opened.
void NotePaidPresents(BookNotes& notes) {
    for (const auto& entity : game::Main::GetObjectsInSimulation()) {
        auto* workshop = entity ? entity->Get<game::EventPresentWorkshopV2Helper>() : nullptr;
        const game::Present* present = workshop ? workshop->GetCurrentPresent() : nullptr;
        if (present && present->cost.first == TagEnum::GEMS && workshop->GetSaveObject()["m_buyThrough"].ToBool())
            notes["paidPresents"] += present->cost.second;
    }
}

// If the server refuses, it gives the price back.
void AccountForPaidPresents(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    const double paid = now.Get("paidPresents") - before.Get("paidPresents");
    ledger.Expect(TagEnum::GEMS, std::min(-paid, 0.0), -paid);
}

const BookRows EVENT_ROWS = {{NoteEventHarvests, AccountForEventHarvests},
                             {NotePresents, AccountForPresents},
                             {NotePaidPresents, AccountForPaidPresents}};

}  // namespace
}  // namespace client
