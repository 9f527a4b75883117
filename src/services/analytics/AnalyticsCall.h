#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/DateTime.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;
enum class TagEnum : uint16_t;

// A parameter's value in the form that the collector reads: whole numbers in decimal, floats with 7 digits and doubles
// with 15, "True" and "False", names of tags. Null stands for a parameter without a value.
struct AnalyticsValue {
    std::optional<std::string> text;

    AnalyticsValue(std::nullptr_t) {}
    AnalyticsValue(std::string value) : text(std::move(value)) {}
    AnalyticsValue(std::string_view value) : text(value) {}
    AnalyticsValue(const char* value) : text(value) {}
    AnalyticsValue(std::same_as<bool> auto value) : text(value ? "True" : "False") {}
    template <std::integral T>
        requires(!std::same_as<T, bool>)
    AnalyticsValue(T value) : text(std::to_string(value)) {}
    AnalyticsValue(float value);
    AnalyticsValue(double value);
    AnalyticsValue(TagEnum value);
    AnalyticsValue(DateTime value);  // 2021-03-04T05:06:07.0800000Z
};

// Options for sending a record. They are stored with records that have to wait.
struct AnalyticsFlags {
    bool immediate = false;
    bool printEvent = true;  // a filtered record is logged
    bool sendingMultiple = false;
};

// Names are sorted without regard to case, so that a record has one written form and one signature.
struct AnalyticsNameOrder {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const;
};

// One event on its way to the collector: named texts. Sending adds where the device is, who plays and when.
class OmniataCall {
  public:
    using Parameters = std::map<std::string, std::optional<std::string>, AnalyticsNameOrder>;
    struct Parameter {
        std::string_view name;
        AnalyticsValue value;
    };
    enum class AnalyticsEventType : int32_t { Editor, Device };

    explicit OmniataCall(std::string_view eventType);

    void Set(std::string_view name, AnalyticsValue value);
    void Set(std::initializer_list<Parameter> parameters);
    const std::string* Find(std::string_view name) const;  // null also for a parameter without a value
    const Parameters& All() const { return m_parameters; }
    // Overrides win over what sending stamps on the record.
    void SetOverride(std::string_view name, const AnalyticsValue& value);
    void RemoveOverride(std::string_view name);
    // Makes the record about another player than the home player.
    void SetAlternatePlayer(int32_t playerId);

    void Send(AnalyticsFlags flags = {});
    void SetCoreParameters();
    bool IsFiltered() const;

    std::string Stream() const;
    std::string ParamsToJson() const;
    bool LoadObject(std::string_view json);  // false, without any change, unless it is a map of texts
    std::string ToURLString(AnalyticsEventType endPoint) const;
    static std::string GenerateSignature(const Parameters& parameters);
    static inline std::string SigningConstant;  // shared with the collector; by the configuration

  private:
    Parameters m_parameters;
    SmallerDictionary<std::string, std::optional<std::string>> m_overrideParameters;
};

// Records of one event type that stay on the device: all whose parameters have these values.
struct AnalyticsFilterConfig {
    std::string eventType;
    SmallerDictionary<std::string, std::string> rules;

    static AnalyticsFilterConfig GetByXml(const BXmlNode& node);
    static std::vector<AnalyticsFilterConfig> GetManyByXml(const BXmlNodeIterator& nodes);
};

}  // namespace game
