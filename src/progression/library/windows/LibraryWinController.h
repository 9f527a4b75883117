#pragma once

#include <string>
#include <vector>

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

class EntityController;
struct TechConfig;

// The window in which technologies are researched.
class LibraryWinController : public WindowController {
  public:
    PENDING("research: the library's window");
    void SetLibrary(EntityController&) {}
    void OnShow(const TechConfig* /*forceTech*/) {}
    void ShowReadOnly(int /*level*/, const std::vector<std::string>& /*researchedTechs*/,
                      const std::string& /*player*/) {}

    // --- for the page of a capstone
    struct CostTimeStrings {
        std::string ResearchPriceMessage, ResearchTimeMessage, InstantPriceMessage, InstantTimeMessage;
    };
    struct SpeedUpString {
        std::string text;
        bool isGeneric = false;  // it leads to the choice of speed-ups; else it is a price
    };
    static CostTimeStrings GetResearchCostStrings(const TechConfig&) { return {}; }
    static SpeedUpString GetSpeedUpString(bool /*firstSlot*/) { return {}; }
    static void AttemptResearchTech(const TechConfig&, const TechConfig& /*levelOneTech*/) {}
    static void ConfirmInstant(const TechConfig&) {}
    static void SpeedUpResearch(bool /*firstSlot*/) {}
};

}  // namespace game
