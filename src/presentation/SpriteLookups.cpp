/*
 * Finds the sprite for a unit's kind, level, art set, action and facing. Each lookup for barracks
 * troops, citizens, animals and caravans gathers these into a question and hands it to
 * FindOrBuild, which runs the matching Build function only for a question not met before. The
 * answers stay in one shared table until StaticInit empties it. An entity needs its display before
 * it is asked about, since the facing comes from there.
 */
#include <algorithm>
#include <array>
#include <unordered_map>

#include "config/Tag.h"
#include "engine/Pending.h"
#include "presentation/ArtConfig.h"
#include "presentation/ConfigMgr.h"
#include "presentation/Display.h"
#include "world/EntityController.h"

// The pictures of each sort of unit. The display asks at every change of action or facing, so answers are kept.
namespace game {

namespace {

enum class SpriteFamily : uint8_t { Troop, Citizen, Fauna, Caravan };

// The key of the kept answers. The order of the parts differs by family, so the family must belong
// to the key, or a citizen's tags might match a caravan's. Parts not given are zero. Whatever a
// Build function depends on has to be among the parts, or one unit would get another's picture.
struct SpriteQuestion {
    SpriteFamily family;
    std::array<TagEnum, 6> parts;
    bool operator==(const SpriteQuestion&) const = default;
};
struct SpriteQuestionHash {
    // Tags go into the low 32 bits and the family above them. Two questions may share a hash, as
    // the comparison of all parts still tells them apart.
    size_t operator()(const SpriteQuestion& q) const {
        const auto& p = q.parts;
        return static_cast<uint32_t>(ConfigMgr::GetKey(p[0], p[1], p[2], p[3], p[4], p[5])) ^
               static_cast<size_t>(q.family) << 32;
    }
};

auto& KnownSprites() {
    static std::unordered_map<SpriteQuestion, ConfigMgr::Config, SpriteQuestionHash> known;
    return known;
}

// A null answer is kept too, so a kind without art isn't looked up again. The build must not ask
// this table itself: an insertion could rehash it and invalidate the entry held here.
template <class Build>
ConfigMgr::Config FindOrBuild(const SpriteQuestion& question, const Build& build) {
    const auto [entry, isNew] = KnownSprites().try_emplace(question);
    if (isNew) entry->second = build();
    return entry->second;
}

// Lets a level sit among the tags of a key; the result names no real tag. Only 16 bits are kept,
// so 65537 would count as 1. The Build functions get the level as a plain number instead.
TagEnum LevelAsTag(int level) {
    return static_cast<TagEnum>(static_cast<uint16_t>(level));
}

TagEnum FacingOf(const EntityController& entity) {
    return entity.display->GetCurrentDirectionName();
}

// Takes the config by value and fills in type, path and clip. Its other fields stay as the caller
// left them, including what GetDirection may have set.
ConfigMgr::Config MakeSprite(SpriteConfig config, std::string path, std::string clip) {
    config.Type = SpriteType::Animated;
    config.Path = std::move(path);
    config.Animation = std::move(clip);
    return std::make_shared<const SpriteConfig>(std::move(config));
}

}  // namespace

// Has to run after the art has changed, or the sprites built from the earlier art would still be
// returned. Configs already handed out live on through their shared pointers.
void ConfigMgr::StaticInit() {
    KnownSprites().clear();
}

// --- troops

namespace {

ConfigMgr::Config BuildTroop(TagEnum kind, int unitLevel, TagEnum artSet, TagEnum action, TagEnum direction) {
    using enum TagEnum;
    // Kinds on the left are drawn with the art of the kind on the right. No lender is itself a
    // borrower, so the order of the pairs doesn't matter. The swap must come before the search in
    // entityArts, which then sees only the lender.
    static constexpr std::pair<TagEnum, TagEnum> BORROWED[] = {{garrisoned_archer, archer},
                                                               {garrisoned_barbarian_ranged, archer},
                                                               {garrisoned_machinegun, machinegun},
                                                               {event_defender_atomic_attack_heli, attack_heli}};
    for (const auto& [borrower, lender] : BORROWED)
        if (kind == borrower) kind = lender;
    // A soldier's art is counted one level lower: level 5 asks for 4.
    if (kind == soldier) --unitLevel;
    PENDING("the sprites of event troops");
    if (!ArtConfig::Current().entityArts.ContainsKey(kind)) return nullptr;
    return ArtConfig::Current().SetupSpriteConfig(unitLevel, kind, artSet, action, direction);
}

}  // namespace

// The key holds the entity's own kind, before any borrowing, so garrisoned_archer and archer have
// separate entries even where the art is the same. The display mode separates entries as well.
ConfigMgr::Config ConfigMgr::GetBarracksTroopSpriteConfig(const EntityController& entity, TagEnum action) {
    const int level = entity.GetLevel();
    const TagEnum kind = entity.entityId, artSet = entity.GetArtset(), direction = FacingOf(entity);
    return FindOrBuild(
        {SpriteFamily::Troop, {kind, LevelAsTag(level), artSet, action, direction, entity.display->displayMode}},
        [&] { return BuildTroop(kind, level, artSet, action, direction); });
}

// --- citizens

namespace {

// Path and clip are put together from parts: a female of level 5 with ASIA gets
// "Units/3a_citizen/animation2", and a male of level 10 with KOREA "Units/8a_citizen/animation".
ConfigMgr::Config BuildCitizen(TagEnum gender, int unitLevel, TagEnum artSet, TagEnum action, TagEnum direction) {
    using enum TagEnum;
    SpriteConfig config;
    std::string suffix = ConfigMgr::GetDirection(direction, config);
    std::string letter = artSet == DEFAULT || artSet == MED ? "m"
                         : artSet == NEURO                  ? "n"
                         : artSet == ASIA                   ? "a"
                         : artSet == KOREA                  ? "k"
                                                            : "";
    // Levels up to 3 use folder 1, 4 to 6 folder 3, 7 and 8 folder 5, and from 9 on folder 8.
    const char* age = unitLevel <= 3 ? "1" : unitLevel <= 6 ? "3" : unitLevel <= 8 ? "5" : "8";
    // The youngest folder has one style, whatever the art set. From level 9 on, n falls back to m
    // and k to a. The levels don't overlap, so the two lines never both apply.
    if (unitLevel <= 3) letter = "m";
    if (unitLevel >= 9) letter = letter == "n" ? "m" : letter == "k" ? "a" : letter;
    const std::string path =
        std::string("Units/") + age + letter + "_citizen/" + (gender == Female ? "animation2" : "animation");
    // To the north and south they only walk and stand.
    if (action != walk && action != idle) suffix = direction == n ? "ne" : direction == s ? "se" : suffix;
    const std::string& name = Tag::GetStringFromTag(action);
    // These actions have a single clip for all directions, so no suffix may be added to their
    // names.
    const bool hasOneWay = action == wave || action == exclaim || action == celebrate;
    return MakeSprite(config, path, hasOneWay ? name : name + "_" + suffix);
}

}  // namespace

ConfigMgr::Config ConfigMgr::GetCitizenSpriteConfig(const EntityController& entity, TagEnum action) {
    const int level = entity.GetLevel();
    const TagEnum gender = entity.GetGender(), artSet = entity.GetArtset(), direction = FacingOf(entity);
    // The display mode is a constant here, so citizens in different modes share an entry.
    return FindOrBuild(
        {SpriteFamily::Citizen, {gender, LevelAsTag(level), artSet, action, direction, TagEnum::display_mode_a}},
        [&] { return BuildCitizen(gender, level, artSet, action, direction); });
}

// --- animals

namespace {

// Builds clips such as "Rabbit_idle_" and a direction for a grazing rabbit. A kind missing from
// the list has an empty name, and its clip begins with the underscore.
ConfigMgr::Config BuildAnimal(TagEnum kind, TagEnum action, TagEnum direction) {
    using enum TagEnum;
    static constexpr std::pair<TagEnum, const char*> NAMES[] = {
        {event_wolf, "Wolf"}, {deer, "Deer"}, {FTUE_deer, "Deer"}, {boar, "Boar"},      {rabbit, "Rabbit"},
        {fox, "Fox"},         {stag, "Stag"}, {bear, "Bear"},      {bear_easy, "Bear"}, {event_turkey, "Turkey"}};
    std::string name;
    for (const auto& [animal, animalName] : NAMES)
        if (animal == kind) name = animalName;
    const bool isDeer = kind == deer || kind == FTUE_deer;
    // Of the listed animals, only the two deer kinds have a grazing clip; the stag counts with the
    // others and shows "idle". Unlisted kinds keep the action's own name.
    const std::string shown = action == graze && !name.empty() && !isDeer ? "idle" : Tag::GetStringFromTag(action);

    SpriteConfig config;
    std::string suffix = Tag::GetStringFromTag(direction);
    // Only the western directions go through GetDirection; the others use their own tag's name.
    if (direction == w || direction == nw || direction == sw) suffix = ConfigMgr::GetDirection(direction, config);
    // This matters for deer alone, whose death depends on the facing: one facing north dies with
    // "ne". The other animals have one death clip, and the next step drops their suffix.
    if (action == die && (direction == n || direction == s)) suffix = direction == n ? "ne" : "se";
    const std::string clip = name + "_" + shown + (action == die && !isDeer ? "" : "_" + suffix);
    return MakeSprite(config, kind == event_turkey ? "Units/animals_turkey/animation" : "Units/animals/animation",
                      clip);
}

}  // namespace

ConfigMgr::Config ConfigMgr::GetFaunaSpriteConfig(const EntityController& entity, TagEnum action) {
    const TagEnum kind = entity.entityId, direction = FacingOf(entity);
    return FindOrBuild({SpriteFamily::Fauna, {kind, action, direction}},
                       [&] { return BuildAnimal(kind, action, direction); });
}

// --- caravans

namespace {

ConfigMgr::Config BuildCaravan(int level, TagEnum action, TagEnum direction) {
    // By level, from 1: the folder's number and the library's, the first one having none.
    static constexpr std::pair<int, int> ART[] = {{1, 1},  {1, 2},  {1, 3},  {3, 1},  {3, 2},  {3, 3},  {4, 1},
                                                  {4, 2},  {6, 1},  {6, 2},  {7, 1},  {7, 2},  {8, 1},  {8, 2},
                                                  {8, 3},  {8, 5},  {10, 1}, {10, 2}, {10, 3}, {10, 4}, {12, 1},
                                                  {12, 2}, {13, 1}, {13, 2}, {14, 1}, {8, 1}};
    // Level 9 takes the ninth pair, {6, 1}, for "Units/6m_caravan/animation"; level 10 takes {6,
    // 2} for "animation2". Levels above 26 use the last pair. A level below 1 is raised before the
    // cast, as a negative number would turn into a huge one and pick the last pair.
    const auto& [folder, library] =
        ART[std::clamp<size_t>(static_cast<size_t>(std::max(level, 1)), 1, std::size(ART)) - 1];
    SpriteConfig config;
    const std::string suffix = ConfigMgr::GetDirection(direction, config);
    const std::string path =
        "Units/" + std::to_string(folder) + "m_caravan/animation" + (library > 1 ? std::to_string(library) : "");
    const std::string& name = Tag::GetStringFromTag(action);
    // Building looks the same from every side and has no direction in its clip's name.
    return MakeSprite(config, path, action == TagEnum::build ? name : name + "_" + suffix);
}

}  // namespace

ConfigMgr::Config ConfigMgr::GetCaravanSpriteConfig(const EntityController& entity, TagEnum action) {
    const int level = entity.GetLevel();
    const TagEnum direction = FacingOf(entity);
    return FindOrBuild({SpriteFamily::Caravan, {LevelAsTag(level), action, direction}},
                       [&] { return BuildCaravan(level, action, direction); });
}

// --- the others show nothing yet

namespace {

ConfigMgr::Config NoSpriteYet() {
    PENDING("sprites of aircraft, mercenaries, generals, defenders, emissaries, boats and turrets");
    return nullptr;
}

}  // namespace

// These lookups read nothing from the entity and leave the table of kept answers alone.
#define NO_SPRITES_YET(Lookup)                                              \
    ConfigMgr::Config ConfigMgr::Lookup(const EntityController&, TagEnum) { \
        return NoSpriteYet();                                               \
    }
NO_SPRITES_YET(GetAirBarracksTroopSpriteConfig)
NO_SPRITES_YET(GetMercenarySpriteConfig)
NO_SPRITES_YET(GetGeneralSpriteConfig)
NO_SPRITES_YET(GetDefenderSpriteConfig)
NO_SPRITES_YET(GetEmissarySpriteConfig)
NO_SPRITES_YET(GetEmissaryGuardSpriteConfig)
NO_SPRITES_YET(GetLeagueBoatSpriteConfig)
NO_SPRITES_YET(GetTurtleShipSpriteConfig)
NO_SPRITES_YET(GetExpeditionBoatSpriteConfig)
NO_SPRITES_YET(GetCrownPassBoatSpriteConfig)
#undef NO_SPRITES_YET

ConfigMgr::Config ConfigMgr::GetRotatingShooterSpriteConfig(const EntityController&, int, TagEnum, TagEnum) {
    return NoSpriteYet();
}

}  // namespace game
