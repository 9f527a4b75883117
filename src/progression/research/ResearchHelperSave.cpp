/*
 * Writes both slots, the state and the purchase of the second slot into the building's record and
 * reads them back. SaveSlot and LoadSlot share one table of keys per slot, so a key changed there
 * changes for both directions. Loading fills the slots first, because the state to enter is then
 * checked against what they hold.
 */
#include "app/Main.h"
#include "config/settings/CitySettings.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/text/Decimals.h"
#include "core/text/TextNumbers.h"
#include "progression/research/ResearchHelper.h"

// Research in its building's record. The server moves the start of a slot when speed-up items are used.
namespace game {

namespace {

// The suffix is appended to the slot key of the building's traits; the other members are complete
// keys.
struct SlotKeys {
    const char *suffix, *startTime, *timeScale, *refundType, *refundAmount;
};
constexpr SlotKeys FIRST_SLOT{"", "m_researchStartTime", "m_timeScale", "m_refundTypeFirstSlot",
                              "m_refundAmountFirstSlot"};
constexpr SlotKeys SECOND_SLOT{"SecondSlot", "m_researchStartTimeSecondSlot", "m_secondTimeScale",
                               "m_refundTypeSecondSlot", "m_refundAmountSecondSlot"};

// Bounds for loaded numbers, both exclusive. The first keeps the start well within int64_t, as
// converting a double beyond that range is undefined.
constexpr double LATEST_SAVED_START = 1e12, FASTEST_SCALE = 1e6;

const SlotKeys& KeysOf(bool firstSlot) {
    return firstSlot ? FIRST_SLOT : SECOND_SLOT;
}

}  // namespace

void ResearchHelper::SaveSlot(JsonValue& save, bool firstSlot) const {
    const ResearchSlot& slot = Slot(firstSlot);
    const SlotKeys& keys = KeysOf(firstSlot);
    save.Set(std::string(m_traits.slotKey) + keys.suffix, slot.IsFree() ? std::string(m_traits.freeSlot) : slot.id);
    // Written as text, which LoadSlot reads back as a double; whole seconds below the bound of
    // 1e12 are exact in a double.
    save.Set(keys.startTime, std::to_string(slot.startTime));
    if (GlobalVars::TimeCitizenConfigEnabled) save.Set(keys.timeScale, NumberToText(slot.timeScale));
    save.Set(keys.refundType, ToText(slot.paid.first));
    save.Set(keys.refundAmount, slot.paid.second);
}

JsonValue ResearchHelper::GetSaveObject() {
    JsonValue save = JsonValue::MakeMap();
    for (const bool firstSlot : {true, false}) SaveSlot(save, firstSlot);
    save.Set("nextState", m_stateMachine.nextState);
    save.Set("m_secondSlotUnlocked", m_secondSlotUnlocked ? "True" : "False");
    return save;
}

void ResearchHelper::LoadSlot(const JsonValue& save, bool firstSlot) {
    const SlotKeys& keys = KeysOf(firstSlot);
    ResearchSlot& slot = Slot(firstSlot);
    // Cleared first, so that a record without research returns below with a free slot and nothing
    // of the previous load remains.
    Free(slot);
    const std::string id = save[std::string(m_traits.slotKey) + keys.suffix].ToText();
    if (id.empty() || id == m_traits.freeSlot) return;
    slot.id = id;
    slot.item = Tag::GetTagFromString(id, true);
    const double start = save[keys.startTime].ToDouble();
    // Zero, negative, too large and NaN values fail this test and are not taken over.
    if (start > 0 && start < LATEST_SAVED_START) slot.startTime = static_cast<int64_t>(start);
    const double scale = save[keys.timeScale].ToDouble(1);
    if (GlobalVars::TimeCitizenConfigEnabled && scale > 0 && scale < FASTEST_SCALE)
        slot.timeScale = CutToThousandths(scale);
    slot.paid = {Tag::GetTagFromString(save[keys.refundType].ToText(), true), save[keys.refundAmount].ToInt()};
}

void ResearchHelper::LoadObject(const JsonValue& save) {
    LoadSlot(save, true);
    LoadSlot(save, false);
    m_secondSlotUnlocked = save["m_secondSlotUnlocked"].ToBool();
    const std::string state = save["nextState"].ToText();
    const bool isBusy = state == STATE_RESEARCHING || state == STATE_FINISHED_RESEARCHING;
    const bool hasResearch = IsResearching(true) || IsResearching(false);
    // The slots outrank the saved state: "finished_researching" without research becomes idle, and
    // "idle" with a filled slot becomes researching.
    m_stateMachine.nextState = !hasResearch ? STATE_IDLE : isBusy ? state : STATE_RESEARCHING;
    m_stateMachine.ReenterCurrentState();
    m_hasChecked = false;
}

}  // namespace game
