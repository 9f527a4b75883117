#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"
#include "core/DateTime.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;
class SpecialDealHelperConfig;

// An offer for real money that the game schedules for each player, one at a time and for a while. What it sells is in
// the SpecialDealHelperConfig of the kind `packageKey`. Deals are numbered from 1, in the order of their rotation.
struct SpecialDealConfig {
    // A text or a picture, and what takes its place for players of up to three nations.
    template <class T>
    struct ByNation {
        T usual{};
        std::array<T, 3> others{};
    };

    int32_t id = 0;
    std::string productId;  // the store's product, or how its id begins
    TagEnum packageKey{};
    TagEnum killStat{};  // above 0: bought, and never offered again
    std::string hudIcon;
    std::array<TagEnum, 3> altNations{};

    // --- when it is offered
    int32_t ageReq = 0, endAge = 0;
    DateTime startDate = MIN_DATE_TIME, endDate = MIN_DATE_TIME;
    double durationInSeconds = 0, cooldownInSeconds = 0;
    int32_t troopCapReq = 0;  // free housing
    TagEnum entityKeyReq{};   // of which the player has fewer than entityLessThanReq
    int32_t entityLessThanReq = 0;
    TagEnum hasEntityReq{};
    std::vector<std::string> notHasTech;
    std::vector<std::pair<TagEnum, int32_t>> resourceCapReq;  // room in the storages
    TagEnum purchasedStatReq{};

    // --- how it looks
    LocID buyButtonLabelID{}, titleLabelID{}, messageID{};
    ByNation<LocID> bodyLabelID, slotOneTitleID;
    ByNation<std::string> slotOneSprite;
    int32_t numSlots = 0;  // 2: two cards
    LocID slotOneAmountID{}, slotOneDescID{}, slotTwoTitleID{}, slotTwoDescID{};
    std::string slotTwoAmount, slotTwoSprite;
    std::vector<TagEnum> slotOneResourceKey, slotTwoResourceKey;

    static std::vector<SpecialDealConfig> GetManyByXml(const BXmlNodeIterator& nodes);
    static SpecialDealConfig GetByXml(const BXmlNode& node);

    static const SpecialDealConfig* Get(int32_t id);  // null: there is none
    static const SpecialDealConfig* Get(std::string_view storeProduct);
    static const SpecialDealConfig* GetByTag(TagEnum package);

    const SpecialDealHelperConfig* Package() const;
    int32_t GetStoreId() const;  // -1: it can't be bought

    std::string GetTitleLabel() const;
    std::string GetBuyButtonLabel() const;
    std::string GetMessage() const;
    std::string GetBodyLabel(TagEnum nation) const;
    std::string GetSlotOneTitle(TagEnum nation) const;
    const std::string& GetSlotOneSprite(TagEnum nation) const;

  private:
    template <class T>
    const T& Of(const ByNation<T>& variants, TagEnum nation) const;
};

}  // namespace game
