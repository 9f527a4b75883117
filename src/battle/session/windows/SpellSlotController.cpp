/*
 * Draws a tactic's button from the cooldown that SpellMgr reports, and picks its image and
 * highlight. SpellCooldown is a separate component that counts down its own coolTime and shows it
 * on a progress bar.
 */
#include "battle/session/windows/SpellSlotController.h"

#include "app/Main.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<SpellSlotController> s_spellSlot("SpellSlotController");
const engine::TemplateComponent<SpellCooldown> s_spellCooldown("SpellCooldown");

}  // namespace

void SpellSlotController::Init(TagEnum tactic) {
    m_name = tactic;
    Object().SetName(ToText(tactic));
}

TagEnum SpellSlotController::GetTroopGate() const {
    const SpellConfig* tactic = SpellConfig::Get(m_name);
    return tactic ? tactic->troopGate : TagEnum::NULL_TAG;
}

void SpellSlotController::SetSelected(bool selected) {
    m_isSelected = selected;
    UpdateUI();
}

void SpellSlotController::UpdateUI() {
    const bool isCooling = SpellMgr::OnCooldown(m_name);
    m_frontSprite->SetColor(isCooling ? UNAVAILABLE_TINT : engine::Color{});
    m_BackSprite->SetSpriteName(isCooling ? "unitFrameButton186x256Dead" : "unitFrameButtonBlue186x256");
    // Rounding up turns 4.2 seconds into 5, so the label does not reach zero while the tactic is
    // still cooling.
    m_cooldownLabel->SetText(isCooling ? UIMarkup::GetTimeString(std::ceil(SpellMgr::CooldownRemaining(m_name))) : "");
    ShowSelection(*m_selectedSprite, m_isSelected);
}

void SpellSlotController::UpdateSprite() {
    if (GetIsEnabled()) Extensions::SetUISpriteNameUsingXmlId(m_frontSprite, GetImageId(m_name));
}

std::string SpellSlotController::GetImageId(TagEnum tactic) {
    const bool isGermanRally = tactic == TagEnum::perpetual_rally && Main::pm()->GetNation() == TagEnum::GERMANY;
    return ToText(isGermanRally ? TagEnum::german_bonus_rally : tactic);
}

void SpellSlotController::ShowSelection(engine::Image& highlight, bool isSelected) {
    constexpr float FADE_SECONDS = 0.05f;
    // UpdateUI may run every frame during a cooldown; without this check the fade would restart
    // each time.
    if (highlight.Object().IsActiveSelf() == isSelected) return;
    highlight.Object().SetActive(isSelected);
    if (!isSelected) return;
    highlight.SetAlpha(0);
    Util::FadeIn(highlight, FADE_SECONDS);
}

// Tries to use the spell: when ready, it starts the cooldown and returns true. Ready means a
// negative coolTime, so exactly 0 still refuses.
bool SpellCooldown::IsUseSpell() {
    if (coolTime >= 0) return false;
    coolTime = coolTimeMax;
    return true;
}

void SpellCooldown::Update(float seconds) {
    if (coolTime < 0) return;
    coolTime -= seconds;
    // The bar fills as time runs down: with a coolTimeMax of 10 and 4 seconds left it stands at
    // 0.6.
    if (auto* bar = GetComponent<engine::ProgressBar>()) bar->SetValue(1 - coolTime / coolTimeMax);
}

}  // namespace game
