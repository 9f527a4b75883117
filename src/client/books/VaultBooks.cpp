/*
 * Expects what goes into the vault and what comes out of it, with interest and the price of
 * opening it early. Only one stored resource is noted at a time, under a name that holds its key.
 */
#include <string>

#include "app/simulation/MainSimulation.h"
#include "client/books/BookRows.h"
#include "world/entity/EntityController.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/upgrades/VaultHelper.h"

namespace client {
namespace {

using game::TagEnum;

constexpr TagEnum RESOURCES[] = {TagEnum::FOOD, TagEnum::GOLD, TagEnum::OIL};

const game::VaultHelper* FindVault() {
    for (const auto& entity : game::Main::GetObjectsInSimulation())
        if (const auto* vault = entity ? entity->Get<game::VaultHelper>() : nullptr) return vault;
    return nullptr;
}

void NoteVault(BookNotes& notes) {
    const game::VaultHelper* vault = FindVault();
    // An empty vault leaves no note, and the accounting reads that as an amount of 0.
    if (!vault || vault->IsEmpty()) return;
    notes["vault:" + ToText(vault->GetStoredKey())] = vault->GetAmountAfterInterest();
    notes["vaultPrice"] =
        vault->GetTimeLeft() > 0 ? game::BuyoutCalculator::ConvertTimeToGems(vault->GetTimeLeft(), false) : 0;
}

void AccountForVault(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    constexpr double MOST_INTEREST = 0.5;
    for (const TagEnum resource : RESOURCES) {
        const std::string note = "vault:" + ToText(resource);
        const double was = before.Get(note), is = now.Get(note);
        if (was == 0 && is > 0) ledger.Expect(resource, -is);
        // Goes on only if something was stored before and nothing is now, so the lines below deal
        // with a withdrawal.
        if (was == 0 || is > 0) continue;
        // A noted 1000 may come back as anything from 1000 to 1500.
        ledger.Expect(resource, was, was * (1 + MOST_INTEREST));
        ledger.Expect(TagEnum::GEMS, -before.Get("vaultPrice"), 0);
    }
}

const BookRows VAULT_ROWS = {{NoteVault, AccountForVault}};

}  // namespace
}  // namespace client
