/*
 * Creates the four feature records that live as long as the model and forwards calls to them.
 * Callers thus get by with the header, where these types are only declared. The functions here
 * keep nothing themselves; what they return or change belongs to the record.
 */
#include "player/server/ServerModel.h"

#include <utility>

#include "liveops/events/EventData.h"
#include "liveops/expeditions/ExpeditionData.h"
#include "progression/collections/CoalitionData.h"
#include "progression/museum/MuseumData.h"
#include "progression/university/MasteryData.h"

// Calls that are passed on to the record of one feature.
namespace game {

ServerModel::ServerModel(PlayerModel& owner)
    : pm(owner),
      m_masteryData(std::make_unique<MasteryData>(owner)),
      m_expeditionData(std::make_unique<ExpeditionData>()),
      m_coalitionData(std::make_unique<CoalitionData>()),
      m_museumData(std::make_unique<MuseumData>(owner)) {}

// Defaulted here and not in the header, because deleting the records through unique_ptr needs
// their complete types, EventData included.
ServerModel::~ServerModel() = default;

const ExpeditionInfo* ServerModel::GetExpeditionInfo(int index) const {
    return m_expeditionData->GetExpeditionInfo(index);
}

int32_t ServerModel::GetMaxActiveCoalitions() const {
    return m_coalitionData->GetMaxActiveCoalitions();
}

const TagCounts& ServerModel::GetActiveCoalitionsAndLevels() const {
    return m_coalitionData->GetActiveCoalitionsAndLevels();
}

JsonValue ServerModel::GetMasteryData() const {
    return m_masteryData->GetSaveData();
}

std::vector<int32_t> ServerModel::GetCurrentSkillsBeingResearched() const {
    return m_masteryData->GetCurrentSkillsBeingResearched();
}

const std::vector<ExpeditionInfo>& ServerModel::GetCurrentExpeditions() const {
    return m_expeditionData->GetCurrentExpeditions();
}

void ServerModel::SetExpeditionState(int index, std::string state) {
    m_expeditionData->SetState(index, std::move(state));
}

void ServerModel::PrepMasteryDataForReplay(const JsonValue& data) {
    m_masteryData->SetDataForReplay(data);
}

// The flag has no effect here: the bonuses are loaded in the same way for either value.
void ServerModel::LoadNonPersistentMasteryBonuses(bool) {
    m_masteryData->LoadNonPersistentBonuses();
}

}  // namespace game
