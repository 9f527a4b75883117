/*
 * Completes earn and spend records with the name and level of an object and its owner's holdings
 * of the currency. One template serves both, because the fields that it fills have the same names.
 */
#include "services/analytics/Analytics.h"

#include "config/tags/Tag.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityController.h"

namespace game {

namespace {

template <class Record>
Record WithObject(const EntityController& object, Record record) {
    record.objectName = Tag::GetStringFromTag(object.entityId);
    if (record.objectLevel == 0) record.objectLevel = object.GetLevel();
    if (!object.pm) return record;
    // Zero counts as not given, so an amount set by the caller is kept.
    if (record.wallet_size == 0) record.wallet_size = object.pm->GetTotalStat(record.currency);
    if (record.cap == 0) record.cap = object.pm->GetTotalMaxStat(record.currency);
    return record;
}

}  // namespace

EarnRecord Analytics::EarnOf(const EntityController& object, EarnRecord record) {
    return WithObject(object, std::move(record));
}

SpendRecord Analytics::SpendOf(const EntityController& object, SpendRecord record) {
    return WithObject(object, std::move(record));
}

}  // namespace game
