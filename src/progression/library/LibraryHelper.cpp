/*
 * Fits technologies into the two research slots of ResearchHelper. A slot is known here by the id
 * in it, so the methods look up the TechConfig each time and treat an id without one as nothing to
 * research. Research starts in StartLibraryResearch and its result is taken in by Collect, which
 * learns the technology and shows the claim window. The save gets the ids of researched
 * technologies and the statuses of scenes, next to what the base class stores. The last part
 * offers help from the alliance with an icon at the building.
 */
#include "progression/library/LibraryHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/CitySettings.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "progression/armory/windows/WinMgrResearch.h"
#include "progression/library/LibraryConfig.h"
#include "progression/library/TechConfig.h"
#include "progression/library/windows/BookcaseSlotController.h"
#include "progression/library/windows/LibraryWinController.h"
#include "progression/museum/UtilArtifacts.h"
#include "progression/research/ResearchJob.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/speedups/JobIcon.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilUnlocks.h"
#include "world/upgrades/AllianceHelp.h"

// Researching technologies: the library's own part of it.
namespace game {

namespace {

constexpr auto LIBRARY_SPEEDUP = AllianceSpeedupRequestUtility::SpeedupType::LIBRARY;

// The research in one slot, in the form that the speed-up windows and alliance requests work with.
// The kind and the resource are copied from the technology when the job is made.
class TechJob final : public ResearchJob {
  public:
    // For a capstone the level is -1, and its id isn't parsed for one.
    TechJob(LibraryHelper& library, bool firstSlot, const TechConfig& tech)
        : ResearchJob(library, firstSlot, tech.isCapstone ? -1 : Util::GetLevelFromTechID(tech.id), tech.id,
                      tech.GetFormattedDescriptionText()),
          m_isCapstone(tech.isCapstone),
          m_paidWith(tech.GetCostWithBonus().first) {}

    static void ListRunning(List& jobs) {
        const auto building = TagQuery::First(TagEnum::library);
        auto* library = building ? building->Get<LibraryHelper>() : nullptr;
        // Lists the first slot before the second, and nothing if there is no library.
        for (const bool firstSlot : {true, false})
            if (library && library->IsResearching(firstSlot)) jobs.push_back(library->MakeSpeedableTarget(firstSlot));
    }

    void ShowIcon(JobIcon& icon) const override { icon.ShowTech(GetSpriteId(), m_isCapstone); }
    SpeedupType GetSpeedupType() const override { return LIBRARY_SPEEDUP; }
    std::string GetRequestTargetId() const override { return GetResearchId(); }
    TagEnum GetAssistResource() const override { return m_paidWith; }

  private:
    TagEnum GetItemTag() const override { return TagEnum::library; }

