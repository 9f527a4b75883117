#pragma once

#include <cstdint>

#include "engine/ui/Widgets.h"
#include "ui/manager/WindowController.h"

namespace game {

// The window through which a player finds, founds and sees alliances. Each tab has a view with a controller of its own,
// which looks up what it shows whenever it opens.
// A desktop knows no social network, so there is no tab of friends.
class AllianceWinController : public WindowController {
  public:
    enum class Tab : uint8_t { Alliance, Search, Create, Bookmarks };
    static constexpr int32_t OWN = -1;  // the player's alliance; for a player without one, those that could be joined

    engine::Bound<engine::SceneObject> backButton{this, "backButton"};

    void Init() override;
    void Close() override;
    void OnEnable() override;

    void UpdateUI();  // the tabs that this player has
    void OpenTab(Tab tab);
    void ShowAlliance(int32_t allianceId);  // the back button returns to the current tab
    bool IsAllianceViewActive() const { return m_tab == Tab::Alliance; }
    void RefreshAllianceView(int32_t allianceId);
    void SetClanToView(int32_t allianceId) { m_clanToView = allianceId; }  // when it opens next

  private:
    void Show(Tab tab);

    Tab m_tab = Tab::Alliance, m_cameFrom = Tab::Alliance;
    int32_t m_clanToView = OWN;
};

}  // namespace game
