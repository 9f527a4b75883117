/*
 * Merges the server's conditions into the saved progress, counts the player's deeds and decides
 * whether a sale's conditions are met. SetFromServer files the targets and must have run before
 * HasMetConditionals can return true. Each Update first closes a window that is over, then adds to
 * the targets of the reported trigger. The targets of one sale share a single clock and a single
 * session counter, so a report for one trigger can reset the progress of the others.
 */
#include <algorithm>

#include "app/Main.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "liveops/offers/ConditionalInfo.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/SaleCondition.h"
#include "player/PlayerModel.h"

// What the server asks for a conditional sale, and how the player's deeds count toward it.
namespace game {
namespace {

constexpr const char* ARMED = "1";  // extraData of a crown threshold that the player has exceeded since it last counted

bool HasMoreCrownsThan(int32_t threshold) {
    // Strictly more: a player with exactly the threshold isn't above it. The -1 of an unset
    // threshold never matches.
    return threshold >= 0 && Main::pm() && Main::pm()->GetTotalStat(TagEnum::GEMS) > threshold;
}

// Records that the watched sale exists, so that its end can count later.
void NoteWatchedSale(ConditionalData& target) {
    // Counted only from 0, so repeated checks leave the count at 1, the value that
    // IsWatchedSaleGone looks for.
    if (target.currentFrequency < 1 && SaleCondition::Get(target.target).isExpiration &&
        PromoConfig::HasSale(target.extraData))
        ++target.currentFrequency;
}

void ArmCrownThreshold(ConditionalData& target) {
    if (target.target == ConditionalID::MinCrownThreshold && HasMoreCrownsThan(target.extraThreshold))
        target.extraData = ARMED;
}

// Text that isn't a number is logged and gives a threshold of 0, so the condition is still filed.
int32_t ParseThreshold(ConditionalID condition, const std::string& extraData) {
    const auto threshold = JsonValue(extraData).To<int32_t>();
    if (!threshold)
        DBG::Log("[ERROR] Unable to parse out the threshold for {0} from {1}", DBG::ERROR, DBG::Player,
                 ToText(condition), extraData);
    return threshold.value_or(0);
}

bool IsWatchedSaleGone(const ConditionalData& target) {
    // 1 means that the sale existed and wasn't bought: a purchase adds 2.
    if (target.target == ConditionalID::SaleExpired)
        return target.currentFrequency == 1 && !PromoConfig::HasSale(target.extraData);
    // The package counts as expired only if its id was found when the condition was filed; one
    // that was never on sale can't expire.
    return target.target == ConditionalID::PackageExpired && target.currentPackageId == target.extraData &&
           !PromoConfig::HasPackage(target.extraData);
}

}  // namespace

// --- what the server asks

ConditionalData* ConditionalInfo::FindTarget(ConditionalID condition, const std::string& extraData) {
    // Decides whether a record from the server belongs to a target that is already there, so that
    // its progress is kept. The pointer goes into the vector and is invalid once a target is
    // added.
    const bool compares = SaleCondition::Get(condition).ReqExtraThreshold();
    const auto threshold = JsonValue(extraData).To<int32_t>();
    const auto found = std::ranges::find_if(targets, [&](const ConditionalData& target) {
        if (target.target != condition) return false;
        // A comparing condition is told apart by its threshold; without a readable one, the first
        // target of the same trigger matches.
        if (compares) return !threshold || *threshold == target.extraThreshold;
        // A target with empty extraData takes any record of its trigger.
        return target.extraData.empty() || target.extraData == extraData;
    });
    return found == targets.end() ? nullptr : &*found;
}

bool ConditionalInfo::SetFromServer(const JsonValue& sale) {
    const std::string tracksSessions = sale["trackBySession"].ToText("false");
    const auto duration = sale["conditionDuration"].To<int32_t>();
    // A duration that is present but unreadable rejects the record before anything has been
    // changed.
    if (sale.Has("conditionDuration") && !duration) return false;
    const bool countsSessions = tracksSessions == "true" || tracksSessions == "True" || tracksSessions == "1";
    // The same number means sessions or seconds, depending on the mode.
    if (duration) (countsSessions ? fulfillSessionTotalAmount : fulfillDuration) = *duration;
    for (const JsonValue& record : sale["conditions"].Items()) {
        const int32_t id = record["conditionID"].ToInt(static_cast<int32_t>(ConditionalID::None));
        // Numbers outside the known triggers are skipped, None included, and the remaining
        // conditions are still filed.
        if (id < 0 || id >= static_cast<int32_t>(ConditionalID::None)) continue;
        const auto condition = static_cast<ConditionalID>(id);
        const SaleCondition& rule = SaleCondition::Get(condition);
        std::string extraData = record["extraData"].ToText();
        if (countsSessions && rule.isLastTimeSince) {
            constexpr int32_t HOUR = 3600;
            // In session mode the hours of such a condition become the gap that IsWindowOver
            // tests: "48" gives 172,800 seconds. The text is then cleared, so it plays no part in
            // finding the target.
            if (record.Has("extraData")) fulfillDuration = record["extraData"].ToInt() * HOUR;
            extraData.clear();
        }
        ConditionalData* target = FindTarget(condition, extraData);
        if (!target) {
            target = &targets.emplace_back(ConditionalData{.target = condition});
            if (rule.ReqExtraThreshold())
                target->extraThreshold = ParseThreshold(condition, extraData);
            else
                target->extraData = extraData;
            target->currentPackageId = PromoConfig::GetCurrentPackageIdByTargetId(extraData);
        }
        // A record without a frequency keeps the one that the target already has.
        target->targetFrequency = record["frequency"].ToInt(target->targetFrequency);
        // The sale may be gone by the next check, so its existence is noted right away.
        NoteWatchedSale(*target);
        ArmCrownThreshold(*target);
    }
    // Targets from a save have a target frequency of 0 until the server's record arrives, and 0 of
    // 0 would pass as met; this flag holds HasMetConditionals back until then.
    m_isFiled = true;
    return true;
}

void ConditionalInfo::InitAdditionalData() {
    for (ConditionalData& target : targets)
        if (target.target == ConditionalID::SaleExpired) NoteWatchedSale(target);
    InitMinCrownThreshold();
}

void ConditionalInfo::InitMinCrownThreshold() {
    std::ranges::for_each(targets, ArmCrownThreshold);
}

bool ConditionalInfo::HasMetConditionals() const {
    // With no targets at all, the conditions count as met once the server's record has been read.
    return m_isFiled && std::ranges::all_of(targets, [](const ConditionalData& target) {
               return SaleCondition::Get(target.target).isExpiration
                          ? IsWatchedSaleGone(target)
                          : target.currentFrequency >= target.targetFrequency;
           });
}

// --- what the player does

bool ConditionalInfo::ContainsCondition(ConditionalID condition, std::string_view extraData) const {
    const bool needsExtraData = SaleCondition::Get(condition).reqExtraData;
    return std::ranges::any_of(targets, [&](const ConditionalData& target) {
        // Where extra data is required, an empty text matches nothing, not even a target whose own
        // text is empty.
        return target.target == condition && (!needsExtraData || (!extraData.empty() && target.extraData == extraData));
    });
}

bool ConditionalInfo::ContainsCondition(ConditionalID condition) const {
    return SaleCondition::Get(condition).ReqExtraThreshold() &&
           std::ranges::count(targets, condition, &ConditionalData::target) > 0;
}

bool ConditionalInfo::IsWindowOver(double now) const {
    // With a duration of 0 the window is over as soon as the clock has moved on.
    return GetLastTime() + fulfillDuration < now;
}

// The trigger only serves the log: the window belongs to all targets, so all their counts are
// reset.
void ConditionalInfo::BeginNewWindowIfOver(ConditionalID condition) {
    if (fulfillSessionTotalAmount >= 1) {
        // With a total of 3, the third counted session still belongs to the window; the next
        // report after it has been counted starts a new one.
        if (currentFullfillSessionAmount < fulfillSessionTotalAmount) return;
        currentFullfillSessionAmount = 0;
    } else {
        if (!IsWindowOver(Main::getUnwarpedTime())) return;
        DBG::Log("Should reset time for condition: {0}", DBG::INFO, DBG::Player, ToText(condition));
        RestartTime();
    }
    for (ConditionalData& target : targets) target.currentFrequency = 0;
}

void ConditionalInfo::Update(ConditionalID condition, int32_t amount, std::string_view extraData) {
    const SaleCondition& rule = SaleCondition::Get(condition);
    const bool countsSessions = fulfillSessionTotalAmount >= 1;
    // Comes before the counting, so the report that finds the window over already counts in the
    // new one.
    BeginNewWindowIfOver(condition);
    for (ConditionalData& target : targets) {
        if (target.target != condition) continue;
        if (rule.reqExtraData && (extraData.empty() || target.extraData != extraData)) continue;
        if (rule.isLastTimeSince) {
            // Counts only after a long enough pause. With a gap of 172,800 seconds, a report after
            // 50 hours adds the amount, while one after 10 hours only restarts the clock.
            if (countsSessions && IsWindowOver(Main::getUnwarpedTime())) target.currentFrequency += amount;
            RestartTime();
            continue;
        }
        // Such a trigger keeps only its latest amount: reports of 3 and then 5 leave 5, not 8.
        if (rule.reqReset)
            target.currentFrequency = 0;
        else if (!countsSessions && target.currentFrequency == 0)
            RestartTime();
        target.currentFrequency += amount;
    }
}

void ConditionalInfo::Update(ConditionalID condition, int32_t comparisonValue) {
    const SaleCondition& rule = SaleCondition::Get(condition);
    BeginNewWindowIfOver(condition);
    for (ConditionalData& target : targets) {
        if (target.target != condition) continue;
        if (fulfillSessionTotalAmount < 1 && target.currentFrequency == 0) RestartTime();
        // Both comparisons include the threshold itself. A rule with neither flag never counts
        // here.
        if (!(rule.compareLess && comparisonValue <= target.extraThreshold) &&
            !(rule.compareMore && comparisonValue >= target.extraThreshold))
            continue;
        // Takes the mark away as it is read, so each rise above the threshold counts once. With a
        // threshold of 100, a balance of 150 seen by ArmCrownThreshold sets the mark; the next
        // report that passes the comparison counts, and further ones don't until the mark is set
        // again.
        if (condition == ConditionalID::MinCrownThreshold && std::exchange(target.extraData, {}).empty()) continue;
        ++target.currentFrequency;
    }
}

}  // namespace game
