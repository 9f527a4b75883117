#pragma once

#include "battle/tactics/SpellBucket.h"
#include "battle/training/TrainingQueue.h"
#include "battle/training/TrainingReminder.h"

namespace game {

struct BXmlNode;

class SpellFactoryHelperConfig {
  public:
    explicit SpellFactoryHelperConfig(const BXmlNode& node);
    std::vector<TagEnum> spellTypes;
};

// The building that makes tactics for the player's inventory. It makes none while it is upgraded.
class SpellFactoryHelper final : public TrainingQueue {
  public:
    using TrainingQueue::TrainingQueue;

    void InitOnceOnCreateNew() override { m_reminder.Restart(); }
    void SimTick() override;
    void ApplyLibraryDependentStats();  // catches up once the world is loaded
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

    // --- the kinds that it offers
    const std::vector<TagEnum>& GetKinds() const override;
    const std::vector<TagEnum>& GetSpellTypes() const { return GetKinds(); }
    bool IsSpellUnlocked(TagEnum type) const;
    bool IsAvailable(TagEnum kind) const override { return IsSpellUnlocked(kind); }
    Cost<TagEnum> PriceOf(TagEnum kind) const override;
    int32_t HousingOf(TagEnum kind) const override;
    double BuildTimeOf(TagEnum kind) const override;
    std::string PictureOf(TagEnum kind) const override;
    TagEnum CapStat() const override { return TagEnum::SPELLS; }

    // --- the queue; the caller charges
    void EnqueueSpell(TagEnum spellType);
    void DequeueSpell(TagEnum spellType);
    std::vector<SpellBucket> GetSpellBuckets() const;
    int32_t GetEnqueuedSpellCount() const { return GetEnqueuedHousing(); }
    int32_t GetQueueCapacity() const;
    bool IsAtSpellCapacity() const { return GetFreeRoom() <= 0; }
    bool CanCreateAnySpell() const;  // the player has the room and the resources for some tactic

    // --- the action bar and the info windows
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;
    void DoDoubleTapAction() override;

  private:
    int64_t GetHoused() const override;
    int64_t GetCapacity() const override { return GetQueueCapacity(); }
    TagEnum GetFactoryTag() const override { return TagEnum::spell_factory; }
    std::string_view GetAnalyticsCategory() const override { return "spells"; }
    bool CanDeliver(TagEnum kind) const override;
    void Deliver(TagEnum kind) override;
    void OnBought(TagEnum kind) override;
    void UpdateProgressBar() override;

    void TryTacticSpaceFtue();

    TrainingReminder m_reminder;
};

}  // namespace game
