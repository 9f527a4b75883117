/*
 * Keeps a list of units and shows one at a time, centring the camera on it and tracking its
 * health. Adding, removing and tapping all go through GetNextTroop, which leaves m_currentIndex
 * one past the unit shown.
 */
#include "battle/session/windows/SelectedTroopWinController.h"

#include "engine/ui/Templates.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilCamera.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

const engine::TemplateComponent<SelectedTroopWinController> s_selectedTroopWin("SelectedTroopWinController");

}  // namespace

void SelectedTroopWinController::Init() {
    Util::SetOnClick(&Object(), engine::Callback<>(this, [this] { GetNextTroop(true); }));
}

void SelectedTroopWinController::OnOpen() {
    m_troops.clear();
    UpdateUI();
}

void SelectedTroopWinController::AddTroopToSelectedList(EntityController& unit) {
    // The old size is the new unit's index, so the panel jumps to it. As a third unit it shows at
    // index 2; the index then becomes 3, and the next tap wraps to 0.
    m_currentIndex = m_troops.size();
    m_troops.emplace_back(&unit);
    GetNextTroop(false);
}

void SelectedTroopWinController::RemoveTroopFromSelectedList(EntityController& unit) {
    std::erase(m_troops, &unit);
    GetNextTroop(false);
}

void SelectedTroopWinController::GetNextTroop(bool select) {
    // Null references go before the range check, so the index is tested against the final size.
    // UpdateUI must read the index before it is advanced.
    std::erase(m_troops, nullptr);
    if (m_currentIndex >= m_troops.size()) m_currentIndex = 0;
    if (select && !m_troops.empty()) GameInputArbitrator::ChangeSelection(m_troops[m_currentIndex].Get(), false);
    UpdateUI();
    ++m_currentIndex;
}

// Without a unit the panel would only cover the battlefield.
void SelectedTroopWinController::UpdateUI() {
    m_currentTroop = m_troops.empty() ? nullptr : m_troops[m_currentIndex];
    Object().SetActive(m_currentTroop != nullptr);
    if (!m_currentTroop) return;
    Util::CenterCameraOnIsoPosition(m_currentTroop->GetBounds().center);
    Extensions::SetUISpriteNameUsingXmlId(frontSprite, ToText(m_currentTroop->entityId));
}

void SelectedTroopWinController::FixedUpdate() {
    // A maximum of 0 would divide by zero below. With 30 of 120 health the bar stands at 0.25.
    if (!m_currentTroop || m_currentTroop->GetMaxHealth() <= 0) return;
    m_healthBar->SetValue(static_cast<float>(m_currentTroop->GetHealth()) /
                          static_cast<float>(m_currentTroop->GetMaxHealth()));
}

}  // namespace game
