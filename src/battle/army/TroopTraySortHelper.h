#pragma once

#include <optional>
#include <vector>

#include "battle/army/TroopModel.h"
#include "battle/army/TroopTrayConfig.h"

namespace game {

struct TroopTrayGroupItem {
    TagEnum entityId{};
    std::optional<TroopModel> model;  // none for the rally order and for tactics
};

// Puts what the attacker can deploy into the order of the deploy tray. The flag of the donated troops is left out:
// the battle screen places it itself.
class TroopTraySortHelper {
  public:
    static ETroopTrayGroup FindGroup(TagEnum kind);

    void Clear() { m_items.clear(); }
    void AddItemToGroups(TagEnum kind, std::optional<TroopModel> model = {});
    std::vector<TroopTrayGroupItem> GetSortedItems() const;  // within a group, in the order of adding

  private:
    std::vector<std::pair<ETroopTrayGroup, TroopTrayGroupItem>> m_items;
};

}  // namespace game
