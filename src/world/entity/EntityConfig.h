#pragma once

#include <memory>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagConfig.h"
#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;
class DisplayConfig;
class EntityController;
class ExtraXmlConfig;
class HelperPlan;
class IsoBodyConfig;
class MarketDataHelperConfig;
class UpgradeConfig;
#define HELPER_CONFIG(node, Class, field) class Class;
#include "world/entity/HelperConfigs.inc"
#undef HELPER_CONFIG

// The configuration of one helper in a definition, or nothing. The configuration's header is only needed to read it.
template <class T>
class HelperConfigRef {
  public:
    explicit operator bool() const { return m_config != nullptr; }
    const T* Get() const { return static_cast<const T*>(m_config.get()); }
    const T* operator->() const { return Get(); }
    const T& operator*() const { return *Get(); }

  private:
    friend class EntityConfig;
    std::shared_ptr<const void> m_config;
};

// The definition of one kind of entity, read once from the configuration and shared by every entity of the kind: it
// says which helpers an entity has, what it is called and what it costs.
class EntityConfig {
  public:
    using Table = SmallerDictionary<TagEnum, std::shared_ptr<const EntityConfig>>;

    // From the configuration in use; null for a kind without a definition.
    static const EntityConfig* Get(TagEnum kind) { return Share(kind).get(); }
    static std::shared_ptr<const EntityConfig> Share(TagEnum kind);
    static void Use(Table entities);  // makes this the configuration in use
    static const Table& All();
    static Table GetManyByXml(const BXmlNodeIterator& nodes);  // of several definitions of a kind the last counts
    static std::shared_ptr<EntityConfig> GetByXml(const BXmlNode& node);

    EntityConfig();
    ~EntityConfig();

    TagEnum tag{};
    LocID displayNameID{};
    LocID displayNamePluralID{};
    std::shared_ptr<const IsoBodyConfig> isoBodyConfig;
    std::shared_ptr<const DisplayConfig> displayConfig;
    std::shared_ptr<const TagConfig> tagConfig;  // never null once read
    std::shared_ptr<const ExtraXmlConfig> extraXMLConfig;
    std::shared_ptr<const MarketDataHelperConfig> marketDataHelperConfig;  // made from the first level's upgrade
#define HELPER_CONFIG(node, Class, field) HelperConfigRef<Class> field;
#include "world/entity/HelperConfigs.inc"
#undef HELPER_CONFIG

    bool HasTag(TagEnum value) const { return tagConfig->HasTag(value); }

    // --- names and descriptions; the entity may be null
    std::string GetDisplayName(const EntityController* entity = nullptr) const;
    std::string GetDisplayName(int forceLevel) const;
    std::string GetDisplayNamePlural() const;
    std::string GetAltDisplayName() const;
    std::string GetDescription(const EntityController* entity) const;
    std::string GetStrengthDescription() const;
    std::string GetWeaknessDescription() const;

    // --- what it costs to build one more, and what the store sells
    int GetMarketCostAmount() const;
    int GetOriginalMarketCostAmount() const;  // before a sale
    int GetPercentDiscount() const;
    TagEnum GetCostType() const;
    float GetBuildTime() const;  // seconds
    int GetPercentFaster() const;
    int GetNumRequiredCitizens() const;
    int GetOverrideNumCitizens() const;
    TagEnum GetResourceKey() const;
    int GetResourceAmount() const;
    float GetFillResourcePercent() const;
    bool IsFillResource() const;
    std::string GetMarketDisplayName() const;
    int GetStoreId() const;
    double GetStoreCostAmount() const;

    // The helpers that entities of this kind get.
    const HelperPlan& GetHelperPlan(bool moves) const;

    void InitHelpers(const BXmlNode& component);
    void InitMarketDataHelper(const std::shared_ptr<const UpgradeConfig>& firstLevel);

  private:
    bool IsCitizenHomeWithoutTownHall() const;
    bool IsFreeForPricing() const;

    mutable std::unique_ptr<const HelperPlan> m_helperPlan;
};

}  // namespace game
