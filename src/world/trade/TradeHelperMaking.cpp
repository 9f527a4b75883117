/*
 * Turns a recipe into its outputs and takes the price. StartRecipeDelivery checks the limits, then
 * CreateRecipe handles each output by its type. Mercenaries, resources and coalitions are paid for
 * at once. Blessings and shipments go through a placement, or before a battle through a question
 * to the player, and are paid for only after PayForPlacement has checked again. Whatever the path,
 * DeductCost decides between using up a held blessing and paying the goods.
 */
#include <algorithm>

#include "app/saving/MainSaving.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/Ref.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "services/analytics/Analytics.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilPlacement.h"
#include "world/trade/RecipeConfig.h"
#include "world/trade/TradeHelper.h"
#include "world/trade/UtilRecipes.h"
#include "world/upgrades/DeltaConfig.h"

// Making a recipe. The price and the outputs are saved in the same step, so that they
// reach the server in one batch.
namespace game {
namespace {

void AnnounceRecipe(std::string_view messageId, const RecipeConfig& recipe) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(messageId, recipe.GetDisplayName()));
}

void ShowBlessingPopup(std::string_view titleId, std::string_view bodyId, const RecipeConfig& recipe) {
    WinMgr::ShowOkClosePopup(MiscMessageMgr::GetWithLoc(titleId),
                             MiscMessageMgr::GetWithLoc(bodyId, recipe.GetDisplayName()), {},
                             MiscMessageMgr::GetWithLoc("popup_ok"));
}

// Returns the tag of the buildings whose queues a new blessing speeds up.
TagEnum FactoriesOfBlessing(TagEnum blessing) {
    // Both kinds of factory tags matter only to OnPlaced; NULL_TAG tells it that no running
    // training has to be rescaled.
    switch (blessing) {
        case TagEnum::boost_unit_training_time:
            return TagEnum::barracks;
        case TagEnum::event_power_plant:
        case TagEnum::event_cold_war_power_plant:
        case TagEnum::global_expiration_event_power_plant:
        case TagEnum::global_expiration_event_cold_war_power_plant:
        case TagEnum::boost_time_limited_air_training_time:
            return TagEnum::air_barracks;
        default:
            return TagEnum::NULL_TAG;
    }
}

void CountMercenaryTrade() {
    // Adds one for each trade, however many units it brings.
    QuestMgr::AddLifetimeStat(TagEnum::trade_mercenary_count, 1);
    QuestMgr::AddLifetimeStat(TagEnum::trade_mercenary_camp, 1);
}

}  // namespace

void TradeHelper::StartRecipeDelivery(std::string_view name, bool isEventReward, bool isTempleBattlePrep) {
    const RecipeConfig* recipe = GetRecipe(name);
    if (!recipe) return;
    // This refusal is the only one here that tells the player why; the others below end silently.
    if (!CoalitionCountCheck(name)) return AnnounceRecipe("coalition_already_has", *recipe);
    // Only mercenaries are free as an event reward. They skip the cap and the price, while another
    // kind of reward still has to fit and be paid for.
    const bool isFree = isEventReward && recipe->Type() == TagEnum::MERCENARY;
    const bool fits = MercenaryCapCheck(name) && BoostCountCheck(name) && CoalitionCapCheck(name);
    // MinLevelCheck and MaxLevelCheck aren't run here, so a caller that cares about levels asks
    // CanStartRecipe first.
    if (isFree || (fits && (HoldsBlessing(name) || RecipeComponentCheck(name))))
        CreateRecipe(*recipe, isEventReward, isTempleBattlePrep);
}

