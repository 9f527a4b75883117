#pragma once

#include <array>
#include <concepts>
#include <memory>
#include <type_traits>

#include "config/bxml/BXmlNode.h"
#include "world/entity/EntityHelper.h"
#include "world/entity/HelperOrder.h"

namespace game {

// A city in battle is full of helpers whose SimTick does nothing away from home. Specialise this for such a class,
// above REGISTER_HELPER, and it isn't called there.
template <class Helper>
inline constexpr bool TICKS_AT_HOME_ONLY = false;

// Type information for a registered helper class: its factory, and the hooks that it overrides. A hook's name
// must not be overloaded.
struct HelperType {
    std::unique_ptr<EntityHelper> (*create)(EntityController& entity) = nullptr;
    uint16_t turns = 0;  // by HelperOrder::Turn
    bool saves = false, ticksAtHomeOnly = false;
};

// The registered helpers and configurations. Each class registers in its own source file, with one of the macros below.
class HelperTypes {
  public:
    using ConfigReader = std::shared_ptr<const void> (*)(const BXmlNode& node);

    static const HelperType& Get(HelperKind kind) { return State().helpers[static_cast<size_t>(kind)]; }
    static ConfigReader GetConfigReader(HelperConfigKind kind) { return State().configs[static_cast<size_t>(kind)]; }

    template <class Helper>
    static void Add() {
        static_assert(HELPER_KIND_OF<Helper> != HelperKind::NONE, "not in Helpers.inc");
        State().helpers[static_cast<size_t>(HELPER_KIND_OF<Helper>)] = TypeOf<Helper>();
    }
    // A stand-in of another class, for tests.
    template <class Helper>
    static void AddAs(HelperKind kind) {
        SetStandIn(kind, TypeOf<Helper>());
    }
    // The helper and its configuration, which is made from its node or, where it reads nothing, from nothing.
    template <class Helper, class Config>
    static void Add() {
        Add<Helper>();
        AddConfig<Config>();
    }
    template <class Config>
    static void AddConfig() {
        static_assert(HELPER_CONFIG_KIND_OF<Config> != HelperConfigKind::NONE, "not in HelperConfigs.inc");
        State().configs[static_cast<size_t>(HELPER_CONFIG_KIND_OF<Config>)] =
            [](const BXmlNode& node) -> std::shared_ptr<const void> {
            if constexpr (std::constructible_from<Config, const BXmlNode&>)
                return std::make_shared<const Config>(node);
            else
                return std::make_shared<const Config>();
        };
    }

    struct Table {
        std::array<HelperType, HELPER_KIND_COUNT> helpers;
        std::array<ConfigReader, HELPER_CONFIG_COUNT> configs;
    };
    static void Reset();  // removes the stand-ins

  private:
    static Table& State();
    static void SetStandIn(HelperKind kind, HelperType type);

    template <class Helper>
    static HelperType TypeOf() {
        // A hook that isn't overridden keeps the base class in the type of its address.
        using None = void (EntityHelper::*)();
        using HelperOrder::Turn;
        HelperType type;
        const auto mark = [&type](bool has, std::initializer_list<Turn> turns) {
            for (Turn turn : turns)
                if (has) type.turns |= static_cast<uint16_t>(1 << static_cast<int>(turn));
        };
        mark(!std::is_same_v<decltype(&Helper::InitOnceOnCreateNew), None>, {Turn::INIT, Turn::INIT_LATE});
        mark(!std::is_same_v<decltype(&Helper::Reset), None>, {Turn::RESET});
        mark(!std::is_same_v<decltype(&Helper::OnPreAddedToSimulation), None>, {Turn::PRE_ADDED});
        mark(!std::is_same_v<decltype(&Helper::OnAddedToSimulation), None>, {Turn::ADDED});
        mark(!std::is_same_v<decltype(&Helper::OnPostAddedToSimulation), None>, {Turn::POST_ADDED});
        mark(!std::is_same_v<decltype(&Helper::OnRemovedFromSimulation), None>, {Turn::REMOVED_FIRST, Turn::REMOVED});
        mark(!std::is_same_v<decltype(&Helper::OnNewWorldWakeup), None>, {Turn::WAKEUP});
        mark(!std::is_same_v<decltype(&Helper::OnSoftReset), None>, {Turn::SOFT_RESET});
        mark(!std::is_same_v<decltype(&Helper::SimTick), None>, {Turn::TICK});
        mark(!std::is_same_v<decltype(&Helper::RenderTick), None>, {Turn::FRAME});
        type.ticksAtHomeOnly = TICKS_AT_HOME_ONLY<Helper>;
        type.saves = !std::is_same_v<decltype(&Helper::GetSaveObject), JsonValue (EntityHelper::*)()>;
        type.create = [](EntityController& entity) -> std::unique_ptr<EntityHelper> {
            return std::make_unique<Helper>(entity);
        };
        return type;
    }
};

}  // namespace game

// REGISTER_HELPER(Helper) or REGISTER_HELPER(Helper, Config), at the end of the helper's source file.
#define REGISTER_HELPER(Helper, ...)                          \
    [[maybe_unused]] static const bool isRegistered##Helper = \
        (HelperTypes::Add<Helper __VA_OPT__(, ) __VA_ARGS__>(), true)
// For a configuration that has no helper.
#define REGISTER_HELPER_CONFIG(Config) \
    [[maybe_unused]] static const bool isRegistered##Config = (HelperTypes::AddConfig<Config>(), true)
