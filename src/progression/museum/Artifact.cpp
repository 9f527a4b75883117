/*
 * Turns the packed integers in which an artifact travels into an Artifact and back, and computes
 * its level, renown, worth and breakdown payout from that record. Text, payload and inventory
 * entry are wrappings of the same integers: each is unwrapped to a list that ends in
 * GetFromPacked, which loads it and accepts it only if its display is known. Level, on which the
 * other values build, counts just the modifiers that the quality has unlocked.
 */
#include "progression/museum/Artifact.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "config/settings/MuseumSettings.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "core/log/UtilSplunk.h"
#include "engine/Math.h"
#include "liveops/inbox/MysteryBox.h"
#include "player/PlayerModel.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/UtilArtifacts.h"

// The record of an artifact, and what follows from it.
namespace game {
namespace {

// Five levels of 6 bits take 30 bits, so they fit in one integer, and a level can't exceed 63
// there. Modifier ids and locId get 16 bits.
constexpr uint32_t LEVEL_BITS = 6, LEVEL_MASK = 63, ID_MASK = 0xFFFF, BYTE = 0xFF;

// The shift binds tighter than the mask, so the field is moved down first and then cut out. The
// index isn't checked here; LoadData tests the length before it reads.
uint32_t Bits(const Artifact::Packed& packed, size_t index, uint32_t shift, uint32_t mask) {
    return static_cast<uint32_t>(packed[index]) >> shift & mask;
}

Artifact::Packed ReadIntegers(const JsonValue& list) {
    Artifact::Packed integers;
    for (const JsonValue& number : list.Items())
        if (number.IsInteger()) integers.push_back(number.ToInt());
    return integers;
}

const ArtifactLevelingConfig& Leveling() {
    static const ArtifactLevelingConfig s_none;
    const auto& config = Main::gameConfig().artifactLevelingConfig;
    return config ? *config : s_none;
}

std::string ToLower(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return text;
}

}  // namespace

// --- modifiers

ArtifactModifier ArtifactModifier::GetFromData(int32_t modifierId, int32_t level, bool& success,
                                               const Configs& configs) {
    ArtifactModifier modifier;
    modifier.level = level;
    const auto* found = configs.Find(modifierId);
    success = found && *found;
    if (!success) {
        DBG::Log("[ERROR] Failed to retrieve modifier id {0} from configs!", DBG::ERROR, DBG::Main, modifierId);
        return modifier;
    }
    const ArtifactModifierConfig& config = **found;
    const std::string name = ToLower(ToText(config.tag));
    modifier.modifierId = config.modifierId;
    modifier.tag = config.tag;
    modifier.baseAmount = config.baseAmount;
    modifier.growthRate = config.growthRate;
    modifier.isDiscount = name.find("resourcerefund") != name.npos;
    modifier.isDebuff = name.find("reduced") != name.npos;
    return modifier;
}

const ArtifactModifierConfig* ArtifactModifier::Config() const {
    return Util::GetArtifactConfig(modifierId);
}

// Level 1 gives baseAmount itself, and each further level adds growthRate. With 5 and 0.5, level 4
// gives 5 + 0.5 * 3 = 6.5, cut to 6.
int32_t ArtifactModifier::GetAmountAt(int32_t atLevel) const {
    return engine::RoundTowardZero(baseAmount + growthRate * static_cast<float>(atLevel - 1));
}

int32_t ArtifactModifier::MaxLevel() {
    return Leveling().GetMaxLevel();
}

// --- packed forms

Artifact::Packed Artifact::GetSaveData() const {
    Packed packed(10);
    const auto set = [&packed](size_t index, uint32_t bits) { packed[index] = static_cast<int32_t>(bits); };
    uint32_t levels = 0;
    std::array<uint32_t, MODIFIERS> ids{};
    for (size_t i = 0; i < std::min(modifiers.size(), ids.size()); ++i) {
        // Modifier i takes the six bits from 6 * i on. Levels 1 and 2 in the first two places give
        // 1 + 2 * 64 = 129.
        levels |= (static_cast<uint32_t>(modifiers[i].level) & LEVEL_MASK) << (LEVEL_BITS * i);
        ids[i] = static_cast<uint32_t>(modifiers[i].modifierId) & ID_MASK;
    }
    set(0, (static_cast<uint32_t>(id) & BYTE) | (static_cast<uint32_t>(category) & BYTE) << 8 |
               (static_cast<uint32_t>(region) & BYTE) << 16 | (static_cast<uint32_t>(quality) & BYTE) << 24);
    set(1, levels);
    set(2, (static_cast<uint32_t>(locId) & ID_MASK) | (isPeace ? 1u << 16 : 0));
    packed[3] = createTimeSeconds;
    packed[4] = engine::RoundTowardZero(upgradeEndTimeSeconds);
    set(5, ids[0] | ids[1] << 16);
    set(6, ids[2] | ids[3] << 16);
    set(7, ids[4]);
    return packed;
}

// All is read before anything changes.
bool Artifact::LoadData(const Packed& packed, const ArtifactModifier::Configs& configs) {
    if (packed.size() < ARTIFACT_DATA_ARRAY_LENGTH) {
        DBG::Log("An artifact has {0} integers instead of {1}", DBG::ERROR, DBG::Main, packed.size(),
                 ARTIFACT_DATA_ARRAY_LENGTH);
        return false;
    }
    const auto packedId = static_cast<int32_t>(Bits(packed, 0, 0, BYTE));
    const auto packedCategory = static_cast<ArtifactCategory>(Bits(packed, 0, 8, BYTE));
    uint32_t packedRegion = Bits(packed, 0, 16, BYTE), packedQuality = Bits(packed, 0, 24, BYTE);
    // A byte of 255, which is what a packed -1 looks like, is logged and replaced by 0 for region
    // and quality alike, rather than refused.
    if (packedRegion == BYTE) {
        DBG::Log("Artifact Region loaded incorrectly. id={0}", DBG::SEVERE, DBG::Main, packedId);
        packedRegion = 0;
    }
    if (packedQuality == BYTE) {
        DBG::Log("Artifact Quality loaded incorrectly, id={0}", DBG::SEVERE, DBG::Main, packedId);
        packedQuality = 0;
    }
    if (!IsRealCategory(packedCategory) || packedQuality > static_cast<uint32_t>(ArtifactQuality::PRISTINE)) {
        DBG::Log("The artifact {0} has no such category or quality: {1}, {2}", DBG::ERROR, DBG::Main, packedId,
                 static_cast<int32_t>(packedCategory), packedQuality);
        return false;
    }
    id = packedId;
    category = packedCategory;
    region = static_cast<ArtifactRegion>(std::min<uint32_t>(packedRegion, 4));
    quality = static_cast<ArtifactQuality>(packedQuality);
    locId = static_cast<int32_t>(Bits(packed, 2, 0, ID_MASK));
    isPeace = Bits(packed, 2, 16, 1) != 0;
    shaderNum = static_cast<int32_t>(Bits(packed, 2, 17, 15));
    rerolledModNum = static_cast<int32_t>(Bits(packed, 2, 21, 7));
    createTimeSeconds = packed[3];
    upgradeEndTimeSeconds = packed[4];
    modifiers.clear();
    // Two ids share an integer: modifier 3 has the upper half of integer 6, and its level is in
    // bits 18 to 23 of integer 1. A modifier that the configuration lacks is still added, so the
    // list has five entries and each index keeps its meaning.
    for (uint32_t i = 0; i < MODIFIERS; ++i) {
        bool isKnown = false;
        modifiers.push_back(ArtifactModifier::GetFromData(
            static_cast<int32_t>(Bits(packed, 5 + i / 2, i % 2 * 16, ID_MASK)),
            static_cast<int32_t>(Bits(packed, 1, LEVEL_BITS * i, LEVEL_MASK)), isKnown, configs));
        if (!isKnown) DBG::Log("Artifact has a broken mod! id={0}", DBG::ERROR, DBG::Main, id);
    }
    return true;
}

bool Artifact::LoadData(const Packed& packed) {
    return LoadData(packed, Main::gameConfig().artifactModifierConfigs);
}

ArtifactPtr Artifact::GetFromPacked(const Packed& packed) {
    auto artifact = std::make_shared<Artifact>();
    if (!artifact->LoadData(packed)) return nullptr;
    if (artifact->Display()) return artifact;
    DBG::Log("The artifact {0} has no such display: {1}", DBG::ERROR, DBG::Main, artifact->id, artifact->locId);
    return nullptr;
}

ArtifactPtr Artifact::GetFromText(const JsonValue& text) {
    constexpr size_t MOST_BYTES = 1000;
    const std::string* json = text.AsText();
    // The size is tested before the text is parsed. Eight integers of at most 11 characters, with
    // commas and brackets, need no more than 97.
    if (!json || json->size() > MOST_BYTES) return nullptr;
    return GetFromPacked(ReadIntegers(Util::JsonDeserialize(*json)));
}

ArtifactPtr Artifact::GetFromPayload(std::string_view payload) {
    return GetFromPacked(ReadIntegers(ReadPayload(payload)["data"]));
}

// The entry's payload is itself a text in payload form, so two texts are read, one inside the
// other. The quantity is set afterwards because the integers don't contain it.
ArtifactPtr Artifact::GetFromInventory(std::string_view entry) {
    const JsonValue record = ReadPayload(entry);
    const ArtifactPtr artifact = GetFromPayload(record["payload"].ToText());
    if (artifact) artifact->quantity = record["quantity"].ToInt();
    return artifact;
}

// --- levels and worth

int32_t Artifact::UnlockedModifiers() const {
    return std::min(static_cast<int32_t>(quality), static_cast<int32_t>(modifiers.size()));
}

int32_t Artifact::Level() const {
    int32_t sum = 0;
    for (int32_t i = 0; i < UnlockedModifiers(); ++i) sum += modifiers[static_cast<size_t>(i)].level;
    return sum;
}

// Locked modifiers count here, unlike in Level, so this is what the artifact could reach with all
// of them unlocked.
int32_t Artifact::MaxLevel() const {
    return ArtifactModifier::MaxLevel() * static_cast<int32_t>(modifiers.size());
}

// The fraction is cut once, after both factors: 1.5 * 7 * 1.1 = 11.55 gives 11.
int32_t Artifact::Renown(const ArtifactLevelingConfig& leveling) const {
    return engine::RoundTowardZero(leveling.GetLevelMod() * static_cast<float>(Level()) *
                                   leveling.GetQualityMod(quality));
}

int32_t Artifact::Worth(const ArtifactLevelingConfig& leveling) const {
    return engine::RoundTowardZero(leveling.GetLevelWorthMod() * static_cast<float>(Level()) *
                                   leveling.GetQualityWorthMod(quality));
}

int32_t Artifact::Renown() const {
    return Renown(Leveling());
}
int32_t Artifact::Worth() const {
    return Worth(Leveling());
}

// The sum takes in locked modifiers too, while Level() leaves them out. With legendaryBonus 10,
// qualityMod 2, levelMod 0.5, level 7, a sum of 50 and tierMod 5, a resource gets 10 + 7 + 2.5 =
// 19.5, rounded up to 20.
Artifact::Payout Artifact::LegendaryBreakdownPayout(const ArtifactLevelingConfig& leveling,
                                                    int32_t warHallBonus) const {
    double sum = 0;
    for (const ArtifactModifier& modifier : modifiers)
        sum += Util::GetArtifactModifierModifiedAmount(modifier.GetAmount(), *this, warHallBonus);
    Payout payout;
    for (const auto& [resource, sell] : leveling.legendarySellConfig)
        payout.GetOrAdd(resource) += engine::SaturatingCast(
            std::ceil(sell.legendaryBonus + sell.qualityMod * (sell.levelMod * Level()) + sum / 100 * sell.tierMod));
    return payout;
}

Artifact::Payout Artifact::LegendaryBreakdownPayout() const {
    return LegendaryBreakdownPayout(Leveling(),
                                    Main::pm()->GetTotalStat(TagEnum::TECH_WAR_HALL_LEGENDARY_ARTIFACT_MODIFIER));
}

TagEnum Artifact::GetLevelCostType(const ArtifactLevelingConfig& leveling) const {
    return IsLegendary() ? leveling.GetLegendaryLevelCostType(locId) : leveling.GetLevelCostType(category);
}
TagEnum Artifact::GetLevelCostType() const {
    return GetLevelCostType(Leveling());
}

// With a badge time of 30 minutes, an artifact is new for 1800 seconds, and at exactly 1800 no
// longer. Without a crafting configuration nothing is new.
bool Artifact::IsNew() const {
    constexpr int32_t MINUTE = 60;
    const auto& crafting = Main::gameConfig().artifactCraftingConfig;
    return crafting && Main::getTime() - createTimeSeconds < crafting->newBadgeTimeMinutes * MINUTE;
}

bool Artifact::IsArtifactMaxLevel() const {
    return Level() >= GlobalVars::MaxArtifactLevel;
}

// The new modifier takes over the level of the old one. The index is stored counted from 1, since
// 0 means that none was rerolled: index 2 becomes 3, and CanReroll then allows index 2 alone. An
// index out of range throws.
void Artifact::ChangeModifier(int32_t index, int32_t modifierId) {
    bool isKnown = false;
    ArtifactModifier& modifier = modifiers.at(static_cast<size_t>(index));
    modifier =
        ArtifactModifier::GetFromData(modifierId, modifier.level, isKnown, Main::gameConfig().artifactModifierConfigs);
    rerolledModNum = index + 1;
}

}  // namespace game