// The price is taken once for each output.
void TradeHelper::CreateRecipe(const RecipeConfig& recipe, bool isEventReward, bool isTempleBattlePrep) {
    // A paid recipe with two mercenary outputs therefore costs twice its price, while
    // StartRecipeDelivery has checked for only one.
    for (const DeltaConfig& output : recipe.outputs) {
        switch (output.type) {
            case TagEnum::MERCENARY:
                QueueMercenaries(output);
                if (!isEventReward) DeductCost(recipe);
                AnnounceRecipe(isEventReward ? "event_present_merc" : "trade_mercs", recipe);
                break;
            case TagEnum::BOOST:
            case TagEnum::SHIPMENT:
                // Both calls only begin the process. Nothing has been paid when they return,
                // unless the placement settles at once.
                isTempleBattlePrep ? AskForBlessing(recipe, output.tag) : PlaceOutput(recipe, output.tag);
                break;
            case TagEnum::RESOURCE:
                GiveResource(recipe, output);
                break;
            case TagEnum::COALITION:
                FormCoalition(recipe, output.tag);
                break;
            default:
                break;
        }
    }
    Main::SavePlayerState();
    // A trade that CountStorageTrade has counted isn't counted again as a mercenary trade.
    if (!Util::CountStorageTrade(ec) && ec.HasTag(TagEnum::mercenary_camp)) CountMercenaryTrade();
}

void TradeHelper::DeductCost(const RecipeConfig& recipe) {
    // A blessing in stock replaces the whole price: one is removed and the goods stay untouched.
    // For other kinds of recipe HoldsBlessing is false, so they always pay.
    if (HoldsBlessing(recipe.name)) {
        ec.pm->RemoveBoost(recipe.Output());
        return Main::SavePlayerModel();
    }
    // GetInputs uses the same pricing level, so the level passed with each payment is the one that
    // set its amount.
    const int32_t level = Util::GetPricingLevel(recipe, *ec.pm);
    for (const DeltaConfig& input : GetInputs(recipe))
        Util::PayForRecipe(ec, input.tag, input.amount, recipe.name, level);
}

void TradeHelper::QueueMercenaries(const DeltaConfig& output) {
    // An amount of 3 adds three equal entries at the end, behind older purchases. The lower bound
    // of 0 matters because a negative amount would become a huge size.
    m_mercenaries.insert(m_mercenaries.end(), static_cast<size_t>(std::max(output.amount, 0)), output.tag);
    // This event grows by 1 for each output, whatever its amount; the general hiring event below
    // grows by population blocks instead.
    ec.pm->UpdateEventProgress(Tag::GetTagFromString("event_hire_" + ToText(output.tag), true), 1, true);
    ec.pm->UpdateEventProgress(TagEnum::event_hire_mercs, Util::GetNumPopBlocksForMerc(output), true);
    // The queue is part of this building's save, so the building itself has to be updated.
    Main::UpdateEntity(ec);
}

void TradeHelper::DeliverFreeMercenary(std::string_view name) {
    // No price, cap or level is checked: the caller decides that the player is due these units.
    const RecipeConfig* recipe = GetRecipe(name);
    if (!recipe) return;
    for (const DeltaConfig& output : recipe->outputs) {
        if (output.type != TagEnum::MERCENARY) continue;
        QueueMercenaries(output);
        AnnounceRecipe("trade_mercs", *recipe);
    }
    CountMercenaryTrade();
    Main::SavePlayerState();
}

void TradeHelper::GiveResource(const RecipeConfig& recipe, const DeltaConfig& output) {
    Analytics::EarnEvent(Analytics::EarnOf(ec, {.action = "trade",
                                                .category = "building",
                                                .currency = output.tag,
                                                .free_amount = output.amount,
                                                .base_amount = output.amount}));
    // The goods are added before the price is taken, so RecipeComponentCheck must have passed by
    // now.
    ec.pm->SimAdd(output.tag, output.amount);
    DeductCost(recipe);
}

void TradeHelper::FormCoalition(const RecipeConfig& recipe, TagEnum coalition) {
    // Checked again for each output, so that a coalition already active is neither paid for nor
    // added twice.
    if (ec.HasCoalition(coalition)) return AnnounceRecipe("coalition_already_has", recipe);
    DeductCost(recipe);
    Main::SavePlayerModelImmediate();
    // The coalition joins at the level that the player has reached with it.
    ec.AddCoalition(coalition, ec.pm->GetCoalitionLevel(coalition));
    Main::UpdateEntity(ec);
    AnnounceRecipe("coalition_formed", recipe);
    QuestMgr::AddLifetimeStat(TagEnum::STAT_coalitions_formed, 1);
}

// --- outputs that stand in the city; they are paid for when their place is settled

