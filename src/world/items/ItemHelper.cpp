//INC

namespace game {

void ItemHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    for (const ItemEffect& effect : ec.c->itemHelperConfig->effects) ItemUtil::DescribeEffect(effect, list);
}

REGISTER_HELPER(ItemHelper, ItemHelperConfig);

}  // namespace game
