/*
 * Holds the laws of one player's alliance by slot, where an empty slot means a locked law, and
 * turns changes into events and stat bonuses. Server records pass through LoadLaws and LoadLaw,
 * and local changes through SetProgressForLawInternal; both end in NotifyOnProgressUpdate, which
 * reloads the bonuses when a level changes. A first sync overwrites the state without events and
 * computes the bonuses once at its end. The battle methods swap in a whole set of laws with
 * neither events nor bonuses, so LoadNonPersistentLawBonuses has to be called separately after
 * them.
 */
#include "social/laws/AllianceResearchModel.h"

#include "app/Main.h"
#include "config/settings/AllianceSettings.h"
#include "core/io/JsonValue.h"
#include "core/io/RVGUtil.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "social/alliance/AllianceEvents.h"
#include "social/laws/AllianceLawConfig.h"
#include "social/laws/AllianceLawMgr.h"

namespace game {
namespace {

const AllianceLawConfig& ConfigOfLaw(AllianceLaw law) {
    return AllianceLawDataConfig::Current().GetLawConfig(law);
}

// NONE, and a line in the log, for a law that this version doesn't know. Records without a law say nothing.
AllianceLaw ReadLawId(const JsonValue& record) {
    const std::string id = record["id"].ToText();
    if (id.empty()) return AllianceLaw::NONE;
    const AllianceLaw law = RVGUtil::ParseEnumDefault(id, AllianceLaw::NONE);
    if (IsLaw(law)) return law;
    DBG::Log("[ALLIANCE] Unable to parse law ID sent from server: {0}", DBG::WARN, DBG::Player, id);
    return AllianceLaw::NONE;
}

// Unlike ReadLawId this logs nothing: a value that is no text, or a name that isn't known, reads
// as NONE, which means that no law is highlighted.
AllianceLaw ReadHighlight(const JsonValue& value) {
    const std::string* name = value.AsText();
    const AllianceLaw law = name ? RVGUtil::ParseEnumDefault(*name, AllianceLaw::NONE) : AllianceLaw::NONE;
    return IsLaw(law) ? law : AllianceLaw::NONE;
}

}  // namespace

void AllianceLawModel::LoadData(const JsonValue& data, bool isFirstSync) {
    if (!data.IsMap())
        return DBG::Log("[ALLIANCE] Failed to load alliance law model: data was null.", DBG::ERROR, DBG::Player);
    // Negative points count as 0. With 120 points held, a later sync that brings 100 leaves 120
    // and one that brings 150 raises it, while a first sync takes either number as it is.
    const int32_t progress = std::max(0, data["progress"].ToInt());
    if (isFirstSync || progress > Progress) Progress = progress;
}

JsonValue AllianceLawModel::GetDataForReplay() const {
    return JsonValue::MakeMap({{"progress", Progress}});
}

std::optional<AllianceLawModels> AllianceResearchModel::GetManyFromServer(const JsonValue& lawsArray) {
    if (!lawsArray.IsList()) return {};
    AllianceLawModels laws;
    // If a law has two records, the last one wins, because emplace starts it again at 0 points. A
    // list without usable records gives an array of locked laws, which callers can tell from the
    // empty optional for a value that is no list.
    for (const JsonValue& record : lawsArray.Items())
        if (const AllianceLaw law = ReadLawId(record); IsLaw(law))
            laws[static_cast<size_t>(law)].emplace().LoadData(record, false);
    return laws;
}

int32_t AllianceResearchModel::GetAllianceLawLevel(const AllianceLawModel* lawModel, AllianceLaw law) {
    return lawModel ? ConfigOfLaw(law).GetLevelBasedOnTotalPoints(lawModel->Progress) : -1;
}

// IsLaw has to be asked first, because it keeps NONE from being used as an index.
AllianceLawModel* AllianceResearchModel::FindLaw(AllianceLaw law) {
    return IsLaw(law) && Laws[static_cast<size_t>(law)] ? &*Laws[static_cast<size_t>(law)] : nullptr;
}

// The cast keeps the lookup in one place. FindLaw itself changes nothing, and the result is handed
// out as const again.
const AllianceLawModel* AllianceResearchModel::GetLawModel(AllianceLaw law) const {
    return const_cast<AllianceResearchModel*>(this)->FindLaw(law);
}

// --- changes

bool AllianceResearchModel::SetProgressForLaw(AllianceLaw lawId, int32_t newProgress) {
    AllianceLawModel* model = FindLaw(lawId);
    if (!model) {
        DBG::Log("[ALLIANCE] Attempted to set progress for law {0}, but law is locked.", DBG::WARN, DBG::Player, lawId);
        return false;
    }
    // Unlike a later sync, this can also lower the points. An equal number raises no event and
    // returns false.
    return newProgress != model->Progress && SetProgressForLawInternal(lawId, *model, newProgress);
}

// A negative amount takes points back.
void AllianceResearchModel::IncrementProgressForLaw(AllianceLaw lawId, int32_t incrAmount) {
    if (incrAmount == 0) return;
    if (AllianceLawModel* model = FindLaw(lawId))
        SetProgressForLawInternal(lawId, *model, model->Progress + incrAmount);
    else
        DBG::Log("[ALLIANCE] Attempted to update progress for law {0}, but law is locked.", DBG::WARN, DBG::Player,
                 lawId);
}

bool AllianceResearchModel::SetProgressForLawInternal(AllianceLaw lawId, AllianceLawModel& model, int32_t newProgress) {
    // The new points are stored before anything is notified, because the bonuses and the listeners
    // read them from the model.
    const int32_t oldProgress = std::exchange(model.Progress, newProgress);
    return NotifyOnProgressUpdate(lawId, oldProgress, newProgress);
}

// Points beyond a law's highest level change nothing that anybody sees.
bool AllianceResearchModel::NotifyOnProgressUpdate(AllianceLaw lawId, int32_t oldProgress, int32_t newProgress) {
    const AllianceLawConfig& config = ConfigOfLaw(lawId);
    LawProgressEventArgs args{.LawId = lawId, .BranchId = config.BranchId, .Progress = {oldProgress, newProgress}};
    if (oldProgress >= 1) {
        args.Level.OldValue = config.GetLevelBasedOnTotalPoints(oldProgress, args.IsMaxLevel.OldValue);
        // A law that already was at its highest level and gains points stops here, without events.
        // A loss goes on, since it can bring the level down.
        if (args.IsMaxLevel.OldValue && newProgress >= oldProgress) return false;
    }
    args.Level.NewValue = config.GetLevelBasedOnTotalPoints(newProgress, args.IsMaxLevel.NewValue);
    // The bonuses come before the events, so that listeners already find the new stats.
    if (args.Level.HasChanged()) LoadNonPersistentLawBonuses();
    LawProgressUpdated(args);
    if (args.Level.HasChanged()) LawLevelUpdated(args);
    // Only the home player's model raises this game-wide event; the models of other players keep
    // to their own events.
    if (&m_pm == Main::pm()) AllianceEvents::LawLevelUpdated(lawId, args.Level.HasChanged());
    return args.Level.HasChanged();
}

const AllianceLawModel& AllianceResearchModel::UnlockLaw(AllianceLaw lawId) {
    if (const AllianceLawModel* model = FindLaw(lawId)) {
        DBG::Log("[ALLIANCE] Attempted to unlock law {0}, but it is already unlocked.", DBG::INFO, DBG::Player, lawId);
        return *model;
    }
    // The new law starts at 0 points. An id past the array's end, which FindLaw reports like a
    // locked law, makes at() throw instead of writing out of bounds.
    auto& model = Laws.at(static_cast<size_t>(lawId)).emplace();
    LawLockUpdated({lawId, false});
    return model;
}

void AllianceResearchModel::LockLaw(AllianceLaw lawId) {
    if (!FindLaw(lawId))
        return DBG::Log("[ALLIANCE] Attempted to lock law {0}, but it is already locked.", DBG::INFO, DBG::Player,
                        lawId);
    // The points are lost with the slot: a later UnlockLaw starts at 0 again, and pointers from
    // GetLawModel to this law are no longer valid.
    Laws[static_cast<size_t>(lawId)].reset();
    LawLockUpdated({lawId, true});
}

void AllianceResearchModel::SetHighlightedLaw(AllianceLaw lawId) {
    if (lawId == HighlightedLaw) return;
    // Braces evaluate from left to right, so the old law is taken out and the new one stored
    // before the event is raised.
    HighlightedLawUpdated({{std::exchange(HighlightedLaw, lawId), lawId}});
}

// Raises no events and leaves the bonuses in place; those go with RemoveNonPersistentLawBonuses.
void AllianceResearchModel::Clear() {
    Laws = {};
    HighlightedLaw = AllianceLaw::NONE;
}

// --- the server

void AllianceResearchModel::Load(const JsonValue& dict, bool isFirstSync) {
    // Both keys are optional. What the data doesn't mention stays as it is.
    if (dict.Has("laws")) LoadLaws(dict["laws"], isFirstSync);
    if (!dict.Has("highlighted")) return;
    const AllianceLaw highlighted = ReadHighlight(dict["highlighted"]);
    isFirstSync ? void(HighlightedLaw = highlighted) : SetHighlightedLaw(highlighted);
}

void AllianceResearchModel::LoadLaws(const JsonValue& lawData, bool isFirstSync) {
    if (!lawData.IsList())
        return DBG::Log("[ALLIANCE] Failed to populate alliance laws: array was null.", DBG::ERROR, DBG::Player);
    // Only a first sync drops laws that the list doesn't name. Later records can unlock a law or
    // raise it, but a law missing from the list stays unlocked.
    if (isFirstSync) Laws = {};
    for (const JsonValue& record : lawData.Items()) LoadLaw(record, isFirstSync);
    if (isFirstSync) LoadNonPersistentLawBonuses();  // the city may stand already
}

void AllianceResearchModel::LoadLaw(const JsonValue& record, bool isFirstSync) {
    const AllianceLaw law = ReadLawId(record);
    if (!IsLaw(law) || ConfigOfLaw(law).IsNull()) return;
    if (!FindLaw(law)) {
        if (isFirstSync)
            Laws[static_cast<size_t>(law)].emplace();
        else
            UnlockLaw(law);
    }
    AllianceLawModel& model = *FindLaw(law);
    // Read after a possible unlock: a law that arrives with 50 points in a later sync first raises
    // its lock event, then reports progress from 0 to 50.
    const int32_t before = model.Progress;
    model.LoadData(record, isFirstSync);
    if (!isFirstSync && model.Progress != before) NotifyOnProgressUpdate(law, before, model.Progress);
}

// --- battles

JsonValue AllianceResearchModel::GetLawDataForReplay() const {
    JsonValue laws = JsonValue::MakeList();
    // A locked law still takes its place as an empty value, because LoadLawsForReplay finds each
    // law by its position alone.
    for (const auto& law : Laws) laws.Append(law ? law->GetDataForReplay() : JsonValue());
    return laws;
}

void AllianceResearchModel::LoadLawsForReplay(const JsonValue& lawData) {
    if (!lawData.IsList() || !GlobalVars::EnableAllianceLaws) return;
    Laws = {};
    const auto& records = lawData.Items();
    // A shorter list is accepted and leaves the remaining laws locked. A longer one can't be
    // matched to the laws, so all of them stay locked.
    if (records.size() > Laws.size())
        return DBG::Log("Invalid replay law data length! Laws length was {0} but replay laws were length {1}",
                        DBG::ERROR, DBG::Player, Laws.size(), records.size());
    for (size_t i = 0; i < records.size(); ++i)
        if (records[i].IsMap()) Laws[i].emplace().LoadData(records[i], true);
}

void AllianceResearchModel::PrepLawsForBattle(const AllianceLawModels& laws) {
    if (GlobalVars::EnableAllianceLaws) Laws = laws;
}

// --- bonuses

void AllianceResearchModel::LoadNonPersistentLawBonuses() {
    if (!GlobalVars::EnableAllianceLaws || !AllianceLawMgr::HasBuiltParliament(&m_pm)) return;
    // The sum is built anew from all unlocked laws rather than adjusted by the last change.
    // Effects of the same type from several laws are added up in one entry.
    AddedStats::Amounts bonuses;
    for (const AllianceLaw law : EachOf<AllianceLaw>())
        if (const AllianceLawModel* model = GetLawModel(law))
            for (const BoostEffectConfig& effect :
                 ConfigOfLaw(law).GetCumulativeLevelEffects(GetAllianceLawLevel(model, law)))
                bonuses.GetOrAdd(effect.type) += effect.amount;
    m_bonuses.Set(m_pm, bonuses);
}

void AllianceResearchModel::RemoveNonPersistentLawBonuses() {
    m_bonuses.Set(m_pm, {});
}

}  // namespace game
