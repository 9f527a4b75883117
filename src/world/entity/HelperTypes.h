#pragma once

#include <concepts>
#include <memory>
#include <string_view>
#include <type_traits>

#include "config/bxml/BXmlNode.h"
#include "world/entity/EntityHelper.h"
#include "world/entity/HelperKind.h"
#include "world/entity/HelperTurn.h"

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

// Reads the configuration of a helper from its node. REGISTER_HELPER sets it.
template <class Config>
inline std::shared_ptr<const void> (*HELPER_CONFIG_READER)(const BXmlNode& node) = nullptr;

// The registered helpers and configurations. Each class registers in its own source file, with one of the macros below.
class HelperTypes {
  public:
    static const HelperType& Get(HelperKind kind);

    // The game ends at once if Helpers.inc doesn't list the class.
    template <class Helper>
    static void Add(std::string_view name) {
        HELPER_KIND_OF<Helper> = Register(name, TypeOf<Helper>());
    }
    // A stand-in of another class, for tests.
    template <class Helper>
    static void AddAs(HelperKind kind) {
        SetStandIn(kind, TypeOf<Helper>());
    }
    // The helper and its configuration, which is made from its node or, where it reads nothing, from nothing.
    template <class Helper, class Config>
    static void Add(std::string_view name) {
        Add<Helper>(name);
        AddConfig<Config>();
    }
    template <class Config>
    static void AddConfig() {
        HELPER_CONFIG_READER<Config> = [](const BXmlNode& node) -> std::shared_ptr<const void> {
            if constexpr (std::constructible_from<Config, const BXmlNode&>)
                return std::make_shared<const Config>(node);
            else
                return std::make_shared<const Config>();
        };
    }

    static void Reset();  // removes the stand-ins

  private:
    static HelperKind Register(std::string_view name, HelperType type);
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
        (HelperTypes::Add<Helper __VA_OPT__(, ) __VA_ARGS__>(#Helper), true)
// For a configuration that has no helper.
#define REGISTER_HELPER_CONFIG(Config) \
    [[maybe_unused]] static const bool isRegistered##Config = (HelperTypes::AddConfig<Config>(), true)
