/*
 * Presents a gatherable to the player and turns taps into steps of its cycle. The current state
 * decides which action icons are offered, and their callbacks end in TryToGather() or
 * AskToCancelGather(). The info rows show the configured yield, the share of each bonus and the
 * adjusted gathering time. The cooldown bar, the display state and the road buff effect follow the
 * state or the calls from outside, and tolerate a missing overlay, display or particle.
 */
#include <string>

#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/graphics/Particles.h"
#include "presentation/display/Display.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/Overlay.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/boosts/UtilBoosts.h"
#include "world/entity/HelperActions.h"
#include "world/production/GatherRewards.h"
#include "world/production/GatherableHelper.h"

// A gatherable's display and actions.
namespace game {

void GatherableHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    const bool isFood = IsFood();
    if (Is(STATE_READY)) {
        // The callback captures nothing and is given the helper when it runs, so the icon list
        // holds no pointer to this object.
        AddIcon(list, isFood ? "action_gather" : "action_mine", isFood ? "gather" : "mine",
                ActLater<GatherableHelper>(ec, [](GatherableHelper& helper) { helper.TryToGather(); }))
            .citizensConsumed = NumCitizensConsumed();
        return;
    }
    AddFinishIcon(list);
    // The changes below go to list.back(), the icon from AddFinishIcon(). An icon added in between
    // would be relabelled in its place.
    if (IsRegenerating()) {
        list.back().id = isFood ? "action_ripen" : "action_prospect";
        list.back().title = MiscMessageMgr::GetInterned(isFood ? "action_ripen" : "action_prospect");
        list.back().icon = isFood ? "finish_cooldown_food" : "finish_cooldown_gold";
    }
    if (Is(STATE_GATHERING))
        AddIcon(list, "action_cancel", "cancel",
                ActLater<GatherableHelper>(ec, [](GatherableHelper& helper) { helper.AskToCancelGather(); }));
}

void GatherableHelper::TryToGather() {
    // An icon can be tapped after the state has moved on; such a late tap ends here, because
    // CanGather() looks at citizens and not at the state.
    if (!IsResting()) return;
    if (CanGather()) return StartGather();
    // The answer may come later, so the callback holds a Ref to the entity instead of this. It
    // looks the helper up again and starts only if there are enough free citizens by then.
    TellThatCitizensLack([self = engine::Ref(&ec)] {
        auto* helper = self ? self->Get<GatherableHelper>() : nullptr;
        if (helper && helper->CanGather()) helper->StartGather();
    });
}

void GatherableHelper::AskToCancelGather() {
    AskToCancel(
        MiscMessageMgr::GetWithLoc(IsFood() ? "popup_gather_gather" : "popup_gather_mine", ec.GetDisplayName()));
}

void GatherableHelper::AddBonusRows(std::vector<InfoBarData>& list) const {
    const GatherableConfig& config = Config();
    const auto addBonus = [&](const char* subtitle, int percent, const char* sprite) {
        GatherRewards::AddBonusRow(list, subtitle, config.amount, percent, sprite);
    };
    const char* rewardSprite = GatherRewards::SpriteOf(config.resourceKey);
    const char* resourceSprite = config.resourceKey == TagEnum::OIL ? "icon_action_oil" : rewardSprite;
    // The event pass is part of the blessing percent. With 30 in total and 10 from the pass, the
    // rows below show 20 and 10, so nothing is counted twice.
    const int eventPass = ec.UsesBlessingBonus() ? Util::GetFunkyBoostAmount(TagEnum::boost_hunting_gathering) : 0;
    addBonus("tech_bonus", GetTechPercent() + GatherRewards::GetEconomicProsperityBonus(ec), "icon_action_tech_bonus");
    addBonus("blessing_bonus", GetBlessingPercent() - eventPass, rewardSprite);
    addBonus("event_pass_bonus", eventPass, resourceSprite);
    // An empty sprite name falls back to the wonder icon.
    addBonus("wonder_bonus", GetWonderPercent(TagEnum::boost_gather_amount),
             *resourceSprite ? resourceSprite : "icon_action_wonder_bonus");
    addBonus("artifact_bonus", GetArtifactPercent(), "icon_action_tech_bonus");
}

void GatherableHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    const GatherableConfig& config = Config();
    // The tilde marks an estimate, as the real yield passes through AddRewardVariance() while this
    // is the configured amount.
    list.push_back(GatherRewards::Row("gatherable_reward_label",
                                      "~" + NumericFormatter::ToDelimitedString(config.amount),
                                      GatherRewards::SpriteOf(config.resourceKey)));
    // A gatherable that yields gems lists no bonus rows.
    if (config.resourceKey != TagEnum::GEMS) AddBonusRows(list);
    const std::string time = UIMarkup::GetTimeString(GetGatherTime());
    const bool isShorter = StatOf(IsFruit() || IsMine(), TagEnum::TECH_GATHERING_TIME_BONUS) > 0;
    list.push_back(GatherRewards::Row("gatherable_time_label",
                                      isShorter ? Extensions::Colorized(time, UIMarkup::bonusColor) : time,
                                      "icon_action_time_bonus"));
    GatherRewards::AddTradeGoodRow(list, ec, ec.entityId);
}

void GatherableHelper::ShowCooldownBar(bool onoff) const {
    if (Overlay* overlay = ec.GetOverlayComponent())
        overlay->SetProgressBarActive(onoff, TagEnum::progress_bar_cooldown);
}

void GatherableHelper::Select() {
    if (Is(STATE_REGENERATING)) ShowCooldownBar(true);
}

void GatherableHelper::Unselect() {
    // The second case covers the moment when regeneration is already due but the state still reads
    // gathering; testing Is() for regenerating alone would miss it.
    if (Is(STATE_REGENERATING) || (Is(STATE_GATHERING) && IsRegenerating())) ShowCooldownBar(false);
}

void GatherableHelper::UpdateDisplay(bool) {
    // Ready and gathering share the harvest look; it changes only once regeneration has really
    // begun.
    if (ec.display) ec.display->changeState(Is(STATE_REGENERATING) ? "default" : "harvest");
}

void GatherableHelper::StartRoadBuffMode(float time) {
    // A second start would overwrite the reference and leave the first effect running with nothing
    // to stop it by.
    if (m_roadBuffParticle) return;
    m_roadBuffParticle = ParticleEffectsMgr::Play(TagEnum::roadBuffBuilding, ec);
    if (!m_roadBuffParticle) return;
    std::vector<engine::ParticleEmitter*> emitters;
    m_roadBuffParticle->GetComponentsInChildren(emitters, true);
    for (engine::ParticleEmitter* emitter : emitters) emitter->SetPlaybackTime(time);  // in step with the others
}

void GatherableHelper::EndRoadBuffMode() {
    if (m_roadBuffParticle) ParticleEffectsMgr::Stop(*m_roadBuffParticle);
    // Cleared so that the next StartRoadBuffMode() plays the effect again.
    m_roadBuffParticle = nullptr;
}

}  // namespace game
