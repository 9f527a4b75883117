/*
 * Keeps what the server tells about an owned pass: the rewards of a day, the days claimed and the
 * time of the next claim. A record may be partial, so what it lacks keeps its present value, and
 * loading a new pass is the same update run on defaults. The current day isn't stored but worked
 * out from the claim flags and the days left, so these two must match.
 */
#include "liveops/events/passes/DailyLoginBonusData.h"

#include <algorithm>
#include <utility>

#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "liveops/inbox/MysteryBox.h"

namespace game {

DailyLoginBonusData DailyLoginBonusData::LoadData(const JsonValue& record) {
    DailyLoginBonusData bonus;
    bonus.UpdateFromServer(record);
    return bonus;
}

void DailyLoginBonusData::UpdateFromServer(const JsonValue& record) {
    id = record["id"].ToText(id);
    passId = record["passId"].ToText(passId);
    if (record.Has("title")) title = TextInLanguage(record["title"]);
    slotSprite = record["slotSprite"].ToText(slotSprite);
    if (const auto time = record["nextClaimTime"].To<int64_t>()) nextClaimTime = FromEpochMilliseconds(*time);
    if (record["itemsPerDay"].IsList())
        dailyRewards = SaleItem::GetManyFromServer(record["itemsPerDay"]).value_or(std::move(dailyRewards));
    numDaysLeft = record["numDaysLeft"].ToInt(numDaysLeft);
    priority = record["priority"].ToInt(priority);
    const JsonValue& days = record["claimedDays"];
    // One entry that isn't a boolean rejects the whole list and the old flags stay. An empty list
    // passes and clears them.
    if (!days.IsList() || !std::ranges::all_of(days.Items(), &JsonValue::IsBool)) return;
    claimedDays.clear();
    for (const JsonValue& day : days.Items()) claimedDays.push_back(day.ToBool());
}

void DailyLoginBonusData::UpdateClaimTimeFromServer(const JsonValue& record) {
    if (const auto time = record["nextClaimTime"].To<int64_t>())
        nextClaimTime = FromEpochMilliseconds(*time);
    else
        DBG::Log("Next claim time for daily login bonus was not able to be parsed (Got {0})", DBG::ERROR, DBG::Player,
                 Util::JsonSerialize(record));
}

bool DailyLoginBonusData::HasClaimsRemaining() const {
    return numDaysLeft >= 0 && nextClaimTime >= FromEpochMilliseconds(0);
}

int64_t DailyLoginBonusData::CountClaimedDays() const {
    return std::ranges::count(claimedDays, true);
}

int32_t DailyLoginBonusData::GetCurrentDay() const {
    // With 30 flags and 28 days left this gives 2, the index of the third day.
    return static_cast<int32_t>(claimedDays.size()) - numDaysLeft;
}

}  // namespace game
