/*
 * Declares a window for crafting artifacts and the controller for one slot in it. AddSlot takes a
 * slot's type, category entry and tap callback, the same three values that a slot's Init expects.
 * Both classes refer to the category entry by pointer or reference and own none of it.
 */
#pragma once

#include <functional>

#include "progression/museum/Artifact.h"
#include "ui/manager/WindowController.h"

namespace game {

// A forward declaration is enough here, since the header uses the type through pointers and
// references; code that reads its fields needs the full definition.
struct ArtifactCraftableCategory;

// A way to a new artifact: one for its price, several at once, or one for a video.
class CraftArtifactWinSlotController : public engine::Controller {
  public:
    enum class CraftArtifactSlotType : uint8_t { Single, Multi, Video };

    engine::Bound<engine::Label> craftTitleLabel{this, "craftTitleLabel"}, freeLabel{this, "freeLabel"};
    engine::Bound<engine::Label> craftLabel{this, "craftLabel"};
    engine::Bound<engine::Button> craftButton{this, "craftButton"};
    engine::Bound<engine::SceneObject> singlePicture{this, "singlePicture"}, multiPicture{this, "multiPicture"};

    void Init(CraftArtifactSlotType type, const ArtifactCraftableCategory& entry, std::function<void()> onTap);
    void UpdateUI();
    void Update(float seconds) override;

  private:
    CraftArtifactSlotType m_slotType{};
    // Null until set and not owned, so the entry has to outlive the slot's use of it.
    const ArtifactCraftableCategory* m_craftableCategory = nullptr;
    bool m_showsCountdown = false;
};

// The museum's workshop.
class CraftArtifactWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    Text infoLabel{this, "infoLabel"}, mysteriousFragmentsLabel{this, "mysteriousFragmentsLabel"};
    Text gemsLabel{this, "gemsLabel"}, inventoryCapLabel{this, "inventoryCapLabel"};
    Part addInventoryCapButton{this, "addInventoryCapButton"}, addInventoryCapGlow{this, "addInventoryCapGlow"};
    Part addCrownsButton{this, "addCrownsButton"}, craftGrid{this, "craftGrid"}, craftSlot{this, "craftSlot"};

    void Init() override;
    void Close() override;
    void OnDisable() override;
    void Show(std::function<void()> onClose);
    void SetupCraftSlots(bool ignoreRails);
    void UpdateUI();

  private:
    // The entry is a pointer here but a reference in Init and Craft, so a null has to be dealt
    // with before it is dereferenced for either.
    void AddSlot(const char* name, CraftArtifactWinSlotController::CraftArtifactSlotType type,
                 const ArtifactCraftableCategory* entry, std::function<void()> onTap);
    void Craft(const ArtifactCraftableCategory& entry);
    void OnVideoWatchButtonClicked();

    // Empty until set; calling an empty std::function throws, so it needs a check first.
    std::function<void()> m_onClose;
};

}  // namespace game
