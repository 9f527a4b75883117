#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "progression/museum/ArtifactEnums.h"
#include "world/items/Consumable.h"

namespace game {

struct ArtifactDisplay;
struct ArtifactLevelingConfig;
struct ArtifactModifierConfig;
struct ArtifactUpgradingConfig;
class JsonValue;
class PlayerModel;

// One of an artifact's five modifiers.
struct ArtifactModifier {
    using Configs = SmallerDictionary<int32_t, std::shared_ptr<const ArtifactModifierConfig>>;

    TagEnum tag{};  // the stat that it changes
    int32_t modifierId = 0;
    float baseAmount = 0, growthRate = 0;
    int32_t level = 0;
    bool isDiscount = false, isDebuff = false;

    // If the configuration lacks the modifier, success is false and only the level is set.
    static ArtifactModifier GetFromData(int32_t modifierId, int32_t level, bool& success, const Configs& configs);

    const ArtifactModifierConfig* Config() const;  // null: unknown
    int32_t GetAmount() const { return GetAmountAt(level); }
    int32_t GetPreviousLevelAmount() const { return GetAmountAt(level - 1); }
    int32_t GetNextLevelAmount() const { return GetAmountAt(level + 1); }
    int32_t GetAmountAt(int32_t atLevel) const;
    static int32_t MaxLevel();
    bool IsAtMaxLevel() const { return level >= MaxLevel(); }
};

// An artifact of the museum. The server creates and changes artifacts. This is the client's copy, which changes only
// after the server has accepted an action. Lists and windows share the object; a load updates it in place.
//
// Functions that the server uses as well take the configuration as a parameter. Overloads without it use the game's
// configuration.
struct Artifact : std::enable_shared_from_this<Artifact> {
    using Packed = std::vector<int32_t>;  // docs/protocol/museum.md
    using Payout = SmallerDictionary<TagEnum, int32_t>;
    static constexpr size_t ARTIFACT_DATA_ARRAY_LENGTH = 8;
    static constexpr int32_t MODIFIERS = 5;

    int32_t id = 0;
    ArtifactQuality quality{};  // also the number of unlocked modifiers
    ArtifactRegion region{};
    ArtifactCategory category{};
    int32_t createTimeSeconds = 0;
    bool isDaily = false;  // today's offer, not owned yet
    std::vector<ArtifactModifier> modifiers;
    bool isPeace = false;
    int32_t rerolledModNum = 0;        // the modifier that was rerolled, counted from 1; 0: none
    double upgradeEndTimeSeconds = 0;  // above 0 while an upgrade runs
    bool m_speedUpInFlight = false;
    int32_t quantity = 0;  // of an inventory entry
    int32_t locId = 0;     // the key of its ArtifactDisplay; artifacts with the same one are the same
    int32_t shaderNum = 0;

    // --- packed forms. What can't be an artifact gives null, logged.
    Packed GetSaveData() const;
    bool LoadData(const Packed& packed, const ArtifactModifier::Configs& configs);
    bool LoadData(const Packed& packed);
    static std::shared_ptr<Artifact> GetFromPacked(const Packed& packed);
    static std::shared_ptr<Artifact> GetFromText(const JsonValue& text);  // the JSON text of the integers
    static std::shared_ptr<Artifact> GetFromPayload(std::string_view payload);
    static std::shared_ptr<Artifact> GetFromInventory(std::string_view entry);

    // --- levels and worth
    int32_t Level() const;  // of all unlocked modifiers together
    int32_t MaxLevel() const;
    int32_t Renown(const ArtifactLevelingConfig& leveling) const;  // in fragments
    int32_t Worth(const ArtifactLevelingConfig& leveling) const;   // in blueprints
    int32_t Renown() const;
    int32_t Worth() const;
    // With the percent that the owner's hall of war adds to legendary artifacts of the war wing.
    Payout LegendaryBreakdownPayout(const ArtifactLevelingConfig& leveling, int32_t warHallBonus) const;
    Payout LegendaryBreakdownPayout() const;
    TagEnum GetLevelCostType(const ArtifactLevelingConfig& leveling) const;
    TagEnum GetLevelCostType() const;

    bool IsLegendary() const { return category == ArtifactCategory::LEGENDARY; }
    bool IsNew() const;
    bool IsArtifactMaxLevel() const;
    bool IsArtifactMaxQuality() const { return quality > ArtifactQuality::IMMACULATE; }
    MuseumWing Wing() const { return isPeace ? MuseumWing::PEACE : MuseumWing::WAR; }
    std::string GetLocId() const { return std::to_string(locId); }
    static bool AreArtifactsTheSame(const Artifact& a, const Artifact& b) { return a.locId == b.locId; }
    int32_t UnlockedModifiers() const;
    bool IsModifierUnlocked(int32_t index) const { return index < static_cast<int32_t>(quality); }
    // Only one modifier of an artifact can ever be rerolled, as often as the player likes.
    bool CanReroll(int32_t index) const { return rerolledModNum < 1 || rerolledModNum == index + 1; }
    void ChangeModifier(int32_t index, int32_t modifierId);

    // --- the upgrade to the next quality
    const ArtifactUpgradingConfig* GetUpgrade() const;                 // null at the best quality
    std::vector<std::pair<TagEnum, int32_t>> GetUpgradeCosts() const;  // supplies first; with the owner's bonuses
    double GetUpgradeTimeSeconds() const;
    bool IsUpgrading() const { return upgradeEndTimeSeconds > 0; }
    double GetRemainingUpgradeTimeSeconds() const;  // negative once it is over
    bool IsFullRefund() const;  // the upgrade has just started, so cancelling refunds the full price
    bool IsSpeedUpInFlight() const { return m_speedUpInFlight; }
    void ApplySpeedUp(const Consumable::Counts& consumables, std::function<void()> onComplete);
    // Raises the quality, and tells the server. The result is shown now, or at the museum later.
    void FinishUpgrade(bool forceShow, const JsonValue& spend, std::function<void()> onSaved = {});

    // --- what it looks like
    const ArtifactDisplay* Display() const;  // null: unknown
    std::string GetDisplayName() const;
    std::string GetDescription() const;
    std::string GetTitle() const;  // the name in the colour of its modifiers' worth
    std::string GetTitleColor() const;
    std::string GetModifierColor(int32_t index) const;
    std::string GetCategoryName() const;
    int32_t GetTierColorPercentage() const;
    static int32_t GetColorTier(int32_t percentage, int32_t bottom, int32_t top);
    // A modifier's amount as players read it ("+12%"), at its level or at another; and with its name before it.
    std::string PrintAmount(int32_t index) const;
    std::string PrintAmount(int32_t index, int32_t level) const;
    std::string PrintModifier(int32_t index) const;
    int32_t ModifierAmount(int32_t index, const PlayerModel& owner) const;
    std::string PrintLegendaryPayout(std::string_view prefix, std::string_view separator) const;

    // --- where it may stand (ArtifactLocks.cpp)
    bool LockedForWar() const;
    bool IsArtifactAssignLocked(std::string& reason) const;
    bool ShowArtifactIsUpgradeLockedMessage() const;  // true, with a banner, if a war locks its exhibit
    void ShowEquipMessage() const;                    // lists the bonuses that it now adds
    void ShowCapMessage(int32_t modifier) const;      // says that the discount has reached its maximum
    bool IsDiscountOverCap(TagEnum discountStat) const;
};
using ArtifactPtr = std::shared_ptr<Artifact>;

}  // namespace game
