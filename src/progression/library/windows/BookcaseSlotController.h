#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

class LibraryHelper;
class LibraryWinController;
struct LibraryTreeConfig;

// A bookcase of the library: how much of it has been read, what it waits for, and its capstone.
class BookcaseSlotController : public engine::Controller {
  public:
    enum class CapstoneResearchState : int32_t {
        LOCKED,
        UNLOCKED,
        RESEARCHING_FIRST_SLOT,
        RESEARCHING_SECOND_SLOT,
        RESEARCHED
    };

    void Init(LibraryWinController& window, int32_t bookcase);
    void UpdateUI();
    void ShowCapstone();  // the page that explains it
    void FixedUpdate() override;

  private:
    const LibraryTreeConfig* Config() const;
    CapstoneResearchState FindCapstoneState(const LibraryHelper& library, bool isRead) const;
    std::string GetRequirementsDescription(const LibraryTreeConfig& tree, const LibraryHelper& library) const;
    bool IsResearching(const LibraryTreeConfig& tree, const LibraryHelper& library) const;
    void ShowCase(const LibraryTreeConfig& tree, LibraryHelper& library);
    void ShowCapstoneState(const LibraryTreeConfig& tree, LibraryHelper& library, bool isRead);
    // Plays the animation of the event, once for each player.
    void Celebrate(LibraryHelper& library, const char* event);

    engine::Bound<engine::Label> m_title{this, "bookcaseTitleLabel"}, m_status{this, "bookcaseStatusLabel"};
    engine::Bound<engine::Label> m_requirement{this, "bookcaseRequirementLabel"}, m_info{this, "infoPopupLabel"};
    engine::Bound<engine::Label> m_capstoneLabel{this, "capstoneLabel"};
    engine::Bound<engine::ProgressBar> m_progress{this, "bookcaseProgressBar"};
    engine::Bound<engine::Image> m_icon{this, "bookcaseIcon"}, m_capstone{this, "techSprite"}, m_back{this, "books"};
    engine::Bound<engine::SceneObject> m_lock{this, "lockSprite"}, m_busy{this, "researchingMark"};
    engine::Bound<engine::SceneObject> m_done{this, "completeMark"}, m_infoPopup{this, "infoPopup"};
    engine::Bound<engine::SceneObject> m_capstoneWin{this, "inspectCapstoneButton"};
    engine::Bound<engine::SceneObject> m_infoButton{this, "inspectBookcaseButton"};
    engine::Bound<engine::Button> m_browse{this, "browseButton"};

    engine::Ref<LibraryWinController> m_window;
    int32_t m_bookcase = 0;  // its place in the configuration, which may be loaded anew
    CapstoneResearchState m_capstoneState = CapstoneResearchState::LOCKED;
};

}  // namespace game
