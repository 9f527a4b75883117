/*
 * Passes museum calls on to m_museumData, so that other code can work through the server model
 * alone. Queries return what the record returns and edits go straight to it; nothing is cached on
 * the way. Callbacks for finished actions are taken by value and moved on. The record is used
 * without a check, so it must be set before these calls. Only the last method does work of its
 * own, on the artifact it is given.
 */
#include <utility>

#include "player/server/ServerModel.h"
#include "progression/museum/MuseumData.h"

// Calls that go on to the museum's record.
namespace game {

const JsonValue& ServerModel::GetMuseumData() const {
    return m_museumData->GetSaveData();
}
// Unlike LoadMuseumData, this neither tests that the data is a map nor resets the artifact storage
// bonus flags itself.
void ServerModel::PrepMuseumDataForReplay(const JsonValue& data) {
    m_museumData->LoadDataForReplay(data);
}
void ServerModel::LoadNonPersistentMuseumBonuses(bool isWorldWar) {
    m_museumData->LoadNonPersistentBonuses(isWorldWar);
}
void ServerModel::ReloadMuseumNonPersistentBonuses(bool isWorldWar) {
    m_museumData->ReloadNonPersistentBonuses(isWorldWar);
}
ServerModel::Artifacts ServerModel::GetActiveArtifacts(MuseumWing wing, ArtifactCategory category,
                                                       ArtifactRegion region) const {
    return m_museumData->GetActiveArtifacts(wing, category, region);
}
// The wing comes last here but first in GetActiveArtifacts, so check the order when changing a
// call from one to the other.
ServerModel::Artifacts ServerModel::GetArtifactInventory(ArtifactCategory category, ArtifactRegion region,
                                                         MuseumWing wing) const {
    return m_museumData->GetArtifactInventory(category, region, wing);
}
// The arguments change places on the way: the wing is last in this signature and first in the
// record's, with the exhibit second and the region third.
ServerModel::Artifacts ServerModel::GetAssignableArtifacts(ArtifactCategory exhibit, ArtifactRegion region,
                                                           MuseumWing wing) const {
    return m_museumData->GetAssignableArtifacts(wing, exhibit, region);
}
ServerModel::Artifacts ServerModel::GetBreakableArtifacts(ArtifactCategory category, ArtifactRegion region) const {
    return m_museumData->GetBreakableArtifacts(category, region);
}
ServerModel::Artifacts ServerModel::GetUpgradingArtifacts() const {
    return m_museumData->GetUpgradingArtifacts();
}
ServerModel::Artifacts ServerModel::GetOwnedArtifacts() const {
    return m_museumData->GetOwnedArtifacts();
}
ServerModel::ArtifactPtr ServerModel::FindArtifact(int32_t id) const {
    return m_museumData->FindArtifact(id);
}
// This hands out a reference where FindArtifact returns a pointer by value, so copy it if it must
// outlast a change of the daily artifact.
const ServerModel::ArtifactPtr& ServerModel::GetDailyArtifact() const {
    return m_museumData->GetDailyArtifact();
}
const SmallerDictionary<ArtifactCategory, std::vector<int32_t>>& ServerModel::GetBonusArtifacts() const {
    return m_museumData->GetBonusArtifacts();
}
bool ServerModel::IsArtifactActive(const Artifact& artifact) const {
    return m_museumData->IsArtifactActive(artifact);
}
bool ServerModel::IsArtifactInventoryFull() const {
    return m_museumData->IsArtifactInventoryFull();
}
int32_t ServerModel::GetArtifactInventoryCap() const {
    return m_museumData->GetArtifactInventoryCap();
}
int32_t ServerModel::GetArtifactCount() const {
    return m_museumData->GetArtifactCount();
}
int32_t ServerModel::NumArtifactsInInventory() const {
    return m_museumData->NumArtifactsInInventory();
}
// Adding takes the pointer, so that the record can hold the same object. The removal calls take a
// plain reference, since they need only know which artifact is meant.
void ServerModel::AddArtifactToInventory(const ArtifactPtr& artifact) {
    m_museumData->AddArtifactToInventory(artifact);
}
void ServerModel::AddDailyArtifactToInventory() {
    m_museumData->AddDailyArtifactToInventory();
}
void ServerModel::RemoveArtifactFromInventory(const Artifact& artifact) {
    m_museumData->RemoveArtifactFromInventory(artifact);
}
void ServerModel::AddArtifactToActive(const ArtifactPtr& artifact) {
    m_museumData->AddArtifactToActive(artifact);
}
void ServerModel::RemoveArtifactFromActive(const Artifact& artifact) {
    m_museumData->RemoveArtifactFromActive(artifact);
}
void ServerModel::RemoveArtifactsInBonusExhibit(ArtifactCategory exhibit) {
    m_museumData->RemoveArtifactsInBonusExhibit(exhibit);
}
void ServerModel::RemoveAllWorldWarArtifactsFromActive() {
    m_museumData->RemoveAllWorldWarArtifactsFromActive();
}
// The callback is moved away in this call, so code added after it must not use onComplete. The
// same holds for the other methods below that take one.
void ServerModel::AssignArtifact(const ArtifactPtr& artifact, const ArtifactPtr& original, ArtifactCategory exhibit,
                                 SuccessAction onComplete, bool showGlobal) {
    m_museumData->AssignArtifact(artifact, original, exhibit, std::move(onComplete), showGlobal);
}
void ServerModel::UnassignArtifact(const ArtifactPtr& artifact, ArtifactCategory exhibit, SuccessAction onComplete) {
    m_museumData->UnassignArtifact(artifact, exhibit, std::move(onComplete));
}
void ServerModel::StartUpgradeArtifactQuality(const ArtifactPtr& artifact, SuccessAction onComplete) {
    m_museumData->StartUpgradeArtifactQuality(artifact, std::move(onComplete));
}
void ServerModel::CancelUpgradeArtifactQuality(const ArtifactPtr& artifact, SuccessAction onComplete) {
    m_museumData->CancelUpgradeArtifactQuality(artifact, std::move(onComplete));
}
// Both numbers are int32_t, so swapping blueprints and modifier at a call would compile without a
// word. RerollArtifactModifier takes the modifier alone.
void ServerModel::LevelUpArtifactModifier(const ArtifactPtr& artifact, int32_t blueprints, int32_t modifier,
                                          SuccessAction onComplete) {
    m_museumData->LevelUpArtifactModifier(artifact, blueprints, modifier, std::move(onComplete));
}
void ServerModel::RerollArtifactModifier(const ArtifactPtr& artifact, int32_t modifier, SuccessAction onComplete) {
    m_museumData->RerollArtifactModifier(artifact, modifier, std::move(onComplete));
}
// The list is taken by value and moved on, so a caller that no longer needs its own can move it in
// and save a copy.
void ServerModel::BreakdownArtifact(Artifacts artifacts, SuccessAction onComplete) {
    m_museumData->BreakdownArtifact(std::move(artifacts), std::move(onComplete));
}
void ServerModel::IncreaseArtifactCap(SuccessAction onComplete) {
    m_museumData->IncreaseArtifactCap(std::move(onComplete));
}
// There is no timing here: one call runs the record's step once.
void ServerModel::MuseumFixedUpdate() {
    m_museumData->FixedUpdate();
}
double ServerModel::GetLastMuseumHarvestedTime() const {
    return m_museumData->GetLastHarvestedTime();
}
void ServerModel::ResetLastMuseumHarvestTime() {
    m_museumData->ResetLastHarvestTime();
}
double ServerModel::GetLastPurchasedMuseumDailyArtifactTime() const {
    return m_museumData->GetLastPurchasedDailyArtifactTime();
}
double ServerModel::GetLastPurchasedMuseumDailyCurrencyTime() const {
    return m_museumData->GetLastPurchasedDailyCurrencyTime();
}
// The daily artifact and the daily currency have separate success calls and separate purchase
// times, so a purchase must be reported to the one that matches it.
void ServerModel::OnPurchaseMuseumDailyArtifactSuccess() {
    m_museumData->OnPurchaseDailyArtifactSuccess();
}
void ServerModel::OnPurchaseMuseumDailyCurrencySuccess() {
    m_museumData->OnPurchaseDailyCurrencySuccess();
}
DateTime ServerModel::GetDayOnLogin() const {
    return m_museumData->GetDayOnLogin();
}
int32_t ServerModel::GetDayOfWeekOnLogin() const {
    return m_museumData->GetDayOfWeekOnLogin();
}
// The vector holds artifact ids, not artifacts. It is passed on by reference, so copy the ids
// first if they are still needed after the reset or one of the removals below.
const std::vector<int32_t>& ServerModel::GetUpgradedArtifacts() const {
    return m_museumData->GetUpgradedArtifactIds();
}
void ServerModel::ResetUpgradedArtifacts() {
    m_museumData->ResetUpgradedArtifactIds();
}
void ServerModel::RemoveSeenUpgradedArtifacts(const Artifacts& artifacts) {
    m_museumData->RemoveSeenUpgradedArtifacts(artifacts);
}
void ServerModel::RemoveSeenUpgradedArtifact(int32_t id) {
    m_museumData->RemoveSeenUpgradedArtifact(id);
}
void ServerModel::AddNewlyUpgradeArtifact(int32_t id) {
    m_museumData->AddNewlyUpgradedArtifactId(id);
}

// Raises the quality by one through its number, for example from 1 to 2, which relies on
// neighbouring qualities having neighbouring values. The check keeps the cast from stepping past
// the top quality. Only the object passed in changes; the museum's lists aren't touched here.
void ServerModel::FinishArtifactUpgrade(Artifact& artifact) {
    if (!artifact.IsArtifactMaxQuality())
        artifact.quality = static_cast<ArtifactQuality>(static_cast<int32_t>(artifact.quality) + 1);
}

}  // namespace game
