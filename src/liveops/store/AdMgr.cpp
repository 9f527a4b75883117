/*
 * Runs rewarded videos one at a time, from the request to the reward. ShowVideo stores the
 * placement and both actions in the shared AdState, then opens the video window or falls back to a
 * countdown tip. Once watched, either kind is reported to the server, and its reply decides
 * whether EndVideo runs the reward action or just the final one. InVideoAd is set when a video
 * begins and cleared when it ends, and blocks a second ShowVideo meanwhile. Rewards named by the
 * server take a separate path: they are kept in AdState until DisplayReward shows them, and can
 * also arrive with a sync.
 */
#include "liveops/store/AdMgr.h"

#include <utility>

#include "app/Main.h"
#include "app/loading/LoadingVideoController.h"
#include "app/loading/WinMgrLoading.h"
#include "config/settings/PlatformSettings.h"
#include "config/settings/VideoSettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "liveops/quests/windows/QuestWinController.h"
#include "liveops/store/windows/WinMgrStore.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "player/session/SyncReaders.h"
#include "presentation/audio/AudioMgr.h"
#include "server/ServerHooks.h"
#include "server/requests/ServerStore.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/events/AdEvents.h"
#include "services/analytics/events/EconomyEvents.h"
#include "services/platform/IDFAHelper.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/rules/UtilItemKinds.h"

