/*
 * Fills and opens the window about one nation. ShowNationInfoWin hands the nation and an optional
 * action to SetNation and then activates the window. The tap handler from Init reads both from the
 * members at the moment of the tap, so a single handler serves whichever nation was set last.
 * NationWindows::Choose then carries out the choice and hides this window.
 */
#include "player/nations/windows/NationInfoWinController.h"

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "player/nations/windows/NationWindows.h"
#include "player/nations/windows/WinMgrNations.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/rules/UtilSpriteNames.h"

namespace game {

void NationInfoWinController::Init() {
    WindowController::Init();
    nationBonusListController->Init();
    Util::OnTap(&selectButton->Object(), "nation_info_choose", [this] { NationWindows::Choose(m_nation, m_callback); });
}

void NationInfoWinController::SetNation(TagEnum nation, std::function<void(TagEnum)> onChosen) {
    m_nation = nation;
    m_callback = std::move(onChosen);
    const NationConfig* config = NationConfig::Get(nation);
    if (!config) return;
    const TagEnum troop = config->bonusTroops.tag;
    SetTitle(NationConfig::GetDisplayName(nation));
    Extensions::SetUISpriteNameUsingXmlId(unitSprite, Util::GetUnitSpriteName(troop, 1, Tag::GetStringFromTag(nation)));
    uniqueUnitLabel->SetText(
        MiscMessageMgr::GetWithLoc("nation_unique_unit", TroopConfig::GetDisplayName(troop, nation, 1)));
    bodyUniqueUnitBonusLabel->SetText(config->GetUnitBonusDesc());
    nationBodyLabel->SetText(config->GetDescription());
    // With true the list holds the deltas without shouldShow too, which the selection window
    // leaves out.
    nationBonusListController->SetData(NationWindows::GetBonusRows(config->nonPersistentPlayerDeltas, true));
    // Once a desired nation has been selected the button is gone, and the window can only be read.
    selectButton->Object().SetActive(!Main::pm()->HasSelectedDesiredNation());
}

namespace WinMgr {

void ShowNationInfoWin(TagEnum nation, NationAction onChosen) {
    NationInfoWinController* window = nationInfoWin();
    // Without a window nothing opens, and the action is dropped without being called.
    if (!window) return;
    window->SetNation(nation, std::move(onChosen));
    SetActiveAnimated(&window->Object(), true);
}

void HideNationInfoWin() {
    Hide(WindowId::nationInfoWin);
}

}  // namespace WinMgr

REGISTER_WINDOW(NationInfoWinController);

}  // namespace game
