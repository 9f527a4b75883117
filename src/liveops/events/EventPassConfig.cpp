/*
 * Reads an event pass from the server or from XML, registers its store product, and brings the
 * shared event boost in line with the effects of the pass. Only the server path changes that
 * boost: after reading, it compares the new effects with those of the definition, updates a placed
 * boost by the difference, and then replaces the definition's effects.
 */
#include "liveops/events/EventPassConfig.h"

#include <algorithm>

#include "config/bxml/UtilBXml.h"
#include "core/io/JsonValue.h"
#include "liveops/store/PurchaseMgr.h"
#include "world/boosts/BoostHelper.h"
#include "world/boosts/BoostHelperConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

using Effects = std::vector<BoostEffectConfig>;

// Keeps the order of what is left. An effect that occurs in others is dropped in all its copies.
Effects EffectsWithout(const Effects& effects, const Effects& others) {
    Effects left;
    std::ranges::copy_if(effects, std::back_inserter(left), [&others](const BoostEffectConfig& effect) {
        return std::ranges::count(others, effect) == 0;
    });
    return left;
}

std::string ReadPassText(const JsonValue& value) {
    return value.IsText() ? *value.AsText() : std::string();
}

}  // namespace

EventPassConfig EventPassConfig::GetByServer(const JsonValue& record) {
    EventPassConfig pass{.id = ReadPassText(record["eventPassId"]),
                         .iapIOS = ReadPassText(record["iapIOS"]),
                         .iapAndroid = ReadPassText(record["iapAndroid"]),
                         .token = ReadPassText(record["token"]),
                         .priceInCents = record["priceInCents"].ToInt(),
                         .boosts = BoostEffectConfig::GetManyByServer(record["boosts"]),
                         .title = ReadPassText(record["title"]),
                         .subtitle = ReadPassText(record["subtitle"])};
    // A record without the field leaves the boost as it is, while a field that yields no effects
    // takes away the present ones.
    if (record.Has("boosts")) pass.UpdateFunkyBoostConfig();
    return pass;
}

EventPassConfig EventPassConfig::GetByXml(const BXmlNode& node) {
    return {.id = Util::BXmlString(node, "id", ""),
            .iapIOS = Util::BXmlString(node, "iapIOS", ""),
            .iapAndroid = Util::BXmlString(node, "iapAndroid", ""),
            .token = Util::BXmlString(node, "token", ""),
            .priceInCents = Util::BXmlInt(node, "priceInCents", 0),
            .boosts = BoostEffectConfig::GetManyByXml(node.FindChildren("effect"))};
}

int EventPassConfig::GetStoreId() const {
    // Both product ids are needed on either platform; without one of them nothing is registered.
    if (iapIOS.empty() || iapAndroid.empty()) return -1;
    return PurchaseMgr::AddPurchasableItem({.googleProductId = iapAndroid, .iTunesProductId = iapIOS});
}

void EventPassConfig::UpdateFunkyBoostConfig() const {
    const BoostHelperConfig* definition = BoostHelperConfig::Get(TagEnum::event_boost_funky);
    if (!definition) return;
    const Effects old = definition->GetEffects(1);
    const Effects ended = EffectsWithout(old, boosts), begun = EffectsWithout(boosts, old);
    // A new order alone is no change: with A, B before and B, A now, the sizes match and nothing
    // has ended.
    if (old.size() == boosts.size() && ended.empty()) return;
    const auto boost = TagQuery::First(TagEnum::event_boost_funky);
    // If no such boost is placed, only the definition changes.
    if (auto* helper = boost ? boost->Get<BoostHelper>() : nullptr) {
        helper->RemovePlayerBoostsByConfig(ended);
        helper->AddPlayerBoostsByConfig(begun);
    }
    // Has to come after the comparison: replaced any earlier, the old effects would be gone and no
    // difference would be found.
    definition->ReplaceEffects(1, boosts);
}

}  // namespace game
