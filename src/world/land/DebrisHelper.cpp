/*
 * Runs the clearing of debris as a job with two states, idle and clearing. The action checks
 * citizens and price, begins the job and takes the price; the tick then waits for the time to run
 * out, and the finish pays the rewards and deletes the entity. Buying through leads to the same
 * finish, while cancelling pays a part back and returns to idle. Starting, finishing and
 * cancelling each end with a save, so that the player's totals and the state of the job are stored
 * together.
 */
#include "world/land/DebrisHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/random/UtilRandom.h"
#include "core/text/NumericFormatter.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/Analytics.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/BubbleText.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/boosts/UtilBoosts.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/HelperActions.h"
#include "world/entity/HelperTypes.h"
#include "world/land/DebrisHelperConfig.h"
#include "world/land/HuntableSpawnerHelper.h"
#include "world/land/Spawning.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilCosts.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {

const DebrisHelperConfig& DebrisHelper::Config() const {
    return *ec.c->debrisHelperConfig;
}

int DebrisHelper::GetConfigCitizens() const {
    return Config().numCitizens;
}

void DebrisHelper::InitOnceOnCreateNew() {
    using SM = StateMachine;
    m_stateMachine.Register(STATE_IDLE, SM::ON_ENTER, [] {});
    m_stateMachine.Register(STATE_CLEARING, SM::ON_ENTER, [this] { ShowBar("clear"); });
    // This tick ends a job that nobody buys through or cancels; a remaining time of exactly 0
    // counts as done.
    m_stateMachine.Register(STATE_CLEARING, SM::ON_TICK, [this] {
        if (GetJobTimeLeft() <= 0) FinishClear();
    });
}

void DebrisHelper::OnAddedToSimulation() {
    CitizenJob::OnAddedToSimulation();
    // An entity without a display skips this; one that has it is rebuilt even if it is already in
    // the default state.
    if (ec.display) ec.display->changeState("default", {.forceRebuild = true});
}

void DebrisHelper::RenderTick() {
    if (Is(STATE_CLEARING)) UpdateBar(GetClearTime(), GetJobTimeLeft(), false);
}

// --- price

double DebrisHelper::GetClearTime() const {
    return Config().time * std::clamp(100 - OwnerTotal(TagEnum::DEBRIS_COST_DISCOUNT), 0, 100) / 100;
}

TagEnum DebrisHelper::GetCostType() const {
    return Config().costType;
}

int DebrisHelper::GetCostAmount() const {
    // The clamp keeps the price between nothing and the full amount, whatever the discounts add up
    // to. The product is taken in 64 bits so that a high price can't overflow, and the division
    // rounds down: a discount of 25 on 250 gives 75 * 250 / 100 = 187.
    const int percent = std::clamp(100 - OwnerTotal(TagEnum::DEBRIS_COST_DISCOUNT), 0, 100);
    return static_cast<int>(int64_t{percent} * Config().costAmount / 100);
}

bool DebrisHelper::CanClear() const {
    return HasFreeCitizens() && OwnerTotal(GetCostType()) >= GetCostAmount();
}

// --- clearing

void DebrisHelper::StartClear() {
    // The cost is read once, so that the check, the event and the subtraction agree. BeginJob
    // stands last in the condition because it has an effect: it is not reached when the owner
    // can't pay, and if it refuses, nothing has been spent.
    const int cost = GetCostAmount();
    if (!ec.pm || OwnerTotal(GetCostType()) < cost || !BeginJob()) return;
    Analytics::SpendEvent(
        Analytics::SpendOf(ec, {.action = "clear", .category = "debris", .currency = GetCostType(), .cost = cost}));
    if (ec.pm->PlayerQualifiesForNewUserAnalytics()) AdjustHandler::TrackEvent(AdjustHandler::EventType::DebrisCleared);
    ec.pm->SimSubtract(GetCostType(), cost);
    Main::SavePlayerState();
}

void DebrisHelper::FinishClear() {
    // The free buy-through comes here without a check of its own, so this guard has to turn away
    // debris that isn't being cleared.
    if (!WillBe(STATE_CLEARING) || !ec.pm) return;
    EndJob(STATE_IDLE);
    // What lacks the tree tag is treated as rock. A footprint of 1 is small, 2 and more is large.
    const bool isTree = ec.HasTag(TagEnum::tree), isLarge = ec.GetFootprintSize() > 1;
    AudioMgr::Play(isTree ? TagEnum::tree_debris_cleared : TagEnum::rock_debris_cleared);
    ParticleEffectsMgr::Play(isTree ? (isLarge ? TagEnum::on_large_tree_clear : TagEnum::on_small_tree_clear)
                                    : (isLarge ? TagEnum::on_large_rock_clear : TagEnum::on_small_rock_clear),
                             ec);
    // Rewards and the animal come before the deletion, because they still use the entity: its
    // config, its age and its position.
    GiveRewards();
    TryToSpawnAnimal();
    HideBar();
    RailsMgr::OnFinishClear(1);
    QuestMgr::AddLifetimeStat(TagEnum::clear_debris, 1);
    // The selection is let go while the entity still exists.
    if (ec.IsSelected()) GameInputArbitrator::DoUnselect(false);
    Main::DeleteGameObject(ec);
    Main::RemoveFromSimulation(&ec);
    Main::SavePlayerState();  // saved in one batch with the deletion, so that no reward is given twice
}

void DebrisHelper::GiveRewards() {
    std::string text;
    if (const int xp = Config().xp; xp > 0) {
        ec.pm->SimAdd(TagEnum::XP, xp);
        text = NumericFormatter::ToDelimitedString(xp) + std::string(UIMarkup::xpIcon);
    }
    // CrownReward has already added the crowns to the player; here they just join the text. With
    // experience and crowns the bubble has two lines, and with neither there is no bubble.
    if (const int crowns = CrownReward(); crowns > 0)
        text += (text.empty() ? "" : "\n") + Util::AmountWithIcon(crowns, TagEnum::GEMS);
    if (!text.empty()) BubbleText::Fire(text, ec);
}

