/*
 * Takes a hut from exploration to reward and on to its end. m_numExplorations ties the parts
 * together: Current uses it as the index into the configured rewards, and type, amount, time and
 * range follow from that entry. The collecting tick or a purchase calls FinishCollect, which gives
 * the reward, raises the count and picks the next state: idle again, cleaning up, or a decoration
 * that SellRuins can turn into resources. In a battle, UpdateHealth leads to KilledInCombat, which
 * heads for the same clean-up and may hand out loot.
 */
#include "world/land/GoodyHutHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/session/BattleMgr.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVarsTagLists.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "core/text/NumericFormatter.h"
#include "liveops/inbox/UtilMysterySelection.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "progression/collections/Collectible.h"
#include "services/analytics/Analytics.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilResourceEffects.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/UtilRandomPoints.h"
#include "world/rules/UtilResourceMessages.h"

// Exploring a hut, its rewards, and its end.
namespace game {

// Three layouts fill the same list: several explorations with a reward for each, a mystery list to
// pick from, or a single reward read from the hut node itself. In the last two maxExplorations
// stays below 1, so FinishCollect treats the first exploration as the last.
GoodyHutHelperConfig::GoodyHutHelperConfig(const BXmlNode& node) {
    const BXmlNode hut = node.FindChild("goodyhut");
    numCitizens = Util::BXmlInt(hut, "numCitizens", 0);
    maxExplorations = Util::BXmlInt(hut, "explorations", 0);
    ageRequirement = Util::BXmlInt(hut, "ageRequirement", 0);
    sellPrice = Util::BXmlInt(hut, "sellPrice", 0);
    sellResource = Util::BXmlTagEnum(hut, "sellResource", TagEnum::NULL_TAG);
    cleanUp = Util::BXmlBool(hut, "cleanUp", true);
    isMystery = Util::BXmlBool(hut, "mystery", false);
    hasWeights = Util::BXmlBool(hut, "weights", false);
    if (maxExplorations >= 1) {
        rampingRewards = RampingReward::GetManyByXml(hut);
        // Keeps the count within the list: 5 explorations with 3 rewards become 3, so that none is
        // left without an entry.
        maxExplorations = std::min(maxExplorations, static_cast<int>(rampingRewards.size()));
    } else if (isMystery) {
        for (const BXmlNode& entry : hut.FindChildren("mystery"))
            rampingRewards.push_back(RampingReward::GetByXml(entry));
    } else {
        RampingReward reward;
        reward.type = Util::BXmlTagEnum(hut, "resourceKey", TagEnum::NULL_TAG);
        reward.time = Util::BXmlFloat(hut, "time", 0);
        reward.amount = Util::BXmlInt(hut, "amount", 0);  // it varies once, within what a shipment's page promises
        reward.fixedAmount = Util::BXmlBool(hut, "fixedAmount", false);
        rampingRewards.push_back(reward);
    }
    bonusCollectible = Util::BXmlTagEnum(hut, "bonusCollectible", TagEnum::NULL_TAG);
    bonusAmount = Util::BXmlInt(hut, "bonusAmount", 0);
    maxHealth = Util::BXmlInt(hut, "health", 50);
}

const GoodyHutHelperConfig& GoodyHutHelper::Config() const {
    return *ec.c->goodyHutHelperConfig;
}

// Null once the count has reached the end of the list; the getters below turn that into NULL_TAG
// or 0.
const RampingReward* GoodyHutHelper::Current() const {
    const auto& rewards = Config().rampingRewards;
    return static_cast<size_t>(m_numExplorations) < rewards.size() ? &rewards[static_cast<size_t>(m_numExplorations)]
                                                                   : nullptr;
}

// --- life

void GoodyHutHelper::InitOnceOnCreateNew() {
    using SM = StateMachine;
    m_stateMachine.Register(STATE_IDLE, SM::ON_ENTER, [this] { ec.ShowDisplayState("default"); });
    m_stateMachine.Register(STATE_COLLECTING, SM::ON_ENTER, [this] { ShowBar(GetIcon(GetRewardType(), false)); });
    // A lack of room does not keep the job waiting here: FinishCollect then cancels it and the hut
    // goes idle.
    m_stateMachine.Register(STATE_COLLECTING, SM::ON_TICK, [this] {
        if (GetJobTimeLeft() <= 0) FinishCollect();
    });
    m_stateMachine.Register(STATE_COOLDOWN, SM::ON_ENTER, [this] { ec.ShowDisplayState("cooldown"); });
    m_stateMachine.Register(STATE_COOLDOWN, SM::ON_TICK, [this] {
        if (GetElapsed() < COOLDOWN_SECONDS) return;
        HideBar(TagEnum::progress_bar_cooldown);
        m_stateMachine.nextState = STATE_IDLE;
    });
    m_stateMachine.Register(STATE_CLEANING_UP, SM::ON_ENTER, [this] { CleanUp(); });
    m_stateMachine.Register(STATE_DECORATION, SM::ON_ENTER, [this] { ec.ShowDisplayState("cooldown"); });
}

// A count of 0 points Current at the first reward again, and clearing m_isSold lets SellRuins work
// once more.
void GoodyHutHelper::Reset() {
    CitizenJob::Reset();
    m_numExplorations = 0;
    m_dead = m_isSold = false;
    m_health = Config().maxHealth;
}

void GoodyHutHelper::OnAddedToSimulation() {
    CitizenJob::OnAddedToSimulation();
    if (Main::IsAtPeacefulHome())
        ec.ShowDisplayState("default");
    else if (ec.display)
        ec.display->Hide();
}

void GoodyHutHelper::RenderTick() {
    if (Is(STATE_COLLECTING)) UpdateBar(GetCollectTime(), GetJobTimeLeft(), false);
    if (Is(STATE_COOLDOWN) && ec.IsSelected()) UpdateBar(COOLDOWN_SECONDS, COOLDOWN_SECONDS - GetElapsed(), false);
}

JsonValue GoodyHutHelper::GetSaveObject() {
    JsonValue save = CitizenJob::GetSaveObject();
    save.Set("m_numExplorations", std::to_string(m_numExplorations));
    return save;
}

void GoodyHutHelper::LoadObject(const JsonValue& save) {
    CitizenJob::LoadObject(save);
    // A saved count outside the list is pulled back: with 3 rewards, 7 becomes 3. The size itself
    // is allowed and means that nothing is left.
    m_numExplorations =
        std::clamp(save["m_numExplorations"].ToInt(), 0, static_cast<int>(Config().rampingRewards.size()));
}

void GoodyHutHelper::OnMoveComplete(const MoveEnd& end) {
    // A hut without the moveable tag passes on false, whatever the caller asked for.
    CitizenJob::OnMoveComplete({.saveEntity = end.saveEntity && ec.HasTag(TagEnum::moveable)});
}

// --- the reward

bool GoodyHutHelper::IsStored(TagEnum type) const {
    return type == TagEnum::GOLD || type == TagEnum::FOOD || type == TagEnum::OIL;
}

TagEnum GoodyHutHelper::GetRewardType() const {
    return Current() ? Current()->type : TagEnum::NULL_TAG;
}

int GoodyHutHelper::GetRewardAmount() const {
    return Current() ? Current()->amount : 0;
}

float GoodyHutHelper::GetCollectTime() const {
    return Current() ? Current()->time : 0;
}

// With a randomness of 10, an amount of 250 gives 225 to 275; the division drops fractions, so 55
// gives 49 to 60. Fixed amounts, and types that IsStored rejects, have two equal ends. Current()
// needs no null check here, because a used-up hut has NULL_TAG and the test stops at IsStored. The
// products are 64-bit, and the results are capped to the range of int.
std::pair<int, int> GoodyHutHelper::GetRewardRange() const {
    const bool varies = IsStored(GetRewardType()) && !Current()->fixedAmount;
    const int64_t amount = GetRewardAmount(), spread = varies ? GlobalVars::SHIPMENT_RANDOMNESS : 0;
    return {engine::SaturatingCast<int>((100 - spread) * amount / 100),
            engine::SaturatingCast<int>((100 + spread) * amount / 100)};
}

// Added after the roll, so it does not vary. It is not part of GetRewardRange, and whoever needs
// the full amount must add it, as HasRoom does.
int GoodyHutHelper::SpillBonus() const {
    return ec.HasTag(TagEnum::OilSpill) ? OwnerTotal(TagEnum::OIL_SPILL_BONUS) : 0;
}

// What finds no room is lost, and a shipment has been paid for.
bool GoodyHutHelper::HasRoom() const {
    // Asks for the highest roll plus the bonus, so that a lucky roll still fits. A mystery reward
    // is not known before it is picked, so it is not held back.
    return Config().isMystery || Util::HasRoomFor(GetRewardType(), GetRewardRange().second + SpillBonus());
}

bool GoodyHutHelper::CanCollect() const {
    return HasRoom() && HasFreeCitizens() && ec.GetAge() >= Config().ageRequirement;
}

// Rolls an amount within the range and hands it out by type. It must run before m_numExplorations
// goes up, since the range is read through Current(). For goods, stored stays equal to the amount;
// for resources it becomes what found room.
void GoodyHutHelper::GiveReward(const RampingReward& reward) {
    const auto [least, most] = GetRewardRange();
    const int amount = (least < most ? Util::RandomRange(least, most) : least) + SpillBonus();
    const TagEnum type = reward.type;
    int stored = amount;
    if (type == TagEnum::COLLECTIBLE || type == TagEnum::COALITION) {
        const bool isNational = type == TagEnum::COALITION;
        // Each unit is drawn on its own, so an amount of 3 may bring three different goods. The
        // stat and the events below still count the whole reward as one.
        for (int i = 0; i < amount; ++i) Collectible::GiveRandomCollectible(true, &ec, isNational);
        QuestMgr::AddLifetimeStat(TagEnum::trade_good_collected, 1);
        if (isNational) {
            ec.pm->UpdateEventProgress(TagEnum::event_collect_national_trade_goods, 1);
            ec.pm->UpdateEventProgress(TagEnum::event_collect_diamonds_and_ntgs, 1);
        }
    } else if (std::ranges::count(GlobalVars::tradeGoodTypes, type)) {
        Collectible::GiveCollectible(type, {.source = &ec, .amount = amount, .ignoreCap = true});
    } else {
        stored = GiveResource(type, amount);
    }
    if (Config().bonusCollectible != TagEnum::NULL_TAG)
        for (int i = 0; i < Config().bonusAmount; ++i)
            Collectible::GiveCollectible(Config().bonusCollectible, {.source = &ec});
    // Event progress counts what was stored, while the gold stat below takes the full amount,
    // whether or not it found room.
    Util::UpdateResourceEventProgress(type, stored);
    if (type == TagEnum::GOLD && !ec.HasTag(TagEnum::shipment))
        QuestMgr::AddLifetimeStat(TagEnum::explore_gold, amount);
}

// The bubble text and the capacity check need the totals from before the gain, so SimAdd comes
// last. It returns what did not fit: with 900 of 1000 in store, 150 more leave 50 over, and the
// result is 100.
int GoodyHutHelper::GiveResource(TagEnum type, int amount) {
    FireParticles(type, amount);
    ec.AddBubbleText(NumericFormatter::ToDelimitedString(Util::GetAmountWithRoom(type, amount)) +
                     UIMarkup::GetResourceTextIcon(type));
    Analytics::EarnEvent(Analytics::EarnOf(ec, {.action = "gather",
                                                .category = "expansion_item",
                                                .currency = type,
                                                .free_amount = amount,
                                                .base_amount = amount}));
    // The message also appears when the store becomes exactly full: 900 + 100 reaches a maximum of
    // 1000 although nothing is lost.
    if (IsStored(type) && int64_t{amount} + OwnerTotal(type) >= ec.pm->GetTotalMaxStat(type))
        Util::ResourceCapacityErrorMessage(type);
    return amount - ec.pm->SimAdd(type, amount);
}

// The utility picks the reward; what it returns is used here for the particles, and null shows
// none.
void GoodyHutHelper::GiveMysteryReward() {
    const GoodyHutHelperConfig& config = Config();
    if (const RampingReward* reward = Util::GiveMysteryReward(ec, config.rampingRewards, config.hasWeights, true))
        FireParticles(reward->type, reward->amount);
}

// An event shipment bursts the same way whatever it holds, and gems have a burst of their own.
// Both cases return after the sound, so the resource particles below are for gold, food and oil
// from other places.
void GoodyHutHelper::FireParticles(TagEnum type, int amount) {
    const bool isEvent = ec.HasTag(TagEnum::event_shipment);
    if (isEvent) ParticleEffectsMgr::Play(Tag::GetTagFromString("cratepop"), ec);
    if (!isEvent && type == TagEnum::GEMS) ParticleEffectsMgr::Play(TagEnum::crown_burst, ec);
    if (isEvent || type == TagEnum::GEMS) return Util::PlayParticleResourceAudio(TagEnum::crown_burst, -1);
    if (type == TagEnum::GOLD) Util::fireGoldParticles(ec, amount);
    if (type == TagEnum::FOOD) Util::fireFruitParticles(ec, amount);
    if (type == TagEnum::OIL) Util::fireOilParticles(ec, amount);
}

// --- an exploration

void GoodyHutHelper::FinishCollect() {
    if (!IsCollecting() || !ec.pm) return;
    if (!HasRoom()) {  // a harvest or another shipment may have taken it meanwhile
        TellThatRoomLacks();
        // The count is not raised, so the same reward waits for the next try.
        return CancelExplore();
    }
    if (Config().isMystery)
        GiveMysteryReward();
    else if (const RampingReward* reward = Current())
        GiveReward(*reward);
    AudioMgr::Play(TagEnum::item_explored);
    HideBar();
    // Raised after the reward has been given, because GiveReward finds its entry through the old
    // count. From here on Current() means the next reward.
    ++m_numExplorations;
    if (ec.HasTag(TagEnum::ruins)) QuestMgr::AddLifetimeStat(TagEnum::explore_ruins, 1);
    // Of 3 explorations, the third gives 3 >= 3. A single or mystery reward has a maximum below 1,
    // so its first exploration ends it; the test for more than 1 keeps such places out of the
    // count of cleared ruins.
    const bool isDone = m_numExplorations >= GetExplorations();
    if (isDone && GetExplorations() > 1) {
        RailsMgr::OnFinishClear(1);
        QuestMgr::AddLifetimeStat(TagEnum::clear_ruins, 1);
    }
    // Idle while explorations remain; after the last, the config decides between removal and a
    // decoration for sale.
    EndJob(!isDone ? STATE_IDLE : Config().cleanUp ? STATE_CLEANING_UP : STATE_DECORATION);
    if (isDone && Config().cleanUp)
        Main::DeleteGameObject(ec, "collect");  // in one batch with the reward, so that no reward is given twice
    else
        Main::UpdateEntity(ec);
    Main::SavePlayerState();
}

// Leaves m_numExplorations alone: earlier explorations still count, and the one broken off has to
// be done again.
void GoodyHutHelper::CancelExplore() {
    if (!IsCollecting()) return;
    HideBar();
    EndJob(STATE_IDLE);
    m_startTime = Main::getTime();
    Main::UpdateEntity(ec);
}

// Both FinishCollect and KilledInCombat lead here. KilledInCombat does not delete the game object
// itself, so the deletion is needed here too, even though FinishCollect has already asked for it.
// The hut is unselected first, while it is still in the simulation.
void GoodyHutHelper::CleanUp() {
    if (ec.IsSelected()) GameInputArbitrator::DoUnselect(false);
    Main::DeleteGameObject(ec, "collect");
    Main::RemoveFromSimulation(&ec);
}

bool GoodyHutHelper::CanBuyThrough() const {
    return Is(STATE_COLLECTING) && IsCollecting() && OwnerTotal(TagEnum::GEMS) >= ec.GetJobBuyThroughCost();
}

void GoodyHutHelper::DoJobBuyThrough() {
    if (!CanBuyThrough()) return;
    // Room must be checked before the payment: FinishCollect would otherwise cancel without a
    // reward after the gems were spent.
    if (!HasRoom()) return TellThatRoomLacks();
    if (PayBuyThrough("expansion_item")) FinishCollect();
}

// --- sold

void GoodyHutHelper::SellRuins() {
    // The exchange stands last, so the flag is set just by a call that goes through with the sale.
    // A second call while the hut fades out finds it set and pays nothing.
    if (!WillBe(STATE_DECORATION) || !ec.pm || std::exchange(m_isSold, true)) return;
    const auto& [price, resource] = std::pair(Config().sellPrice, Config().sellResource);
    AudioMgr::Play(TagEnum::goody_sold);
    Analytics::EarnEvent(Analytics::EarnOf(ec, {.action = "sell",
                                                .category = "expansion_item",
                                                .currency = resource,
                                                .free_amount = price,
                                                .base_amount = price}));
    // The payment itself happens inside this argument: SimAdd adds the price and returns what did
    // not fit. Of a price of 100 with 20 left over, 80 count for events.
    Util::UpdateResourceEventProgress(resource, price - ec.pm->SimAdd(resource, price));
    ec.AddBubbleText(NumericFormatter::ToDelimitedString(price) + UIMarkup::GetResourceTextIcon(resource));
    FireParticles(resource, price);
    // Deleted before the save, so that the price and the loss of the hut are saved together and do
    // not wait for the fade.
    Main::DeleteGameObject(ec);
    Main::SavePlayerState();
    GameInputArbitrator::DoUnselect(false);
    // The fade ends later, when the entity may be gone already; hence the reference and its check.
    const auto remove = [self = engine::Ref(&ec)] {
        if (self) Main::RemoveFromSimulation(self.Get());
    };
    ec.display ? ec.display->FadeOut(remove) : remove();
}

// --- in a battle

void GoodyHutHelper::UpdateHealth(float delta, bool) {
    // Fractions are dropped at each call: -3.7 takes 3 points, -0.9 takes none. A hut below 1
    // point is dead, and m_dead keeps later hits from recording the death and giving the loot
    // again.
    m_health += engine::RoundTowardZero(delta);
    if (m_health >= 1 || m_dead) return;
    KilledInCombat();
    m_dead = true;
}

// The loot is the reward that citizens would have received next, so a used-up hut, with NULL_TAG,
// yields nothing. Resources such as gold are not looted here either; just the two kinds of
// collectibles are.
void GoodyHutHelper::KilledInCombat() {
    BattleMgr::RecordDeath(ec);
    m_stateMachine.nextState = STATE_CLEANING_UP;
    ec.ShowDisplayState("destroyed");
    if (Main::ShouldSaveInBattle()) Main::UpdateEntity(ec);
    const TagEnum type = GetRewardType();
    PlayerModel* attacker = BattleMgr::GetAttackerModel();
    if (!attacker || (type != TagEnum::COALITION && type != TagEnum::COLLECTIBLE)) return;
    for (int i = 0; i < GetRewardAmount(); ++i) {
        const TagEnum good = type == TagEnum::COALITION ? Collectible::GetRandomCoalitionCollectibleForBattle()
                                                        : Collectible::GetRandomCollectibleForBattle();
        // An empty draw ends the looting; goods handed out before it are kept.
        if (good == TagEnum::NULL_TAG) return;
        attacker->OnResourceLooted(good, 1, false);
        BattleMgr::OnCollectibleLooted(good);
        ec.AddBubbleText(UIMarkup::GetResourceTextIcon(good));
    }
}

REGISTER_HELPER(GoodyHutHelper, GoodyHutHelperConfig);

}  // namespace game
