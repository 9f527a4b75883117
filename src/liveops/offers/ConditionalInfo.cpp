/*
 * Keeps the progress toward conditional sales across restarts, as a list with one record per sale,
 * found again by its hash. Saving leaves out values that are still at their defaults, and loading
 * puts those defaults back. What the server asks for, such as the target frequencies and the
 * window's length, isn't written; SetFromServer has to supply it again after a load.
 */
#include "liveops/offers/ConditionalInfo.h"

#include <algorithm>

#include "app/Main.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "engine/Math.h"

namespace game {

namespace {

JsonValue SaveCondition(const ConditionalData& condition) {
    // The trigger is saved as its number, so renumbering the enum would change the meaning of
    // existing saves.
    JsonValue save = JsonValue::MakeMap({{"target", std::to_string(static_cast<int32_t>(condition.target))}});
    if (!condition.extraData.empty()) save.Set("extraData", condition.extraData);
    if (condition.currentFrequency > 0) save.Set("amount", std::to_string(condition.currentFrequency));
    if (!condition.currentPackageId.empty()) save.Set("currentPackageId", condition.currentPackageId);
    // 0 is a real threshold and is saved; only the -1 of a condition that doesn't compare is left
    // out.
    if (condition.extraThreshold >= 0) save.Set("extraThreshold", condition.extraThreshold);
    return save;
}

std::optional<ConditionalData> LoadCondition(const JsonValue& save) {
    const int32_t target = save["target"].ToInt(-1);
    // Tested before the cast, because the number later serves as an index in ToText.
    if (target < 0 || target > static_cast<int32_t>(ConditionalID::None)) return std::nullopt;
    return ConditionalData{.target = static_cast<ConditionalID>(target),
                           .extraData = save["extraData"].ToText(),
                           .currentFrequency = save["amount"].ToInt(),
                           .currentPackageId = save["currentPackageId"].ToText(),
                           .extraThreshold = save["extraThreshold"].ToInt(-1)};
}

}  // namespace

ConditionalInfo::ConditionalInfo() {
    RestartTime();
}

void ConditionalInfo::RestartTime() {
    m_lastTime = engine::RoundTowardZero<int64_t>(Main::getUnwarpedTime() * 1000);
}

void ConditionalInfo::UpdateFulfillSessionAmount() {
    // One target with progress is enough for the session to count. Nothing here remembers the
    // session, so a second call within it would count it twice.
    if (std::ranges::any_of(targets, [](const ConditionalData& target) { return target.currentFrequency >= 1; }))
        ++currentFullfillSessionAmount;
}

JsonValue ConditionalInfo::GetSaveObject(const std::string& hash) const {
    JsonValue save = JsonValue::MakeMap({{"uniqueId", hash}});
    if (m_lastTime > 0) save.Set("lastTime", JsonValue(GetLastTime()).ToText());
    if (currentFullfillSessionAmount > 0) save.Set("currentSessions", currentFullfillSessionAmount);
    JsonValue conditions = JsonValue::MakeList();
    for (const ConditionalData& condition : targets) conditions.Append(SaveCondition(condition));
    save.Set("conditions", std::move(conditions));
    return save;
}

// Expects a fresh object, since the conditions are appended to the targets. On false the object
// may be half filled and has to be dropped.
bool ConditionalInfo::LoadObject(const JsonValue& save) {
    // Rounded: cutting off would lose a millisecond now and then, with each load.
    if (const auto seconds = save["lastTime"].To<double>())
        m_lastTime = engine::RoundHalfEven<int64_t>(*seconds * 1000);
    currentFullfillSessionAmount = save["currentSessions"].ToInt();
    for (const JsonValue& record : save["conditions"].Items()) {
        auto condition = LoadCondition(record);
        if (!condition) return false;
        targets.push_back(std::move(*condition));
    }
    // An empty list of conditions is valid, a missing one isn't.
    return save["uniqueId"].IsText() && save["conditions"].IsList();
}

JsonValue ConditionalInfo::GetSaveObject(const Map& infos) {
    JsonValue save = JsonValue::MakeList();
    for (const auto& [hash, info] : infos) save.Append(info.GetSaveObject(hash));
    return save;
}

void ConditionalInfo::LoadObject(Map& infos, const JsonValue& save) {
    for (const JsonValue& record : save.Items()) {
        const std::string hash = record["uniqueId"].ToText();
        // Each record is read into its own object, so a damaged one doesn't affect the others and
        // never reaches the map.
        if (ConditionalInfo info; info.LoadObject(record))
            infos.Set(hash, std::move(info));
        else
            DBG::Log("The progress toward the conditional sale '{0}' is damaged; it begins anew.", DBG::ERROR,
                     DBG::Player, hash);
    }
}

}  // namespace game