// Draws one entry of the weighted list, adds the crowns and returns their number. An amount of 0
// is a blank and leaves before the event. With the list 0, 0, 0, 5 the chance of 5 crowns is 1 in
// 4; with the research the draw starts at index 1 and it is 1 in 3. A single entry stays in the
// draw, since otherwise the range would be empty.
int DebrisHelper::CrownReward() {
    const std::vector<int32_t>& rewards = Config().crownRewardWeights;
    if (rewards.empty()) return 0;
    // The research takes the first entry out of the draw.
    const int first = rewards.size() > 1 && OwnerTotal(TagEnum::TECH_CROWN_CHANCE) > 0 ? 1 : 0;
    const int amount = rewards[static_cast<size_t>(Util::RandomRange(first, static_cast<int>(rewards.size())))];
    if (amount < 1) return 0;
    Analytics::EarnEvent(Analytics::EarnOf(ec, {.action = "clear",
                                                .category = "debris",
                                                .currency = TagEnum::GEMS,
                                                .free_amount = amount,
                                                .base_amount = amount}));
    ec.pm->SimAdd(TagEnum::GEMS, amount);
    return amount;
}

void DebrisHelper::TryToSpawnAnimal() {
    const int chance = OwnerTotal(TagEnum::TECH_DEBRIS_ANIMAL_CHANCE);
    // The chance is a percentage against a roll from 1 to 100: at 30 the rolls 1 to 30 succeed and
    // 31 fails, and at 100 every roll succeeds.
    if (chance <= 0 || chance < Util::RandomRangeInclusive(1, 100)) return;
    const TagEnum animal = HuntableSpawnerHelper::GetHuntableFromDebris(ec.GetAge());
    // NULL_TAG means that there is no animal for this age, and then nothing appears even after a
    // lucky roll.
    if (animal != TagEnum::NULL_TAG) Spawning::CreateAt(animal, *ec.pm, ec.isobody->position());
}

void DebrisHelper::CancelClear() {
    if (!WillBe(STATE_CLEARING) || !ec.pm) return;
    const auto [resource, amount] = GetRefund();
    HideBar();
    EndJob(STATE_IDLE);
    // The negative cost and quantity offset the event of the start. A price of 25 gives a refund
    // of 12, as the half is rounded down, and is reported as -12.
    Analytics::SpendEvent(Analytics::SpendOf(
        ec, {.action = "clear", .category = "debris", .currency = resource, .cost = -amount, .quantity = -1}));
    ec.pm->SimAdd(resource, amount);
    Main::UpdateEntity(ec);
    Main::SavePlayerState();
}

bool DebrisHelper::CanBuyThrough() const {
    // Asks for the current state as well as the coming one, so a job that is just starting or just
    // ending can't be bought through.
    return Is(STATE_CLEARING) && WillBe(STATE_CLEARING) && OwnerTotal(TagEnum::GEMS) >= ec.GetJobBuyThroughCost();
}

void DebrisHelper::DoJobBuyThrough() {
    // The order matters: the finish is reached only after the payment has succeeded.
    if (CanBuyThrough() && PayBuyThrough("expansion_item")) FinishClear();
}

// --- actions

void DebrisHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    // While a change of state is pending, idle debris offers no icon, so the player can't start a
    // second job.
    if (Is(STATE_IDLE) && WillBe(STATE_IDLE)) {
        // The action gets the debris as an argument instead of capturing `this`, since it runs
        // later than this call.
        ActionIconData& clear = AddIcon(list, "action_clear", "clear",
                                        ActLater<DebrisHelper>(ec, [](DebrisHelper& debris) { debris.TryToClear(); }));
        clear.cost = static_cast<float>(GetCostAmount());
        clear.costType = GetCostType();
        clear.citizensConsumed = NumCitizensConsumed();
    } else if (Is(STATE_CLEARING)) {
        AddFinishIcon(list);
        AddIcon(list, "action_cancel", "cancel",
                ActLater<DebrisHelper>(ec, [](DebrisHelper& debris) { debris.AskToCancelClear(); }));
    }
}

void DebrisHelper::TryToClear() {
    if (!IsResting()) return;
    if (CanClear()) return StartClear();
    // May be zero or negative when citizens are what is lacking. With free citizens it is above
    // zero here, or CanClear would have succeeded: a price of 80 with 50 in hand leaves 30 to buy.
    const int missing = GetCostAmount() - OwnerTotal(GetCostType());
    if (HasFreeCitizens())
        WinMgr::ShowResourceBuyPopup(missing, GetCostType(), {}, {ToText(ec.entityId), {}, 0});
    else if (missing > 0)
        WinMgr::ShowResourceBuyAndWorkerFinishPopup(NumCitizensConsumed(), missing, GetCostType(), {},
                                                    {{}, ec.Name(), ec.GetLevel()});
    else
        TellThatCitizensLack({});
}

void DebrisHelper::AskToCancelClear() {
    // Nothing is paid back yet; the amount is for the question, and CancelClear works it out
    // again.
    const auto [resource, amount] = GetRefund();
    AskToCancel(Util::WithRoomForRefund(
        MiscMessageMgr::GetWithLoc("popup_debris_refund_half", NumericFormatter::ToDelimitedString(amount),
                                   UIMarkup::GetResourceTextIcon(resource)),
        resource, amount));
}

REGISTER_HELPER(DebrisHelper, DebrisHelperConfig);

}  // namespace game
