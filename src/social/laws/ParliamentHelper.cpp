/*
 * Fills the parliament's info lists with one row for each contribution multiplier and starts the
 * law bonuses once the building reaches level 1. The lists take chances from the configuration for
 * the building's level, while AllianceLawMgr supplies the improved multipliers.
 */
#include "social/laws/ParliamentHelper.h"

#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "social/alliance/AllianceModel.h"
#include "social/laws/AllianceLawConfig.h"
#include "social/laws/AllianceLawMgr.h"
#include "ui/info/InfoBarData.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {
namespace {

void AddMultiplierRow(std::vector<InfoBarData>& list, const ContributionMultiplierConfig& multiplier, size_t place,
                      std::string title) {
    // The reference is valid only until the list grows again, so the row is completed before
    // another is added.
    InfoBarData& row = list.emplace_back();
    row.title = std::move(title);
    row.subtitle = MiscMessageMgr::GetWithLoc("action_sub_law_multiplier",
                                              AllianceLawMgr::GetImprovedMultiplier(place, multiplier.Amount));
    // Only the first row carries the sprite.
    if (place > 0) return;
    row.spriteId = "alliance_scroll";
}

}  // namespace

void ParliamentHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    const int level = ec.GetLevel();
    if (level < 1) return;
    const auto* multipliers = AllianceLawDataConfig::Current().GetMultiplierConfigs(level);
    if (!multipliers)
        return DBG::Log("Tried to view parliament info win with invalid parliament level. level={0}", DBG::ERROR,
                        DBG::World, level);
    const auto modifiers = AllianceLawMgr::GetMultiplierChanceModifiers();
    // The second bound keeps the index inside the modifiers, which have a fixed number of places.
    for (size_t i = 0; i < multipliers->size() && i < modifiers.size(); ++i)
        AddMultiplierRow(list, (*multipliers)[i], i,
                         NumericFormatter::ToPercentString(int64_t{(*multipliers)[i].PercentChance} + modifiers[i]));
}

void ParliamentHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    const int level = ec.GetLevel();
    const auto* current = AllianceLawDataConfig::Current().GetMultiplierConfigs(level);
    const auto* next = AllianceLawDataConfig::Current().GetMultiplierConfigs(level + 1);
    // The pointers are checked before use: without a configured next level there is nothing to
    // compare, and the list gets no rows.
    if (level < 1 || !current || !next) return;
    for (size_t i = 0; i < current->size() && i < next->size(); ++i) {
        // Signed 64-bit values let the change be negative: from 60 to 55 it is -5. Both chances
        // are the configured ones, without the modifiers that FillInfoBarDataList adds.
        const int64_t chance = (*current)[i].PercentChance, change = (*next)[i].PercentChance - chance;
        AddMultiplierRow(list, (*current)[i], i,
                         NumericFormatter::ToPercentString(chance) + ' ' + std::string(UIMarkup::bonusColor) +
                             (change < 0 ? "" : "+") + NumericFormatter::ToPercentString(change));
    }
}

void ParliamentHelper::OnLevelUp(bool) {
    // Until a parliament is built, LoadNonPersistentLawBonuses returns without adding anything, so
    // it has to run again at the first level. Later levels don't enter into its sum and need no
    // reload.
    if (ec.GetLevel() == 1 && ec.pm) ec.pm->am.ResearchData.LoadNonPersistentLawBonuses();
}

REGISTER_HELPER(ParliamentHelper, ParliamentHelperConfig);

}  // namespace game
