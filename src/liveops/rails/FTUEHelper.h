#pragma once

#include <string>

#include "core/collections/SmallerDictionary.h"
#include "engine/Ref.h"
#include "ui/overlays/GuitarPick.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;
class GuitarPickController;

// The rail with which a building introduces itself.
class FTUEHelperConfig {
  public:
    explicit FTUEHelperConfig(const BXmlNode& node);

    std::string FTUE;
    SmallerDictionary<int32_t, std::string> levelFtues;  // for levels above 1 that have a rail of their own
};

// Offers a building's tutorial with an icon above it. A tap then starts the rail in place of the harvest.
class FTUEHelper final : public EntityHelper {
  public:
    static constexpr const char *STATE_IDLE = "state_idle", *STATE_GO = "state_go";

    explicit FTUEHelper(EntityController& entity);

    // Offers a rail; an empty id means the configured one. Returns false if another offer is pending; this one then
    // follows it.
    bool ReadyFTUE(const std::string& railId, GuitarPick::Icon icon);
    void NextFTUE();
    void DisableFTUE();
    void Go();
    bool IsFTUEReady() const { return m_isShowing; }
    bool CanShowFtue() const;
    const FTUEHelperConfig& Config() const;

    void Reset() override;
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    bool CanHarvest() const override;
    bool ShouldHarvestOnTap() const override;
    void DoHarvest(HarvestOptions) override { Go(); }

  private:
    void UpdateIcon();
    void RecordMilestone() const;
    void SaveEntity() const;

    std::string m_curFtue;
    GuitarPick::Icon m_curIcon;
    bool m_shouldDelay = false;  // the configured rail runs before m_curFtue
    bool m_isOffered = false;    // saved; m_isShowing is updated from it in the next fixed step at home
    bool m_isShowing = false;
    engine::Ref<GuitarPickController> m_guitarPick;
};

}  // namespace game
