/*
 * Fills the single label of a small panel with a text chosen by a tag: help for an object, the
 * citizens' jobs, the player's standing or a general explanation. SetLabelTag is the entry that
 * remembers the tag. Just the list of jobs changes while it shows, so FixedUpdate builds it again
 * and again; the other texts are written once.
 */
#include "ui/info/DetailsWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/UtilEncoding.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Label.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/buildings/Age.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

const engine::TemplateComponent<DetailsWinController> s_detailsWin("DetailsWinController");

// A job without a time keeps timeLeft at 0, which sorts it ahead of jobs that still have time to
// run.
struct JobLine {
    double timeLeft = 0;
    bool hasTime = true;
    std::string text;
};

JobLine DescribeJob(const EntityController& job, size_t workers) {
    JobLine line;
    const bool isHunt = job.HasTag(TagEnum::huntable);
    // A hunt has a time to show only once the harvesting has begun; other jobs have one from the
    // start.
    line.hasTime = !isHunt || job.GetJobType() == "HARVESTING";
    if (line.hasTime) line.timeLeft = isHunt ? job.GetHarvestTimeLeft() : job.GetJobTimeLeft();
    // A job named "Farm" with 3 workers reads "Farm (3)", followed by " - " and the time if it has
    // one.
    line.text = job.GetDisplayName() + " (" + std::to_string(workers) + ")";
    if (line.hasTime) line.text += " - " + UIMarkup::GetTimeString(line.timeLeft);
    return line;
}

// Names come from players: they show as they are and don't become markup.
std::string ShowPlayersText(const std::string& text) {
    // Unescaping comes first so that a name which is already escaped isn't escaped twice.
    return UIMarkup::Escape(Util::TotallyUnEscape(text));
}

}  // namespace

void DetailsWinController::SetLabelTag(TagEnum tag) {
    // Stops the updates of an earlier list of jobs; SetCitizens turns them on again if the new tag
    // asks for it.
    shouldUpdate = false;
    containerTag = tag;
    if (tag == TagEnum::InfoWin)
        SetObject();
    else if (tag == TagEnum::BuildersWin)
        SetCitizens();
    else if (tag == TagEnum::XPWin)
        SetPlayer();
    else
        SetDefaultInfo(tag);
}

void DetailsWinController::SetDefaultInfo(TagEnum tag) {
    // The tag's own name serves as the key of the text.
    detailsLabel->SetText(FlavorTextMgr::GetWithLoc(ToText(tag)));
}

void DetailsWinController::SetObject() {
    detailsLabel->SetText(FlavorTextMgr::GetWithLoc(WinMgr::GetMoreInfoKey()));
}

// The citizens' jobs, sorted by their end time.
void DetailsWinController::SetCitizens() {
    std::vector<JobLine> lines;
    for (const auto& [job, workers] : CitizenManager::GetCitizenConsumerJobs())
        if (job) lines.push_back(DescribeJob(*job, workers.size()));
    // A stable sort keeps jobs with equal times in the order in which they were collected, so they
    // don't trade places through the sorting.
    std::stable_sort(lines.begin(), lines.end(),
                     [](const JobLine& a, const JobLine& b) { return a.timeLeft < b.timeLeft; });
    std::string text;
    // The line break goes before each line but the first, so the text doesn't end with an empty
    // line.
    for (const JobLine& line : lines) text += (text.empty() ? "" : "\n") + line.text;
    detailsLabel->SetText(lines.empty() ? MiscMessageMgr::GetWithLoc("hud_citizens_help") : text);
    // Set even when nobody works and the help text shows, so that a job that starts later appears
    // by itself.
    shouldUpdate = true;
}

void DetailsWinController::SetPlayer() {
    const PlayerModel* player = Main::pm();
    // Without a player the label keeps the text it had.
    if (!player) return;
    std::string text = ShowPlayersText(player->GetShownName());
    if (const std::string alliance = player->GetAllianceName(); !alliance.empty())
        text += " - " + ShowPlayersText(alliance);
    text += "\n";
    // DEFAULT means that no nation is chosen; the line then begins with the age.
    if (player->GetNation() != TagEnum::DEFAULT) text += NationConfig::GetDisplayName(player->GetNation()) + " - ";
    text += Age::GetAgeName(player->GetAge()) + "\n" + MiscMessageMgr::GetWithLoc("action_sub_level") + ": " +
            std::to_string(player->GetLevel()) + "\n" + MiscMessageMgr::GetWithLoc("xp_to_next_level") + ": " +
            NumericFormatter::ToDelimitedString(player->GetXPTowardsNextLevel()) + " / " +
            NumericFormatter::ToDelimitedString(player->GetXPForNextLevel());
    detailsLabel->SetText(text);
}

void DetailsWinController::FixedUpdate() {
    // The flag alone isn't enough: SetCitizens can be called directly and sets it under another
    // tag. The whole list is rebuilt, so new and finished jobs are taken into account, too.
    if (shouldUpdate && containerTag == TagEnum::BuildersWin) SetCitizens();
}

}  // namespace game
