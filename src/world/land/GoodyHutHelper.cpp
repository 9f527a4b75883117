#include "world/land/GoodyHutHelper.h"

#include "world/land/GoodyHutHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/flow/StateMachine.h"
#include "core/random/UtilRandom.h"
#include "core/text/NumericFormatter.h"
#include "engine/Math.h"
#include "engine/Ref.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/Display.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/analytics/Analytics.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilResourceEffects.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {
namespace {

struct CrateLook {
    TagEnum resource;
    const char *icon, *rowSprite;
    void (*fireParticles)(EntityController& entity, int32_t amount);
};

constexpr CrateLook CRATE_LOOKS[] = {
    {TagEnum::GOLD, "collectcoin", "icon_action_reward_coin", Util::fireGoldParticles},
    {TagEnum::FOOD, "gather", "icon_action_reward_food", Util::fireFruitParticles},
    {TagEnum::OIL, "collectoil", "icon_action_oil", Util::fireOilParticles},
};

const CrateLook& LookOfCrate(TagEnum resource) {
    const auto look = std::ranges::find(CRATE_LOOKS, resource, &CrateLook::resource);
    return look == std::end(CRATE_LOOKS) ? CRATE_LOOKS[0] : *look;
}

}  // namespace

GoodyHutHelperConfig::GoodyHutHelperConfig(const BXmlNode& node) {
    const BXmlNode& hut = node.FindChild("goodyhut");
    numCitizens = Util::BXmlInt(hut, "numCitizens", 0);
    time = Util::BXmlFloat(hut, "time", 0);
    resourceKey = Util::BXmlTagEnum(hut, "resourceKey", TagEnum::NULL_TAG);
    fixedRewardValue = Util::BXmlInt(hut, "amount", 0);
    fixedAmount = Util::BXmlBool(hut, "fixedAmount", false);
}

const GoodyHutHelperConfig& GoodyHutHelper::Config() const {
    return *ec.c->goodyHutHelperConfig;
}

void GoodyHutHelper::InitOnceOnCreateNew() {
    using SM = StateMachine;
    m_stateMachine.Register(STATE_IDLE, SM::ON_ENTER, [this] { ec.ShowDisplayState("default"); });
    m_stateMachine.Register(STATE_COLLECTING, SM::ON_ENTER,
                            [this] { ShowBar(LookOfCrate(Config().resourceKey).icon); });
    m_stateMachine.Register(STATE_COLLECTING, SM::ON_TICK, [this] {
        if (GetJobTimeLeft() <= 0) FinishCollect();
    });
    m_stateMachine.Register(STATE_CLEANING_UP, SM::ON_ENTER, [this] { CleanUp(); });
}

void GoodyHutHelper::OnAddedToSimulation() {
    CitizenJob::OnAddedToSimulation();
    if (Main::IsAtPeacefulHome())
        ec.ShowDisplayState("default");
    else if (ec.display)
        ec.display->Hide();
}

void GoodyHutHelper::RenderTick() {
    if (Is(STATE_COLLECTING)) UpdateBar(Config().time, GetJobTimeLeft(), false);
}

std::pair<int, int> GoodyHutHelper::GetRewardRange() const {
    const int64_t amount = GetRewardAmount(), spread = Config().fixedAmount ? 0 : GlobalVars::SHIPMENT_RANDOMNESS;
    return {engine::SaturatingCast<int>((100 - spread) * amount / 100),
            engine::SaturatingCast<int>((100 + spread) * amount / 100)};
}

// --- opening it

void GoodyHutHelper::TryToCollect() {
    const TagEnum resource = Config().resourceKey;
    if (!HasFreeCitizens()) return TellThatCitizensLack({});
    if (ec.pm->GetTotalMaxStat(resource) < int64_t{OwnerTotal(resource)} + GlobalVars::SHIPMENT_RANDOMNESS)
        return GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc("global_cant_open_shipment", UIMarkup::GetResourceTextIcon(resource)));
    BeginJob();
}

void GoodyHutHelper::FinishCollect() {
    if (!IsCollecting() || !ec.pm) return;
    GiveReward();
    EndJob(STATE_CLEANING_UP);
    RailsMgr::OnFinishClear(1);
    AudioMgr::Play(TagEnum::item_explored);
    HideBar();
    Main::UpdateEntity(ec);
    Main::SavePlayerState();
}

void GoodyHutHelper::GiveReward() {
    const TagEnum resource = Config().resourceKey;
    const auto [least, most] = GetRewardRange();
    const int amount = least < most ? Util::RandomRange(least, most) : least;
    LookOfCrate(resource).fireParticles(ec, amount);
    ec.AddBubbleText(NumericFormatter::ToDelimitedString(amount) + UIMarkup::GetResourceTextIcon(resource));
    Analytics::EarnEvent(Analytics::EarnOf(ec, {.action = "gather",
                                                .category = "expansion_item",
                                                .currency = resource,
                                                .free_amount = amount,
                                                .base_amount = amount}));
    if (int64_t{amount} + OwnerTotal(resource) >= ec.pm->GetTotalMaxStat(resource))
        Util::ResourceCapacityErrorMessage(resource);
    Util::UpdateResourceEventProgress(resource, amount - ec.pm->SimAdd(resource, amount));
}

void GoodyHutHelper::CleanUp() {
    if (ec.IsSelected()) GameInputArbitrator::DoUnselect(false);
    Main::DeleteGameObject(ec, "collect");
    Main::RemoveFromSimulation(&ec);
}

bool GoodyHutHelper::CanBuyThrough() const {
    return IsCollecting() && OwnerTotal(TagEnum::GEMS) >= ec.GetJobBuyThroughCost();
}

void GoodyHutHelper::DoJobBuyThrough() {
    if (CanBuyThrough() && PayBuyThrough("expansion_item")) FinishCollect();
}

// --- what the player sees

void GoodyHutHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    constexpr double LEAST_SECONDS_TO_BUY = 10;
    const auto self = engine::Ref(&ec);
    if (WillBe(STATE_IDLE)) {
        list.push_back(ActionIconData::Make("action_open", LookOfCrate(Config().resourceKey).icon));
        list.back().citizensConsumed = NumCitizensConsumed();
        list.back().action = [self] {
            if (self) self->Get<GoodyHutHelper>()->TryToCollect();
        };
    } else if (IsCollecting() && GetJobTimeLeft() > LEAST_SECONDS_TO_BUY) {
        list.push_back(ActionIconData::Make("action_finish", "finish"));
        list.back().costType = TagEnum::GEMS;
        list.back().cost = static_cast<float>(ec.GetJobBuyThroughCost());
        list.back().action = [self] {
            if (self) WinMgr::BuyThroughOrAskForCrowns(*self);
        };
    }
}

void GoodyHutHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    const auto [least, most] = GetRewardRange();
    std::string title = NumericFormatter::ToDelimitedString(least);
    if (least < most) title += " - " + NumericFormatter::ToDelimitedString(most);
    list.push_back({.title = std::move(title),
                    .subtitle = MiscMessageMgr::GetWithLoc("inventory_resources"),
                    .spriteId = LookOfCrate(Config().resourceKey).rowSprite});
}

REGISTER_HELPER(GoodyHutHelper, GoodyHutHelperConfig);

}  // namespace game
