/*
 * Explains gains from quests, achievement tiers and the inventory, and crowns spent at the port.
 * Each pair of functions writes notes under names of its own and later compares two sets of them:
 * a quest or voyage that has vanished, a tier that has appeared or a held amount that has shrunk
 * leads to an expectation.
 */
#include <algorithm>

#include "app/Main.h"
#include "client/books/BookRows.h"
#include "config/tags/Tag.h"
#include "liveops/expeditions/Expeditions.h"
#include "liveops/inbox/InventoryItem.h"
#include "liveops/quests/Achievement.h"
#include "liveops/quests/AchievementMgr.h"
#include "liveops/quests/Quest.h"
#include "liveops/quests/QuestMgr.h"

// Rewards are expected as "up to" an amount, because full storages take less.
namespace client {
namespace {

using game::TagEnum;

constexpr TagEnum CLAIMED_RESOURCES[] = {TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL, TagEnum::GEMS};

// Only XP and the resources listed above are passed on; a reward of any other kind is left out.
void ExpectRewards(const std::vector<game::DeltaConfig>& rewards, BookLedger& ledger) {
    for (const game::DeltaConfig& reward : rewards)
        if (reward.tag == TagEnum::XP || std::ranges::count(CLAIMED_RESOURCES, reward.tag))
            ledger.Expect(reward.tag, 0, reward.amount);
}

void NoteQuests(BookNotes& notes) {
    for (const auto& quest : game::QuestMgr::GetCurrentQuests())
        notes["quest:" + ToText(quest->config->name)] = 1;  // it may be fulfilled and claimed before the next look
}

void AccountForQuests(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    for (const auto& [note, number] : before.numbers) {
        // A missing note reads as 0, so this picks the quests that were current before and no
        // longer are.
        if (!note.starts_with("quest:") || now.Get(note) != 0) continue;
        const TagEnum name = game::Tag::GetTagFromString(note.substr(note.find(':') + 1));
        // The note keeps only the name, so the standard and the timed quest are both looked up,
        // and each one found adds its rewards.
        for (const auto& config : {game::QuestConfig::GetStandard(name), game::QuestConfig::GetTimed(name)})
            if (config) ExpectRewards(config->rewards, ledger);
    }
}

std::string NoteOfTier(const game::Achievement& achievement, const game::AchievementTier& tier) {
    return "tier:" + achievement.GetTitle() + std::to_string(tier.GetNumber());
}

// Unclaimed tiers get no note, so a tier claimed since then reads as 0 in the earlier notes.
void NoteAchievements(BookNotes& notes) {
    for (const auto& achievement : game::AchievementMgr::achievements())
        for (const game::AchievementTier& tier : achievement->tiers)
            if (tier.RewardClaimed()) notes[NoteOfTier(*achievement, tier)] = 1;
}

void AccountForAchievements(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    for (const auto& achievement : game::AchievementMgr::achievements())
        for (const game::AchievementTier& tier : achievement->tiers)
            if (tier.RewardClaimed() && before.Get(NoteOfTier(*achievement, tier)) == 0)
                ExpectRewards(tier.GetRewards(), ledger);
}

void NoteInventory(BookNotes& notes) {
    for (const TagEnum resource : CLAIMED_RESOURCES)
        if (const auto item = game::InventoryItem::Find(ToText(resource)))
            notes["held:" + item->key] = item->loot.amount;
}

// Held gold that falls from 500 to 200 may bring up to 300. A rise is no gain yet, since it is
// still in the inventory.
void AccountForInventory(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    for (const TagEnum resource : CLAIMED_RESOURCES)
        if (const double taken = before.Get("held:" + ToText(resource)) - now.Get("held:" + ToText(resource));
            taken > 0)
            ledger.Expect(resource, 0, taken);
}

void NotePort(BookNotes& notes) {
    notes["portBusy"] = game::Expeditions::IsBusy();
    for (int slot = 0; const game::ExpeditionInfo* info = game::Expeditions::Slot(slot); ++slot) {
        // The notes don't tell which slot will be paid for, so the highest price among the slots
        // serves as the limit.
        notes["portPrice"] = std::max<double>(notes["portPrice"], game::Expeditions::GetCrownCost(slot));
        // The state is part of the name, so a voyage that moves on loses its old note even though
        // its slot and id stay the same.
        notes["voyage:" + std::to_string(slot) + info->state + std::to_string(info->id)] = 1;
    }
}

// The server may have answered before the next look.
void AccountForPort(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    const bool hasChanged = std::ranges::any_of(before.numbers, [&now](const auto& note) {
        return note.first.starts_with("voyage:") && now.Get(note.first) == 0;
    });
    if (hasChanged || now.Get("portBusy") > before.Get("portBusy"))
        ledger.Expect(TagEnum::GEMS, -before.Get("portPrice"), 0);
}

const BookRows REWARD_ROWS = {{NoteQuests, AccountForQuests},
                              {NoteAchievements, AccountForAchievements},
                              {NoteInventory, AccountForInventory},
                              {NotePort, AccountForPort}};

}  // namespace
}  // namespace client
