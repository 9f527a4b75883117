/*
 * Carries a craft from its price to the new artifacts in the inventory. An entry point calls
 * BeginCraft to hold the lock and show the saving animation, then sends a request with the
 * completion built by OnCraftArtifactComplete. That completion ends both and either unpacks the
 * reply through TakeIn or goes to FailCraft, and in both cases calls onCrafted. A price in another
 * currency than crowns is subtracted locally before the request and added again on failure, while
 * crowns are spent by a request of their own that comes before the craft.
 */
#include "progression/museum/ArtifactCrafting.h"

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "config/settings/MuseumSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/io/RVGUtil.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/ArtifactRecords.h"
#include "progression/museum/UtilArtifacts.h"
#include "server/RequestLock.h"
#include "server/requests/ServerMuseum.h"
#include "services/analytics/Analytics.h"
#include "social/assistance/RefusedPayments.h"
#include "ui/popups/GlobalMessage.h"
#include "world/items/ItemHelperConfig.h"

namespace game::ArtifactCrafting {
namespace {

using ServerHVMREST::ArtifactsAction;
using Refund = std::function<void()>;

// An item is exchanged for its artifacts, so it counts neither for the live event nor for the discounts.
enum class Origin : uint8_t { Craft, GuidedCraft, Item };

// Shared by all kinds of craft and held from BeginCraft until the reply. A craft for crowns keeps
// it through both of its requests.
RequestLock s_craft;

// The first craft in a period is cheaper. Starts the cooldown of that discount. A single craft during its own cooldown
// starts that of crafts of several, as on the server.
void TrackCraftDiscount(int32_t quantity) {
    PlayerModel& pm = *Main::pm();
    // An absolute time in Unix seconds: at 1,000,000 with a cooldown of 3,600, the discount is
    // back at 1,003,600.
    const int64_t end =
        Main::ConvertToUnixEpochSeconds(Main::GetUnwarpedDateTime()) + GlobalVars::ArtifactDiscountCooldownSeconds;
    // A quantity of 5 fails the first test and can start only the cooldown for several. If the
    // cooldown that a branch would start is already running, its end is not moved.
    if (quantity == 1 && !pm.IsArtifactSingleCraftDiscountOnCooldown())
        pm.SetArtifactSingleCraftDiscountResetTime(end);
    else if (!pm.IsArtifactMultiCraftDiscountOnCooldown())
        pm.SetArtifactMultiCraftDiscountResetTime(end);
}

// Cuts the reply into records of ARTIFACT_DATA_ARRAY_LENGTH numbers. If that length were 10, a
// reply of 25 would give records at 0 and 10, and the loop would stop at 20 because 30 exceeds 25.
std::vector<ArtifactPtr> TakeIn(const std::vector<int32_t>& packed) {
    std::vector<ArtifactPtr> artifacts;
    if (const auto quantity = static_cast<int32_t>(packed.size() / Artifact::ARTIFACT_DATA_ARRAY_LENGTH); quantity > 1)
        Analytics::GetEvent<MuseumActionEvent>().CreateMultiple(quantity);
    for (size_t start = 0; start + Artifact::ARTIFACT_DATA_ARRAY_LENGTH <= packed.size();
         start += Artifact::ARTIFACT_DATA_ARRAY_LENGTH) {
        const auto first = packed.begin() + static_cast<std::ptrdiff_t>(start);
        const ArtifactPtr artifact = Artifact::GetFromPacked({first, first + Artifact::ARTIFACT_DATA_ARRAY_LENGTH});
        // A record that yields no artifact is left out, so the result can be shorter than the
        // number of records.
        if (!artifact) continue;
        Main::pm()->sm.AddArtifactToInventory(artifact);
        artifacts.push_back(artifact);
        Analytics::GetEvent<MuseumActionEvent>().Create(RecordOf(*artifact),
                                                        packed.size() > Artifact::ARTIFACT_DATA_ARRAY_LENGTH);
    }
    return artifacts;
}

// Takes -1 to undo a view. Both directions are saved at once, so the stored count follows the
// request and its failure.
void CountVideo(int32_t views) {
    Main::pm()->AddArtifactVideoViews(views);
    Main::SavePlayerModelImmediate();
}

// Each path from here has to reach FailCraft or the success branch of OnCraftArtifactComplete.
// Otherwise s_craft stays held and TryToCraftArtifact and CraftVideoArtifact keep returning early.
void BeginCraft() {
    s_craft.TryHold();
    WinMgr::ShowSavingAnimation();
}

// The lock is released first and the refund made before onCrafted runs, so the callback sees the
// restored balance and can start another craft.
void FailCraft(const Refund& refund, const OnCrafted& onCrafted) {
    s_craft.Release();
    WinMgr::HideSavingAnimation();
    // Empty for crafts that took nothing locally, and calling an empty std::function would throw.
    if (refund) refund();
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("museum_craft_failed"));
    onCrafted({});
}

// A failure gives the price back, and counts for nothing.
ArtifactsAction OnCraftArtifactComplete(int32_t quantity, Origin origin, Refund refund, OnCrafted onCrafted) {
    // Captures copies, because the reply can arrive after the caller has returned and its
    // arguments are gone.
    return [=](const std::vector<int32_t>& packed) {
        if (packed.empty()) return FailCraft(refund, onCrafted);
        s_craft.Release();
        WinMgr::HideSavingAnimation();
        // A guided craft passes this test but not the next: it starts the discount's cooldown
        // without counting for the event.
        if (origin != Origin::Item) TrackCraftDiscount(quantity);
        if (origin == Origin::Craft) Main::pm()->UpdateEventProgress(TagEnum::event_artifact_craft, quantity, false);
        onCrafted(TakeIn(packed));
    };
}

// During the museum's introductions, a fixed kind of artifact is crafted.
void CraftArtifact(int32_t quantity, Refund refund, OnCrafted onCrafted) {
    const bool isGuided = RailsMgr::IsEnabled() && RailsMgr::IsArtifactInventoryFTUEActive();
    ArtifactsAction onReply = OnCraftArtifactComplete(quantity, isGuided ? Origin::GuidedCraft : Origin::Craft,
                                                      std::move(refund), std::move(onCrafted));
    if (!isGuided) return ServerHVMREST::CraftArtifact(quantity, std::move(onReply));
    // Museum_Upgrade is the one rail that gets jewelry; the inventory introduction under another
    // rail gives a weapon.
    const ArtifactCategory category =
        RailsMgr::RailId() == "Museum_Upgrade" ? ArtifactCategory::JEWELRY : ArtifactCategory::WEAPON;
    // The arguments follow the same order as in CraftForItem: category, level, quality, amount,
    // wing. This asks for one STANDARD artifact of level 1.
    ServerHVMREST::CraftArtifact(std::string(ToName(category)), 1, static_cast<int32_t>(ArtifactQuality::STANDARD), 1,
                                 "PEACE", std::move(onReply), false);
}

void CraftForCrowns(int32_t price, int32_t quantity, OnCrafted onCrafted) {
    PlayerModel& pm = *Main::pm();
    // Built before Pay, so that wallet_size is the balance from which the price is still to be
    // taken.
    Analytics::SpendEvent({.action = "craft",
                           .category = "artifact",
                           .classification = "museum",
                           .currency = TagEnum::GEMS,
                           .cost = price,
                           .objectName = "museum",
                           .quantity = quantity,
                           .wallet_size = pm.GetTotalStat(TagEnum::GEMS),
                           .cap = 1});
    const JsonValue spend = RefusedPayments::Pay(TagEnum::GEMS, price);
    Main::SavePlayerModelImmediate();
    // The spend record goes to the server first, and only its success leads to the craft itself.
    // The lock and the animation stay on in between, and the second step or FailCraft ends them.
    ServerHVMREST::CraftArtifactWithGems(quantity, spend, [quantity, onCrafted](bool success) {
        // The server has taken the price and guarantees the artifacts, at the latest at the next login. So no refund is
        // passed.
        success ? CraftArtifact(quantity, {}, onCrafted) : FailCraft({}, onCrafted);
    });
}

}  // namespace

