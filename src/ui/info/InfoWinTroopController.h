#pragma once

#include <functional>
#include <string>

#include "config/tags/TagEnum.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "ui/info/InfoReturnTarget.h"

namespace game {

class EntityController;
class TroopModel;
struct LootItem;
struct SaleItem;

// A small tile in a list that stands for a unit, a tactic, a technology, a building or a reward (the template part
// `unitSlot`). Its window gives it its amount, and says with one of the Init operations what its info
// button explains. `previous` is the page that comes back when that explanation is closed.
class InfoWinTroopController : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> infoButton{this, "infoButton"};
    engine::Bound<engine::Image> picture{this, "FrontSprite"};
    engine::Bound<engine::Label> amountLabel{this, "AmountLabel"};

    // A copy of the template at the end of a list, named after its picture.
    static InfoWinTroopController& Add(engine::SceneObject& list, const engine::SceneObject& tileTemplate,
                                       const std::string& imageId);

    // A level below 1 is the player's.
    void InitTroop(TagEnum type, int level, TagEnum nation = TagEnum::DEFAULT, InfoReturnTarget previous = {});
    void InitTroopModel(const TroopModel& model, InfoReturnTarget previous = {});
    void InitSpell(TagEnum spell, InfoReturnTarget previous);  // at the player's level
    void InitSpell(TagEnum spell, int level);
    void InitTech(std::string techId);
    void InitRecipe(std::string recipeName, const EntityController& building);
    void InitBlessing(TagEnum blessing, bool showBlessingBonus);
    void InitBuilding(TagEnum kind, int level);
    void InitRevolution();
    void InitLikeMysteryBox(const LootItem& item);  // for any kind of item
    void InitSaleItem(const SaleItem& item);

  private:
    void SetInfo(std::function<void()> show, InfoReturnTarget previous = {});
};

}  // namespace game
