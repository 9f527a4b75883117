#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"
#include "world/entity/EntityHelper.h"

namespace game {

class EntityConfig;
class PlayerModel;
struct BXmlNode;
struct PeaceTreatyConfig;

// Which treaty a building grants, and how often.
class TreatyHelperConfig {
  public:
    explicit TreatyHelperConfig(const BXmlNode& node);
    TagEnum treaty{};
    int64_t cooldown = 0;  // whole days
};

// A building from which the player starts a peace treaty, for free. Then it needs a while.
class TreatyHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    // How long the treaty and the cooldown of such a kind last for its owner.
    static void AddRows(std::vector<InfoBarData>& rows, const EntityConfig& kind, const PlayerModel& owner);

    void Reset() override { m_startTime = 0; }
    void RenderTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void Select() override;
    void Unselect() override;

    void StartTreaty();
    bool OnCooldown() const;
    double GetCooldownWithTechBonusInSeconds() const;
    void ResetBonusCooldown() { m_startTime = 0; }
    // For a building of the same kind that stands here later.
    int64_t GetStartTime() const { return m_startTime; }
    void SetStartTime(int64_t time) { m_startTime = time; }

  private:
    const TreatyHelperConfig& Config() const;
    const PeaceTreatyConfig* Treaty() const;  // null: the configuration has no such treaty
    double GetElapsed() const;
    void AskToStart();

    int64_t m_startTime = 0;  // seconds of game time; 0: never
};

}  // namespace game
