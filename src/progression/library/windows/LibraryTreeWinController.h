#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "progression/library/TechLinks.h"

namespace game {

class LibraryHelper;
class LibraryTreeWinController;
class LibraryWinController;
struct LibraryBranchConfig;
struct LibraryTreeConfig;
struct TechConfig;

// A book in its column: how many chapters have been researched, and the next one.
class LibraryLeafController : public engine::Controller {
  public:
    void Init(LibraryTreeWinController& tree, const TechConfig& book);
    void SetUpLinks(const std::vector<TechLink>& links);
    void UpdateUI();
    void FixedUpdate() override;

  private:
    enum class State { Researched, Active, Waiting, Locked, LevelLocked, Researching };  // Waiting: no slot is free
    State FindState(const TechConfig& next) const;
    std::string FindRequirement(const TechConfig& next, State state) const;
    void ShowState(State state);
    void ColorLinks();
    void UpdateTime();
    void FinishResearch();
    int32_t CountChapters() const;
    const TechConfig* NextChapter(int32_t researched) const;

    engine::Bound<engine::Label> m_title{this, "titleLabel"}, m_level{this, "levelLabel"}, m_req{this, "reqLabel"};
    engine::Bound<engine::Label> m_description{this, "descriptionLabel"}, m_cost{this, "costLabel"};
    engine::Bound<engine::Label> m_time{this, "timeLabel"};
    engine::Bound<engine::Image> m_icon{this, "iconSprite"}, m_book{this, "backgroundSprite"};
    engine::Bound<engine::SceneObject> m_info{this, "infoButton"}, m_research{this, "researchButton"};
    engine::Bound<engine::SceneObject> m_upgrading{this, "upgradingWin"}, m_waiting{this, "loadingWin"};
    engine::Bound<engine::SceneObject> m_finish{this, "finishButton"};
    engine::Bound<engine::Label> m_finishLabel{this, "finishLabel"};
    engine::BoundList<engine::Image> m_pips{this, "levelSprite"};
    // One image for each value of TechLink::Line.
    engine::BoundList<engine::Image> m_lines{this, "branchSprite"};

    engine::Ref<LibraryTreeWinController> m_tree;
    std::string m_bookId;
    std::vector<TechLink> m_links;
    State m_state = State::Active;
};

// The books of one bookcase, column by column. A line leads to each from those that it builds on.
class LibraryTreeWinController : public engine::Controller {
  public:
    void Init(LibraryWinController& window);
    void OnShow(const LibraryTreeConfig& tree, const TechConfig* forceTech);
    // What a spy has seen: the level of a library, and what has been researched there.
    void ShowReadOnly(const LibraryTreeConfig& tree, int32_t level, const std::set<std::string>& researched);
    void UpdateUI();

    // --- for the books
    LibraryHelper* GetLibrary() const;  // null in another player's
    bool HasResearched(const std::string& techId) const;
    int32_t GetLibraryLevel() const;

  private:
    void Fill(const LibraryTreeConfig& tree);
    void ScrollTo(const LibraryTreeConfig& tree, const TechConfig* forceTech);
    int32_t FindColumn(const LibraryTreeConfig& tree, const TechConfig* forceTech) const;

    engine::Bound<engine::SceneObject> m_columns{this, "tree"}, m_column{this, "branchTemplate"};
    engine::Bound<engine::SceneObject> m_leaf{this, "leafTemplate"};
    engine::Bound<engine::ScrollView> m_scroll{this, "treeScroll"};

    engine::Ref<LibraryWinController> m_window;
    std::vector<engine::Ref<LibraryLeafController>> m_leaves;
    std::set<std::string> m_spiedTechs;
    int32_t m_spiedLevel = -1;  // -1: the player's own library
};

}  // namespace game