namespace game {
namespace {

using Place = FyberEvent::Place;

// The placement and the actions belong to the current video, while the reward may outlast it:
// EndVideo clears the actions but leaves the reward for DisplayReward. The item and amount count
// only while hasReward is set.
struct AdState {
    std::string placement;
    AdMgr::Action onRewarded, onFinished;
    int32_t videos = 0;  // number of videos so far, to detect late answers for an earlier one
    // The reward that hasn't been shown.
    std::string item;
    int32_t amount = 0;
    bool hasReward = false;
};

// Allocated once and never deleted, so it can still be used while other static objects are
// destroyed at exit.
AdState& Ads() {
    static auto* state = new AdState;
    return *state;
}

// False: the placement isn't set up.
bool FindPlace(const std::string& placement, Place& place) {
    // The names are held by reference, and the table is rebuilt on each call, so it follows the
    // current settings. If two placements share a name, the earlier row wins.
    const std::pair<const std::string&, Place> PLACES[] = {{GlobalVars::DailyRewardedVideoPlacement, Place::Daily},
                                                           {GlobalVars::RetrainIronSourcePlacement, Place::Retrain},
                                                           {GlobalVars::SpeedupIronSourcePlacement, Place::Speedup},
                                                           {GlobalVars::ArtifactIronSourcePlacement, Place::Artifact},
                                                           {GlobalVars::MerchantIronSourcePlacement, Place::Merchant}};
    for (const auto& [name, candidate] : PLACES) {
        // A setting left empty must not match an empty placement. Without a match `place` keeps
        // the caller's value, so it means something only when the result is true.
        if (name != placement || name.empty()) continue;
        place = candidate;
        return true;
    }
    return false;
}

void SilenceMusic(bool isSilent) {
    // Does nothing for a player who has music switched off; otherwise the end of a video would
    // turn it on for them.
    if (Main::player() && Main::player()->IsMusicEnabled()) AudioMgr::ToggleMusic(!isSilent);
}

// The parts of a reply are independent: mail is taken only as a list, and crowns only as a map
// with a player loaded. The rewards are passed on in either case.
void TakeReply(const JsonValue& data) {
    if (const JsonValue& mail = data["mailbox"]["mail"]; mail.IsList()) ServerLayer().UpdatePlayerMailInventory(mail);
    if (const JsonValue& crowns = data["crownsAndStarter"]; crowns.IsMap() && Main::pm())
        Main::pm()->SetServerStats(crowns["serverCrowns"].ToInt(), crowns["serverDeals"]);
    AdMgr::TakeRewards(data);
}

// The reward comes first, then the end; each once.
void EndVideo(bool isRewarded) {
    AdState& ads = Ads();
    // The flag is cleared before the actions run, so an action may itself call ShowVideo and isn't
    // turned away.
    AdMgr::InVideoAd = false;
    WinMgr::HideVideoLoading();
    SilenceMusic(false);
    // Both actions are moved to locals first. If onRewarded starts another video, that call fills
    // AdState with new actions, and the old onFinished still runs below from its local.
    const AdMgr::Action onRewarded = std::exchange(ads.onRewarded, {}), onFinished = std::exchange(ads.onFinished, {});
    Place place{};
    if (isRewarded && FindPlace(ads.placement, place) && place != Place::Daily)
        Analytics::GetEvent<FyberEvent>().VideoRewardReceived(place);
    if (isRewarded && onRewarded) onRewarded();
    if (onFinished) onFinished();
}

AdjustHandler::EventType MilestoneOf(const std::string& placement) {
    using Event = AdjustHandler::EventType;
    Place place{};
    // A placement that isn't set up shares its event with Artifact, which has no case of its own
    // and reaches the default.
    if (!FindPlace(placement, place)) return Event::RewardedVideoMuseum;
    switch (place) {
        case Place::Daily:
            return Event::RewardVideoServed;
        case Place::Retrain:
            return Event::RewardedVideoInstantTroopRetrain;
        case Place::Merchant:
            return Event::RewardedVideoMerchant;
        case Place::Speedup:
            return Event::RewardedVideoArchive;
        default:
            return Event::RewardedVideoMuseum;
    }
}

void ReportMilestones() {
    // The placement's event goes out even with no player loaded; the others depend on the player's
    // state.
    AdjustHandler::TrackEvent(MilestoneOf(Ads().placement));
    PlayerModel* player = Main::pm();
    if (!player) return;
    if (player->PlayerQualifiesForNewUserAnalytics())
        AdjustHandler::TrackEvent(AdjustHandler::EventType::VideoAdsCompleted);
    // The daily event is held back when the player has no more due, and TrackAdDailyEvent is
    // called only after one was sent.
    if (!player->CanSendAdDailyEvent()) return;
    AdjustHandler::TrackEvent(AdjustHandler::EventType::RewardedVideoAdDailyUsers);
    player->TrackAdDailyEvent();
}

// The server has to know, or it would refuse what the video brings.
void OnVideoWatched() {
    AdState& ads = Ads();
    Place place{};
    if (FindPlace(ads.placement, place)) Analytics::GetEvent<FyberEvent>().VideoFinished(place);
    ReportMilestones();
    if (LoadingVideoController* window = WinMgr::loadingVideoWin(Load::Never)) window->SetProcessingStatus();
    // The callback carries the video's number because the reply comes later. If video 4's reply
    // arrives while video 5 runs, 4 differs from 5 and the reply is dropped, so it can't end or
    // reward the wrong video.
    ServerHVMREST::ReportVideoWatched(ads.placement, [video = ads.videos](const JsonValue& data) {
        if (video != Ads().videos || !AdMgr::InVideoAd) return;
        if (!data.IsMap()) GlobalMessage::Add(MiscMessageMgr::GetWithLoc("video_ad_error"));
        // Mail, crowns and rewards are taken in before EndVideo, so the caller's onRewarded
        // already sees them. A reply that isn't a map shows an error and ends the video
        // unrewarded, with only onFinished running.
        if (data.IsMap()) TakeReply(data);
        EndVideo(data.IsMap());
    });
}

void BeginVideo() {
    ++Ads().videos;
    AdMgr::InVideoAd = true;
    SilenceMusic(true);
}

}  // namespace

void AdMgr::InitPlayer(int32_t) {}

void AdMgr::InitIronSource(int32_t) {}

// Drops the stored actions without running them, together with a reward that was not shown yet.
void AdMgr::Close() {
    Ads() = {};
    InVideoAd = false;
}

bool AdMgr::IsServiceEnabled() {
    return GlobalVars::videoAdsEnabled;
}

bool AdMgr::VideosEnabled() {
    return IsServiceEnabled() && QuestWinController::VideosEnabled();
}

// A screen time of zero or less also means that there is no video, which sends ShowVideo to its
// fallback.
bool AdMgr::IsVideoAvailable() {
    return IsServiceEnabled() && !InVideoAd && GlobalVars::VideoTipScreenTimeSec > 0;
}

bool AdMgr::ShowVideo(const std::string& placement, Action onRewarded, Action onFinished) {
    if (!IsServiceEnabled() || InVideoAd) return false;
    AdState& ads = Ads();
    // Stored before it is known which kind will play, as the fallback reads the placement and ends
    // through the same actions.
    ads.placement = placement;
    ads.onRewarded = std::move(onRewarded);
    ads.onFinished = std::move(onFinished);
    if (!IsVideoAvailable() || !WinMgr::Show(WindowId::loadingVideoWin)) {
        DBG::Log("VIDEO_ADS: no video is ready for {0}", DBG::WARN, DBG::Main, placement);
        return ShowVideoTip();
    }
    // Has to come before Play, since the callback ends in EndVideo or in a report whose reply is
    // ignored unless InVideoAd is set.
    BeginVideo();
    WinMgr::loadingVideoWin()->Play(static_cast<float>(GlobalVars::VideoTipScreenTimeSec),
                                    [](bool isSeen) { isSeen ? OnVideoWatched() : EndVideo(false); });
    return true;
}

// Videos for retraining the army aren't limited.
bool AdMgr::ShowVideoTip() {
    PlayerModel* player = Main::pm();
    if (!GlobalVars::VideoTipEnabled || !player) return false;
    // The limit applies only within the period that began with the first tip. Once that is over,
    // the old count no longer blocks, and it is reset when the next tip has been watched.
    const bool isUsedUp = !player->sm.CanShowVideoTip() && player->sm.InRangeOfFirstVideoTip();
    if (isUsedUp && Ads().placement != GlobalVars::RetrainIronSourcePlacement) {
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("no_video_available"));
        return false;
    }
    BeginVideo();
    WinMgr::ShowCountdownLoadingWin(static_cast<float>(GlobalVars::VideoTipScreenTimeSec), [] {
        if (!Main::pm()) return;
        ServerModel& server = Main::pm()->sm;
        // Outside the period this tip opens a new one, so the reset has to come before AddTipSeen;
        // the other way round, this tip would be wiped from the count.
        if (!server.InRangeOfFirstVideoTip()) {
            server.SetFirstTipTimeStamp(Main::getUnwarpedTime());
            server.ResetTipSeen();
        }
        server.AddTipSeen(1);
        // From here a tip is handled like a video, with the same report, reply and ending.
        OnVideoWatched();
    });
    return true;
}