// Null both when there is no crafting config and when the config has no entry for the category.
const ArtifactCraftableCategory* GetEntry(ArtifactCategory category) {
    const auto& config = Main::gameConfig().artifactCraftingConfig;
    return config ? config->GetArtifactCraftableCategory(category) : nullptr;
}

bool CostCheck(const ArtifactCraftableCategory& entry) {
    return Main::pm()->GetTotalStat(entry.costKey) >= entry.GetCostWithBonus();
}

// Needs a loaded crafting config, which an entry obtained from GetEntry implies. An exact fit is
// allowed: with a cap of 50 and 45 artifacts, a craft of 5 passes and one of 6 does not.
bool CapCheck(ArtifactCategory category) {
    return Util::GetModifiedArtifactStorageCap() >=
           Main::gameConfig().artifactCraftingConfig->QuantityOf(category) + Main::pm()->sm.GetArtifactCount();
}

bool CanCraft(const ArtifactCraftableCategory& entry) {
    return CostCheck(entry) && CapCheck(entry.category);
}

// Crowns are used either because the entry is priced in them or as a fallback when its own
// currency falls short. It does not tell whether the player has enough crowns.
bool UsesGems(const ArtifactCraftableCategory& entry) {
    return entry.costKey == TagEnum::GEMS || !CostCheck(entry);
}

