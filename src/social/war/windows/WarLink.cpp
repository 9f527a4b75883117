/*
 * Opens the war's map when the game gets a "war" link. Without a current war or a clan, the player
 * gets a message and the open windows stay as they are.
 */
#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "services/platform/DeepLinkHandler.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WinMgrWar.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/GlobalMessage.h"

// A link from outside the game to the war's map.
namespace game {
namespace {

void OpenLinkedWar(const DeepLinkParameters&) {
    const WorldWarState state = WorldWarMgr::GetState();
    // RESULTS doesn't count here, unlike in WorldWarMgrState::HasWar.
    const bool hasWar = state == WorldWarState::PLANNING_DAY || state == WorldWarState::BATTLE_DAY;
    if (!hasWar || Main::pm()->GetClanId2() == -1)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("deep_link_war"));
    WinMgr::CloseUIs();
    WinMgr::ShowWorldWar(false);
}

const DeepLinkActions WAR_LINK = {{"war", OpenLinkedWar}};

}  // namespace
}  // namespace game
