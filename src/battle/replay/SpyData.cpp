#include "battle/replay/SpyData.h"

#include <algorithm>
#include <cctype>

#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "engine/Pending.h"

namespace game {
namespace {

PENDING("the museum: its further categories, and its own reader of artifacts");
constexpr std::string_view ARTIFACT_CATEGORY_NAMES[] = {"WEAPON", "ARMOR", "JEWELRY", "PAINTING", "LEGENDARY"};

// Reports hold JSON as text within JSON.
JsonValue ReadSpiedText(const JsonValue& value) {
    constexpr size_t MOST_BYTES = 1 << 20;
    const std::string* text = value.AsText();
    return text && !text->empty() && text->size() <= MOST_BYTES ? Util::JsonDeserialize(*text) : JsonValue();
}

std::optional<std::vector<int32_t>> ReadSpiedIntegers(const JsonValue& list) {
    if (!list.IsList() || !std::ranges::all_of(list.Items(), &JsonValue::IsInteger)) return std::nullopt;
    std::vector<int32_t> integers;
    for (const JsonValue& item : list.Items()) integers.push_back(item.ToInt());
    return integers;
}

std::optional<int32_t> FindArtifactCategory(std::string name) {
    std::ranges::transform(name, name.begin(), [](unsigned char letter) { return std::toupper(letter); });
    const auto* found = std::ranges::find(ARTIFACT_CATEGORY_NAMES, name);
    if (found != std::end(ARTIFACT_CATEGORY_NAMES)) return found - ARTIFACT_CATEGORY_NAMES;
    DBG::Log("[SPY]: \"{0}\" is no category of artifacts", DBG::WARN, DBG::Main, name);
    return std::nullopt;
}

}  // namespace

void SpyData::LoadData(const JsonValue& report, const JsonValue& buildingLevels, int32_t level) {
    *this = {};
    spyLevel = level;
    LoadLibraryData(ReadSpiedText(report["library"]));
    LoadUniversityData(ReadSpiedText(report["university"]));
    LoadMuseumData(ReadSpiedText(report["museum"]));
    libraryLevel = buildingLevels["LIB"].ToInt();
    universityLevel = buildingLevels["UNI"].ToInt();
    museumLevel = buildingLevels["MUS"].ToInt();
}

void SpyData::LoadLibraryData(const JsonValue& library) {
    for (const JsonValue& tech : library["researchedTechs"].Items())
        if (tech.IsText()) researchedTechs.insert(*tech.AsText());
}

void SpyData::LoadUniversityData(const JsonValue& university) {
    for (const auto& [key, skill] : university["researchedSkills"].Entries()) {
        const auto id = skill.Has("skillId") ? skill["skillId"].To<int32_t>() : 0;
        const auto level = skill.Has("level") ? skill["level"].To<int32_t>() : 0;
        if (skill.IsMap() && id && level) masterySkillData.Set(*id, *level);
    }
}

void SpyData::LoadMuseumData(const JsonValue& museum) {
    constexpr int32_t PEACE_WING_BIT = 1 << 16;
    for (const JsonValue& text : museum["artAct"].Items()) {
        const auto artifact = ReadSpiedIntegers(ReadSpiedText(text));
        if (!artifact || artifact->size() < 3 || ((*artifact)[2] & PEACE_WING_BIT)) continue;
        activeArtifacts.push_back(*artifact);
        if ((artifact->front() >> 8 & 0xff) == LEGENDARY_CATEGORY) activeLegendaries.push_back(*artifact);
    }
    for (const auto& [name, bonuses] : museum["artBon"].Entries()) {
        const auto category = FindArtifactCategory(name);
        if (const auto list = ReadSpiedIntegers(bonuses); category && list) bonusArtifacts.Set(*category, *list);
    }
}

}  // namespace game