bool IsInFlight() {
    return s_craft.IsHeld();
}

void TryToCraftArtifact(const ArtifactCraftableCategory& entry, OnCrafted onCrafted) {
    // Returns without calling onCrafted, so a caller must not wait for an answer to a second tap.
    if (s_craft.IsHeld()) return;
    BeginCraft();
    const int32_t quantity = Main::gameConfig().artifactCraftingConfig->QuantityOf(entry.category);
    const int32_t price = entry.GetCostWithBonus();
    // With a price of 100 fragments, a gemCost of 20 and 60 fragments owned, the player pays 20
    // crowns and keeps all 60 fragments.
    if (UsesGems(entry))
        return CraftForCrowns(entry.costKey == TagEnum::GEMS ? price : entry.gemCost, quantity, std::move(onCrafted));
    // Taken before the request, so the balance is already lower while the reply is pending. The
    // refund captures the currency and this same price by value, since the entry may no longer
    // exist by then.
    Main::pm()->sm.SimSub(entry.costKey, price);
    CraftArtifact(
        quantity, [currency = entry.costKey, price] { Main::pm()->sm.SimAdd(currency, price); }, std::move(onCrafted));
}

void CraftVideoArtifact(OnCrafted onCrafted) {
    if (s_craft.IsHeld()) return;
    BeginCraft();
    // A failed craft gives the view back: 3 views become 4 with the request and 3 again after the
    // failure.
    const auto giveBack = [] { CountVideo(-1); };
    ServerHVMREST::CraftVideoArtifact(static_cast<int64_t>(Main::pm()->GetArtifactVideoResetTime()),
                                      OnCraftArtifactComplete(1, Origin::Craft, giveBack, std::move(onCrafted)));
    CountVideo(1);
}

// An amount below 1 counts as one, both in the request and in the completion, so the two agree. No
// refund is passed, as nothing is subtracted here.
void CraftForItem(const ItemEffect& effect, OnCrafted onCrafted) {
    BeginCraft();
    ServerHVMREST::CraftArtifact(
        effect.artifactCategory, effect.artifactLevel,
        static_cast<int32_t>(RVGUtil::ParseEnumDefault(effect.artifactQuality, ArtifactQuality::ALL)),
        std::max(effect.amount, 1), effect.wing,
        OnCraftArtifactComplete(std::max(effect.amount, 1), Origin::Item, {}, std::move(onCrafted)), true);
}

void TakeLegend(const std::string& item, OnCrafted onCrafted) {
    BeginCraft();
    ServerHVMREST::ClaimArtifact(item, OnCraftArtifactComplete(1, Origin::Item, {}, std::move(onCrafted)));
}

}  // namespace game::ArtifactCrafting
