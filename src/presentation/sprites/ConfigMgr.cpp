/*
 * Holds the naming rules that sprite builders share: the suffix and mirroring of a direction, the
 * clip format of an aircraft, and the angles of a particle effect. A clip format keeps a {0} that
 * the suffix of the direction fills in a second step. StaticInit empties the store in which the
 * cached forms keep their answers.
 */
#include "presentation/sprites/ConfigMgr.h"

#include <span>

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "core/text/TextFormat.h"
#include "presentation/sprites/SpriteLookups.h"

namespace game {

void ConfigMgr::StaticInit() {
    // Sprites already handed out live on with their holders, as they are shared pointers.
    KnownSprites() = {};
}

int32_t ConfigMgr::GetKey(TagEnum a, TagEnum b, TagEnum c, TagEnum d, TagEnum e, TagEnum f) {
    uint32_t key = 17;
    // Unsigned arithmetic may wrap, where signed overflow would be undefined. The order of the
    // parts counts, and different parts can give the same key.
    for (const TagEnum part : {a, b, c, d, e, f}) key = key * 23 + static_cast<uint16_t>(part);
    return static_cast<int32_t>(key);
}

std::string ConfigMgr::GetDirection(TagEnum direction, SpriteConfig& config) {
    struct Row {
        TagEnum direction;
        const char* suffix;
        bool mirrored;
    };
    using enum TagEnum;
    // clang-format off
    static constexpr Row ROWS[] = {
        {n, "n", false}, {s, "s", false}, {e, "e", false}, {w, "e", true},
        {ne, "ne", false}, {nw, "ne", true}, {se, "se", false}, {sw, "se", true},
        {n_ne, "2", false}, {ne_e, "4", false}, {e_se, "6", false}, {se_s, "8", false},
        {s_sw, "8", true}, {w_sw, "6", true}, {w_nw, "4", true}, {nw_n, "2", true}};
    // clang-format on
    for (const Row& row : ROWS) {
        if (row.direction != direction) continue;
        // For w_sw the suffix is "6" and the picture is mirrored, just as e_se without mirroring.
        config.ShouldFlipHorizontal = row.mirrored;
        return row.suffix;
    }
    // A direction outside the table keeps its tag's name as suffix and leaves the flag as the
    // caller set it.
    return Tag::GetStringFromTag(direction);
}

std::string ConfigMgr::GetAirUnitAnimationFormat(TagEnum action, TagEnum bankDirection) {
    switch (bankDirection) {
        case TagEnum::BANK_LEFT_HALF:
            return "bank_L_{0}";
        case TagEnum::BANK_LEFT_FULL:
            return "bank_L2_{0}";
        case TagEnum::BANK_RIGHT_HALF:
            return "bank_R_{0}";
        case TagEnum::BANK_RIGHT_FULL:
            return "bank_R2_{0}";
        default:
            // Banking outranks the action, which counts only in level flight; idle clips also need
            // a peaceful home.
            return action == TagEnum::idle && Main::IsAtPeacefulHome() ? "idle_{0}" : "walk_{0}";
    }
}

ConfigMgr::Config ConfigMgr::GetAircraftSpriteConfig(const std::string& path, TagEnum action, TagEnum direction,
                                                     TagEnum bankDirection) {
    auto config = std::make_shared<SpriteConfig>();
    config->Type = SpriteType::Animated;
    config->Path = path;
    // Must run on this configuration, because it writes the mirroring into it.
    const std::string suffix = GetDirection(direction, *config);
    config->Animation = TextFormat::Format(GetAirUnitAnimationFormat(action, bankDirection), suffix);
    return config;
}

// The order of rows matters here: the first eight are the main directions, and without isSixteen
// only those are searched. A direction such as n_ne then gets zero angles.
engine::Vector3 ConfigMgr::GetParticleRotation(TagEnum direction, bool isSixteen) {
    struct Row {
        TagEnum direction;
        engine::Vector3 angles;
    };
    using enum TagEnum;
    // clang-format off
    static constexpr Row ROWS[] = {
        {n, {-90, 0, 0}}, {ne, {45, -90, -90}}, {e, {0, -90, -90}}, {se, {-45, -90, -90}},
        {s, {-90, 180, 0}}, {nw, {45, 90, 90}}, {w, {0, 90, 90}}, {sw, {-45, 90, 90}},
        {n_ne, {67.5f, -90, -90}}, {ne_e, {22.5f, -90, -90}}, {e_se, {-22.5f, -90, -90}}, {se_s, {-67.5f, -90, -90}},
        {nw_n, {67.5f, 90, 90}}, {w_nw, {22.5f, 90, 90}}, {w_sw, {-22.5f, 90, 90}}, {s_sw, {-67.5f, 90, 90}}};
    // clang-format on
    for (const Row& row : std::span(ROWS).first(isSixteen ? 16 : 8))
        if (row.direction == direction) return row.angles;
    return {};
}

}  // namespace game
