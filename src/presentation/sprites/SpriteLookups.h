#pragma once

#include <algorithm>
#include <array>
#include <initializer_list>
#include <string>
#include <string_view>
#include <unordered_map>

#include "presentation/sprites/ConfigMgr.h"

// Internal helpers shared by ConfigMgr's source files.
namespace game {

// Caches the results of one kind of lookup, including null. The full key is compared, not only its hash.
class SpriteCache {
  public:
    using Question = std::array<TagEnum, 6>;

    template <class Build>
    ConfigMgr::Config FindOrBuild(const Question& question, const Build& build) {
        const auto known = m_answers.find(question);
        return (known != m_answers.end() ? known : m_answers.emplace(question, build()).first)->second;
    }

  private:
    struct Hash {
        size_t operator()(const Question& q) const {
            return static_cast<uint32_t>(ConfigMgr::GetKey(q[0], q[1], q[2], q[3], q[4], q[5]));
        }
    };
    std::unordered_map<Question, ConfigMgr::Config, Hash> m_answers;
};

struct SpriteCaches {
    SpriteCache m_troopSpriteConfigs, m_mercenarySpriteConfigs, m_generalSpriteConfigs;
    SpriteCache m_airTroopSpriteConfigs[2];  // away from home and at home; aircraft are drawn standing only at home
    SpriteCache m_defenderSpriteConfigs, m_rotatingShooterImageConfigs;
    SpriteCache m_citizenSpriteConfigs, m_faunaSpriteConfigs, m_caravanSpriteConfigs;
    SpriteCache m_emissarySpriteConfigs, m_emissaryGuardSpriteConfigs;
    SpriteCache m_leagueBoatSpriteConfigs, m_turtleShipSpriteConfigs, m_expeditionBoatSpriteConfigs,
        m_royalTreasureBoatSpriteConfigs;
};
SpriteCaches& KnownSprites();

inline TagEnum LevelAsTag(int level) {
    return static_cast<TagEnum>(static_cast<uint16_t>(level));
}
TagEnum FacingOf(const EntityController& entity);

inline bool IsOneOf(TagEnum tag, std::initializer_list<TagEnum> tags) {
    return std::ranges::find(tags, tag) != tags.end();
}

// --- tables

struct UnitArt {
    TagEnum kind;
    std::string_view art;  // as UnitPath takes it
};

template <class Row, size_t N>
const Row* FindArtOfKind(const Row (&rows)[N], TagEnum kind) {
    const Row* row = std::ranges::find(rows, kind, &Row::kind);
    return row == std::end(rows) ? nullptr : row;
}

// The first row is for level 1. Returns null for a level without a row.
template <class Row, size_t N>
const Row* FindArtOfLevel(const Row (&rows)[N], int level) {
    return level >= 1 && level <= static_cast<int>(N) ? &rows[level - 1] : nullptr;
}

// --- answers

// Takes "folder/library", or a folder alone, which means the usual library. Empty stays empty.
std::string UnitPath(std::string_view art);
ConfigMgr::Config ClipSprite(std::optional<std::string> path, std::string clip, bool mirrored = false);
// The clip named by action and direction, "walk_se"; some actions have one clip for all directions.
ConfigMgr::Config ActionSprite(std::optional<std::string> path, TagEnum action, TagEnum direction,
                               std::initializer_list<TagEnum> withoutDirection = {});

}  // namespace game
