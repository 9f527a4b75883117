/*
 * Decides whether a click on a war target shows a report, requests one or explains a refusal, and
 * prepares reports for display. A request goes from SpyOnPlayer to the server in WorldWarSpy, then
 * through a reload of the war data to OnWarReloaded, which opens the window.
 * ShouldRequestNewSpyData and m_lastSpyLevel are static, so they apply to all targets together;
 * they tell when a report that already exists must be requested again.
 */
#include "battle/replay/SpyReportUtils.h"

#include "app/Main.h"
#include "battle/session/windows/BattleUI.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "config/settings/BattleSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "progression/library/LibraryConfig.h"
#include "progression/museum/MuseumExhibitionsConfig.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/university/MasterySkillInfo.h"
#include "progression/university/windows/WinMgrUniversity.h"
#include "server/requests/ServerWar.h"
#include "social/war/WorldWarMgr.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/manager/WinMgrModes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UtilButtons.h"

namespace game {
namespace {

// The order matters: the entry at index 0 belongs to level 1, and GetSpyTechLevel turns positions
// into levels.
constexpr TagEnum SPY_TECHS[] = {TagEnum::TECH_SPY_LEVEL_1, TagEnum::TECH_SPY_LEVEL_2, TagEnum::TECH_SPY_LEVEL_3};

// Uses the target's index among the enemies to find the ally at the same index. A target that
// isn't found, or one beyond the end of a shorter list of allies, gets no message.
void SayWhoMaySpy(const WorldWarDotData& target) {
    const int32_t rank = WorldWarMgr::GetIndexOfBadAllianceMember(target.Player().id);
    const auto& allies = WorldWarMgr::GetGoodGuys();
    if (rank < 0 || rank >= std::ssize(allies)) return;
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("world_war_spy_all_has_not_spied",
                                                  allies[static_cast<size_t>(rank)]->Name(), target.Name()));
}

}  // namespace

bool SpyReportUtils::HasSpyTech() {
    return Main::pm()->GetTotalStat(SPY_TECHS[0]) > 0;
}

// Searches from the top down, so the highest tech with a positive total decides, even if a lower
// one is absent. Totals of 1, 0 and 1 give level 3, and three zeros give 0.
int32_t SpyReportUtils::GetSpyTechLevel() {
    auto level = static_cast<int32_t>(std::size(SPY_TECHS));
    while (level > 0 && Main::pm()->GetTotalStat(SPY_TECHS[level - 1]) <= 0) --level;
    return level;
}

// A higher level than the remembered one makes existing reports stale. The remembered level starts
// at 0 and only rises, so each gain raises the flag once.
void SpyReportUtils::UpdateLastSpyLevel() {
    if (GetSpyTechLevel() <= m_lastSpyLevel) return;
    ShouldRequestNewSpyData = true;
    m_lastSpyLevel = GetSpyTechLevel();
}

void SpyReportUtils::OnSpyClicked(const WorldWarDotData& target) {
    const bool isOwnTarget = WorldWarMgr::DoesTargetMatchMyRank(target);
    // A report that exists is shown without asking for the tech. Players of another rank come in
    // as viewers, which keeps them from replacing it.
    if (target.spyData) return SpyOnPlayer(WorldWarMgr::GetWarID(), target, !isOwnTarget);
    // The rank is tested before the tech, so a player of the wrong rank learns who may spy instead
    // of being sent to research.
    if (!isOwnTarget) return SayWhoMaySpy(target);
    if (!HasSpyTech()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("world_war_spy_tech_not_learned"));
    SpyOnPlayer(WorldWarMgr::GetWarID(), target, false);
}

void SpyReportUtils::SpyOnPlayer(int32_t warId, const WorldWarDotData& target, bool isViewingOnly) {
    if (target.spyData && !isViewingOnly && GlobalVars::EnableSpyDataCaching) UpdateLastSpyLevel();
    // Must follow UpdateLastSpyLevel, which may have just raised the flag. With caching off, each
    // click by the player of the matching rank requests a new report.
    const bool isStale = !isViewingOnly && (!GlobalVars::EnableSpyDataCaching || ShouldRequestNewSpyData);
    !target.spyData || isStale ? WorldWarSpy(warId, target)
                               : WinMgr::ShowSpyWin(target.spyData.get(), target.Player().name);
}

// The reload replaces the participants, so the target is looked up again by id.
void SpyReportUtils::WorldWarSpy(int32_t warId, const WorldWarDotData& target) {
    DBG::Log("[SPY]: SpyReportUtils.WorldWarSpy: [warID: {0}, target: {1}]", warId, target.Player().id);
    const std::string territory = WorldWarMgr::GetTerritoryID(target.position);
    ServerHVMREST::WorldWarSpy(warId, territory, [targetId = target.Player().id](int32_t status) {
        DBG::Log("[SPY]: SpyReportUtils.WorldWarSpy -> callback -> ServerLoadData: [status_code: {0}]", status);
        // The reload follows even a failed request, so the window can still show a report that the
        // war data holds. Only status 0 counts as success.
        WorldWarMgr::ServerLoadData([targetId, status] { OnWarReloaded(targetId, status == 0); });
    });
}

