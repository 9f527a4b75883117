/*
 * Records when an offer was last on screen and for how long, and turns these records into a save
 * and back. HasBeenSeen compares the gathered seconds with the configured minimum, and
 * UpdateSeenStats lets that decide whether the count starts over.
 */
#include "liveops/offers/PopupInfo.h"

#include "app/Main.h"
#include "config/settings/StoreSettings.h"
#include "core/io/JsonValue.h"

namespace game {

PopupInfo::PopupInfo() : lastSeenTime(Main::getUnwarpedTime()) {}

bool PopupInfo::HasBeenSeen() const {
    return viewLength >= GlobalVars::MultipopViewLengthSec;
}

void PopupInfo::UpdateSeenStats() {
    lastSeenTime = Main::getUnwarpedTime();
    if (!HasBeenSeen()) viewLength = 0;
}

JsonValue PopupInfo::GetSaveObject(const Map& infos) {
    constexpr const char* TRIAL = "thisisapromotest";
    JsonValue save = JsonValue::MakeList();
    for (const auto& [hash, info] : infos) {
        // Offers whose hash contains this text are not saved.
        if (hash.find(TRIAL) != std::string::npos) continue;
        save.Append(JsonValue::MakeMap(
            {{"hash", hash}, {"m_lastSeenTime", info.lastSeenTime}, {"m_viewLength", info.viewLength}}));
    }
    return save;
}

bool PopupInfo::LoadObject(Map& infos, const JsonValue& save) {
    for (const JsonValue& record : save.Items()) {
        if (!record.IsMap()) continue;
        PopupInfo info;
        for (const auto& [key, field] : {std::pair("m_lastSeenTime", &PopupInfo::lastSeenTime),
                                         std::pair("m_viewLength", &PopupInfo::viewLength)}) {
            // A missing key keeps the constructor's value: the present time, or 0 seconds.
            if (!record.Has(key)) continue;
            const auto value = record[key].To<double>();
            // A value that isn't a number ends the load. The records before it are already in
            // infos by then.
            if (!value) return false;
            info.*field = *value;
        }
        infos.Set(record["hash"].ToText(), info);
    }
    return true;
}

}  // namespace game