// The goods may have gone while the placement was open, or the same blessing may stand by now.
bool TradeHelper::PayForPlacement(const RecipeConfig& recipe) {
    // A held blessing stands in for the goods here too, but it doesn't lift the rule of one
    // standing blessing of a kind. On false nothing has been taken.
    if (!BoostCountCheck(recipe.name) || !(HoldsBlessing(recipe.name) || RecipeComponentCheck(recipe.name))) {
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("popup_goods_insufficient"));
        return false;
    }
    DeductCost(recipe);
    return true;
}

void TradeHelper::OnPlaced(const RecipeConfig& recipe, TagEnum kind) {
    // Shipments end here; the counts and the faster training are for blessings only.
    if (recipe.Type() != TagEnum::BOOST) return;
    QuestMgr::AddLifetimeStat(TagEnum::boosts_purchased, 1);
    ec.pm->UpdateEventProgress(TagEnum::event_boosts_purchased, 1, true);
    // Training that is already running has to be rescaled, or the new blessing would count only
    // for later units.
    if (const TagEnum factories = FactoriesOfBlessing(kind); factories != TagEnum::NULL_TAG)
        for (const auto& factory : TagQuery::All(factories)) factory->ScaleTrainingTime();
}

void TradeHelper::PlaceOutput(const RecipeConfig& recipe, TagEnum kind) {
    // The first callback takes the price and can refuse the placement; the second handles what
    // follows a placed output. Both hold the recipe by reference, so the config's recipes must
    // outlive the placement.
    m_placement.Start(
        ec, kind, [this, &recipe] { return PayForPlacement(recipe); },
        [this, &recipe, kind] {
            OnPlaced(recipe, kind);
            AnnounceRecipe("trade_received", recipe);
        });
}

// Before a battle the player only confirms the price; the blessing finds its own place.
void TradeHelper::AskForBlessing(const RecipeConfig& recipe, TagEnum kind) {
    // The message has room for two inputs. With one input the second amount and icon stay empty,
    // and a third input wouldn't be shown.
    std::string amounts[2], icons[2];
    const auto& inputs = recipe.GetInputs(1);
    for (size_t i = 0; i < std::min<size_t>(inputs.size(), 2); ++i) {
        amounts[i] = std::to_string(inputs[i].amount);
        icons[i] = UIMarkup::GetResourceTextIcon(inputs[i].tag);
    }
    // The popup may outlast the temple, so the Ref is tested before anything else is touched.
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("confirm_blessing_title"),
                           MiscMessageMgr::GetWithLoc("confirm_blessing_message", amounts[0], icons[0], amounts[1],
                                                      icons[1], recipe.GetDisplayName()),
                           [this, temple = engine::Ref(&ec), &recipe, kind] {
                               if (temple) OnConfirmBlessingFromBattlePrep(recipe, kind);
                           });
}

void TradeHelper::OnConfirmBlessingFromBattlePrep(const RecipeConfig& recipe, TagEnum kind) {
    // The blessing has to exist before a spot can be sought for it, so it is created first and
    // dismissed again if there is no spot or the payment fails.
    EntityController* blessing = EntityFactory::CreateEntityByConfig(kind, *ec.pm);
    if (!blessing) return;
    const auto spot = Util::FindCanPlaceSpotSpecial(*blessing);
    if (!spot) ShowBlessingPopup("error_building_placement_title", "error_building_placement_message", recipe);
    // The order protects the player: without a spot the test ends before PayForPlacement, so
    // nothing is taken for a blessing that can't stand.
    if (!spot || !PayForPlacement(recipe)) return EntityFactory::DismissObject(*blessing);

    // From here on the price is paid, so no later step may give up. The position is set before the
    // purchase completes and before the entity is inserted.
    blessing->Object().SetActive(true);
    blessing->ForcePosition(*spot);
    blessing->isobody->MarkPositionSafeForPersistence();
    blessing->OnCompletePurchase({});
    // Comes before the save, so that the event progress it adds is part of the saved player state.
    OnPlaced(recipe, kind);
    Main::SavePlayerState();
    Main::InsertEntity(*blessing, "battle_prep");
    ShowBlessingPopup("blessing_placement_title", "blessing_placement_message", recipe);
}

}  // namespace game
