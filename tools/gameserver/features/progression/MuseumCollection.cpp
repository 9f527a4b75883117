/*
 * Holds one player's artifacts in memory between reading their stored record and writing it back.
 * The constructor unpacks the pieces, empties the Hermitage if that wonder isn't finished, and
 * then sums the bonuses of the learnt technologies, on which prices and storage room depend. Later
 * changes touch only memory, so a caller that changes something has to call Save. Pack gives both
 * the stored form and the one for clients.
 */
#include "features/progression/MuseumCollection.h"

#include <algorithm>
#include <set>

#include "features/Loot.h"
#include "features/Stock.h"
#include "features/progression/Wonders.h"
#include "progression/museum/ArtifactPrices.h"

namespace gameserver {
namespace {

// MOST_IDS bounds HasRoom, so while callers ask it before adding, FreeId hands out 0 to 255.
constexpr int32_t STARTING_PLACES = 20, MOST_IDS = 256;
constexpr std::string_view MUSEUM = "museum", HERMITAGE = "wonder_hermitage";

// With 5 choices a share of 0.5 gives index 2. DrawShare has to stay below 1 and the list must not
// be empty, or at() throws.
template <class T>
const T& DrawOne(const std::vector<T>& choices) {
    return choices.at(static_cast<size_t>(DrawShare() * static_cast<double>(choices.size())));
}

// The chances are weights and needn't add up to 1 or 100. With 70, 25 and 5, a share of 0.8 leaves
// 80, then 10, then -15, so the second quality is drawn.
game::ArtifactQuality DrawQuality(const MuseumRules& rules) {
    double sum = 0;
    for (const auto& [quality, chance] : rules.qualities) sum += chance;
    double left = DrawShare() * sum;
    for (const auto& [quality, chance] : rules.qualities)
        if ((left -= chance) < 0) return quality;
    // Catches the case that rounding keeps the rest from falling below 0. The list must not be
    // empty.
    return rules.qualities.back().first;
}

}  // namespace

MuseumCollection::MuseumCollection(Call& call, int64_t player) : m_call(call), m_player(player) {
    const JsonValue record = ReadRecord(call.database, player, MUSEUM, "");
    isNew = !record.IsMap();
    m_places = record["places"].ToInt(STARTING_PLACES);
    lastHarvest = record["lastHarvest"].ToLong(call.Seconds());
    for (const JsonValue& entry : record["pieces"].Items()) {
        game::Artifact::Packed packed;
        for (const JsonValue& number : entry["packed"].Items()) packed.push_back(number.ToInt());
        Piece piece;
        if (!piece.artifact.LoadData(packed, MuseumRules::Get().modifiers)) continue;
        if (entry.Has("exhibit")) piece.exhibit = static_cast<Category>(entry["exhibit"].ToInt());
        m_pieces.push_back(std::move(piece));
    }
    // The pieces must be loaded by now. The change isn't stored here; it is made again at each
    // load until some caller saves.
    CloseHermitage();
    ReadTechnologies();
}

std::set<std::string> ReadTechnologiesOf(Database& database, int64_t player) {
    std::set<std::string> known;
    // json_valid keeps rows with broken JSON out. Ids from all matching objects and components go
    // into one set, so a technology listed twice counts once.
    auto rows = database.Query(
        "SELECT data FROM objects WHERE player = ? AND json_valid(data) AND json_extract(data, '$.entityId') = "
        "'library'",
        player);
    while (rows.Next()) {
        const JsonValue library = FromJson(rows.Text(0));
        for (const JsonValue& component : library["components"].Items())
            for (const JsonValue& technology : component["data"]["libraryHelper"]["m_researchedTechs"].Items())
                known.insert(technology["id"].ToText());
    }
    return known;
}

void MuseumCollection::ReadTechnologies() {
    // Ids that the rules don't know add nothing. Technologies that raise the same stat add up: 5
    // and 10 give 15.
    for (const std::string& id : ReadTechnologiesOf(m_call.database, m_player))
        if (const auto* bonuses = MuseumRules::Get().technologies.Find(id))
            for (const auto& [stat, amount] : *bonuses) m_bonuses.GetOrAdd(stat) += amount;
}

int32_t MuseumCollection::Bonus(game::TagEnum stat) const {
    const int32_t* bonus = m_bonuses.Find(stat);
    return bonus ? *bonus : 0;
}

int32_t MuseumCollection::PriceOf(game::TagEnum currency, int32_t amount) const {
    return game::ArtifactPrices::LowerPrice(amount, Bonus(game::ArtifactPrices::DiscountOf(currency)));
}

// Its exhibits go back to the collection when the player exchanges the wonder for another one.
void MuseumCollection::CloseHermitage() {
    const auto isThere = [](const Piece& piece) { return piece.exhibit == Category::WONDER_HERMITAGE; };
    if (std::ranges::none_of(m_pieces, isThere) || HasFinishedWonder(m_call, m_player, HERMITAGE)) return;
    for (Piece& piece : m_pieces)
        if (isThere(piece)) piece.exhibit.reset();
}

MuseumCollection::Piece* MuseumCollection::Find(int64_t id) {
    // The pointer goes into m_pieces, so it is good only until a piece is added or removed.
    const auto found = std::ranges::find_if(m_pieces, [id](const Piece& piece) { return piece.artifact.id == id; });
    return found == m_pieces.end() ? nullptr : &*found;
}

MuseumCollection::Piece* MuseumCollection::FindFree(int64_t id) {
    Piece* piece = Find(id);
    return piece && !piece->exhibit && !piece->artifact.IsUpgrading() ? piece : nullptr;
}

int32_t MuseumCollection::Places() const {
    using enum game::TagEnum;
    int32_t places = m_places;
    for (const game::TagEnum bonus :
         {TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_1, TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_2,
          TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_3, TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_4,
          TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_5, TECH_ARTIFACT_STORAGE_BONUS_1, TECH_ARTIFACT_STORAGE_BONUS_2})
        places += Bonus(bonus);
    return places;
}

// The client adds the third bonus itself.
bool MuseumCollection::HasRoom(int32_t count) const {
    // Exhibited pieces take up room too. With 250 places and a third bonus of 10 the limit is 256,
    // not 260: 250 pieces leave room for 6 more.
    const int32_t places = Places() + Bonus(game::TagEnum::TECH_ARTIFACT_STORAGE_BONUS_3);
    return std::ssize(m_pieces) + count <= std::min(places, MOST_IDS);
}

void MuseumCollection::AddPlaces(int32_t count) {
    m_places = std::min(m_places + count, MuseumRules::Get().mostPlaces);
}

int32_t MuseumCollection::FreeId() const {
    // The lowest unused number: 0, 1 and 3 give 2. A removed artifact's number is thus used again.
    int32_t id = 0;
    while (std::ranges::any_of(m_pieces, [id](const Piece& piece) { return piece.artifact.id == id; })) ++id;
    return id;
}

const game::Artifact& MuseumCollection::Make(const Wish& wish) {
    constexpr int32_t REGIONS = 5;
    const MuseumRules& rules = MuseumRules::Get();
    std::vector<std::pair<Category, int32_t>> pieces;
    std::ranges::copy_if(rules.pieces, std::back_inserter(pieces), [&](const auto& piece) {
        return wish.category ? piece.first == *wish.category : piece.first != Category::LEGENDARY;
    });
    game::Artifact artifact;
    std::tie(artifact.category, artifact.locId) = DrawOne(pieces);
    artifact.region = static_cast<game::ArtifactRegion>(DrawShare() * REGIONS);
    artifact.quality = wish.quality.value_or(DrawQuality(rules));
    artifact.isPeace = wish.isPeace.value_or(DrawShare() < 0.5);
    // Each drawn modifier is struck from this copy, so an artifact never gets the same one twice.
    // The wing needs at least MODIFIERS different entries, or DrawOne throws on the empty list.
    std::vector<int32_t> choices = rules.ModifiersOf(artifact.isPeace);
    while (std::ssize(artifact.modifiers) < game::Artifact::MODIFIERS) {
        const int32_t chosen = DrawOne(choices);
        std::erase(choices, chosen);
        bool isKnown = false;
        artifact.modifiers.push_back(game::ArtifactModifier::GetFromData(chosen, 1, isKnown, rules.modifiers));
    }
    return Add(std::move(artifact));
}

const game::Artifact& MuseumCollection::Add(game::Artifact artifact) {
    // Number and creation time are overwritten, whatever the artifact brought along. Room isn't
    // checked here. The returned reference holds until m_pieces changes.
    artifact.id = FreeId();
    artifact.createTimeSeconds = static_cast<int32_t>(m_call.Seconds());
    m_pieces.push_back({std::move(artifact), {}});
    return m_pieces.back().artifact;
}

void MuseumCollection::Remove(int64_t id) {
    std::erase_if(m_pieces, [id](const Piece& piece) { return piece.artifact.id == id; });
}

int32_t MuseumCollection::CountExhibited(Category exhibit, bool isPeace) const {
    return static_cast<int32_t>(std::ranges::count_if(
        m_pieces, [=](const Piece& piece) { return piece.exhibit == exhibit && piece.artifact.isPeace == isPeace; }));
}

bool MuseumCollection::HasFreeExhibit(Category exhibit, bool isPeace) const {
    const auto wing = isPeace ? game::MuseumWing::PEACE : game::MuseumWing::WAR;
    const auto* exhibition = MuseumRules::Get().exhibitions.GetAllExhibitsForWing(wing).Find(exhibit);
    if (!exhibition || (exhibit == Category::WONDER_HERMITAGE && !HasFinishedWonder(m_call, m_player, HERMITAGE)))
        return false;
    // Peace and war are counted apart. With 3 slots at this level, 2 exhibited pieces of the wing
    // leave one free, and 3 leave none.
    const auto level = static_cast<int32_t>(ReadLevelOfKind(m_call, m_player, MUSEUM));
    return CountExhibited(exhibit, isPeace) < exhibition->CountSlots(level);
}

void MuseumCollection::RaiseQuality(game::Artifact& artifact) {
    // The end time is cleared even at the best quality, where no step is left. The step relies on
    // the enum listing the qualities in ascending order.
    artifact.upgradeEndTimeSeconds = 0;
    if (!artifact.IsArtifactMaxQuality())
        artifact.quality = static_cast<game::ArtifactQuality>(static_cast<int32_t>(artifact.quality) + 1);
}

std::vector<int32_t> MuseumCollection::FinishDue() {
    std::vector<int32_t> finished;
    for (Piece& piece : m_pieces) {
        // An end time equal to the present counts as due. A result that isn't empty means that
        // memory has changed and needs a Save.
        if (!piece.artifact.IsUpgrading() ||
            piece.artifact.upgradeEndTimeSeconds > static_cast<double>(m_call.Seconds()))
            continue;
        RaiseQuality(piece.artifact);
        finished.push_back(piece.artifact.id);
    }
    return finished;
}

JsonValue MuseumCollection::Pack(const game::Artifact& artifact) {
    constexpr uint32_t REROLLED_SHIFT = 21;
    game::Artifact::Packed packed = artifact.GetSaveData();
    packed.resize(game::Artifact::ARTIFACT_DATA_ARRAY_LENGTH);
    // rerolledModNum goes into the third number from bit 21 up: 2 becomes 4194304. The shift is
    // done unsigned so that high bits can't overflow a signed number.
    packed[2] |= static_cast<int32_t>(static_cast<uint32_t>(artifact.rerolledModNum) << REROLLED_SHIFT);
    return JsonValue::List(packed.begin(), packed.end());
}

JsonValue MuseumCollection::Describe() const {
    JsonValue collection = JsonValue::MakeList(), exhibited = JsonValue::MakeList(), bonus = JsonValue::MakeMap();
    for (const Piece& piece : m_pieces) {
        (piece.exhibit ? exhibited : collection).Append(ToJson(Pack(piece.artifact)));
        // artBon lists only pieces that stand in an exhibit of another category than their own.
        // They are in artAct as well.
        if (!piece.exhibit || *piece.exhibit == piece.artifact.category) continue;
        const std::string name(game::ToName(*piece.exhibit));
        JsonValue ids = bonus.Has(name) ? bonus[name] : JsonValue::MakeList();
        ids.Append(piece.artifact.id);
        bonus.Set(name, std::move(ids));
    }
    return JsonValue::MakeMap({{"invCap", Places()},
                               {"lastHarvest", lastHarvest},
                               {"artInv", std::move(collection)},
                               {"artAct", std::move(exhibited)},
                               {"artBon", std::move(bonus)}});
}

void MuseumCollection::Save() const {
    JsonValue pieces = JsonValue::MakeList();
    for (const Piece& piece : m_pieces) {
        JsonValue entry = JsonValue::MakeMap({{"packed", Pack(piece.artifact)}});
        // A missing key means the collection; the constructor asks with Has, so a category
        // numbered 0 would still be told apart.
        if (piece.exhibit) entry.Set("exhibit", static_cast<int32_t>(*piece.exhibit));
        pieces.Append(std::move(entry));
    }
    SetRecord(m_call.database, m_player, MUSEUM, "",
              JsonValue::MakeMap({{"places", m_places}, {"lastHarvest", lastHarvest}, {"pieces", std::move(pieces)}}));
}

}  // namespace gameserver
