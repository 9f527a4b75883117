/*
 * Builds the rows for capacity, bonuses and training time in the building windows. Both entry
 * points first ask ShowsArmyRows and add nothing if it refuses. The totals come from TroopMgr by
 * the building's capacity stat, so they cover more than the troops recorded in this one building.
 * Bonuses are read from the owner's totals, and most rows appear only when there is something to
 * show.
 */
#include "battle/army/ArmyRows.h"
#include "battle/army/TroopContainerHelper.h"
#include "battle/army/TroopMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/production/ResourceRows.h"
#include "world/upgrades/UpgradeConfig.h"

// The rows that a building with troops adds to the info and upgrade windows.
namespace game {
namespace {

// Searched from the top, and the first tag that the building carries decides, so order matters for
// a building with more than one.
constexpr std::pair<TagEnum, TagEnum> VIP_TRAINING_BONUSES[] = {
    {TagEnum::barracks, TagEnum::BARRACK_TIME_REDUCTION},
    {TagEnum::oil_barracks, TagEnum::FACTORY_TIME_REDUCTION},
    {TagEnum::air_barracks, TagEnum::AIRSTRIP_TIME_REDUCTION},
};

InfoBarData AttackBonusRow(const char* subtitle, int32_t percent) {
    const std::string title =
        Extensions::Colorized("+" + NumericFormatter::ToPercentString(percent), UIMarkup::bonusColor);
    return ArmyRows::Text(subtitle, title, "icon_action_dps");
}

// The nation rows depend on the owner's nation, while the one for a broken peace treaty is open to
// every nation. The Roman row is tied to two kinds of barracks and has no test for a bonus above
// 0.
void AddNationAndTreatyRows(std::vector<InfoBarData>& list, const EntityController& building) {
    const TagEnum nation = building.pm->GetNation();
    if (nation == TagEnum::ROME &&
        (building.entityId == TagEnum::barracks || building.entityId == TagEnum::oil_barracks))
        list.push_back(ArmyRows::Text(
            "nation_bonus_title",
            MiscMessageMgr::GetWithLoc("nation_bonus_rome", building.OwnerTotal(TagEnum::BONUS_TROOP_PERCENT)),
            "icon_action_chest"));
    if (nation == TagEnum::GERMANY && building.OwnerTotal(TagEnum::STAT_GERMAN_VICTORY_BONUS_EARNED) > 0)
        list.push_back(AttackBonusRow("action_sub_german_attack_bonus",
                                      building.OwnerTotal(TagEnum::STAT_GERMAN_VICTORY_ATTACK_BONUS)));
    if (const int32_t percent = building.OwnerTotal(TagEnum::PEACE_TREATY_CANCEL_ATTACK_BONUS); percent > 0)
        list.push_back(AttackBonusRow("action_sub_broken_peace_treaty_attack_bonus", percent));
}

}  // namespace

// Mercenary camps, castles and strongholds hold troops too, but get none of these rows.
bool TroopContainerHelper::ShowsArmyRows() const {
    return !ec.HasTag(TagEnum::mercenary_camp) && !ec.HasTag(TagEnum::castle) && !ec.HasTag(TagEnum::stronghold);
}

// An airstrip that isn't built yet shows the room that it will give.
int32_t TroopContainerHelper::GetShownCapacity() const {
    if (ec.entityId != TagEnum::air_barracks || ec.IsConstructed())
        return TroopMgr::GetTroopCapacityNoWarning(ec.CapStat());
    // Index 1 is the first level after the entry at 0, hence the test for more than one entry.
    // Without a matching delta the result stays 0 and the caller leaves the row out; with several,
    // the last one holds.
    const auto& levels = UpgradeConfigsOf(ec.entityId);
    int32_t capacity = 0;
    if (levels.size() > 1)
        for (const DeltaConfig& delta : levels[1].nonPersistentMaxPlayerDeltas)
            if (delta.tag == ec.CapStat()) capacity = delta.GetAmount();
    return capacity;
}

void TroopContainerHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    if (!ShowsArmyRows()) return;
    // Sets the housing in use against the room, both for the same stat. Population is compared
    // here, not the number of units.
    if (const int32_t capacity = GetShownCapacity(); capacity > 0)
        list.push_back(ArmyRows::Capacity(
            ec.HasTag(TagEnum::troop_camp_air) ? "air_total_capacity" : "troops_total_capacity",
            TroopMgr::GetTotalTroopPopulation(ec.CapStat()), capacity, "icon_troops_total_capacity"));
    AddNationAndTreatyRows(list, ec);
    for (const auto& [building, bonus] : VIP_TRAINING_BONUSES) {
        if (!ec.HasTag(building)) continue;
        ArmyRows::AddVipTrainingTime(list, bonus);
        // One training row at most, even if further tags match.
        break;
    }
    if (ec.entityId == TagEnum::barracks && OwnerTotal(TagEnum::EXPERTISE_LEVEL) > 0) ArmyRows::AddExpertise(list, ec);
}

void TroopContainerHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    if (!ShowsArmyRows()) return;
    const bool isAir = ec.HasTag(TagEnum::troop_camp_air);
    const TagEnum room = isAir ? TagEnum::AIR_TROOPS : TagEnum::TROOPS;
    InfoBarData row =
        ResourceRows::NextLevel(isAir ? "air_capacity" : "troops_capacity", ec.GetCurrentLevelAmount(room),
                                ec.GetMaxLevelAmount(room), ec.GetNextLevelAmount(room));
    // The title is replaced by the total capacity for the stat, while the amounts passed above are
    // those of this building's current, next and highest level.
    row.title = std::to_string(TroopMgr::GetTroopCapacity(ec.CapStat()));
    row.spriteId = "icon_troops_capacity";
    list.push_back(std::move(row));
}

}  // namespace game
