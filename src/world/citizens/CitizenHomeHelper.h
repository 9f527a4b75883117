#pragma once

#include <vector>

#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class CitizenHomeHelperConfig {
  public:
    explicit CitizenHomeHelperConfig(const BXmlNode& node);
    int citizenOverrideAmount = 0;  // below 1: the usual two
};

// A house, or the town hall: it brings its citizens when it stands, and takes them away when it goes. They aren't
// saved; each time the city is loaded, new ones come.
class CitizenHomeHelper final : public EntityHelper {
  public:
    using Citizens = std::vector<engine::Ref<EntityController>>;
    static constexpr int CITIZENS_PER_HOME = 2;

    using EntityHelper::EntityHelper;

    void Reset() override;
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override;
    void SimTick() override;

    int GetNumCitizensPerHome() const;
    int NumCitizens() const { return static_cast<int>(m_citizens.size()); }
    void FillIfEmpty();                // once it is built
    const Citizens& GetCitizens();     // fills an empty home
    const Citizens& GetNewCitizens();  // who came with the last filling
    void AddCitizen(EntityController& citizen) { m_citizens.emplace_back(&citizen); }
    void RemoveCitizen(EntityController& citizen) { std::erase(m_citizens, &citizen); }
    // A home that another replaces hands its citizens over.
    Citizens GetCitizensForTransfer();
    void AcceptCitizenTransfer(Citizens citizens);

  private:
    void CreateNewCitizens(int needed);

    Citizens m_citizens, m_newCitizens;
    bool m_citizensBeingTransfered = false;
};

}  // namespace game
