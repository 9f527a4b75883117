/*
 * Writes an entity's tend data to a save object and reads it back, with the numbers stored as
 * text.
 */
#include "world/citizens/TendHelper.h"

#include "core/io/JsonValue.h"
#include "core/text/TextNumbers.h"
#include "world/entity/HelperTypes.h"

namespace game {

JsonValue TendHelper::GetSaveObject() {
    JsonValue save = JsonValue::MakeMap({{"m_numTends", std::to_string(m_data.m_numTends)},
                                         {"m_lastSpeedUpRequestTime", NumberToText(m_data.m_lastSpeedUpRequestTime)}});
    if (m_data.m_currentmessageId) save.Set("m_currentmessageId", *m_data.m_currentmessageId);
    return save;
}

// Old data is dropped first, so a save without a text m_numTends leaves the defaults and nothing
// more is read.
void TendHelper::LoadObject(const JsonValue& save) {
    m_data = {};
    if (!save["m_numTends"].IsText()) return;
    m_data.m_numTends = save["m_numTends"].ToInt();
    m_data.m_lastSpeedUpRequestTime = save["m_lastSpeedUpRequestTime"].ToDouble();
    const std::string* message = save["m_currentmessageId"].AsText();
    // The text "0" counts as no message, just like a missing entry.
    if (message && *message != "0") m_data.m_currentmessageId = *message;
}

REGISTER_HELPER(TendHelper, TendHelperConfig);

}  // namespace game
