/*
 * Keeps a snapshot of the alliance's laws in the local data, tied to the alliance's id. Load has
 * to run before ResetIfDataMismatch: until then NoKnownData is true, and the stored snapshot would
 * be replaced by the current state. Each update that changes something writes the whole snapshot
 * again through QueueSave.
 */
#include "social/laws/LastKnownLaws.h"

#include "app/Main.h"
#include "app/MainContext.h"
#include "core/io/LocalData.h"
#include "player/PlayerModel.h"
#include "social/alliance/AllianceModel.h"

namespace game {
namespace {

// Without a player or an alliance this is -1, the same as the default of LastKnownAllianceId, so
// the two match.
int32_t GetLoadedAllianceId() {
    const Clan2* alliance = Main::pm() ? Main::pm()->Alliance() : nullptr;
    return alliance ? alliance->clanId : -1;
}

}  // namespace

void LastKnownLaws::Reset() {
    *this = {};
    // Has to follow the assignment, which sets the id back to -1.
    LastKnownAllianceId = GetLoadedAllianceId();
}

void LastKnownLaws::Load() {
    const auto& local = Main::Context().localData;
    NoKnownData = !local || !local->AllianceResearch_LastKnownAllianceData;
    if (NoKnownData) return;
    const LastKnownAllianceLawData& stored = *local->AllianceResearch_LastKnownAllianceData;
    LastKnownAllianceId = stored.LastKnownAllianceId;
    if (const AllianceLaw highlighted{stored.LastKnownHighlightedLaw}; IsLaw(highlighted))
        LastKnownHighlightedLaw = highlighted;
    // A list with more laws than the array can't be matched by position. The id and the
    // highlighted law read above are kept.
    if (stored.LastKnownLaws.size() > Laws.size()) return;
    for (size_t i = 0; i < stored.LastKnownLaws.size(); ++i) {
        Laws[i].reset();
        if (stored.LastKnownLaws[i].IsMap()) Laws[i].emplace().LoadData(stored.LastKnownLaws[i], true);
    }
}

const AllianceLawModel* LastKnownLaws::GetLastKnownLawData(AllianceLaw law) const {
    return IsLaw(law) && Laws[static_cast<size_t>(law)] ? &*Laws[static_cast<size_t>(law)] : nullptr;
}

void LastKnownLaws::UpdateLastKnownLawData(AllianceLaw law, const AllianceLawModel* model) {
    if (!IsLaw(law)) return;
    auto& known = Laws[static_cast<size_t>(law)];
    // Nothing is saved if the law was and is locked, or has the same points as before. The points
    // are compared only when both sides exist, so neither pointer is followed in vain.
    if (known.has_value() == (model != nullptr) && (!model || model->Progress == known->Progress)) return;
    known = model ? std::optional(*model) : std::nullopt;
    QueueSave();
}

void LastKnownLaws::UpdateLastKnownHighlighted(AllianceLaw law) {
    if (law == LastKnownHighlightedLaw) return;
    LastKnownHighlightedLaw = law;
    QueueSave();
}

void LastKnownLaws::SaveAllCurrentData() {
    for (const AllianceLaw law : EachOf<AllianceLaw>())
        UpdateLastKnownLawData(law, Main::pm()->am.ResearchData.GetLawModel(law));
    NoKnownData = false;
}

void LastKnownLaws::ResetIfDataMismatch() {
    if (LastKnownAllianceId == GetLoadedAllianceId() && !NoKnownData) return;
    Reset();
    SaveAllCurrentData();
}

void LastKnownLaws::QueueSave() const {
    const auto& local = Main::Context().localData;
    if (!local) return;
    LastKnownAllianceLawData stored;
    stored.LastKnownAllianceId = LastKnownAllianceId;
    stored.LastKnownHighlightedLaw = static_cast<int16_t>(LastKnownHighlightedLaw);
    // Locked laws keep the default entry, which is no map, so Load leaves them empty.
    for (size_t i = 0; i < Laws.size(); ++i)
        if (Laws[i]) stored.LastKnownLaws[i] = Laws[i]->GetDataForReplay();
    stored.NoKnownData = NoKnownData;
    local->AllianceResearch_LastKnownAllianceData = std::move(stored);
    local->QueueSave();
}

}  // namespace game