bool AdMgr::IsAwaitingRetrainReward() {
    return InVideoAd && Ads().placement == GlobalVars::RetrainIronSourcePlacement;
}

void AdMgr::CheckATTStatus(const Action& then, const std::string& location, bool showOnAllPlatforms) {
    // Even when asked for, the prompt needs both the setting and the helper's consent. It is then
    // handed `then`; in every other case `then` runs right here.
    if (showOnAllPlatforms && GlobalVars::IdfaPopupEnabled && IDFAHelper::CanShowAdTrackingPrompt())
        return IDFAHelper::ShowIngamePrompt(then, location);
    then();
}

// --- the day's videos

bool AdMgr::CanDisplayDailyVideo() {
    // A reply's rewards are stored while its video still counts as running, so they can be
    // displayed only after EndVideo has cleared the flag.
    return Ads().hasReward && !InVideoAd;
}

// Stores the reward for display and reports it, but adds nothing to the player's stock itself. The
// earn event is sent only for resources, with the total as it stands now.
void AdMgr::RewardEarned(const std::string& item, int32_t amount, bool isFromOfferWall) {
    AdState& ads = Ads();
    ads.item = item;
    ads.amount = amount;
    ads.hasReward = true;
    Analytics::GetEvent<FyberEvent>().RewardReceived(item, amount, isFromOfferWall);
    const TagEnum tag = Tag::GetTagFromString(item, true);
    if (Main::pm() && Util::IsResource(tag))
        Analytics::GetEvent<EarnEvent>().FyberReward(tag, amount, Main::pm()->GetTotalStat(tag));
    if (isFromOfferWall) AdjustHandler::TrackEvent(AdjustHandler::EventType::OfferwallComplete);
}

void AdMgr::TakeRewards(const JsonValue& reply) {
    // The "rewards" field is a text that itself contains JSON, so it needs a second parse. If it
    // isn't text, a default JsonValue is used in its place.
    const std::string* text = reply["rewards"].AsText();
    const JsonValue rewards = text ? Util::JsonDeserialize(*text) : JsonValue();
    for (const JsonValue& reward : rewards.Items())
        RewardEarned(reward["tag"].ToText(), reward["amount"].ToInt(), reward["offer"].ToBool());
}

void AdMgr::DisplayReward() {
    AdState& ads = Ads();
    // Reading and clearing the flag in one step means a reward is shown once; a second call only
    // logs.
    if (!std::exchange(ads.hasReward, false)) return DBG::Log("VIDEO_ADS: there is no reward to show");
    const TagEnum tag = Tag::GetTagFromString(ads.item, true);
    // A resource is shown by its icon, another item by its name with a space in front, to stand
    // apart from the amount.
    const std::string what =
        Util::IsResource(tag) ? UIMarkup::GetResourceTextIcon(tag) : " " + WinMgr::GetDisplayNameTextOnly(ads.item, 1);
    // The message is the fallback for when the window can't be shown, as the reward's flag is
    // already cleared and it would otherwise go unseen.
    if (!WinMgr::ShowDailyVideoReward(ads.item, ads.amount))
        GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc("video_reward_received", NumericFormatter::ToDelimitedString(ads.amount), what));
}

// Lets rewards arrive with a sync, with no video running; they wait in AdState just like those
// from a video's report.
SYNC_READER(ADS, [](const SyncReply& reply) { AdMgr::TakeRewards(reply.data); });

}  // namespace game
