#pragma once

#include <vector>

#include "engine/ui/Button.h"
#include "liveops/inbox/BoxOpening.h"
#include "liveops/inbox/windows/ClaimRewardWinController.h"

namespace game {

// Shows what a box is sure to hold and what it may hold, and opens it.
class MysteryBoxWinController : public WindowController {
  public:
    void Init() override;
    void Close() override;
    void OnDisable() override;
    void Show(BoxOpening opening, LootTable table);

  private:
    struct Page {
        BoxOpening opening;
        LootTable table;
    };

    void UpdateUI();
    void OnBack();
    void OnOpen();
    void Open();
    void OnAnswer(const BoxOpening& opening, BoxOpening::Outcome outcome, std::vector<LootItem> items);

    engine::Bound<engine::Image> m_base{this, "boxBase"}, m_top{this, "boxTop"};
    engine::Bound<engine::Label> m_description{this, "descriptionLabel"}, m_possibleTitle{this, "possibleLabel"};
    engine::Bound<engine::SceneObject> m_guaranteedPanel{this, "guaranteedPanel"},
        m_possiblePanel{this, "possiblePanel"};
    engine::Bound<engine::SceneObject> m_guaranteed{this, "guaranteedGrid"}, m_possible{this, "possibleGrid"};
    engine::Bound<engine::SceneObject> m_tile{this, "lootSlot"};
    engine::Bound<engine::Button> m_openButton{this, "openButton"}, m_backButton{this, "backButton"};
    engine::Bound<engine::Label> m_openLabel{this, "openLabel"};
    std::vector<Page> m_pages;  // the last one shows; the others are boxes that hold it
    bool m_isClaiming = false;
};

// Opens the box before the eyes of the player, and shows what it has given.
class MysteryBoxRewardWinController : public ClaimRewardWinController {
  public:
    void SetMysteryBox(const MysteryBox& box, std::vector<LootItem> items, BoxOpening::Action onComplete);

  private:
    engine::Bound<engine::Image> m_base{this, "boxBase"}, m_top{this, "boxTop"};
    engine::Bound<engine::SceneObject> m_glow{this, "glow"};
};

}  // namespace game
