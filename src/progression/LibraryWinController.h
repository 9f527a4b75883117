#pragma once

#include <string>
#include <vector>

#include "engine/Pending.h"
#include "ui/WindowController.h"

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
};

}  // namespace game
