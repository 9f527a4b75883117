#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "world/entity/EntityHelper.h"

namespace game {

class TendHelperConfig {};  // a marker

// The help that an entity's running job has received. The code that ends the job clears it.
class TendHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void Reset() override { ResetTends(); }
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

    void ResetTends() { m_data = {}; }
    int32_t GetNumTends() const { return m_data.m_numTends; }
    void AddTend() { ++m_data.m_numTends; }
    void SetLastSpeedupRequestTime(double time) { m_data.m_lastSpeedUpRequestTime = time; }
    double GetLastSpeedupRequestTime() const { return m_data.m_lastSpeedUpRequestTime; }

  private:
    struct Data {
        int32_t m_numTends = 0;
        double m_lastSpeedUpRequestTime = 0;
        std::optional<std::string> m_currentmessageId;
    };
    Data m_data;
};

}  // namespace game
