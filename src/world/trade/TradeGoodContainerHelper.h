#pragma once

#include <cstdint>

#include "core/collections/SmallerDictionary.h"
#include "world/entity/EntityHelper.h"

namespace game {

class TradeGoodContainerHelperConfig {};

// The building that stands for the player's trade goods. It shows how full the stock is, and in a battle it holds the
// goods that the attacker can take. The goods themselves are stats of the player, so it saves nothing.
class TradeGoodContainerHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void Reset() override;
    void UpdateSecondaryDisplay() override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;

    // --- battle
    void InitLootableTradeGoodContainer(TagEnum good);  // adds one
    int32_t GetInitialBattleTradeGoodsAvailable() const { return m_initialLootableTradeGoods; }
    TagEnum GetAvailableBattleTradeGood() const;  // NULL_TAG when all are taken
    void StealTradeGood(TagEnum good);

  private:
    int32_t GetCapacity() const;
    const char* GetFillSuffix() const;

    SmallerDictionary<TagEnum, int32_t> m_lootableTradeGoods;  // a kind leaves with its last unit
    int32_t m_initialLootableTradeGoods = 0;
};

}  // namespace game
