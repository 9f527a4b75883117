#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Service.h"

namespace gameserver {

// Replaces texts by their translations into the language of the player's device, such as "title" by "title-de".
JsonValue Translate(Database& database, int64_t player, const JsonValue& rules);

// An offer of data/server/offers.json as it runs now. Each repetition counts as another offer. Times are milliseconds
// since 1970.
struct Offer {
    const JsonValue* rules;
    std::string id, hash;
    int64_t start, end;

    std::string PackageHash(int32_t index) const;
    const JsonValue& Package(int32_t index) const { return (*rules)["packages"][index]; }
    int32_t CountPackages() const { return (*rules)["packages"].Count(); }

    // The offers that run now for a player of that age. The kinds are the sections of the file.
    static std::vector<Offer> List(std::string_view kind, int64_t now, int64_t age);
};

// What a player has done with an offer.
class OfferState {
  public:
    OfferState(Call& call, int64_t player, const std::string& hash);

    int32_t Step() const { return m_data["step"].ToInt(); }  // the package on offer
    int64_t Bought(int32_t package) const { return m_data["bought"][std::to_string(package)].ToLong(); }
    bool IsBoughtOut(const Offer& offer) const;
    void CountPurchase(const Offer& offer, int32_t package);  // the last one of a step leads to the next

    const JsonValue& operator[](const char* name) const { return m_data[name]; }
    void Set(const char* name, const JsonValue& value);
    int64_t ChangedAt() const { return m_changed; }

  private:
    Call& m_call;
    int64_t m_player, m_changed = 0;
    std::string m_hash;
    JsonValue m_data;
};

}  // namespace gameserver
