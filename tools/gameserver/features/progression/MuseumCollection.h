#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "Service.h"
#include "features/progression/MuseumRules.h"

namespace gameserver {

std::set<std::string> ReadTechnologiesOf(Database& database, int64_t player);  // learnt in the library

// A player's artifacts as the server holds them. Read for each request, and stored when something has changed.
class MuseumCollection {
  public:
    using Category = game::ArtifactCategory;

    struct Piece {
        game::Artifact artifact;
        std::optional<Category> exhibit;  // where it stands; none: in the collection
    };
    struct Wish {
        std::optional<Category> category;  // else chance decides, among those that are crafted
        std::optional<game::ArtifactQuality> quality;
        std::optional<bool> isPeace;
    };

    MuseumCollection(Call& call, int64_t player);

    Piece* Find(int64_t id);
    Piece* FindFree(int64_t id);  // neither exhibited nor being restored
    const std::vector<Piece>& Pieces() const { return m_pieces; }
    bool HasRoom(int32_t count) const;
    int32_t Bonus(game::TagEnum stat) const;  // of the player's technologies
    int32_t PriceOf(game::TagEnum currency, int32_t amount) const;
    const game::Artifact& Make(const Wish& wish);
    const game::Artifact& Add(game::Artifact artifact);  // gets a number, and is new
    void Remove(int64_t id);
    void AddPlaces(int32_t count);
    int32_t CountExhibited(Category exhibit, bool isPeace) const;
    bool HasFreeExhibit(Category exhibit, bool isPeace) const;

    // Ends restorations that are due, and returns the artifacts' numbers.
    std::vector<int32_t> FinishDue();
    static void RaiseQuality(game::Artifact& artifact);

    int64_t lastHarvest = 0;
    bool isNew = false;  // never stored: its clock starts with the first Save

    static JsonValue Pack(const game::Artifact& artifact);
    JsonValue Describe() const;  // as clients read it; docs/protocol/museum.md
    void Save() const;

  private:
    int32_t FreeId() const;

    void CloseHermitage();
    void ReadTechnologies();
    int32_t Places() const;

    Call& m_call;
    int64_t m_player;
    int32_t m_places;  // without those that technologies add
    game::SmallerDictionary<game::TagEnum, int32_t> m_bonuses;
    std::vector<Piece> m_pieces;
};

}  // namespace gameserver
