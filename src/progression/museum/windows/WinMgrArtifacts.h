#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "progression/museum/ArtifactEnums.h"
#include "ui/manager/WinMgr.h"

// How the museum's windows open, and what refreshes those that are open.
namespace game {

class ArtifactModifierSlotController;
class EntityController;
struct Artifact;

namespace WinMgr {

using ArtifactPtr = std::shared_ptr<Artifact>;
using ArtifactList = std::vector<ArtifactPtr>;
using ArtifactAction = std::function<void(const ArtifactPtr&)>;
using BonusArtifactIds = SmallerDictionary<ArtifactCategory, std::vector<int32_t>>;

void ShowMuseumWin(EntityController& museum, MuseumWing wing, Action onComplete = {});
void ShowMuseumWinReadOnly(int32_t museumLevel, const ArtifactList& activeArtifacts,
                           const BonusArtifactIds& bonusArtifacts, const std::string& playerName);

void ShowArtifactWin(const ArtifactPtr& artifact, bool infoOnly = false, bool fromMysteryBox = false,
                     bool isReadOnly = false);
void ShowArtifactWinFromMuseum(const ArtifactPtr& artifact, ArtifactCategory exhibitCategory);
void ShowArtifactWinReadOnly(const ArtifactPtr& artifact);
void ShowArtifactInventoryWin();
void ShowArtifactSelectWin(const ArtifactPtr& artifact, ArtifactCategory exhibitCategory, MuseumWing wing,
                           ArtifactAction onComplete);
void ShowArtifactSwapWin(const ArtifactPtr& artifact, ArtifactCategory category, MuseumWing wing,
                         ArtifactAction onComplete);
void ShowUpgradeArtifactWin(const ArtifactPtr& artifact, Action onComplete);
void ShowArtifactModLevelUpWin(const ArtifactPtr& artifact, int32_t index, ArtifactModifierSlotController* slot);

void ShowCraftArtifactWin(Action onClose = {});
bool IsCraftArtifactWinReady();  // loaded, whether or not it shows
void SetupCraftSlots();          // after the guided steps that end with a craft

// --- what has happened, one artifact after the other
void ShowCraftArtifactAnimWin(const ArtifactPtr& artifact, Action onComplete);
void ShowCraftArtifactAnimWin(const ArtifactList& artifacts, Action onComplete);
void ShowCrafted(const ArtifactList& artifacts);  // and then refreshes the windows behind; also without any
void ShowArtifactModLevelUpAnimWin(const ArtifactPtr& artifact, int32_t index, Action onComplete);
void ShowUpgradeArtifactAnimWin(const ArtifactPtr& artifact);
void ShowUpgradeArtifactAnimWin(const ArtifactList& artifacts, bool resetList);
// Shows the artifacts whose new quality the player hasn't seen yet.
void ShowUnseenUpgrades();

// --- only those that are open
void RefreshMuseumWin(bool refreshActiveArtifacts);
void RefreshArtifactWin();
void RefreshArtifactInventoryWin();
void RefreshArtifactWins();  // all of them

#define ARTIFACT_WIN_ACTIVE(operation, window) \
    inline bool operation() {                  \
        return IsActive(WindowId::window);     \
    }
ARTIFACT_WIN_ACTIVE(IsArtifactWinActive, artifactWin)
ARTIFACT_WIN_ACTIVE(IsArtifactModLevelUpWinActive, artifactModLevelUpWin)
ARTIFACT_WIN_ACTIVE(IsCraftArtifactWinActive, craftArtifactWin)
ARTIFACT_WIN_ACTIVE(IsArtifactSelectWinActive, artifactSelectWin)
ARTIFACT_WIN_ACTIVE(IsArtifactInventoryWinActive, artifactInventoryWin)
ARTIFACT_WIN_ACTIVE(IsUpgradeArtifactAnimActive, upgradeArtifactAnimWin)
#undef ARTIFACT_WIN_ACTIVE

}  // namespace WinMgr
}  // namespace game
