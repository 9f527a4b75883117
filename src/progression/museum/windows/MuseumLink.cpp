/*
 * Handles the "museum" deep link by opening the peace wing, or by showing a message that says what
 * is still required.
 */
#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "services/platform/DeepLinkHandler.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"

// A link from outside the game to the museum. It leads nowhere before the player has been introduced to it.
namespace game {
namespace {

// Level 2 needs the upgrade stat as well. With the first stat at 1 and the upgrade stat at 0, a
// level 2 museum gives false and a level 3 museum gives true.
bool HasBeenIntroduced(const EntityController& museum) {
    constexpr int32_t LEVEL_WITH_INTRODUCTION = 2;
    const PlayerModel& pm = *Main::pm();
    return pm.GetTotalStat(TagEnum::STAT_FTUE_MUSEUM) > 0 &&
           (museum.GetLevel() != LEVEL_WITH_INTRODUCTION || pm.GetTotalStat(TagEnum::STAT_FTUE_MUSEUM_UPGRADE) > 0);
}

void OpenLinkedMuseum(const DeepLinkParameters&) {
    // The lookup may find nothing; the chain below tests for that before HasBeenIntroduced
    // dereferences the museum.
    const auto museum = TagQuery::First(TagEnum::museum);
    const char* refusal = !museum || !Util::HasActiveMuseum() ? "requires_museum"
                          : !HasBeenIntroduced(*museum)       ? "requires_museum_ftue_finish"
                                                              : nullptr;
    if (refusal) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc(refusal));
    WinMgr::ShowMuseumWin(*museum, MuseumWing::PEACE);
}

const DeepLinkActions MUSEUM_LINK = {{"museum", OpenLinkedMuseum}};

}  // namespace
}  // namespace game
