/*
 * Sends a troop to an ally who asked for one and settles the result when the server replies.
 * DonateTroop builds the troop, raises the pending counts and sends the request, while the troop
 * stays in its camp. OnDonationReply lowers those counts again, then either tells the player why
 * it was refused or goes on to OnDonationTaken. That takes the troop from a camp, counts it for
 * quests and events, notes it for retraining, refunds part of its cost and saves.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopContainerHelper.h"
#include "battle/rules/UtilTroopKinds.h"
#include "config/bxml/DeferredConfigDictionary.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "player/client/TroopDonations.h"
#include "player/session/PlayerStatusModel.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerAlliances.h"
#include "services/analytics/events/AllianceEvents.h"
#include "social/chat/ChatMessages.h"
#include "social/chat/ChatMgr.h"
#include "social/chat/ChatTime.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilResourceMessages.h"
#include "world/upgrades/JobSpeedUps.h"

// Giving a troop to an ally. It leaves its camp only when the server has taken it.
namespace game {

namespace {

// A copy travels with the request into its reply handler, so the counts are lowered by the same
// amounts by which they were raised.
struct Donation {
    TroopModel troop;
    int32_t requesterId;
    std::weak_ptr<TroopRequestMessage> request;  // the chat may drop it meanwhile
};

int32_t HousingOfDonation(TagEnum troop, int32_t level) {
    const auto config = TroopConfig::GetLevelConfig(troop, level);
    return config ? config->popValue : 0;
}

// After a new login no donation is pending, so the answer to an older one must not reduce the counts.
void CountPendingDonation(const Donation& donation, int32_t change) {
    PlayerStatusModel* status = Main::psm();
    if (!status) return;
    const auto count = [change](auto& counts, auto key, int32_t amount) {
        // Raising creates a missing entry, but lowering touches only one that exists. A troop of
        // size 4 adds 1, 1 and 4 to the three counts below, and its reply takes the same away.
        if (change > 0 || counts.ContainsKey(key)) counts.GetOrAdd(key) += change * amount;
    };
    count(status->pendingTroopDonationsByType, donation.troop.troopType, 1);
    count(status->pendingTroopDonationsByUser, donation.requesterId, 1);
    count(status->pendingTroopDonationsByUserAsPop, donation.requesterId, donation.troop.numTroops);
}

// The save that removes the troop from its camp also gives it. If the server refuses, for example because the request
// has ended, the troop returns to the camp.
bool GiveDonationFromCamp(TagEnum troop, int32_t donationId) {
    const engine::Ref<EntityController> camp = TroopDonations::TakeFromCamp(troop);
    if (!camp) return false;
    // Only the camp's id is captured, not the entity, because the answer can come after the player
    // has left home.
    ServerHVMREST::GiveTroop(donationId, [campId = camp->uniqueId(), troop](bool success) {
        if (success) return;
        JobSpeedUps::OnceHome(campId, [troop](EntityController& camp) {
            if (auto* housed = camp.Get<TroopContainerHelper>()) housed->AddTroop(troop);
            Main::UpdateEntity(camp);
        });
    });
    return true;
}

void OnDonationTaken(PlayerModel& donor, const TroopModel& troop, int32_t donationId) {
    // Taking the troop comes first: if no camp can supply it, nothing is counted, retrained or
    // refunded.
    if (!GiveDonationFromCamp(troop.troopType, donationId)) return;
    TroopDonations::Count(donor, troop);
    if (donor.IsInAlliance()) Analytics::GetEvent<AllianceUserEvent>().DonateTroops(donor.GetClanId2());
    donor.AddToRetrainArmy(troop);
    TroopDonations::Refund(donor, troop.troopType);
    // The save follows all the changes above, and the flush comes last so that it covers them.
    Main::SavePlayerModel();
    ServerHVMREST::FlushAllBatches();
}

void OnDonationRefused(const PlayerModel& donor, const TroopModel& troop, int32_t result) {
    if (!Main::IsAtPeacefulHome()) return;
    const auto tell = [&troop](const char* text, int32_t level) {
        GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc(text, TroopConfig::GetDisplayName(troop.troopType, troop.nation, level)));
    };
    const int32_t ownLevel = donor.GetTroopLevel(troop.troopType);
    // The order decides which reason is told. A negative result comes first. Next comes a raised
    // level that needs more room than the donor's own, for example 6 against 5. What remains is
    // put down to a refusal or, without a connection, to the chat.
    if (result < 0)
        tell("trooprequest_version", ownLevel);
    else if (troop.numTroops > HousingOfDonation(troop.troopType, ownLevel))
        tell("donated_alliance_perk_upgrade_limit", troop.level);
    else
        tell(ChatMgr::IsChatConnected() ? "trooprequest_denied" : "trooprequest_chat_down", ownLevel);
}

void OnDonationReply(const Donation& donation, const JsonValue& reply) {
    PlayerModel* donor = Main::pm();  // the request can outlive a model, and an account
    // A reply meant for another account stops here, before it can touch the counts of the present
    // one.
    if (!donor || donor->id() != donation.troop.donorId) return;
    // The counts are lowered before the reply is examined, so a malformed or refused one also ends
    // the pending state.
    CountPendingDonation(donation, -1);
    if (!reply.IsMap()) return;
    const int32_t result = reply["success"].ToInt();
    if (result <= 0) return OnDonationRefused(*donor, donation.troop, result);
    // If the chat has dropped the request there is nothing to refresh, but the donation still goes
    // through.
    if (const auto request = donation.request.lock())
        request->ProcessFulfillments(reply["troops_donated"].ToInt(), reply["troops_donated_by_me"].ToInt());
    OnDonationTaken(*donor, donation.troop, reply["donation"].ToInt(-1));
}

// The level that befits an age; 0 for an age between two levels.
int32_t TroopLevelOfAge(const SmallerDictionary<int32_t, int32_t>& levelsByAge, int32_t age) {
    int32_t lastAge = 0;
    for (const auto& [known, level] : levelsByAge) lastAge = std::max(lastAge, known);
    // An age beyond the table uses its last entry. With ages 4 and 6 known, age 9 looks up 6,
    // while age 5 finds nothing and gives 0.
    const int32_t* level = levelsByAge.Find(std::min(age, lastAge));
    return level ? *level : 0;
}

}  // namespace

// Takes one troop from the first camp that has it and returns that camp, so that the caller knows
// where to bring the troop back. Null means that the player is away from home or no camp has one.
engine::Ref<EntityController> TroopDonations::TakeFromCamp(TagEnum troop) {
    if (!Main::IsAtPeacefulHome()) return nullptr;
    for (const engine::Ref<EntityController>& camp : TagQuery::All(TagEnum::troop_camp)) {
        if (!camp || camp->GetTroopCount(troop) < 1) continue;
        camp->DoTroopDonation(troop);
        Main::UpdateEntity(*camp);
        return camp;
    }
    return nullptr;
}

void TroopDonations::Count(PlayerModel& donor, const TroopModel& troop) {
    // Progress is measured in housing, so a troop of size 4 counts as 4. Events get it twice: once
    // for donations in general and once for the kind of troop.
    QuestMgr::AddLifetimeStat(TagEnum::donate_troop, troop.numTroops);
    donor.UpdateEventProgress(TagEnum::event_donate_troop, troop.numTroops);
    donor.UpdateEventProgress(Tag::GetTagFromString("event_donate_" + ToText(troop.troopType), true), troop.numTroops);
}

void TroopDonations::Refund(PlayerModel& donor, TagEnum troop) {
    const int64_t percent = donor.GetTotalStat(TagEnum::alliance_perk_donation_refund);
    const auto config = TroopConfig::GetLevelConfig(troop, donor.GetTroopLevel(troop));
    if (percent <= 0 || !config) return;
    int32_t cost = config->buildCostAmount;
    // A siege troop's cost is lowered by the discount first, so the refund is a share of the
    // reduced price. A cost of 200 with a discount of 25 becomes 150, and 10 percent of that gives
    // back 15.
    if (TroopConfig::IsSiege(troop)) {
        const auto share =
            static_cast<float>(100 - std::clamp(donor.GetTotalStat(TagEnum::SIEGE_COST_DISCOUNT), 0, 100));
        cost = engine::RoundTowardZero(static_cast<float>(cost) * (share / 100.0f));
    }
    // The percentage is 64 bits wide, so the product can't overflow before it is capped. The
    // division drops fractions: 10 percent of 155 is 15.
    const auto refund = static_cast<int32_t>(std::min<int64_t>(cost * percent / 100, INT32_MAX));
    const int32_t stored = Util::AddOrWarn(donor, config->buildCostType, refund);
    // The message names the amount that AddOrWarn returned, which need not be the refund worked
    // out above, and is left out when that is not positive.
    if (stored > 0)
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("donation_refund", NumericFormatter::ToDelimitedString(stored),
                                                      UIMarkup::GetResourceTextIcon(config->buildCostType)));
    Main::SavePlayerState();
}

// The perk's stat is an age, which the config turns into a level for this troop. The donor's own
// level is the floor: without the perk, for event troops and for troops not in the table it is
// used as it is, and a looked-up 0 can't lower it.
int32_t ClientModel::GetDonateLevel(TagEnum troop) const {
    const int32_t level = GetTroopLevel(troop), age = GetTotalStat(TagEnum::alliance_perk_donation_upgrade);
    const auto& troopAges = Main::gameConfig().troopAges;
    if (age <= 0 || Util::IsEventTroop(troop) || !troopAges || !troopAges->ContainsKey(troop)) return level;
    const auto levelsByAge = troopAges->TryGetValue(troop);
    if (levelsByAge && levelsByAge->Count() > 0) return std::max(level, TroopLevelOfAge(*levelsByAge, age));
    // Reached only when the troop is listed but has no levels; the donation then goes on at the
    // donor's own level.
    DBG::LogNonShipbuild("Could not find appropriate age for troop: \"" + ToText(troop) +
                             "\". This is a configuration error that should be corrected by design!",
                         DBG::ERROR);
    return level;
}

void ClientModel::DonateTroop(const std::shared_ptr<TroopRequestMessage>& request, TagEnum troop) {
    const int32_t level = GetDonateLevel(troop), saved = GetTotalStat(Util::GetTechPopBonusStat(troop));
    // Housing is split into what the troop takes and what the donor's stat saves: 5 with 1 saved
    // is sent as 4 and 1. The receiving side checks that the two add up again.
    TroopModel given(troop, level, m_nation, HousingOfDonation(troop, level) - saved, saved);
    given.donorId = id();
    const Donation donation{given, request->userId, request};

    // The counts rise before the request is sent, so that the reply finds entries to lower and the
    // refresh at the end already sees the donation as pending.
    CountPendingDonation(donation, 1);
    ServerHVMREST::TroopRequestFulfillmentSave2(
        {.donorId = id(),
         .donorName = GetPlayerName(),
         .nation = ToText(m_nation),
         .troopType = ToText(troop),
         .level = given.level,
         .numTroops = given.numTroops,
         .numDiff = given.numOffset,
         .requesterId = request->userId,
         .requestTime = ToChatTimeText(request->time),
         .allianceId = GetClanId2()},
        [donation](const JsonValue& reply) { OnDonationReply(donation, reply); });
    request->UpdateUI();
}

}  // namespace game
