#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

// What earns an alliance experience in a war: the template part `warXpRow`.
class WarXpRow : public engine::Controller {
  public:
    engine::Bound<engine::Label> titleLabel{this, "xpTitleLabel"}, amountLabel{this, "xpAmountLabel"};
    engine::Bound<engine::SceneObject> check{this, "xpCheck"}, loss{this, "xpLoss"};

    void Show(const std::string& title, const std::string& amount, bool isEarned);
};

// The block of all such rows, with their sum: the template part `warXpRows`.
class WarXpRows : public engine::Controller {
  public:
    engine::Bound<engine::Label> totalXPAmountLabel{this, "totalXPAmountLabel"};
    engine::Bound<WarXpRow> firstWin{this, "firstWin"}, fortyPercent{this, "fortyPercent"};
    engine::Bound<WarXpRow> sixtyPercent{this, "sixtyPercent"}, winWar{this, "winWar"};

    void Show(int32_t earned);
};

}  // namespace game
