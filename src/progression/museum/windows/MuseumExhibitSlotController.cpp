/*
 * Draws one exhibit slot and decides what a tap on it does. Show stores the artifact and its
 * place, lets UpdateLock work out whether the place is locked, and then sets the widgets from
 * both. ShowForSwap runs Show first and then changes buttons and tap handlers for choosing a place
 * to replace. A tap on an unlocked empty place of the player's own ends in ClickSelectArtifact,
 * which looks at the war state and the assignable artifacts again before it opens the selection
 * window.
 */
#include "progression/museum/windows/MuseumExhibitSlotController.h"

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/MuseumExhibitionsConfig.h"
#include "progression/museum/MuseumUtils.h"
#include "progression/museum/UtilArtifacts.h"
#include "progression/museum/windows/MuseumWinController.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "social/war/WorldWarMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/rules/UtilNames.h"

namespace game {
namespace {

const engine::TemplateComponent<MuseumExhibitSlotController> s_museumExhibitSlot("MuseumExhibitSlotController");

using Place = MuseumExhibitSlotController::Place;

// Tells whether exhibits of the war wing are closed for changes. The peace wing gives false at
// once, and so does the war wing while the state is SEARCHING, even if the war data isn't ready.
bool IsWarDayActive(MuseumWing wing) {
    if (wing != MuseumWing::WAR || WorldWarMgr::GetState() == WorldWarState::SEARCHING) return false;
    // Until the data can be used the answer is yes, so the wing stays closed in doubt.
    // ClickSelectArtifact asks about readiness again to pick between the "locked" and the
    // "loading" message.
    if (!WorldWarMgr::WorldWarDataReadyToBeUsed()) return true;
    return WorldWarMgr::GetState() == WorldWarState::BATTLE_DAY && !WorldWarMgr::IsWarDayOver() &&
           !WorldWarMgr::IsObserver();
}

std::string NameOfHermitage() {
    return Util::GetDisplayName(TagEnum::wonder_hermitage);
}

// False for a category that isn't a bonus one. The check gets a category and no owner, and
// UpdateLock leaves it out when the place is read-only.
bool LacksHermitage(const Place& place) {
    return MuseumUtils::IsBonusExhibitCategory(place.category) &&
           !MuseumUtils::HasMetBonusExhibitRequirements(place.category);
}

// Searches the local player's collection across all regions. Show counts this list and
// ClickSelectArtifact tests it for emptiness, so the number on the slot and the result of a tap
// follow the same rule.
std::vector<ArtifactPtr> AssignableTo(const Place& place) {
    return Main::pm()->sm.GetAssignableArtifacts(place.category, ArtifactRegion::ALL, place.wing);
}

// For a legendary place there is just a message, worded by wing. Other categories get a popup
// whose callback opens the craft window.
void OnNoAssignableArtifactsAvailable(const Place& place) {
    if (place.category == ArtifactCategory::LEGENDARY)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc(place.wing == MuseumWing::WAR
                                                                 ? "artifact_exhibit_empty_no_war_artifact"
                                                                 : "artifact_exhibit_empty_no_artifact"));
    // A category that isn't a real one gets the generic text, without a category name filled in.
    const bool takesAll = !IsRealCategory(place.category);
    const auto& display = *Main::gameConfig().artifactDisplayConfig;
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("artifact_exhibit_empty_no_artifact_title"),
                           takesAll ? MiscMessageMgr::GetWithLoc("artifact_exhibit_empty_no_artifact_body_generic")
                                    : MiscMessageMgr::GetWithLoc("artifact_exhibit_empty_no_artifact_body",
                                                                 display.GetCategoryDisplayName(place.category)),
                           [] { WinMgr::ShowCraftArtifactWin(); });
}

// A slot can also stand in the swap window, so the museum window is looked up only when it is
// active, and Load::Never asks for it without loading it.
void HideMuseumPanels() {
    if (WinMgr::IsActive(WindowId::museumWin)) WinMgr::museumWin(Load::Never)->HideMiscWins();
}

}  // namespace

// Reads m_place, so that has to be set first. A missing level wins over a missing building: with 5
// required and a museum at level 4 the label names the level; at level 5 a bonus place without its
// building names the building. An unlocked place leaves the old text, which Show hides.
void MuseumExhibitSlotController::UpdateLock() {
    const int32_t required =
        Main::gameConfig().museumExhibitionsConfig->GetMuseumReq(m_place.category, m_place.index, m_place.wing);
    const bool needsLevel = m_place.museumLevel < required;
    m_isLocked = needsLevel || (!m_place.isReadOnly && LacksHermitage(m_place));
    if (needsLevel)
        lockedLabel->SetText(MiscMessageMgr::GetWithLoc("museum_requires_level", required));
    else if (m_isLocked)
        lockedLabel->SetText(MiscMessageMgr::GetWithLoc("museum_requires_entity", NameOfHermitage()));
    // The war lock is separate from m_isLocked: on a war day an empty place still counts as open,
    // and it is ClickSelectArtifact that turns the player away.
    warLockSprite->SetActive(!m_place.isReadOnly && IsWarDayActive(m_place.wing));
}

