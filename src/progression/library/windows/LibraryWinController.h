#pragma once

#include <set>
#include <string>

#include "progression/library/windows/BookcaseSlotController.h"
#include "progression/library/windows/LibraryTreeWinController.h"
#include "progression/research/windows/ResearchSlotPanel.h"
#include "progression/research/windows/ResourceBar.h"
#include "ui/manager/WindowController.h"

namespace game {

class EntityController;
class LibraryHelper;
struct LibraryTreeConfig;
struct TechConfig;

// The library: its bookcases side by side, or the books of one of them, and below the two slots in which technologies
// are researched. It also shows what a spy has seen of another player's library.
class LibraryWinController : public WindowController {
  public:
    void Init() override;
    void Close() override;
    void OnDisable() override;

    void SetLibrary(EntityController& library);
    void OnShow(const TechConfig* forceTech);  // with a technology: at its book, or at its bookcase if it crowns one
    void ShowReadOnly(int level, const std::set<std::string>& researchedTechs, const std::string& player);
    void ShowBookcases(const TechConfig* forceTech);
    void ShowTree(const LibraryTreeConfig& tree, const TechConfig* forceTech);
    void UpdateUIAndChild();
    LibraryHelper* GetLibrary() const;  // null while another player's shows

    // --- researching a technology (LibraryWinActions.cpp); also from the page that explains a capstone
    struct CostTimeStrings {
        std::string ResearchPriceMessage, ResearchTimeMessage, InstantPriceMessage, InstantTimeMessage;
    };
    struct SpeedUpString {
        std::string text;
        bool isGeneric = false;  // it leads to the choice of speed-ups; else it is a price
    };
    static void TryStartLibraryResearch(const TechConfig& tech);
    static CostTimeStrings GetResearchCostStrings(const TechConfig& tech);
    static void AttemptResearchTech(const TechConfig& tech);
    static void ConfirmInstant(const TechConfig& tech);
    static void SpeedUpResearch(bool firstSlot);
    static SpeedUpString GetSpeedUpString(bool firstSlot);

  private:
    enum class Face { Bookcases, Tree, Spied };
    void SetFace(Face face);
    void FillBookcases();
    void TeachSecondSlotOnce();

    engine::BoundList<ResearchSlotPanel> m_slots{this, "slot"};
    engine::Bound<ResourceBar> m_resources{this, "resourceBar"};
    engine::Bound<engine::SceneObject> m_bookcases{this, "bookcaseWin"}, m_bookcaseGrid{this, "bookcaseGrid"};
    engine::Bound<engine::SceneObject> m_bookcaseSlot{this, "bookcaseSlot"};
    engine::Bound<engine::ScrollView> m_bookcaseScroll{this, "bookcaseScroll"};
    engine::Bound<LibraryTreeWinController> m_tree{this, "treeWin"};
    engine::Bound<engine::SceneObject> m_slotRow{this, "slotRow"}, m_backButton{this, "backButton"};
    engine::Bound<engine::SceneObject> m_infoButton{this, "infoButton"};
    engine::Bound<engine::SceneObject> m_spyIntel{this, "spyIntelContainer"};
    engine::Bound<engine::Label> m_spyProgress{this, "spyIntelProgressBarLabel"};
    engine::Bound<engine::ProgressBar> m_spyBar{this, "spyIntelProgressBar"};

    engine::Ref<EntityController> m_library;
    std::vector<engine::Ref<BookcaseSlotController>> m_cases;
    Face m_face = Face::Bookcases;
};

}  // namespace game
