#include "liveops/quests/QuestConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "config/bxml/AttributeTable.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "player/PlayerModel.h"

namespace game {
namespace {

constexpr AttributeRow<QuestConfig> QUEST_ATTRIBUTES[] = {
    {"name", &QuestConfig::name, AttributeForms::EXACT},
    {"category", &QuestConfig::category, AttributeForms::EXACT},
    {"quest_type", &QuestConfig::quest_type},
    {"lifetimeStatId", &QuestConfig::lifetimeStatId, AttributeForms::EXACT},
    {"age", &QuestConfig::age},
    {"level", &QuestConfig::level},
    {"tag", &QuestConfig::tag, AttributeForms::EXACT},
    {"amount", &QuestConfig::amount},
    {"difficulty", &QuestConfig::difficulty, AttributeForms::EXACT},
    {"availableTime", &QuestConfig::availableTime},
    {"requiresTroopSpace", &QuestConfig::requiresTroopSpace},
};

std::shared_ptr<const QuestConfig> FindQuestConfig(const QuestConfig::Map& definitions, TagEnum name) {
    const auto* found = definitions.Find(name);
    return found ? *found : nullptr;
}

std::string QuestTextOf(LocID id) {
    return id == LocID{} ? std::string() : LocMgr::Get(id);
}

}  // namespace

QuestConfig QuestConfig::GetByXml(const BXmlNode& node) {
    QuestConfig config;
    ReadAttributes<QuestConfig>(node, config, QUEST_ATTRIBUTES);
    config.displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true);
    config.descriptionID = Util::BXmlLocID(node, "description", "descriptionID", true);
    config.summaryID = Util::BXmlLocID(node, "summary", "summaryID", true);
    config.failedID = Util::BXmlLocID(node, "failed", "failedID", true);
    for (const BXmlNode& prereq : node.FindChild("prereqs").FindChildren("prereq"))
        config.prereqs.push_back({Util::BXmlString(prereq, "type", ""), Util::BXmlString(prereq, "value", "")});
    for (const BXmlNode& objective : node.FindChild("objectives").FindChildren("objective"))
        config.objectives.push_back({Util::BXmlInt(objective, "age", 0), Util::BXmlInt(objective, "amount", 0)});
    config.rewards = DeltaConfig::GetManyByXml(node.FindChild("persistentPlayerDeltas").FindChildren("delta"));
    return config;
}

QuestConfig::Map QuestConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    Map definitions;
    for (const BXmlNode& node : nodes) {
        const auto config = std::make_shared<const QuestConfig>(GetByXml(node));
        definitions.Set(config->name, config);
    }
    return definitions;
}

std::shared_ptr<const QuestConfig> QuestConfig::GetStandard(TagEnum name) {
    return FindQuestConfig(Main::gameConfig().quests, name);
}

std::shared_ptr<const QuestConfig> QuestConfig::GetTimed(TagEnum name) {
    return FindQuestConfig(Main::gameConfig().timedQuests, name);
}

int32_t QuestConfig::GetTimedQuestObjectiveAmount() const {
    const auto found = std::ranges::find(objectives, Main::pm()->GetAge(), &QuestObjectiveConfig::age);
    return found == objectives.end() ? amount : found->amount;
}

std::string QuestConfig::GetDisplayName() const {
    return QuestTextOf(displayNameID);
}

std::string QuestConfig::GetDescription() const {
    return QuestTextOf(descriptionID);
}

std::string QuestConfig::GetSummary() const {
    return QuestTextOf(summaryID);
}

std::string QuestConfig::GetFailed() const {
    return QuestTextOf(failedID);
}

}  // namespace game
