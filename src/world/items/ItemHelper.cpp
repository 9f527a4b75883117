/*
 * Makes the info rows of an item by passing each configured effect, with the level set on the
 * helper, to ItemUtil::DescribeEffect, while both flags are ignored.
 */
#include "world/items/ItemHelper.h"

#include "ui/info/InfoBarData.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/items/ItemHelperConfig.h"
#include "world/items/ItemUtil.h"

namespace game {

void ItemHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    for (const ItemEffect& effect : ec.c->itemHelperConfig->effects) ItemUtil::DescribeEffect(effect, level, list);
}

REGISTER_HELPER(ItemHelper, ItemHelperConfig);

}  // namespace game
