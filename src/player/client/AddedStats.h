#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

class ClientModel;

// What one source, such as the alliance's laws, has added to a player's non-persistent stats. It takes back exactly
// that, whatever others have added to the same stats.
class AddedStats {
  public:
    using Amounts = SmallerDictionary<TagEnum, int32_t>;

    void Set(ClientModel& player, const Amounts& wanted);  // in place of what it added before
    void Forget() { m_added.Clear(); }                     // the player's stats have been reset

  private:
    Amounts m_added;
};

}  // namespace game