void SpyReportUtils::OnWarReloaded(int32_t targetId, bool hasSpied) {
    const WorldWarDotData* target = WorldWarMgr::GetDot(targetId);
    const SpyData* report = target ? target->spyData.get() : nullptr;
    if (report)
        DBG::Log("[SPY]: SpyReportUtils.WorldWarSpy -> ServerLoadData -> callback: [target: {0}, spyLevel: {1}]",
                 targetId, report->spyLevel);
    else
        DBG::Log("[SPY]: SpyReportUtils.WorldWarSpy -> ServerLoadData -> callback: spyData is null: [target: {0}]",
                 targetId);
    // After a failure the flag stays as it was, so a report that was due for renewal is requested
    // again at the next click.
    if (hasSpied) ShouldRequestNewSpyData = false;
    // Two answers from the server have passed since the click, and the player may have left the
    // war by now. The report can be null here.
    if (target && WinMgr::IsWorldWarActive()) WinMgr::ShowSpyWin(report, target->Player().name);
}

void SpyReportUtils::UpdateSpyButton(const WorldWarDotData* target, engine::Button& button) {
    const WorldWarState state = WorldWarMgr::GetState();
    // On other days the button keeps the state it had.
    if (!target || (state != WorldWarState::PLANNING_DAY && state != WorldWarState::BATTLE_DAY)) return;
    button.Object().SetActive(!target->IsGoodGuy());
    // Enabled in just the cases in which OnSpyClicked would show or request a report instead of
    // refusing.
    Util::EnableButton(&button, !target->IsGoodGuy() &&
                                    (target->spyData || (WorldWarMgr::DoesTargetMatchMyRank(*target) && HasSpyTech())));
}

void SpyReportUtils::ShowReadOnlyView(const std::string& playerName, const SpyData& report, TagEnum source) {
    switch (source) {
        case TagEnum::library:
            return WinMgr::ShowLibraryWinReadOnly(report.libraryLevel, report.researchedTechs, playerName);
        case TagEnum::university: {
            MasterySkills skills;
            // The report has only ids and levels, so the entries for the window are built here,
            // apart from the player's own skills.
            for (const auto& [id, level] : report.masterySkillData) skills.Set(id, MasterySkillInfo(id)).level = level;
            return WinMgr::ShowMasteryWinReadOnly(report.universityLevel, skills, playerName);
        }
        case TagEnum::museum:
            return WinMgr::ShowMuseumWinReadOnly(report.museumLevel, report.activeArtifacts, report.bonusArtifacts,
                                                 playerName);
        default:
            return DBG::Log("Opened report for invalid source: {0}", ToText(source));
    }
}

// Counts the ids that contain "_05" in any place. Four techs of which one has it give 1.
int32_t SpyReportUtils::GetCompletedBooks(const std::set<std::string>& techs) {
    return static_cast<int32_t>(
        std::ranges::count_if(techs, [](const std::string& id) { return id.find("_05") != std::string::npos; }));
}

int32_t SpyReportUtils::GetCompletedMasterySkillLevels(const SmallerDictionary<int32_t, int32_t>& skills) {
    // The levels come from a report and aren't checked, so they are added up as double. Two levels
    // of 2,000,000,000 would overflow an int32_t, but here they reach 4,000,000,000 and are
    // brought into range at the end.
    double sum = 0;
    for (const auto& [id, level] : skills) sum += level;
    return engine::SaturatingCast(sum);
}

// Of the first bookcase, which is the one that a report shows.
std::pair<int32_t, int32_t> SpyReportUtils::GetLibraryProgress(const std::set<std::string>& techs) {
    const LibraryTreeConfig* bookcase = LibraryConfig::Current().GetById(0);
    // Without the bookcase the result is 0 of 0, so a caller that divides must expect a total of
    // zero.
    return bookcase ? bookcase->GetLibraryTreeProgress(techs) : std::pair(0, 0);
}

// The counterpart of GetCompletedMasterySkillLevels, taken from the config. Levels 3 and 2 in two
// skills with a maximum of 5 are progress of 5 out of 10.
int32_t SpyReportUtils::GetMaxMasterySkillLevels() {
    int32_t levels = 0;
    for (const auto& [id, skill] : Main::gameConfig().masterySkills) levels += skill->maxLevel;
    return levels;
}

// Only the exhibits of the war wing count, and without a config the result is 0.
int32_t SpyReportUtils::GetTotalNumArtifactExhibits() {
    const auto& config = Main::gameConfig().museumExhibitionsConfig;
    int32_t count = 0;
    if (config)
        for (const auto& [category, exhibition] : config->GetAllExhibitsForWing(MuseumWing::WAR))
            count += config->GetNumExhibits(category, MuseumWing::WAR);
    return count;
}

}  // namespace game
