#pragma once

#include "config/tags/TagEnum.h"
#include "engine/ui/Bound.h"

namespace game {

// The icon of a coalition or a boost in a row of them. A tap tells what it gives.
class InfoWinSimpleCoalitionController : public engine::Controller {
  public:
    void Init(TagEnum type, int level, bool hasParliament, bool isWWEnemy);

  private:
    void ShowDetails() const;

    TagEnum m_type{};
    int m_level = 0;
    bool m_hasParliament = false;
    bool m_isWWEnemy = false;
};

}  // namespace game
