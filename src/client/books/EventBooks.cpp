#include <string>

#include "app/simulation/MainSimulation.h"
#include "client/books/BookRows.h"
#include "core/io/JsonValue.h"
#include "liveops/events/buildings/EventHarvestHelper.h"
#include "world/entity/EntityController.h"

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

// It may also have gone with its building.
void AccountForEventHarvests(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    for (const TagEnum resource : RESOURCES)
        if (const double taken = before.Get(NoteOf(resource)) - now.Get(NoteOf(resource)); taken > 0)
            ledger.Expect(resource, 0, taken);
}

const BookRows EVENT_ROWS = {{NoteEventHarvests, AccountForEventHarvests}};

}  // namespace
}  // namespace client
