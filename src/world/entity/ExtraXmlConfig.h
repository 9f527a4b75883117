#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace game {

struct BXmlNode;

// One more line in the info window of a unit, at one of its levels and beside one group of rows.
struct ExtraXmlLine {
    enum class EGroupType : int32_t {
        dps,
        duration,
        health,
        deployed_units,
        range,
        cost,
        space,
        training_time,
        aura,
        air_unit,
        attack_period,
        war_cast_on_attack,
        bottom  // at the end, whatever the sorting
    };
    enum class ESortingType : int32_t { before, after };

    explicit ExtraXmlLine(const BXmlNode& node);
    std::string GetTitle() const;
    std::string GetBody() const;

    int level;
    EGroupType groupType;
    ESortingType sortingType;
    std::string titleMiscMessageId;
    std::string bodyMiscMessageId;
    std::string iconId;
};
bool FromText(std::string_view name, ExtraXmlLine::EGroupType& value);
bool FromText(std::string_view name, ExtraXmlLine::ESortingType& value);

class ExtraXmlConfig {
  public:
    explicit ExtraXmlConfig(const BXmlNode& component);
    std::vector<ExtraXmlLine> lines;
};

}  // namespace game