void MuseumExhibitSlotController::Show(const ArtifactPtr& artifact, const Place& place) {
    const auto& display = *Main::gameConfig().artifactDisplayConfig;
    // UpdateLock and the tap handlers work from these members, so both are stored before anything
    // else happens.
    m_artifact = artifact;
    m_place = place;
    UpdateLock();
    Object().SetName(std::string(ToName(place.category)) + "_" + std::to_string(place.index));
    // Waiting means empty and unlocked. An artifact in a locked place is still shown as an
    // artifact, without the lock sprite or label, though its type sprite is dimmed.
    const bool isEmpty = !artifact, isWaiting = isEmpty && !m_isLocked;
    // The collection is searched only when the select button will be visible; otherwise the count
    // is 0 and its label is hidden.
    const size_t available = isWaiting && !place.isReadOnly ? AssignableTo(place).size() : 0;
    caseSprite->SetSpriteName(place.wing == MuseumWing::PEACE ? "panel_dark" : "panel_blue");
    Extensions::SetUISpriteNameUsingXmlId(typeSprite, display.GetCategorySpriteName(place.category));
    typeLabel->SetText(display.GetCategoryDisplayName(place.category));
    typeSprite->SetAlpha(m_isLocked ? 0.4f : 1);
    emptyLabel->Object().SetActive(isWaiting);
    lockedLabel->Object().SetActive(isEmpty && m_isLocked);
    lockSprite->SetActive(isEmpty && m_isLocked);
    // Slots are reused, so this is switched off here, and ShowForSwap switches it on afterwards
    // where it applies.
    replaceButton->Object().SetActive(false);
    selectArtifactButton->Object().SetActive(isWaiting && !place.isReadOnly);
    available > 0 ? Util::GreenOutButton(selectArtifactButton) : Util::GrayOutButton(selectArtifactButton);
    availableArtifactsLabel->Object().SetActive(isWaiting && !place.isReadOnly);
    availableArtifactsLabel->SetText(MiscMessageMgr::GetWithLoc("museum_available_artifacts", available));
    // The card also receives the null artifact of an empty place.
    card->Show(artifact, [this] { OnTap(); });
    if (artifact) {
        card->equippedBadge->SetActive(false);  // here it goes without saying
        card->newBadge->SetActive(false);
    }
    // This handler and the next read the members at the moment of the tap, so they act on whatever
    // the latest Show stored.
    Util::OnTap(&Object(), "museum_exhibit_click", [this] { OnTap(); });
    Util::OnTap(&selectArtifactButton->Object(), "museum_exhibit_select_click",
                [this] { ClickSelectArtifact(m_place, m_artifact); });
}

// The newcomer must not be null, as it is dereferenced; the artifact may be null for an empty
// place. Show has to come first, because it sets the same buttons and taps that are changed below.
void MuseumExhibitSlotController::ShowForSwap(const ArtifactPtr& artifact, const Place& place,
                                              const ArtifactPtr& newcomer,
                                              std::function<void(const ArtifactPtr&, ArtifactCategory)> onReplace,
                                              std::function<void(const ArtifactPtr&)> onInfo) {
    Show(artifact, place);
    const bool isDuplicate = Util::IsLegendaryDuplicate(*newcomer, artifact.get());
    selectArtifactButton->Object().SetActive(false);
    availableArtifactsLabel->Object().SetActive(false);
    replaceButton->Object().SetActive(!m_isLocked);
    // A grey button still reacts to taps: for a duplicate legendary the handler below explains the
    // refusal and doesn't call onReplace.
    isDuplicate ? Util::GrayOutButton(replaceButton) : Util::GreenOutButton(replaceButton);
    // Everything is captured by value, because the handler runs long after the references passed
    // in may have gone.
    Util::OnTap(
        &replaceButton->Object(), "artifact_swap_replace_click",
        [artifact, newcomer, isDuplicate, category = place.category, onReplace = std::move(onReplace)] {
            if (!isDuplicate) return onReplace(artifact, category);
            GlobalMessage::Add(MiscMessageMgr::GetWithLoc("artifact_no_duplicates_equip", newcomer->GetDisplayName()));
        });
    // In the swap window a tap on the slot or its card asks for information instead of opening the
    // selection; on an empty place it does nothing.
    const auto showInfo = [artifact, onInfo = std::move(onInfo)] {
        if (artifact) onInfo(artifact);
    };
    Util::OnTap(&card->Object(), "artifact_swap_info_click", showInfo);
    Util::OnTap(&Object(), "artifact_swap_info_click", showInfo);
}

// The order of the checks matters. An artifact opens its window even in a locked place, an empty
// place of another player ignores the tap, an unlocked one leads to the selection, and what
// remains is locked and gets a message.
void MuseumExhibitSlotController::OnTap() const {
    HideMuseumPanels();
    if (m_artifact)
        return m_place.isReadOnly ? WinMgr::ShowArtifactWinReadOnly(m_artifact)
                                  : WinMgr::ShowArtifactWinFromMuseum(m_artifact, m_place.category);
    if (m_place.isReadOnly) return;
    if (!m_isLocked) return ClickSelectArtifact(m_place, m_artifact);
    GlobalMessage::Add(MuseumUtils::IsBonusExhibitCategory(m_place.category)
                           ? MiscMessageMgr::GetWithLoc("museum_exhibit_locked_requires_entity", NameOfHermitage())
                           : MiscMessageMgr::GetWithLoc("museum_exhibit_locked"));
}

// Static, so it depends on its arguments and not on a slot's state. War day and assignable
// artifacts are checked at the time of the tap, since both may have changed after the slot was
// drawn. The war check comes first, so nobody is sent to craft for a closed wing.
void MuseumExhibitSlotController::ClickSelectArtifact(const Place& place, const ArtifactPtr& current) {
    HideMuseumPanels();
    if (IsWarDayActive(place.wing))
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc(WorldWarMgr::WorldWarDataReadyToBeUsed()
                                                                 ? "artifact_is_locked_war"
                                                                 : "artifact_is_locked_war_data_loading"));
    if (AssignableTo(place).empty()) return OnNoAssignableArtifactsAvailable(place);
    WinMgr::ShowArtifactSelectWin(current, place.category, place.wing,
                                  [](const ArtifactPtr&) { WinMgr::RefreshMuseumWin(true); });
}

}  // namespace game
