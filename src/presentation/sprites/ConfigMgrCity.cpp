/*
 * Chooses folders and clips for citizens, wild animals, caravans and emissaries with their guards.
 * The forms that take an entity read its values and call the plain forms, which use all their
 * arguments as a key into KnownSprites and supply a builder for a new key. Where a side has no
 * pictures, the direction is replaced before the clip is named. Animals name their clips here,
 * while the others leave that to ActionSprite.
 */
#include "config/tags/Tag.h"
#include "core/text/TextFormat.h"
#include "liveops/offers/AdvancementRewardsConfig.h"
#include "presentation/sprites/SpriteLookups.h"
#include "world/entity/EntityController.h"

// Citizens, wild animals, caravans and emissaries.
namespace game {

namespace {

// For actions without pictures to the north and south.
TagEnum TurnedEast(TagEnum direction) {
    // Only n and s are replaced; the western directions pass unchanged, and their mirroring is
    // settled later.
    return direction == TagEnum::n ? TagEnum::ne : direction == TagEnum::s ? TagEnum::se : direction;
}

// The folder's number rises with the level: 1 up to level 3, then 3 up to 6, 5 up to 8, and 8 from
// 9 on. Up to level 3 the art set doesn't count.
std::string CitizenFolder(int level, TagEnum artSet) {
    if (level <= 3) return "1m_citizen";
    const bool isModern = level >= 9;
    // The modern folders have no letter for NEURO or KOREA, which join m and a there. KOREA thus
    // gives "5k_citizen" at level 7 and "8a_citizen" at level 9.
    const char* letter = IsOneOf(artSet, {TagEnum::DEFAULT, TagEnum::MED}) ? "m"
                         : artSet == TagEnum::NEURO                        ? (isModern ? "m" : "n")
                         : artSet == TagEnum::ASIA                         ? "a"
                         : artSet == TagEnum::KOREA                        ? (isModern ? "a" : "k")
                                                                           : "";
    return TextFormat::Format("{0}{1}_citizen", isModern ? 8 : level <= 6 ? 3 : 5, letter);
}

ConfigMgr::Config BuildAnimal(TagEnum kind, TagEnum action, TagEnum direction) {
    using enum TagEnum;
    static constexpr UnitArt NAMES[] = {
        {event_wolf, "Wolf"}, {deer, "Deer"}, {FTUE_deer, "Deer"}, {boar, "Boar"},      {rabbit, "Rabbit"},
        {fox, "Fox"},         {stag, "Stag"}, {bear, "Bear"},      {bear_easy, "Bear"}, {event_turkey, "Turkey"}};
    const UnitArt* animal = FindArtOfKind(NAMES, kind);
    // Only deer have pictures of grazing, and of dying to each side.
    const bool isDeer = IsOneOf(kind, {deer, FTUE_deer});
    // Other known animals stand idle instead of grazing. A kind that isn't in the table keeps its
    // action.
    const TagEnum shown = action == graze && animal && !isDeer ? idle : action;
    const TagEnum turned = action == die ? TurnedEast(direction) : direction;
    // Mirroring is worked out here and not by GetDirection, as these clips carry the name of the
    // direction itself. A deer that walks to nw is drawn with the clip for ne, and the difference
    // between drawn and turned tells ClipSprite to flip it.
    const TagEnum drawn = turned == w ? e : turned == nw ? ne : turned == sw ? se : turned;
    // Apart from deer, a dying animal has one clip for all sides, so the third value goes unused.
    // A fox dying towards sw shows "Fox_die", still mirrored.
    const std::string clip = TextFormat::Format(action == die && !isDeer ? "{0}_{1}" : "{0}_{1}_{2}",
                                                animal ? animal->art : "", shown, drawn);
    return ClipSprite(UnitPath(kind == event_turkey ? "animals_turkey" : "animals"), clip, drawn != turned);
}

std::string_view CaravanArt(int level) {
    // clang-format off
    static constexpr std::string_view CARAVANS[] = {
        "1m_caravan", "1m_caravan/animation2", "1m_caravan/animation3",
        "3m_caravan", "3m_caravan/animation2", "3m_caravan/animation3",
        "4m_caravan", "4m_caravan/animation2",
        "6m_caravan", "6m_caravan/animation2",
        "7m_caravan", "7m_caravan/animation2",
        "8m_caravan", "8m_caravan/animation2", "8m_caravan/animation3", "8m_caravan/animation5",
        "10m_caravan", "10m_caravan/animation2", "10m_caravan/animation3", "10m_caravan/animation4",
        "12m_caravan", "12m_caravan/animation2",
        "13m_caravan", "13m_caravan/animation2",
        "14m_caravan"};
    // clang-format on
    const std::string_view* art = FindArtOfLevel(CARAVANS, std::max(level, 1));
    // Levels below 1 were raised to 1, so this answers for levels past the 25 entries. It is a
    // fixed choice, not the last entry of the table.
    return art ? *art : "8m_caravan";
}

// Emissaries and their guards are drawn from one side only.
ConfigMgr::Config BuildVisitor(std::string_view library, TagEnum action, TagEnum direction) {
    // Only sw itself is kept. All other directions, w and nw among them, become se.
    return ActionSprite(TextFormat::Format("Units/emissary_01/animation{0}", library), action,
                        direction == TagEnum::sw ? TagEnum::sw : TagEnum::se);
}

}  // namespace

ConfigMgr::Config ConfigMgr::GetCitizenSpriteConfig(TagEnum gender, int level, TagEnum artSet, TagEnum action,
                                                    TagEnum direction) {
    return KnownSprites().m_citizenSpriteConfigs.FindOrBuild(
        {gender, LevelAsTag(level), artSet, action, direction}, [&] {
            // The women's pictures are the second animation of the same folder, so level and art
            // set choose the folder for both.
            const std::string art = CitizenFolder(level, artSet) + (gender == TagEnum::Female ? "/animation2" : "");
            // Only walking and standing have pictures to the north and south; for other actions n
            // becomes ne and s becomes se.
            const bool hasAllSides = IsOneOf(action, {TagEnum::walk, TagEnum::idle});
            return ActionSprite(UnitPath(art), action, hasAllSides ? direction : TurnedEast(direction),
                                {TagEnum::wave, TagEnum::exclaim, TagEnum::celebrate});
        });
}

ConfigMgr::Config ConfigMgr::GetFaunaSpriteConfig(const EntityController& entity, TagEnum action) {
    return GetFaunaSpriteConfig(entity.entityId, action, FacingOf(entity));
}

// Animals have no levels, so kind, action and direction are the whole key.
ConfigMgr::Config ConfigMgr::GetFaunaSpriteConfig(TagEnum kind, TagEnum action, TagEnum direction) {
    return KnownSprites().m_faunaSpriteConfigs.FindOrBuild({kind, action, direction},
                                                           [&] { return BuildAnimal(kind, action, direction); });
}

ConfigMgr::Config ConfigMgr::GetCaravanSpriteConfig(const EntityController& entity, TagEnum action) {
    return GetCaravanSpriteConfig(entity.GetLevel(), action, FacingOf(entity));
}

ConfigMgr::Config ConfigMgr::GetCaravanSpriteConfig(int level, TagEnum action, TagEnum direction) {
    return KnownSprites().m_caravanSpriteConfigs.FindOrBuild({LevelAsTag(level), action, direction}, [&] {
        return ActionSprite(UnitPath(CaravanArt(level)), action, direction, {TagEnum::build});
    });
}

ConfigMgr::Config ConfigMgr::GetEmissarySpriteConfig(const EntityController& entity, TagEnum action) {
    return GetEmissarySpriteConfig(entity.GetLevel(), action, FacingOf(entity));
}

ConfigMgr::Config ConfigMgr::GetEmissarySpriteConfig(int level, TagEnum action, TagEnum direction) {
    return KnownSprites().m_emissarySpriteConfigs.FindOrBuild({LevelAsTag(level), action, direction}, [&] {
        const bool isRewarded = AdvancementRewardsConfig::HasPurchasedAdvancementReward();
        // The reward outranks the level: with it, even an emissary of level 1 uses library 5.
        return BuildVisitor(isRewarded ? "5" : level == 1 ? "" : "2", action, direction);
    });
}

ConfigMgr::Config ConfigMgr::GetEmissaryGuardSpriteConfig(const EntityController& entity, TagEnum action) {
    return GetEmissaryGuardSpriteConfig(entity.GetLevel(), action, FacingOf(entity));
}

ConfigMgr::Config ConfigMgr::GetEmissaryGuardSpriteConfig(int level, TagEnum action, TagEnum direction) {
    return KnownSprites().m_emissaryGuardSpriteConfigs.FindOrBuild({LevelAsTag(level), action, direction}, [&] {
        // Guards share the emissary's folder, but the reward doesn't change them: 3 at level 1, 4
        // at any other.
        return BuildVisitor(level == 1 ? "3" : "4", action, direction);
    });
}

}  // namespace game
