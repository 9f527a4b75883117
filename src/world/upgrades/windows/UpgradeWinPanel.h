#pragma once

#include <string>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

class EntityController;
class UpgradeWinController;
struct MasterySkillConfig;
struct MasterySkillInfo;

// The upgrade window's content and actions for one kind of subject.
class UpgradeWinPanel {
  public:
    using MasterySkills = SmallerDictionary<int, MasterySkillInfo>;

    // The subject of the upgrade.
    struct Subject {
        EntityController* entity = nullptr;  // itself, or the building that researches it; none in another's university
        TagEnum type{};                      // the troop, the tactic, the coalition, or the wonder that takes the place
        const MasterySkillConfig* skill = nullptr;
        bool displayOnly = false;
    };

    explicit UpgradeWinPanel(UpgradeWinController& window) : upgradeWin(window) {}
    virtual ~UpgradeWinPanel() = default;

    virtual void SetSubject(const Subject& subject) = 0;  // the window asks for UpdateUI afterwards
    virtual void UpdateUI(bool displayOnly) = 0;
    virtual void UpdateReadOnlyUI(const MasterySkills&) {}  // with what another player has researched

    // --- the buttons
    virtual void Upgrade() = 0;     // in its time
    virtual void Instant() = 0;     // for crowns
    virtual void UseManuals() {}    // of the archive
    virtual void ClaimUpgrade() {}  // an item of the inventory

  protected:
    UpgradeWinController& upgradeWin;
};

}  // namespace game
