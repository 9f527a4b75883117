/*
 * Announces a finished wonder or technology and passes the player's OK on to the entity concerned.
 * SetWonder or SetTech fills in the texts and, through ShowPanel, records the entity and the kind
 * of research; OnOk then hands these to CompleteResearch. One of the two setters therefore has to
 * run before OK can complete anything.
 */
#include "liveops/events/windows/EventCompleteWinController.h"

#include <string>

#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/Callback.h"
#include "engine/ui/Widgets.h"
#include "presentation/audio/AudioMgr.h"
#include "progression/library/LibraryHelper.h"
#include "progression/library/TechConfig.h"
#include "progression/wonders/windows/WinMgrWonders.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"

namespace game {

void EventCompleteWinController::Init() {
    WindowController::Init();
    okLabel->SetText(MiscMessageMgr::GetWithLoc("popup_ok"));
    Util::SetOnClick(okButton, engine::Callback<>([this] { OnOk(); }));
}

// Records what OnOk will complete, so a setter that skipped this call would leave the previous
// entity in place.
void EventCompleteWinController::ShowPanel(EntityController& entity, bool isTech) {
    m_ec = &entity;
    m_isTech = isTech;
    techPanel->SetActive(isTech);
    wonderPanel->SetActive(!isTech);
    expansionSprite->Object().SetActive(!isTech);
}

void EventCompleteWinController::SetWonder(EntityController& wonder) {
    ShowPanel(wonder, false);
    SetTitle(MiscMessageMgr::GetWithLoc("research_wonder_complete_title"));
    bodyLabel->SetText(std::string(UIMarkup::darkBrownColor) +
                       MiscMessageMgr::GetWithLoc("research_complete_completed", wonder.GetDisplayName()) + "\n" +
                       std::string(UIMarkup::darkPaleGreenColor) + wonder.GetDescription());
    // The wonder's picture goes into techSprite, despite the name; SetTech uses iconSprite.
    Extensions::SetUISpriteNameUsingXmlId(techSprite, ToText(wonder.entityId));
}

void EventCompleteWinController::SetTech(EntityController& library) {
    const auto* helper = library.Get<LibraryHelper>();
    const TechConfig* tech = helper ? TechConfig::TryGet(helper->GetSlot(helper->IsCurrentSlotFirst()).id) : nullptr;
    // Leaves before ShowPanel, so without a helper or a known technology the window's contents and
    // its entity stay unchanged.
    if (!tech) return;
    ShowPanel(library, true);
    SetTitle(tech->GetDisplayName() + MiscMessageMgr::GetWithLoc("research_complete_title"));
    bodyLabel->SetText(std::string(UIMarkup::darkBrownColor) +
                       MiscMessageMgr::GetWithLoc("research_complete_discovered", tech->GetDisplayName()) +
                       std::string(UIMarkup::darkPaleGreenColor) + tech->GetFormattedDescriptionText());
    Extensions::SetUISpriteNameUsingXmlId(iconSprite, tech->id);
}

void EventCompleteWinController::OnOk() {
    DBG::AddEventHistory("research_complete_ok");
    // The window closes before the research is completed, so whatever CompleteResearch sets off
    // comes after it.
    Close();
    if (m_ec) m_ec->CompleteResearch(m_isTech);
}

void WinMgr::ShowWonderComplete(EntityController& ec) {
    // The lambda refers to the entity itself and not to a copy, so the entity has to be alive when
    // it runs.
    Open(eventCompleteWin(), OVER_OTHERS, [&](auto& win) {
        AudioMgr::Play(TagEnum::wonder, AudioClipAction::Finish);
        win.SetWonder(ec);
    });
}

REGISTER_WINDOW(EventCompleteWinController);

}  // namespace game
