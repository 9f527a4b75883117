#pragma once

#include <functional>

#include "engine/Pending.h"
#include "ui/manager/WindowController.h"

namespace game {

struct TechConfig;
enum class TagEnum : uint16_t;

// Hands over what research has brought.
class ResearchClaimWinController : public WindowController {
  public:
    PENDING("research: the window in which its results are claimed");
    using Action = std::function<void()>;  // runs when the player goes on
    void SetupTroop(TagEnum, int /*level*/, const Action&) {}
    void SetupSpell(TagEnum, int /*level*/, const Action&) {}
    void SetupCoalition(TagEnum, int /*level*/, const Action&) {}
    void SetupLibraryTech(const TechConfig&, const Action&) {}
};

}  // namespace game
