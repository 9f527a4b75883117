/*
 * Shows how full the player's stock of trade goods is and keeps count of what an attacker can take
 * from this building. The stock is read from the owner's totals each time, so the fill state and
 * the info rows have no copy that could go stale. For a battle, loot is first registered unit by
 * unit; then an available kind is asked for and stolen, one unit at a time. A theft lowers both
 * the battle count and the owner's stock.
 */
#include "world/trade/TradeGoodContainerHelper.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/session/BattleMgr.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "progression/collections/CollectibleConfig.h"
#include "ui/info/InfoBarData.h"
#include "world/boosts/UtilBuildingPowers.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/UtilWorldQueries.h"

namespace game {
namespace {

InfoBarData MakeTradeGoodRow(const CollectibleConfig& good, std::string title, int32_t current, int32_t max) {
    return {.title = std::move(title),
            .subtitle = good.GetDisplayName(),
            .max = static_cast<float>(max),
            .current = static_cast<float>(current),
            .spriteId = "icon_action_" + ToText(good.tag)};
}

}  // namespace

// Clears only the battle counts; the player's stock is left alone.
void TradeGoodContainerHelper::Reset() {
    m_lootableTradeGoods.Clear();
    m_initialLootableTradeGoods = 0;
}

// The limit for each single kind of good, not for all of them together. Without an owner it is 0,
// which GetFillSuffix takes as an empty stock.
int32_t TradeGoodContainerHelper::GetCapacity() const {
    return ec.pm ? ec.pm->GetTotalMaxStat(TagEnum::COLLECTIBLES) : 0;
}

// --- display

// Returns null for a stock that looks empty.
const char* TradeGoodContainerHelper::GetFillSuffix() const {
    const auto& goods = Main::gameConfig().collectibles;
    int64_t held = 0;
    for (const auto& good : goods) held += OwnerTotal(good->tag);
    // This storage has just two looks: any goods at all count as full, and the empty string keeps
    // its plain level state.
    if (ec.entityId == TagEnum::mongol_tradegood_storage) return held > 0 ? "_full" : "";
    // Capacity holds for one kind, so the whole room is capacity times the number of kinds. With 3
    // kinds, a capacity of 100 and 150 units held, the ratio is 150 / 300 = 0.5. No room gives 0
    // instead of a division by zero.
    const int64_t room = GetCapacity() * std::ssize(goods);
    return Util::GetFillSuffix(room > 0 ? static_cast<float>(held) / static_cast<float>(room) : 0);
}

void TradeGoodContainerHelper::UpdateSecondaryDisplay() {
    if (ec.HasTag(TagEnum::town_hall)) return;  // its secondary look belongs to its other stores
    // Null and an empty suffix differ: null passes an empty state name, while an empty suffix
    // passes the level's state name as it is.
    const char* suffix = GetFillSuffix();
    Util::ShowSecondaryState(ec, suffix ? Util::GetLevelStateName(ec) + suffix : "");
}

void TradeGoodContainerHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    if (ec.HasTag(TagEnum::town_hall)) return;
    const int32_t cap = GetCapacity();
    for (const auto& good : Main::gameConfig().collectibles) {
        // Goods beyond the original ones get a row only while an embassy is active.
        if (!CollectibleConfig::IsOriginalTradeGood(good->tag) && !Util::HasActiveEmbassy()) continue;
        const int32_t held = OwnerTotal(good->tag);
        list.push_back(MakeTradeGoodRow(
            *good, NumericFormatter::ToDelimitedString(held) + " / " + NumericFormatter::ToDelimitedString(cap), held,
            cap));
    }
}

void TradeGoodContainerHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    if (ec.HasTag(TagEnum::town_hall)) return;
    const int32_t cap = GetCapacity(), more = ec.GetNextLevelAmount(TagEnum::COLLECTIBLES);
    const int32_t most = ec.GetMaxLevelAmount(TagEnum::COLLECTIBLES);
    for (const auto& good : Main::gameConfig().collectibles) {
        // The row measures the present capacity against that of the highest level, so it shows how
        // far the building has come, not how much is in stock.
        list.push_back(MakeTradeGoodRow(*good, NumericFormatter::ToDelimitedString(cap), cap, most));
        if (more > 0) list.back().changedAmount = NumericFormatter::ToDelimitedString(more);
    }
}

// --- battle

void TradeGoodContainerHelper::InitLootableTradeGoodContainer(TagEnum good) {
    // Call it once for each unit. Two calls for one good and one for another leave two kinds with
    // counts 2 and 1, and an initial total of 3. Thefts don't lower that total.
    ++m_lootableTradeGoods.GetOrAdd(good);
    ++m_initialLootableTradeGoods;
}

TagEnum TradeGoodContainerHelper::GetAvailableBattleTradeGood() const {
    // Returns in the first pass, so it gives whichever kind comes first. This relies on
    // StealTradeGood removing a kind with its last unit; a kind left at 0 would still be offered.
    for (const auto& [good, count] : m_lootableTradeGoods) return good;
    return TagEnum::NULL_TAG;
}

void TradeGoodContainerHelper::StealTradeGood(TagEnum good) {
    int32_t* count = m_lootableTradeGoods.Find(good);
    if (!count) return DBG::Log("Tried to steal a trade good the building didn't have.", DBG::SEVERE);
    // A count of 1 drops to 0 and the entry goes. The pointer into the dictionary must not be used
    // after this line.
    if (--*count < 1) m_lootableTradeGoods.Remove(good);
    BattleMgr::OnCollectibleLooted(good);
    ec.pm->SimSubtract(good, 1);
    // The owner's loss is saved during the battle only against a real person, outside a world war,
    // and when saving in battle is on.
    if (Main::IsAttackingRealPerson() && !BattleMgr::IsWorldWar() && Main::ShouldSaveInBattle())
        Main::SavePlayerModel(*ec.pm);
}

REGISTER_HELPER(TradeGoodContainerHelper, TradeGoodContainerHelperConfig);

}  // namespace game
