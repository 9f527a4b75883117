#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class EventBuildingHelperConfig {
  public:
    enum class Category : int32_t { OFFENSIVE, DEFENSIVE, SPECIAL };

    explicit EventBuildingHelperConfig(const BXmlNode& node);
    std::string CategoryDisplayName() const;

    int64_t defaultDuration;  // minutes
    Category category;
};
bool FromText(std::string_view text, EventBuildingHelperConfig::Category& category);

// A building that an event lends to the player. It goes when its time is up: at home only, so that it survives a
// battle. A boost with a time of its own ends by itself instead.
class EventBuildingHelper final : public EntityHelper {
  public:
    static constexpr int32_t WAIT_TIME = 3;  // seconds until the player can confirm that it is destroyed

    using EntityHelper::EntityHelper;
    const EventBuildingHelperConfig& Config() const;
    // For how long a building of the kind stays once it is placed; empty for one that the player keeps.
    static std::string DescribeStay(TagEnum kind);

    void OnPlaced();                                                    // its time begins
    void SetDuration(double durationMinutes, bool isGlobalExpiration);  // -1: as configured
    void AddDuration(double minutes);
    double GetDuration() const;  // seconds left; negative once it is over
    double GetDurationIfGlobalOrNotBoost() const;
    bool IsGlobalExpiration() const { return m_isGlobalExpiration; }

    void DisplayDestroyPopup();
    void DisplayDestroyPopup(const std::string& title, const std::string& body, std::string okLabel,
                             std::function<void()> onComplete);

    void Reset() override;
    void OnRemovedFromSimulation() override;
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;

  private:
    void TakeBackGifts();
    void Remove();
    void Destroy();

    double m_startTime = 0;             // seconds of the server's clock
    int64_t m_duration = 0;             // minutes
    bool m_isGlobalExpiration = false;  // it ends for all players at the same moment
};

}  // namespace game
