#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

// Orders the home player's troops, or the stronghold's troop tactics, for lists that the player can sort.
class TroopComparer {
  public:
    enum class SortType : uint8_t { RECENT, ALPHA, COUNT, LEVEL, UNLOCK };

    void Sort(std::vector<TagEnum>& kinds, bool isTroopSpell, SortType sortType, bool ascending);
    int Compare(TagEnum x, TagEnum y) const;  // negative: x comes first

    // For a troop tactic or a stronghold air mercenary; anything else gives an empty name and 0.
    static std::string GetStrongholdItemName(TagEnum kind);
    static int32_t GetStrongholdItemLevel(TagEnum kind);

  private:
    bool m_ascending = true, m_isTroopSpell = false;
    SortType m_currentSort = SortType::RECENT;
};

}  // namespace game
