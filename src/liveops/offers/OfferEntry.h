#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace game {

struct PromoConfig;

// Something that the window of offers lists. It knows its offer by the hash, so it follows each sync.
struct OfferEntry {
    enum class Kind : uint8_t {
        Promotion,
        Sale,  // also a conditional one, and the age-up deal
        SpecialDeal,
        TravelingMerchant,
        SupplyDrop,
        TreasurePass
    };
    enum class Group : uint8_t { NONE, EVENTS, SALES, ANNOUNCEMENTS };  // under whose heading it stands

    Kind kind = Kind::Promotion;
    std::string hash;  // of a special deal: its number

    static OfferEntry OfSale(std::string hash) { return {Kind::Sale, std::move(hash)}; }
    static OfferEntry OfDeal(int32_t id) { return {Kind::SpecialDeal, std::to_string(id)}; }

    bool IsSale() const { return kind == Kind::Sale; }
    bool IsSpecialDeal() const { return kind == Kind::SpecialDeal; }
    bool IsAgeUpDeal() const;
    int32_t GetDealId() const;
    std::shared_ptr<PromoConfig> Find() const;  // null for a deal and the merchant, and once it is gone
    double GetSecondsLeft() const;              // below 0 for one that is gone
    bool IsValid() const;                       // it runs, and can still be had
    int32_t GetPriority() const;                // the lowest first
    std::string GetTitle() const;
    std::string GetPicture() const;
    std::string GetId() const;  // the same each time that the offer comes

    bool operator==(const OfferEntry&) const = default;
};

// A row of the window's list: a heading, or an entry below it.
struct OfferRow {
    OfferEntry::Group group = OfferEntry::Group::NONE;
    bool isHeading = false;
    OfferEntry entry;

    // All that can be had now, in the order of the window.
    static std::vector<OfferRow> List();
    // Chooses the entry to open by default: sales before events before announcements, and in a group the entry that was
    // shown least often. The counts are reset once all have been shown often enough. `shownLast` is skipped if its
    // group has another entry.
    static std::optional<OfferEntry> Choose(const std::vector<OfferRow>& rows, const std::string& shownLast);
};

}  // namespace game
