/*
 * Keeps a player's artifacts in two lists of shared pointers, the inventory and the exhibits, and
 * answers queries with filtered copies of them. LoadData rebuilds both lists from a record,
 * reusing the objects already known, while the Add, Remove and Move methods change them one
 * artifact at a time. Going in or out of the exhibits through these methods also adds or takes
 * back the owner's bonuses. The ids in the bonus exhibits form a separate index, which has to be
 * updated along with the lists. FixedUpdate ends upgrades that are about to run out.
 */
#include "progression/museum/MuseumData.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/session/BattleMgr.h"
#include "core/io/RVGUtil.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "core/log/UtilSplunk.h"
#include "player/PlayerModel.h"
#include "progression/museum/ArtifactRequests.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/upgrades/UpgradeHelper.h"

// The record of a museum, and moving artifacts within it.
namespace game {
namespace {

// Compares addresses, not ids: another object with the same id counts as a different artifact.
bool IsIn(const MuseumData::Artifacts& list, const Artifact& artifact) {
    return std::ranges::find(list, &artifact, &ArtifactPtr::get) != list.end();
}

// ALL matches anything, so the two tests are independent: a given category with region ALL filters
// by category alone.
bool Fits(const Artifact& artifact, ArtifactCategory category, ArtifactRegion region) {
    return (category == ArtifactCategory::ALL || artifact.category == category) &&
           (region == ArtifactRegion::ALL || artifact.region == region);
}

// Returns a new list in the same order that shares the artifacts themselves. Callers may therefore
// change the member lists while they walk through the result, but a change to an artifact shows
// everywhere.
template <class Test>
MuseumData::Artifacts Choose(const MuseumData::Artifacts& list, const Test& test) {
    MuseumData::Artifacts chosen;
    std::ranges::copy_if(list, std::back_inserter(chosen),
                         [&](const ArtifactPtr& artifact) { return test(*artifact); });
    return chosen;
}

// Entries that aren't integers are dropped, so the result can be shorter than the list and
// positions needn't match.
std::vector<int32_t> ReadIds(const JsonValue& list) {
    std::vector<int32_t> ids;
    for (const JsonValue& id : list.Items())
        if (id.IsInteger()) ids.push_back(id.ToInt());
    return ids;
}

}  // namespace

MuseumData::MuseumData(PlayerModel& owner) : m_owner(owner), m_dayOnLogin(Main::GetUnwarpedDateTime()) {}

// --- records

bool MuseumData::LoadData(const JsonValue& record) {
    // These checks come before any assignment, so that a refused record leaves everything
    // untouched. The other keys read below are optional.
    for (const char* key : {"invCap", "lastHarvest", "artInv", "artAct"}) {
        if (record.Has(key)) continue;
        DBG::Log("The museum's record lacks \"{0}\"", DBG::ERROR, DBG::Main, key);
        return false;
    }
    // Updates known artifacts in place, as windows hold pointers to them.
    const auto read = [this](const JsonValue& texts) {
        Artifacts artifacts;
        for (const JsonValue& text : texts.Items()) {
            const ArtifactPtr fresh = Artifact::GetFromText(text);
            if (!fresh) continue;
            const ArtifactPtr known = FindArtifact(fresh->id);
            // The same id with another creation time is a different artifact, so it gets its own
            // object instead of overwriting the old one.
            if (!known || known->createTimeSeconds != fresh->createTimeSeconds) {
                artifacts.push_back(fresh);
                continue;
            }
            // The copy below replaces all fields. This flag belongs to a request that is still
            // running here, so it is saved and put back; otherwise FixedUpdate could finish an
            // upgrade while its speed-up is pending.
            const bool isSpeedingUp = known->m_speedUpInFlight;
            *known = *fresh;
            known->m_speedUpInFlight = isSpeedingUp;
            artifacts.push_back(known);
        }
        return artifacts;
    };
    // Both lists are read before either member is replaced, as FindArtifact searches the old ones.
    // If the inventory were stored first, an artifact that has just moved from there to the
    // exhibits would no longer be found and would lose its object.
    Artifacts inventory = read(record["artInv"]), active = read(record["artAct"]);
    m_artifactInventory = std::move(inventory);
    m_artifactsActive = std::move(active);
    // The current value is the fallback here and for the two purchase times below.
    m_artifactInventoryCap = record["invCap"].ToInt(m_artifactInventoryCap);
    m_lastMuseumHarvestTime = record["lastHarvest"].ToDouble();
    m_lastPurchasedDailyArtifactTime = record["lastDailyArt"].ToDouble(m_lastPurchasedDailyArtifactTime);
    m_lastPurchasedDailyCurrencyTime = record["lastDailyCurr"].ToDouble(m_lastPurchasedDailyCurrencyTime);
    m_upgradedArtifactIds = ReadIds(record["upgradedArt"]);
    // Cleared first, so that an exhibition absent from the record doesn't keep its old ids.
    m_bonusArtifacts.Clear();
    for (const auto& [name, ids] : record["artBon"].Entries()) {
        // MAX_VALUE stands for a name that can't be parsed. Such an entry is logged and skipped,
        // while one of a disabled category is skipped silently.
        const auto category = RVGUtil::ParseEnumDefault(name, ArtifactCategory::MAX_VALUE);
        if (category == ArtifactCategory::MAX_VALUE)
            DBG::Log("\"{0}\" is no exhibition", DBG::WARN, DBG::Main, name);
        else if (!MuseumUtils::IsExhibitCategoryDisabled(category))
            m_bonusArtifacts.Set(category, ReadIds(ids));
    }
    WinMgr::RefreshArtifactInventoryWin();
    return true;
}

void MuseumData::LoadDailyData(const JsonValue& record) {
    // Without the key the present daily artifact stays. With the key it is replaced, by null if
    // the text yields no artifact.
    if (!record.Has("dArtifact")) return;
    m_dailyArtifact = Artifact::GetFromText(record["dArtifact"]);
    if (m_dailyArtifact) m_dailyArtifact->isDaily = true;
}

// The result refers to m_battleCopy, which the next call overwrites; copy it to keep it longer. It
// holds one wing: that of war in a world war, otherwise that of peace.
const JsonValue& MuseumData::GetSaveData() {
    JsonValue artifacts = JsonValue::MakeMap();
    const MuseumWing wing = BattleMgr::IsWorldWar() ? MuseumWing::WAR : MuseumWing::PEACE;
    for (const ArtifactPtr& artifact : GetActiveArtifacts(wing, ArtifactCategory::ALL, ArtifactRegion::ALL)) {
        const Artifact::Packed packed = artifact->GetSaveData();
        artifacts.Set(std::to_string(artifact->id), JsonValue::List(packed.begin(), packed.end()));
    }
    m_battleCopy = JsonValue::MakeMap({{"artifacts", std::move(artifacts)}});
    return m_battleCopy;
}

// Replaces the exhibits and leaves the inventory alone. The artifacts go straight into the list,
// not through AddArtifactToActive, so no bonuses are applied here.
void MuseumData::LoadDataForReplay(const JsonValue& record) {
    m_artifactsActive.clear();
    for (const auto& [id, packed] : record["artifacts"].Entries())
        if (const ArtifactPtr artifact = Artifact::GetFromPacked(ReadIds(packed)))
            m_artifactsActive.push_back(artifact);
}

// --- lists

MuseumData::Artifacts MuseumData::GetActiveArtifacts(MuseumWing wing, ArtifactCategory category,
                                                     ArtifactRegion region) const {
    if (wing == MuseumWing::ALL && category == ArtifactCategory::ALL && region == ArtifactRegion::ALL)
        return m_artifactsActive;
    return Choose(m_artifactsActive, [&](const Artifact& artifact) {
        return artifact.Wing() == wing && Fits(artifact, category, region);
    });
}

MuseumData::Artifacts MuseumData::GetArtifactInventory(ArtifactCategory category, ArtifactRegion region,
                                                       MuseumWing wing) const {
    if (category == ArtifactCategory::ALL && region == ArtifactRegion::ALL) return m_artifactInventory;
    return Choose(m_artifactInventory, [&](const Artifact& artifact) {
        return artifact.Wing() == wing && Fits(artifact, category, region);
    });
}

MuseumData::Artifacts MuseumData::GetAssignableArtifacts(MuseumWing wing, ArtifactCategory exhibitCategory,
                                                         ArtifactRegion region) const {
    // The category isn't compared directly, since the exhibit's type decides which categories it
    // takes. Fits therefore gets ALL and checks the region alone.
    return Choose(m_artifactInventory, [&](const Artifact& artifact) {
        return artifact.Wing() == wing && Fits(artifact, ArtifactCategory::ALL, region) &&
               MuseumUtils::IsArtifactAssignableToExhibitType(artifact.category, exhibitCategory);
    });
}

// Searches the inventory alone, so an exhibited artifact has to be unassigned before it can be
// broken down.
MuseumData::Artifacts MuseumData::GetBreakableArtifacts(ArtifactCategory category, ArtifactRegion region) const {
    return Choose(m_artifactInventory, [&](const Artifact& artifact) {
        return Fits(artifact, category, region) && !artifact.IsUpgrading();
    });
}

MuseumData::Artifacts MuseumData::GetUpgradingArtifacts() const {
    return Choose(m_artifactInventory, [](const Artifact& artifact) { return artifact.IsUpgrading(); });
}

MuseumData::Artifacts MuseumData::GetOwnedArtifacts() const {
    Artifacts owned = m_artifactInventory;
    owned.insert(owned.end(), m_artifactsActive.begin(), m_artifactsActive.end());
    return owned;
}

// Gives null for an unknown id. The daily artifact is in neither list until it is added to the
// inventory, so it isn't found before that.
ArtifactPtr MuseumData::FindArtifact(int32_t id) const {
    for (const Artifacts* list : {&m_artifactInventory, &m_artifactsActive})
        for (const ArtifactPtr& artifact : *list)
            if (artifact->id == id) return artifact;
    return nullptr;
}

bool MuseumData::IsArtifactActive(const Artifact& artifact) const {
    return IsIn(m_artifactsActive, artifact);
}

// --- moving

void MuseumData::AddArtifactToInventory(const ArtifactPtr& artifact) {
    if (IsIn(m_artifactInventory, *artifact))
        return Util::ForceSplunkLog("[ERROR] Tried to add same artifact into the inventory!", false, DBG::SEVERE);
    m_artifactInventory.push_back(artifact);
}

void MuseumData::AddDailyArtifactToInventory() {
    // The exchange empties m_dailyArtifact in the same step, so a second call adds nothing.
    if (m_dailyArtifact) m_artifactInventory.push_back(std::exchange(m_dailyArtifact, nullptr));
}

// The list may hold the last pointer, in which case the artifact is gone after this call. Callers
// that still need it must hold their own.
void MuseumData::RemoveArtifactFromInventory(const Artifact& artifact) {
    std::erase_if(m_artifactInventory, [&](const ArtifactPtr& own) { return own.get() == &artifact; });
}

// Doesn't touch the inventory: the caller has to take the artifact out of there to keep it in one
// list.
void MuseumData::AddArtifactToActive(const ArtifactPtr& artifact) {
    AddNonPersistentBonuses(*artifact, !BattleMgr::IsWorldWar());
    m_artifactsActive.push_back(artifact);
}

void MuseumData::RemoveArtifactFromActive(const Artifact& artifact) {
    // Must come before the erase, which may destroy the artifact that the reference points to.
    RemoveNonPersistentBonuses(artifact);
    std::erase_if(m_artifactsActive, [&](const ArtifactPtr& own) { return own.get() == &artifact; });
}

// Needs no check of the cap, as that counts both lists: 12 in the inventory and 8 exhibited become
// 13 and 7, still 20. The ids in m_bonusArtifacts are left to the caller.
void MuseumData::MoveToInventory(const ArtifactPtr& artifact) {
    const ArtifactPtr kept = artifact;  // the list may hold the only other reference
    RemoveArtifactFromActive(*kept);
    AddArtifactToInventory(kept);
}

void MuseumData::TryAddToBonusArtifacts(int32_t id, ArtifactCategory exhibitCategory) {
    if (MuseumUtils::IsBonusExhibitCategory(exhibitCategory)) m_bonusArtifacts.GetOrAdd(exhibitCategory).push_back(id);
}

void MuseumData::TryRemoveFromBonusArtifacts(int32_t id, ArtifactCategory exhibitCategory) {
    // Removes all copies of the id; a category without an entry is left without one.
    if (std::vector<int32_t>* ids = m_bonusArtifacts.Find(exhibitCategory)) std::erase(*ids, id);
}

void MuseumData::RemoveArtifactsInBonusExhibit(ArtifactCategory exhibitCategory) {
    std::vector<int32_t>* ids = m_bonusArtifacts.Find(exhibitCategory);
    if (!ids) return;
    // The ids are taken out at once, so the exhibit's list ends up empty even if some of them are
    // unknown or no longer exhibited; those are just not moved.
    for (const int32_t id : std::exchange(*ids, {}))
        if (const ArtifactPtr artifact = FindArtifact(id); artifact && IsArtifactActive(*artifact))
            MoveToInventory(artifact);
}

void MuseumData::RemoveBonusExhibitArtifactsInWing(MuseumWing wing) {
    for (auto& [category, ids] : m_bonusArtifacts) {
        // Drops an id exactly when its artifact is moved; unknown ones, those not exhibited and
        // those of the other wing stay. The move changes the artifact lists but not these ids, so
        // it can run inside the erase.
        std::erase_if(ids, [&](int32_t id) {
            const ArtifactPtr artifact = FindArtifact(id);
            if (!artifact || !IsArtifactActive(*artifact) || artifact->Wing() != wing) return false;
            MoveToInventory(artifact);
            return true;
        });
    }
}

void MuseumData::RemoveAllWorldWarArtifactsFromActive() {
    // Has to come before the loop below. Once an artifact is in the inventory it no longer counts
    // as active, and its id would stay in the bonus exhibit.
    RemoveBonusExhibitArtifactsInWing(MuseumWing::WAR);
    for (const ArtifactPtr& artifact : GetActiveArtifacts(MuseumWing::WAR, ArtifactCategory::ALL, ArtifactRegion::ALL))
        MoveToInventory(artifact);
    WinMgr::RefreshMuseumWin(true);
}

// --- time

void MuseumData::FixedUpdate() {
    if (ArtifactRequests::change.IsHeld()) return;  // the player may just have stopped one

    constexpr double NEARLY_OVER = 1;  // seconds
    // Walks through a copy, so finishing an upgrade may change the inventory. With 0.9 seconds
    // left an upgrade is finished, with exactly 1 it waits; one with a speed-up in flight is left
    // to that request.
    for (const ArtifactPtr& artifact : GetUpgradingArtifacts())
        if (artifact->GetRemainingUpgradeTimeSeconds() < NEARLY_OVER && !artifact->IsSpeedUpInFlight())
            artifact->FinishUpgrade(false, {});
}

// A level that was due while the game was closed has gathered since then.
void MuseumData::ResetLastHarvestTime() {
    // Example: at time 10000, with a level that was due 300 seconds ago, the harvest counts from
    // 9700. Without a museum or its helper it counts from now.
    const auto museum = TagQuery::First(TagEnum::museum);
    const auto* upgrade = museum ? museum->Get<UpgradeHelper>() : nullptr;
    m_lastMuseumHarvestTime = Main::getUnwarpedTime() - (upgrade ? upgrade->SecondsSinceDue() : 0);
}
void MuseumData::OnPurchaseDailyArtifactSuccess() {
    m_lastPurchasedDailyArtifactTime = Main::getUnwarpedTime();
}
void MuseumData::OnPurchaseDailyCurrencySuccess() {
    m_lastPurchasedDailyCurrencyTime = Main::getUnwarpedTime();
}

int32_t MuseumData::GetDayOfWeekOnLogin() const {
    // Rounds down to midnight first, so the time of day doesn't matter: 23:59 on a Saturday gives
    // 6.
    return static_cast<int32_t>(std::chrono::weekday(std::chrono::floor<std::chrono::days>(m_dayOnLogin)).c_encoding());
}

void MuseumData::AddNewlyUpgradedArtifactId(int32_t id) {
    // Keeps an id from being listed twice when the same artifact is upgraded again before the
    // player looks.
    if (std::ranges::count(m_upgradedArtifactIds, id) == 0) m_upgradedArtifactIds.push_back(id);
}

void MuseumData::RemoveSeenUpgradedArtifacts(const Artifacts& artifacts) {
    for (const ArtifactPtr& artifact : artifacts) RemoveSeenUpgradedArtifact(artifact->id);
}

}  // namespace game
