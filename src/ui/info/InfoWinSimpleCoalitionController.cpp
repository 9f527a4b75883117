/*
 * Makes the icon of a coalition open its info page when tapped. Init stores what the page needs
 * and sets the tap handler, so it has to run first.
 */
#include "ui/info/InfoWinSimpleCoalitionController.h"

#include "config/settings/GlobalVars.h"
#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "progression/collections/windows/WinMgrCoalitions.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<InfoWinSimpleCoalitionController> s_coalitionIcon("InfoWinSimpleCoalitionController");

}  // namespace

void InfoWinSimpleCoalitionController::Init(TagEnum type, int level, bool hasParliament, bool isWWEnemy) {
    m_type = type;
    m_level = level;
    m_hasParliament = hasParliament;
    m_isWWEnemy = isWWEnemy;
    // The handler reads the fields at the time of the tap, so it needs this controller alive.
    Util::SetOnClick(&Object(), [this](auto&&...) { ShowDetails(); });
}

void InfoWinSimpleCoalitionController::ShowDetails() const {
    if (!RailsMgr::ShouldAllowWorldWarAction() || GlobalVars::isInReplayInitialization) return;
    if (m_type == TagEnum::coalition_none) return WinMgr::OpenCoalitionsWin();
    WinMgr::ShowInfoWinSimple(m_type, m_level, nullptr, m_hasParliament, m_isWWEnemy);
}

}  // namespace game
