/*
 * Works out the bonuses of a hunt and shows the player its icons and info rows. The three percent
 * getters feed both the reward that is paid and the rows shown here, so a change to one reaches
 * both. An idle animal offers the hunt, and a running one offers to finish it.
 */
#include "config/bxml/BXmlNode.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/boosts/UtilBoosts.h"
#include "world/entity/HelperActions.h"
#include "world/grid/UtilRandomPoints.h"
#include "world/land/HuntableHelper.h"
#include "world/production/GatherRewards.h"

// What a hunt brings, and what the player can do with an animal.
namespace game {

int HuntableHelper::TechPercent() const {
    // The two bonuses add up: 10 and 5 give 15 percent.
    return OwnerTotal(TagEnum::HUNTING_AND_GATHERING_BONUS) + OwnerTotal(TagEnum::HUNTING_BONUS);
}

int HuntableHelper::BlessingPercent() const {
    return OwnerTotal(TagEnum::boost_hunting_gathering);
}

int HuntableHelper::ArtifactPercent() const {
    return OwnerTotal(TagEnum::artifactMod_IncreasedResources_Hunting);
}

// All percentages are added before they are applied once: a rolled base of 100 with 10, 20 and 5
// gives 135.
int HuntableHelper::GetRewardAmount() const {
    if (PaysCrowns()) return Config().rewardAmount;
    return GatherRewards::PercentOf(Util::AddRewardVariance(Config().rewardAmount),
                                    100 + TechPercent() + BlessingPercent() + ArtifactPercent());
}

const char* HuntableHelper::RewardIcon() const {
    return PaysCrowns() ? "huntcrown" : Config().resourceKey == TagEnum::FOOD ? "huntfood" : "huntcoin";
}

// During the clean-up neither branch applies, and the list stays empty.
void HuntableHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (WillBe(STATE_IDLE))
        AddIcon(list, "action_hunt", RewardIcon(),
                ActLater<HuntableHelper>(ec, [](HuntableHelper& animal) { animal.TryToHunt(); }))
            .citizensConsumed = NumCitizensConsumed();
    else if (IsBeingHunted())
        AddFinishIcon(list);
}

void HuntableHelper::TryToHunt() {
    // The tap is handled later than the icon was made, so the animal may be hunted by now.
    if (!IsResting()) return;
    if (!CanHunt()) return TellThatCitizensLack({});
    // Goes through the entity, not straight to this class's own StartHunt.
    ec.StartHunt();
    GameInputArbitrator::DoUnselect(false);
}

void HuntableHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    const HuntableConfig& config = Config();
    // The tilde marks the amount as approximate, because the payment varies it. The stag's is
    // shown as exact.
    const bool isExact = ec.HasTag(TagEnum::stag);
    list.push_back(GatherRewards::Row("huntable_reward_label",
                                      (isExact ? "" : "~") + NumericFormatter::ToDelimitedString(config.rewardAmount),
                                      GatherRewards::SpriteOf(config.resourceKey)));
    if (!PaysCrowns()) {
        // The blessing total includes the event pass, so its part is taken out to get a row of its
        // own: 30 in all with 10 from the pass gives rows of 20 and 10.
        const int eventPass = Util::GetFunkyBoostAmount(TagEnum::boost_hunting_gathering);
        const char* sprite = GatherRewards::SpriteOf(config.resourceKey);
        const auto add = [&](const char* subtitle, int percent, const char* picture) {
            // The rows start from the config amount, not a rolled one, so they don't change
            // between two looks.
            GatherRewards::AddBonusRow(list, subtitle, config.rewardAmount, percent, picture);
        };
        add("tech_bonus", TechPercent(), "icon_action_tech_bonus");
        add("blessing_bonus", BlessingPercent() - eventPass, sprite);
        add("event_pass_bonus", eventPass, sprite);
        add("artifact_bonus", ArtifactPercent(), sprite);
    }
    const std::string time = UIMarkup::GetTimeString(GetTotalHarvestTime());
    // The colour depends on the technology alone; a blessing shortens the time without it.
    const bool isShorter = OwnerTotal(TagEnum::TECH_HUNTING_TIME_BONUS) > 0;
    list.push_back(GatherRewards::Row("huntable_time_label",
                                      isShorter ? Extensions::Colorized(time, UIMarkup::bonusColor) : time,
                                      "icon_action_time_bonus"));
    GatherRewards::AddTradeGoodRow(list, ec, ec.entityId);
}

}  // namespace game
