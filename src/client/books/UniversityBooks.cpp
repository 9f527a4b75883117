/*
 * Follows each mastery skill from one note to the next and expects the price of a study that was
 * begun, the time of one that was finished, the refund of one that was stopped and the experience
 * for levels that were given. The skills come from the game config, so one the player has never
 * studied is noted too, at level 0.
 */
#include "app/Main.h"
#include "client/books/BookRows.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"
#include "progression/university/MasteryData.h"
#include "progression/university/MasterySkillConfig.h"

namespace client {
namespace {

using game::MasterySkillConfig;
using game::TagEnum;

std::string StudyNote(const char* what, int32_t id) {
    return what + std::to_string(id);
}

void NoteStudies(BookNotes& notes) {
    const game::MasteryData& masteries = game::Main::pm()->sm.Masteries();
    for (const auto& [id, skill] : game::Main::gameConfig().masterySkills) {
        const game::MasterySkillInfo* info = masteries.GetSkillData().Find(id);
        const int32_t level = info ? info->level : 0;
        notes[StudyNote("studyLevel", id)] = level;
        notes[StudyNote("studyGiven", id)] = info ? info->oldLevel : 0;
        // Price and time belong to the level after the present one, as that is what a study begun
        // after this note would cost.
        notes[StudyNote("studyPrice", id)] = skill->GetLevelCostAmount(level + 1);
        notes[StudyNote("studyRuns", id)] = masteries.IsResearching(id);
        // A running study has only its rest to go. For an idle one the full time is noted, in case
        // it is begun and finished before the next note.
        notes[StudyNote("studyTime", id)] = masteries.IsResearching(id)
                                                ? masteries.GetResearchTimeLeft(*skill)
                                                : skill->GetLevelResearchTimeWithBonus(*game::Main::pm(), level + 1);
    }
}

void AccountForStudies(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    for (const auto& [id, skill] : game::Main::gameConfig().masterySkills) {
        const auto change = [&, id = id](const char* what) {
            return now.Get(StudyNote(what, id)) - before.Get(StudyNote(what, id));
        };
        const double price = before.Get(StudyNote("studyPrice", id));
        const bool ran = before.Get(StudyNote("studyRuns", id)) > 0, hasRisen = change("studyLevel") > 0;
        // A study that ran before has been paid for already. One that rose without having been
        // seen running was begun and finished in between.
        if (!ran && (hasRisen || change("studyRuns") > 0)) ledger.Expect(skill->GetCostType(), -price);
        if (hasRisen) ledger.ExpectFinished(before.Get(StudyNote("studyTime", id)));
        if (ran && !hasRisen && change("studyRuns") < 0) ledger.Expect(skill->GetCostType(), 0, price);
        const auto given = static_cast<int32_t>(before.Get(StudyNote("studyGiven", id)));
        // Each level has its own reward: from 2 to 4 the rewards of levels 3 and 4 are expected.
        for (int32_t level = given + 1; level <= given + static_cast<int32_t>(change("studyGiven")); ++level)
            ledger.Expect(TagEnum::XP, skill->GetLevelXPReward(level));
    }
}

const BookRows UNIVERSITY_ROWS = {{NoteStudies, AccountForStudies}};

}  // namespace
}  // namespace client
