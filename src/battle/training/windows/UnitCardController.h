#pragma once

#include <functional>
#include <string>

#include "config/tags/TagEnum.h"
#include "core/SmallTypes.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

// Base of the cards of the training windows (the template part `unitCard`): a troop, a tactic or a general with its
// picture, its name, and the buttons that explain it and lead to its research.
class UnitCardController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    Text nameLabel{this, "nameLabel"}, levelLabel{this, "levelLabel"}, reqLabel{this, "reqLabel"};
    engine::Bound<engine::Image> itemSprite{this, "itemSprite"}, backSprite{this, "backSprite"};
    Part infoButton{this, "infoButton"}, lockSprite{this, "lockSprite"};
    Part upgradeAvailableButton{this, "upgradeAvailableButton"};

    TagEnum GetKind() const { return m_type; }

    // Opens the info page of a troop, a tactic, or an army that a marker deploys.
    static void ShowInfo(TagEnum kind);
    static std::string GetPicture(TagEnum kind);  // at the player's level; a summoning tactic may show its troop
    static std::string GetPriceText(Cost<TagEnum> price);  // red when the player can't pay it

  protected:
    void SetKind(TagEnum kind);
    void ShowUnit(bool isBright);                   // picture, name and level as they are now
    void ShowRequirement(const std::string& text);  // an empty text hides it

  private:
    TagEnum m_type{};
};

// The trade goods that the mercenary and retrain windows show.
inline constexpr TagEnum MERCENARY_GOODS[] = {TagEnum::collectible_type1, TagEnum::collectible_type3,
                                              TagEnum::collectible_type4, TagEnum::collectible_type5,
                                              TagEnum::collectible_type6};

// Shows `count` copies of a template in a list, and returns them. Copies are reused; those left over are hidden.
template <class Slot>
std::vector<Slot*> ResizeSlotList(engine::SceneObject& list, const engine::SceneObject& slotTemplate, size_t count) {
    while (static_cast<size_t>(list.ChildCount()) < count) engine::AddChild(list, slotTemplate);
    std::vector<Slot*> slots;
    for (engine::SceneObject* child : list.Children()) {
        child->SetActive(slots.size() < count);
        if (child->IsActiveSelf()) slots.push_back(child->GetComponent<Slot>());
    }
    return slots;
}

}  // namespace game
