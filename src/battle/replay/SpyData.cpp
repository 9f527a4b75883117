/*
 * Unpacks a spy report from JSON into typed collections. LoadData parses the nested text of each
 * section and hands it to the loader for that section, while the building levels come from a
 * second JSON value. Entries that don't fit are left out one by one, so the rest of the report
 * survives.
 */
#include "battle/replay/SpyData.h"

#include <algorithm>

#include "core/io/RVGUtil.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "progression/museum/Artifact.h"

namespace game {
namespace {

// Reports hold JSON as text within JSON.
JsonValue ReadSpiedText(const JsonValue& value) {
    // The limit is 1,048,576 bytes. Text above it is not parsed at all and counts as missing, like
    // empty text.
    constexpr size_t MOST_BYTES = 1 << 20;
    const std::string* text = value.AsText();
    return text && !text->empty() && text->size() <= MOST_BYTES ? Util::JsonDeserialize(*text) : JsonValue();
}

// One item that isn't an integer rejects the whole list. An empty list is valid and gives an empty
// vector, not nullopt.
std::optional<std::vector<int32_t>> ReadSpiedIntegers(const JsonValue& list) {
    if (!list.IsList() || !std::ranges::all_of(list.Items(), &JsonValue::IsInteger)) return std::nullopt;
    std::vector<int32_t> integers;
    for (const JsonValue& item : list.Items()) integers.push_back(item.ToInt());
    return integers;
}

}  // namespace

// Clears the object first, so a second load keeps nothing of the earlier report.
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
        // An absent key counts as 0 and the entry is still stored, so a skillId of 7 without a
        // level gives level 0. A value that is there but can't be converted drops the entry.
        const auto id = skill.Has("skillId") ? skill["skillId"].To<int32_t>() : 0;
        const auto level = skill.Has("level") ? skill["level"].To<int32_t>() : 0;
        if (skill.IsMap() && id && level) masterySkillData.Set(*id, *level);
    }
}

void SpyData::LoadMuseumData(const JsonValue& museum) {
    for (const JsonValue& text : museum["artAct"].Items()) {
        const ArtifactPtr artifact = Artifact::GetFromText(text);
        if (!artifact || artifact->isPeace) continue;
        activeArtifacts.push_back(artifact);
        // Legendary artifacts are in both lists, which share the same object.
        if (artifact->IsLegendary()) activeLegendaries.push_back(artifact);
    }
    for (const auto& [name, bonuses] : museum["artBon"].Entries()) {
        // MAX_VALUE serves as the mark for an unknown name, which is logged and skipped.
        const auto category = RVGUtil::ParseEnumDefault(name, ArtifactCategory::MAX_VALUE);
        const auto list = ReadSpiedIntegers(bonuses);
        if (category == ArtifactCategory::MAX_VALUE)
            DBG::Log("[SPY]: \"{0}\" is no category of artifacts", DBG::WARN, DBG::Main, name);
        else if (list)
            bonusArtifacts.Set(category, *list);
    }
}

}  // namespace game