    bool m_isCapstone;
    TagEnum m_paidWith;
};

}  // namespace

const ResearchHelper::Traits LibraryHelper::TRAITS{.serverTarget = "library",
                                                   .secondSlotName = "library_second_slot",
                                                   .inSecondSlot = "",
                                                   .finishName = "tech_track",
                                                   .pick = GuitarPick::Icon::Library,
                                                   .actionIcon = "research",
                                                   .progressIconType = "isSpriteBook",
                                                   .slotKey = "m_techBeingResearched",
                                                   .freeSlot = "",
                                                   .secondSlotStat = TagEnum::STAT_FTUE_LIBRARY_SECOND_SLOT,
                                                   .firstSlotWinsTies = false};

LibraryHelper::LibraryHelper(EntityController& entity) : ResearchHelper(entity, TRAITS) {}

const LibraryHelperConfig& LibraryHelper::Config() const {
    // Needs an entity whose configuration has the library's part; there is no fallback.
    return *ec.c->libraryHelperConfig;
}

// --- life

void LibraryHelper::Reset() {
    ResearchHelper::Reset();
    m_researchedTechs.clear();
    m_animationEventStatuses = {};
    // IsTechProcessed answers no again from here on.
    m_techsProcessed = false;
}

void LibraryHelper::OnAddedToSimulation() {
    ResearchHelper::OnAddedToSimulation();
    // The callback holds this helper, so OnRemovedFromSimulation has to end the listening for the
    // same entity.
    AllianceHelp::Listen(ec, AllianceSpeedupType::LIBRARY, [this] { CheckAllianceSpeedUpGuitarPick(); });
}

void LibraryHelper::OnRemovedFromSimulation() {
    ResearchHelper::OnRemovedFromSimulation();
    AllianceHelp::StopListening(ec);
}

void LibraryHelper::SimTick() {
    // Runs with each tick as well as at wake-up, so it has to bear being repeated.
    ProcessCurrentTechs();
    ResearchHelper::SimTick();
}

JsonValue LibraryHelper::GetSaveObject() {
    JsonValue save = ResearchHelper::GetSaveObject();
    JsonValue techs = JsonValue::MakeList();
    // Each id is wrapped in a map of its own, {"id": "ep_crops_a"}, and LoadObject reads it back
    // in that shape.
    for (const std::string& id : m_researchedTechs) techs.Append(JsonValue::MakeMap({{"id", id}}));
    save.Set("m_researchedTechs", std::move(techs));
    JsonValue statuses = JsonValue::MakeMap();
    for (const auto& [key, status] : m_animationEventStatuses) statuses.Set(key, status);
    save.Set("m_animationEventStatuses", std::move(statuses));
    return save;
}

void LibraryHelper::LoadObject(const JsonValue& save) {
    ResearchHelper::LoadObject(save);
    // Adds to the set without clearing it, which is the task of Reset. Empty ids are dropped and
    // duplicates merge.
    for (const JsonValue& tech : save["m_researchedTechs"].Items())
        if (const std::string id = tech["id"].ToText(); !id.empty()) m_researchedTechs.insert(id);
    // A save without this map leaves the statuses as they are; one that has it replaces them as a
    // whole.
    if (!save["m_animationEventStatuses"].IsMap()) return;
    m_animationEventStatuses = {};
    for (const auto& [key, status] : save["m_animationEventStatuses"].Entries())
        m_animationEventStatuses.Set(key, status.ToBool());
}

// --- research

bool LibraryHelper::IsSecondSlotEnabled() const {
    return GlobalVars::library_second_slot_enabled;
}

ResearchHelper::Amount LibraryHelper::GetSecondSlotPrice() const {
    return {Config().secondSlotCostType, Config().secondSlotCost};
}

bool LibraryHelper::StartLibraryResearch(const TechConfig& tech) {
    // Capstones and books have rules of their own. The price is only worked out, and Begin only
    // called, when these rules allow it and the technology isn't known yet.
    const bool isAllowed = tech.isCapstone ? CanResearchCapstone(tech) : CanStartLibraryResearch(tech);
    return isAllowed && !HasResearchedTech(tech) && Begin(tech.id, TagEnum::NULL_TAG, tech.GetCostWithBonus(), 1);
}

// Stores the artifacts' time bonus: research keeps the one that applied at its start.
void LibraryHelper::OnBegun(const ResearchSlot& slot) {
    Util::TryTrackTechBoostedByArtifacts(slot.id);
}

void LibraryHelper::OnEnded(const ResearchSlot& slot) {
    // Without a player model there is no stored bonus to clear, but the alliance request is
    // cancelled all the same.
    if (ec.pm) Util::TryClearTechBoostedByArtifacts(slot.id);
    AllianceSpeedupRequestUtility::CancelCurrentRequest(slot.id, LIBRARY_SPEEDUP);
}

void LibraryHelper::Collect(const ResearchSlot& done, const Action& next) {
    const TechConfig* tech = TechConfig::TryGet(done.id);
    if (!tech) return;
    Learn(*tech);
    // The next action isn't run here but handed to the claim window.
    WinMgr::ShowResearchClaimLibraryTech(*tech, next);
}

void LibraryHelper::InstantResearch(const TechConfig& tech) {
    // If the technology is already in a slot, that research is finished instead. Learning it
    // directly would leave the slot busy with something that is already known.
    for (const bool firstSlot : {true, false})
        if (GetSlot(firstSlot).id == tech.id) return FinishResearch(firstSlot);
    // Learning it a second time would add its effects again.
    if (HasResearchedTech(tech)) return;
    Learn(tech);
    Save();
    WinMgr::ShowResearchClaimLibraryTech(tech, {});
    RefreshWindow();
}

void LibraryHelper::FinishCapstone() {
    // Looks at both slots and finishes only a capstone whose time is over; a book that is due
    // stays for the player to claim.
    for (const bool firstSlot : {true, false}) {
        const TechConfig* tech = TechConfig::TryGet(GetSlot(firstSlot).id);
        if (tech && tech->isCapstone && IsDue(firstSlot)) FinishResearch(firstSlot);
    }
}

bool LibraryHelper::IsTechDue(const std::string& techId) const {
    // The id and the time must fit in the same slot: a technology that still runs isn't due
    // because the other slot is.
    return (GetSlot(true).id == techId && IsDue(true)) || (GetSlot(false).id == techId && IsDue(false));
}

bool LibraryHelper::IsAnyDue(bool isCapstone) const {
    return std::ranges::any_of(std::initializer_list<bool>{true, false}, [this, isCapstone](bool firstSlot) {
        const TechConfig* tech = TechConfig::TryGet(GetSlot(firstSlot).id);
        // A slot whose id has no configuration counts neither as a capstone nor as a book.
        return tech && tech->isCapstone == isCapstone && IsDue(firstSlot);
    });
}

std::vector<std::string> LibraryHelper::GetResearchingLibraryTechs() const {
    std::vector<std::string> techs;
    // Leaves out research that is due but not yet collected.
    for (const bool firstSlot : {true, false})
        if (GetResearchTimeLeft(firstSlot) > 0) techs.push_back(GetSlot(firstSlot).id);
    return techs;
}

bool LibraryHelper::IsKnown(const ResearchSlot& slot) const {
    return TechConfig::TryGet(slot.id) != nullptr;
}

double LibraryHelper::TimeOf(const ResearchSlot& slot) const {
    // For an id without a configuration, the time is 0, and the two methods below return an empty
    // name and a default amount.
    const TechConfig* tech = TechConfig::TryGet(slot.id);
    return tech ? tech->GetTime(false) : 0;
}

std::string LibraryHelper::NameOf(const ResearchSlot& slot) const {
    const TechConfig* tech = TechConfig::TryGet(slot.id);
    return tech ? tech->GetDisplayName() : std::string();
}

ResearchHelper::Amount LibraryHelper::CurrentPriceOf(const ResearchSlot& slot) const {
    const TechConfig* tech = TechConfig::TryGet(slot.id);
    // Worked out at the time of the call, so it can differ from what was paid at the start if the
    // bonus has changed since.
    return tech ? tech->GetCostWithBonus() : Amount();
}

SpeedableTarget::Ptr LibraryHelper::MakeSpeedableTarget(bool firstSlot) {
    const TechConfig* tech = TechConfig::TryGet(GetSlot(firstSlot).id);
    // Null for a slot whose id has no configuration.
    return tech ? SpeedableTarget::Make<TechJob>(*this, firstSlot, *tech) : nullptr;
}

void LibraryHelper::ShowInfo(bool firstSlot) const {
    using enum BookcaseSlotController::CapstoneResearchState;
    DBG::AddEventHistory("library_tree_info_click");
    const TechConfig* tech = TechConfig::TryGet(GetSlot(firstSlot).id);
    if (!tech) return;
    // The capstone's window is told which slot is at work on it; a book's window needs only the
    // technology.
    if (tech->isCapstone)
        return WinMgr::ShowCapstoneInfoWin(
            *tech, static_cast<int>(firstSlot ? RESEARCHING_FIRST_SLOT : RESEARCHING_SECOND_SLOT), false);
    WinMgr::ShowTechInfoWin(*tech);
}

// --- the window, and help from the alliance

void LibraryHelper::OpenWindow() {
    WinMgr::ShowLibraryWin(ec, nullptr);
}

void LibraryHelper::RefreshWindow() {
    // Does nothing while the window is closed, so callers needn't ask first.
    if (WinMgr::IsLibraryWinActive()) WinMgr::libraryWin()->UpdateUIAndChild();
}

// Leaves the window open if it shows another player's library.
bool LibraryHelper::HideWindow() {
    if (!WinMgr::IsLibraryWinActive() || !WinMgr::libraryWin()->GetLibrary()) return false;
    WinMgr::HideLibraryWin();
    return true;
}

void LibraryHelper::CheckAllianceSpeedUpGuitarPick() {
    // These cases leave the icon as it is. Below, when nothing is being researched or no request
    // is possible, it is hidden.
    if (!GlobalVars::EnableAllianceRequests || !Main::IsAtPeacefulHome() || IsFinishedResearching()) return;
    if ((!IsResearching(true) && !IsResearching(false)) ||
        !AllianceSpeedupRequestUtility::CanRequestForType(LIBRARY_SPEEDUP))
        return HideGuitarPick(GuitarPick::Icon::Speed_Up);
    // Has to be asked before the next line, which makes sure that the icon exists; afterwards it
    // would no longer look new.
    const bool isNew = !IsGuitarPickShown(GuitarPick::Icon::Speed_Up);
    GuitarPickController* pick = EnsureGuitarPick(GuitarPick::Icon::Speed_Up);
    if (!pick) return;
    Util::EnableGameObject(&pick->Object());
    pick->ShowEnabledBackground();
    if (isNew && ec.IsSelected()) GameInputArbitrator::DoUnselect(false);  // its arrows would surround the icon
    Util::SetOnClick(&pick->Object(), engine::Callback<>(&ec, [this] {
        // The slots are read at the tap and not when the icon is set up, as research may have
        // started or ended in between. With both busy, the player has to choose one.
        if (IsResearching(true) && IsResearching(false)) {
            OpenWindow();
            return AllianceSpeedupRequestUtility::ShowResearchSelectionPopup();
        }
        // Only one slot is busy here. If it is the second, IsResearching(true) is false, and that
        // false is just what selects the second slot.
        WinMgr::ShowSpeedUpUseWin(MakeSpeedableTarget(IsResearching(true)), {}, {});
    }));
}

REGISTER_HELPER(LibraryHelper);
REGISTER_SPEEDABLE_JOBS(TechJob, Library);

}  // namespace game
