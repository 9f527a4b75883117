#include <string>

#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/Particles.h"
#include "presentation/display/Display.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "progression/collections/Collectible.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/Overlay.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/boosts/UtilBoosts.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/production/GatherableHelper.h"
#include "world/production/ResourceRows.h"
#include "world/rules/UtilCosts.h"

// A gatherable's display and actions.
namespace game {

namespace {

ActionIconData MakeGatherIcon(const char* id, const char* sprite, std::function<void()> action) {
    ActionIconData icon = ActionIconData::Make(id, sprite);
    icon.action = std::move(action);
    return icon;
}

const char* GatherRewardSprite(TagEnum resource) {
    return resource == TagEnum::GOLD   ? "icon_action_reward_coin"
           : resource == TagEnum::FOOD ? "icon_action_reward_food"
           : resource == TagEnum::GEMS ? "icon_action_reward_gems"
                                       : "";
}

InfoBarData GatherRow(const char* subtitle, std::string title, std::string sprite) {
    InfoBarData row;
    row.subtitle = MiscMessageMgr::GetWithLoc(subtitle);
    row.title = std::move(title);
    row.spriteId = std::move(sprite);
    return row;
}

std::string InBonusColor(const std::string& text) {
    return Extensions::Colorized(text, UIMarkup::bonusColor);
}

}  // namespace

void GatherableHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    const bool isFood = IsFood();
    const auto onSelf = [self = engine::Ref(&ec)](void (*action)(GatherableHelper&)) {
        return [self, action] {
            if (auto* helper = self ? self->Get<GatherableHelper>() : nullptr) action(*helper);
        };
    };
    if (Is(STATE_READY)) {
        list.push_back(MakeGatherIcon(isFood ? "action_gather" : "action_mine", isFood ? "gather" : "mine",
                                      onSelf([](GatherableHelper& helper) { helper.TryToGather(); })));
        list.back().citizensConsumed = NumCitizensConsumed();
        return;
    }
    const auto buy = onSelf([](GatherableHelper& helper) { WinMgr::BuyThroughOrAskForCrowns(helper.ec); });
    if (IsRegenerating())
        list.push_back(MakeGatherIcon(isFood ? "action_ripen" : "action_prospect",
                                      isFood ? "finish_cooldown_food" : "finish_cooldown_gold", buy));
    else
        list.push_back(MakeGatherIcon("action_finish", "finish", buy));
    list.back().costType = TagEnum::GEMS;
    list.back().cost = static_cast<float>(ec.GetJobBuyThroughCost());
    if (Is(STATE_GATHERING))
        list.push_back(
            MakeGatherIcon("action_cancel", "cancel", onSelf([](GatherableHelper& helper) { helper.AskToCancel(); })));
}

void GatherableHelper::TryToGather() {
    if (CanGather()) return StartGather();
    TellThatCitizensLack([self = engine::Ref(&ec)] {
        auto* helper = self ? self->Get<GatherableHelper>() : nullptr;
        if (helper && helper->CanGather()) helper->StartGather();
    });
}

void GatherableHelper::AskToCancel() {
    const char* body = IsFood() ? "popup_gather_gather" : "popup_gather_mine";
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_cancel"),
                           MiscMessageMgr::GetWithLoc(body, ec.GetDisplayName()),
                           static_cast<float>(GetJobTimeLeft() - 1), [self = engine::Ref(&ec)] {
                               auto* helper = self ? self->Get<GatherableHelper>() : nullptr;
                               if (helper && helper->IsGathering()) helper->CancelGather();
                           });
}

void GatherableHelper::AddBonusRows(std::vector<InfoBarData>& list) const {
    const GatherableConfig& config = Config();
    const auto addBonus = [&](const char* subtitle, int percent, const char* sprite) {
        if (percent <= 0) return;
        const auto bonus = int64_t{config.amount} * percent / 100;
        list.push_back(GatherRow(subtitle, InBonusColor("+" + NumericFormatter::ToDelimitedString(bonus)), sprite));
    };
    const char* rewardSprite = GatherRewardSprite(config.resourceKey);
    const char* resourceSprite = config.resourceKey == TagEnum::OIL ? "icon_action_oil" : rewardSprite;
    const int eventPass = ec.UsesBlessingBonus() ? Util::GetFunkyBoostAmount(TagEnum::boost_hunting_gathering) : 0;
    addBonus("tech_bonus", GetTechPercent() + GetEconomicProsperityBonus(), "icon_action_tech_bonus");
    addBonus("blessing_bonus", GetBlessingPercent() - eventPass, rewardSprite);
    addBonus("event_pass_bonus", eventPass, resourceSprite);
    addBonus("wonder_bonus", GetWonderPercent(TagEnum::boost_gather_amount),
             *resourceSprite ? resourceSprite : "icon_action_wonder_bonus");
    addBonus("artifact_bonus", GetArtifactPercent(), "icon_action_tech_bonus");
}

void GatherableHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    const GatherableConfig& config = Config();
    list.push_back(GatherRow("gatherable_reward_label", "~" + NumericFormatter::ToDelimitedString(config.amount),
                             GatherRewardSprite(config.resourceKey)));
    if (config.resourceKey != TagEnum::GEMS) AddBonusRows(list);
    const std::string time = UIMarkup::GetTimeString(GetGatherTime());
    const bool isShorter = StatOf(IsFruit() || IsMine(), TagEnum::TECH_GATHERING_TIME_BONUS) > 0;
    list.push_back(GatherRow("gatherable_time_label", isShorter ? InBonusColor(time) : time, "icon_action_time_bonus"));
    const TagEnum good = Collectible::GetTradeGoodKey(ec);
    const int marbles = Collectible::GetTotalMarbles(ec.entityId);
    if (good == TagEnum::NULL_TAG || marbles < 1) return;
    const float chance = static_cast<float>(Collectible::GetLuckyMarbles(ec.entityId)) / static_cast<float>(marbles);
    list.push_back(GatherRow("battle_available_trade_goods",
                             std::to_string(engine::RoundTowardZero(chance * 100)) + "%",
                             ResourceRows::SpriteOf(good)));
}

void GatherableHelper::ShowCooldownBar(bool onoff) const {
    if (Overlay* overlay = ec.GetOverlayComponent())
        overlay->SetProgressBarActive(onoff, TagEnum::progress_bar_cooldown);
}

void GatherableHelper::Select() {
    if (Is(STATE_REGENERATING)) ShowCooldownBar(true);
}

void GatherableHelper::Unselect() {
    if (Is(STATE_REGENERATING) || (Is(STATE_GATHERING) && IsRegenerating())) ShowCooldownBar(false);
}

void GatherableHelper::UpdateDisplay(bool) {
    if (ec.display) ec.display->changeState(Is(STATE_REGENERATING) ? "default" : "harvest");
}

void GatherableHelper::StartRoadBuffMode(float time) {
    if (m_roadBuffParticle) return;
    m_roadBuffParticle = ParticleEffectsMgr::Play(TagEnum::roadBuffBuilding, ec);
    if (!m_roadBuffParticle) return;
    std::vector<engine::ParticleEmitter*> emitters;
    m_roadBuffParticle->GetComponentsInChildren(emitters, true);
    for (engine::ParticleEmitter* emitter : emitters) emitter->SetPlaybackTime(time);  // in step with the others
}

void GatherableHelper::EndRoadBuffMode() {
    if (m_roadBuffParticle) ParticleEffectsMgr::Stop(*m_roadBuffParticle);
    m_roadBuffParticle = nullptr;
}

}  // namespace game
