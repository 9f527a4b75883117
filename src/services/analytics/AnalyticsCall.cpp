/*
 * Collects an analytics event as named texts and hands it to the server code. Features add values
 * with Set; Send then merges the enrichment, the core parameters and the overrides, each replacing
 * earlier values of the same name, and applies the configured filters last. While there is no
 * enrichment, the call may go to Omniata's queue instead. ParamsToJson and LoadObject turn the
 * parameters into text and back, and ToURLString builds a signed address.
 */
#include "services/analytics/AnalyticsCall.h"

#include <fmt/format.h>

#include <algorithm>
#include <span>

#include "app/Main.h"
#include "app/lifecycle/MainLogin.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/AnalyticsSettings.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/BuildVersion.h"
#include "content/gameconfig/FindConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/JsonText.h"
#include "core/io/UtilEncoding.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "engine/Device.h"
#include "server/transport/ServerUrl.h"
#include "services/analytics/Md5.h"
#include "services/analytics/Omniata.h"
#include "services/analytics/ServerAnalytics.h"

namespace game {

namespace {

constexpr std::string_view EVENT_TYPE = "om_event_type";

char LowerCase(char letter) {
    return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter;
}

std::string DecodeEndPoint(const std::string& setting) {
    const std::string bytes = Util::Base64Decode(setting);
    return Util::DecodeString({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
}

// A space becomes a plus sign, and a real plus becomes %2B, so the two stay distinct: "a b+c"
// gives "a+b%2Bc".
std::string EscapeForm(const std::string& text) {
    std::string escaped;
    for (const char letter : text) escaped += letter == ' ' ? "+" : EscapeUrl({&letter, 1});
    return escaped;
}

const std::string& DeviceEndPoint() {
    switch (BuildVersion::Branch) {
        case BuildBranch::QA:
        case BuildBranch::QAADK:
            return GlobalVars::QA_ANALYTICS_URL;
        case BuildBranch::Live:
        case BuildBranch::LiveADK:
        case BuildBranch::LiveFacebook:
        case BuildBranch::Stage:
        case BuildBranch::LiveAsia:
        case BuildBranch::LiveADKAsia:
            return GlobalVars::LIVE_ANALYTICS_URL;
        // A branch that isn't listed above sends to the development address, so a new live branch
        // needs its own case.
        default:
            return GlobalVars::DEV_ANALYTICS_URL;
    }
}

}  // namespace

// At most seven significant digits are kept: 0.1 stays 0.1, and 12345678 becomes 1.234568E+07.
AnalyticsValue::AnalyticsValue(float value) : text(fmt::format("{:.7G}", value)) {}
AnalyticsValue::AnalyticsValue(double value) : text(fmt::format("{:.15G}", value)) {}
AnalyticsValue::AnalyticsValue(TagEnum value) : text(Tag::GetStringFromTag(value)) {}

AnalyticsValue::AnalyticsValue(DateTime value) {
    // Rounding down, not towards zero, gives a time before 1970 the day that contains it, so the
    // time of day below is never negative.
    const auto day = std::chrono::floor<std::chrono::days>(value);
    const std::chrono::year_month_day date(day);
    const std::chrono::hh_mm_ss time(value - day);
    text = fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:07}Z", static_cast<int>(date.year()),
                       static_cast<unsigned>(date.month()), static_cast<unsigned>(date.day()), time.hours().count(),
                       time.minutes().count(), time.seconds().count(), time.subseconds().count());
}

// Case only breaks ties: "a" comes before "B", and "ID" before "id". The two spellings remain
// different names, as the order never treats them as equal.
bool AnalyticsNameOrder::operator()(std::string_view a, std::string_view b) const {
    const auto isLess = [](char x, char y) { return LowerCase(x) < LowerCase(y); };
    if (std::ranges::lexicographical_compare(a, b, isLess)) return true;
    return !std::ranges::lexicographical_compare(b, a, isLess) && a < b;
}

OmniataCall::OmniataCall(std::string_view eventType) {
    Set({{EVENT_TYPE, eventType}, {"os", "Android"}, {"os_version", engine::Device::OperatingSystem()}});
}

void OmniataCall::Set(std::string_view name, AnalyticsValue value) {
    m_parameters.insert_or_assign(std::string(name), std::move(value.text));
}

void OmniataCall::Set(std::initializer_list<Parameter> parameters) {
    for (const auto& [name, value] : parameters) Set(name, value);
}

// Returns null both for a missing name and for one whose value is null. The pointer leads into the
// parameters, so it must not be used after that entry is removed.
const std::string* OmniataCall::Find(std::string_view name) const {
    const auto found = m_parameters.find(name);
    return found != m_parameters.end() && found->second ? &*found->second : nullptr;
}

// Kept apart from the parameters, because SetCoreParameters writes names such as "uid" at sending
// and would replace a value set there.
void OmniataCall::SetOverride(std::string_view name, const AnalyticsValue& value) {
    m_overrideParameters.Set(std::string(name), value.text);
}

void OmniataCall::RemoveOverride(std::string_view name) {
    m_overrideParameters.Remove(std::string(name));
    // SetCoreParameters may already have copied the override into the parameters, so it is removed
    // there too.
    if (const auto found = m_parameters.find(name); found != m_parameters.end()) m_parameters.erase(found);
}

void OmniataCall::SetAlternatePlayer(int32_t playerId) {
    SetOverride("uid", playerId);
    SetOverride("user_code", "alternate_player");
}

void OmniataCall::Send(AnalyticsFlags flags) {
    if (!GlobalVars::MasterAnalyticsEnable) return;
    if (const JsonValue* enrichment = Main::AnalyticsEnrichment()) {
        // Enrichment replaces a value that the feature set under the same name, but a null entry
        // leaves it alone.
        for (const auto& [name, value] : enrichment->Entries())
            if (!value.IsNull()) Set(name, value.ToText());
    } else if (Omniata::Instance().ShouldBufferPreEnrichmentEvents()) {
        // The core parameters aren't set yet at this point, so a call that is queued on its first
        // Send goes without them.
        return Omniata::Instance().QueuePreEnrichmentAnalyticsEvent(*this, flags);
    }
    SetCoreParameters();
    // Filters run after the merge, so their rules can also test core parameters and overrides.
    if (!IsFiltered()) return ServerHVMREST::SendAnalyticsRequestSnowflake(*this);
    // The type can't be null here, because IsFiltered matches nothing without one.
    if (flags.printEvent) DBG::Log("[Analytics] Filtered {0} event!", *Find(EVENT_TYPE));
}

void OmniataCall::SetCoreParameters() {
    // There is no player of a device's game service, so the device's id is empty.
    Set({{"api_key", Omniata::Key},
         {"user_code", Omniata::Instance().UserCode()},
         {"ts", Main::GetUnwarpedDateTime()},
         {"device_id", ""},
         {"uid", Main::GetUserId()}});
    for (const auto& [name, value] : m_overrideParameters) m_parameters.insert_or_assign(name, value);
}

// One matching filter is enough, but all of its rules must hold, by exact text. A filter without
// rules drops every event of its type.
bool OmniataCall::IsFiltered() const {
    const std::string* type = Find(EVENT_TYPE);
    return std::ranges::any_of(Main::gameConfig().analyticsFilterConfigs, [&](const auto& filter) {
        if (!type || filter->eventType != *type) return false;
        for (const auto& [name, wanted] : filter->rules) {
            const std::string* value = Find(name);
            if (!value || *value != wanted) return false;
        }
        return true;
    });
}

std::string OmniataCall::Stream() const {
    const std::string* known = Find(EVENT_TYPE);
    std::string type = known ? *known : GlobalVars::FallbackStreamName;
    // Only the type is changed, not the prefix: with the prefix "p", the type "level_up" gives
    // "p-level-up".
    std::ranges::replace(type, '_', '-');
    return GlobalVars::KinesisStreamPrefix + "-" + type;
}

// Null values are written as JSON null. Overrides that SetCoreParameters hasn't merged yet are
// left out.
std::string OmniataCall::ParamsToJson() const {
    JsonValue object = JsonValue::MakeMap();
    for (const auto& [name, value] : m_parameters) object.Set(name, value ? JsonValue(*value) : JsonValue());
    return Util::JsonSerialize(object);
}

bool OmniataCall::LoadObject(std::string_view json) {
    JsonValue object;
    std::string error;
    if (!ReadJson(json, object, error) || !object.IsMap()) return false;
    // Filled apart and moved in at the end, so a text that fails halfway leaves the call as it
    // was.
    Parameters parameters;
    for (const auto& [name, value] : object.Entries()) {
        if (!value.IsText() && !value.IsNull()) return false;
        parameters[name] = value.IsText() ? std::optional(*value.AsText()) : std::nullopt;
    }
    m_parameters = std::move(parameters);
    return true;
}

std::string OmniataCall::ToURLString(AnalyticsEventType endPoint) const {
    Parameters parameters = m_parameters;
    parameters["omniata"] = "true";
    // Signed after "omniata" is added and before "sig" exists, so the signature covers the first
    // but not itself.
    parameters["sig"] = GenerateSignature(parameters);
    std::string url =
        DecodeEndPoint(endPoint == AnalyticsEventType::Device ? DeviceEndPoint() : GlobalVars::DEV_ANALYTICS_URL);
    for (const auto& [name, value] : parameters) url += name + "=" + EscapeForm(value.value_or("")) + "&";
    // Removes the last "&". There is always one, because two parameters were added above.
    url.pop_back();
    return url;
}

std::string OmniataCall::GenerateSignature(const Parameters& parameters) {
    std::string text;
    // Names and unescaped values are joined without separators, in the map's order: a=1 and b=2
    // give "a1b2". A change of that order changes the signature.
    for (const auto& [name, value] : parameters) text += name + value.value_or("");
    return Md5(text + SigningConstant);
}

AnalyticsFilterConfig AnalyticsFilterConfig::GetByXml(const BXmlNode& node) {
    AnalyticsFilterConfig filter{.eventType = Util::BXmlString(node, "event", "")};
    // A rule without a value wants an empty text, which a missing parameter doesn't satisfy in
    // IsFiltered.
    for (const BXmlNode& rule : node.FindChildren("rule"))
        filter.rules.Set(Util::BXmlString(rule, "parameter", ""), Util::BXmlString(rule, "value", ""));
    return filter;
}

std::vector<AnalyticsFilterConfig> AnalyticsFilterConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadConfigs<AnalyticsFilterConfig>(nodes);
}

}  // namespace game
