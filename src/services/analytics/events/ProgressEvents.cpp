/*
 * Turns artifacts, expeditions, quests, blessings and live events into the fields of their
 * reports. Artifacts go through two shared helpers: one gives only the identity, the other adds
 * quality and modifiers. The reports finish in the method that fills them, except for EventEvent,
 * whose methods only set fields.
 */
#include <fmt/format.h>

#include "content/texts/LocMgr.h"
#include "liveops/expeditions/ExpeditionConfig.h"
#include "liveops/quests/Quest.h"
#include "services/analytics/events/LiveEvents.h"
#include "services/analytics/events/MuseumEvents.h"

namespace game {

namespace {

void AddArtifactName(OmniataCall& call, const ArtifactRecord& artifact) {
    // The id is padded to three digits behind the creation time: 1500 and 7 give "1500007". An id
    // above 999 simply takes more digits.
    call.Set({{"target", "artifact_" + std::to_string(artifact.locId)},
              {"unique_id", fmt::format("{}{:03}", artifact.creationTime, artifact.id)}});
}

// The first modifier applies from quality 1 on, the second from quality 2, and so on. Before that, its level is 0.
void AddArtifact(OmniataCall& call, const ArtifactRecord& artifact, int32_t quality) {
    AddArtifactName(call, artifact);
    call.Set({{"quality", quality}, {"reroll_index", artifact.rerollIndex}});
    int32_t number = 0;
    for (const ArtifactRecord::Modifier& modifier : artifact.modifiers) {
        ++number;
        call.Set(fmt::format("mod{}_id", number), modifier.id);
        // At quality 2, modifiers 1 and 2 report their levels and 3 to 5 report 0, though their
        // ids are still told.
        call.Set(fmt::format("mod{}_level", number), quality >= number ? modifier.level : 0);
    }
}

// "1,234.5000"
std::string Coordinate(double value) {
    const std::string text = fmt::format("{:.4f}", value);
    std::string grouped;
    // A minus sign is skipped in the grouping, so -123456 becomes "-123,456.0000" and not
    // "-,123,456.0000".
    const size_t point = text.find('.'), first = text[0] == '-' ? 1 : 0;
    for (size_t i = 0; i < text.size(); ++i) {
        // Counts the digits left before the point. In "1234.5000" the point is at 4, so the comma
        // goes before the digit at 1. Testing i < point first keeps the decimals ungrouped and the
        // unsigned subtraction from wrapping.
        if (i > first && i < point && (point - i) % 3 == 0) grouped += ',';
        grouped += text[i];
    }
    return grouped;
}

}  // namespace

void MuseumActionEvent::UpgradeQuality(const ArtifactRecord& artifact, int32_t qualityBefore) {
    // The quality is passed apart from the record, so the modifier that this upgrade unlocks is
    // reported with its level: from 0 to 1, that is the first.
    AddArtifact(Call, artifact, qualityBefore + 1);
    Finish({{"action", "upgrade_quality"}});
}

void MuseumActionEvent::Send(std::string_view action, const ArtifactRecord& artifact, bool multiple) {
    AddArtifact(Call, artifact, artifact.quality);
    Finish({{"action", action}}, {.sendingMultiple = multiple});
}

void MuseumActionEvent::Send(std::string_view action, int32_t quantity) {
    Finish({{"action", action}, {"quantity", quantity}});
}

void MuseumEquipEvent::Send(std::string_view action, const ArtifactRecord& artifact) {
    AddArtifact(Call, artifact, artifact.quality);
    Finish({{"action", action}});
}

void MuseumModifierEvent::LevelModifier(const ArtifactRecord& artifact, int32_t modifierId, int32_t levelBefore) {
    AddArtifactName(Call, artifact);
    Finish({{"mod_id", modifierId}, {"mod_level", levelBefore + 1}});
}

void ExpeditionEvent::Send(std::string_view action, int32_t expedition, TagEnum general) {
    // There may be no config for the id. The report still goes out then, with an empty name and a
    // count of 0.
    const ExpeditionConfig* config = ExpeditionConfig::Get(expedition);
    Finish({{"action", action},
            {"expedition_id", expedition},
            {"expedition_name", config ? config->GetDisplayName() : ""},
            {"citizen_count", config ? config->citizens : 0},
            {"general_name", general == TagEnum{} ? "" : ToText(general)}});
}

void QuestEvent::Send(std::string_view action, const Quest& quest) {
    Call.Set({{"name", quest.config->name}, {"type", quest.IsTimedQuest() ? "timed_quest" : "quest"}});
    // Only timed quests have these fields. They must be set before Finish, which completes the
    // report.
    if (quest.IsTimedQuest())
        Call.Set({{"difficulty", quest.GetQuestDifficulty()},
                  {"duration", quest.config->availableTime},
                  {"time_remaining", quest.GetTimeRemaining()}});
    Finish({{"action", action}});
}

void BlessingEvent::Send(std::string_view action, TagEnum kind, std::string_view source, double x, double y) {
    // The coordinates go out as grouped text and not as numbers.
    Finish({{"action", action},
            {"name", kind},
            {"source", source},
            {"location_x", Coordinate(x)},
            {"location_y", Coordinate(y)}});
}

void EventEvent::BuildingExpired(std::string_view object) {
    Call.Set({{"action", "building_expired"}, {"object", object}});
}

void EventEvent::RecommendedGearClick(std::string_view object, bool isFromEventWindow) {
    Call.Set(
        {{"action", "recommended_gear_click"}, {"source", isFromEventWindow ? "event" : "promo"}, {"object", object}});
}

void EventEvent::RewardEarned(int32_t tier) {
    Call.Set({{"action", "reward_earned"}, {"tier", tier}});
}

void EventEvent::RewardClaimed(int32_t tier, TagEnum object) {
    Call.Set({{"action", "reward_claimed"}, {"tier", tier}, {"object", object}});
}

}  // namespace game
