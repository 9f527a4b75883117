#pragma once

#include <cstdint>
#include <functional>
#include <memory>

namespace game {

class EntityController;
class ItemPurchaser;
enum class TagEnum : uint16_t;

// Lets the player place what a trading building hands out. Nothing is paid until a place is confirmed; then the price
// and the new entity are saved together.
class RewardPlacement {
  public:
    RewardPlacement();
    ~RewardPlacement();

    // The seller owns this object. pay returns false to refuse, which ends the placement. A placement that is still
    // open is cancelled first.
    void Start(EntityController& seller, TagEnum kind, std::function<bool()> pay, std::function<void()> onPlaced);
    void Cancel();

  private:
    void Confirm(const std::function<bool()>& pay, const std::function<void()>& onPlaced);

    std::unique_ptr<ItemPurchaser> m_itemPurchaser;
};

}  // namespace game
