/*
 * Carries a player's contribution to an alliance law from the first check through payment to the
 * server's answer. The contribution is applied locally at once: points, unlocked laws and payment
 * change first, then the request goes out. The reply handler later either raises progress to what
 * the server confirms or, after a refusal, refunds payments and puts the server's progress back.
 * Unlocking and locking of dependent laws runs through one routine, whose result depends on
 * whether it is called before or after the points change. All of it works on the alliance data
 * held by the current player model.
 */
#include "social/laws/AllianceLawMgr.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/AllianceSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/io/RVGUtil.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "core/random/IndexableRandom.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/requests/ServerLaws.h"
#include "services/analytics/Analytics.h"
#include "social/alliance/AllianceModel.h"
#include "social/assistance/RefusedPayments.h"
#include "social/laws/AllianceLawConfig.h"
#include "social/laws/LastKnownLaws.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

using ContributionEnd = AllianceLawMgr::ContributionSuccessCallback;

const AllianceLawDataConfig& LawData() {
    return AllianceLawDataConfig::Current();
}

AllianceModel& HomeAlliance() {
    return Main::pm()->am;
}

// Dereferences the current player, so code that can run without one has to test Main::pm() first.
int32_t HomeTotal(TagEnum stat) {
    return Main::pm()->GetTotalStat(stat);
}

// Level 0 stands for no parliament, which is why callers compare with 0.
int32_t GetParliamentLevel() {
    const auto parliament = AllianceLawMgr::GetParliament();
    return parliament ? parliament->GetLevel() : 0;
}

// Draws a number from 0 to the bucket sum minus 1, and 0 when the level has no buckets. The number
// depends on the seed and on how many contributions were made, not on how often it is asked for:
// with a sum of 100, a random value of 1234 gives 34 on each call until the count or the seed
// changes. Keep it that way, since the request sends the same seed and count to the server.
uint32_t RollMultiplier(int32_t parliamentLevel) {
    static IndexableRandom s_random(0);
    const uint32_t sum = LawData().GetMultiplierBucketSize(parliamentLevel);
    if (sum == 0) return 0;
    const AlliancePlayerModel& player = HomeAlliance().PlayerData;
    s_random.ResetIfNewSeed(player.ResearchMultiplierSeed());
    return s_random[player.ResearchNumContributions()] % sum;
}

// Whether the alliance has the level that a prerequisite asks for.
bool IsPrerequisiteMet(const AllianceLawPrereqConfig& needed) {
    const AllianceLawModel* law = HomeAlliance().ResearchData.GetLawModel(needed.LawId);
    // At least one point is needed even if the prerequisite asks for level 0, so a law that is
    // merely unlocked doesn't count.
    return law && law->Progress >= 1 && HomeAlliance().ResearchData.GetLawLevel(needed.LawId) >= needed.Level;
}

void PayForLaw(TagEnum resource, int32_t cost) {
    Main::pm()->SimSubtract(resource, cost);
    Main::SavePlayerModelImmediate();
    if (resource != TagEnum::GEMS) Main::SavePlayerState();
}

// Tested again: a popup may have asked since, and each day begins with the lowest price.
void PerformContribution(AllianceLaw law, const AllianceLawMgr::Eligibility& agreed, const ContributionEnd& onSuccess,
                         const AllianceLawMgr::Action& onFailure) {
    const AllianceLawMgr::Eligibility terms = AllianceLawMgr::CanContributeToLaw(law);
    const auto parliament = AllianceLawMgr::GetParliament();
    const bool isSamePrice = terms.costTypeTag == agreed.costTypeTag && terms.researchCost == agreed.researchCost;
    if (!terms.canContribute || !parliament || !isSamePrice) {
        if (onFailure) onFailure();
        return;
    }
    PlayerModel& player = *Main::pm();
    AllianceModel& alliance = player.am;
    const bool isCrowns = terms.costTypeTag == TagEnum::GEMS;
    // Has to be read before the contribution count goes up below, because both the roll and the
    // first-contribution bonus depend on that count.
    const uint16_t multiplier = AllianceLawMgr::GetMultiplierWithBonuses(parliament->GetLevel());
    const int32_t bonus = isCrowns ? HomeTotal(TagEnum::increase_legal_contribution_crown) : 0;
    const int32_t points = multiplier + bonus;
    // Reaching the threshold exactly is enough: a multiplier of 10 plus a bonus of 2 levels up a
    // law that lacks 12 points.
    const bool levelUp = points >= terms.pointsUntilNextLevel;
    // The points aren't in the model yet, so they are added here by hand.
    const int32_t newLevel = LawData().GetLawConfig(law).GetLevelBasedOnTotalPoints(
        alliance.ResearchData.GetLawModel(law)->Progress + points);

    // Runs before the points are added; the check treats this law's own prerequisite as met for
    // that reason.
    if (levelUp) AllianceLawMgr::CheckDependenciesToLaw(law, newLevel, false);
    alliance.ResearchData.IncrementProgressForLaw(law, points);
    const JsonValue spend = RefusedPayments::Describe(terms.costTypeTag, terms.researchCost);
    Analytics::SpendEvent({.action = "contribute",
                           .category = "alliance_research",
                           .currency = terms.costTypeTag,
                           .cost = terms.researchCost,
                           .objectName = std::string(ToText(law)),
                           .objectLevel = newLevel - levelUp,
                           .quantity = points,
                           .wallet_size = terms.walletSize,
                           .allianceId = player.GetClanId2()});
    PayForLaw(terms.costTypeTag, terms.researchCost);
    const AlliancePlayerModel& before = alliance.PlayerData;
    // Copied because the stats are overwritten after the request. The server gets the old count,
    // the one that the roll was made with.
    const int32_t count = before.ResearchNumContributions(), sum = before.ResearchPointsContributed();
    ServerHVMREST::ContributeToAllianceLaw(
        {player.id(), player.GetAge(), before.ResearchMultiplierSeed(), count, parliament->uniqueId(),
         parliament->GetLevel(), law, points, player.GetClanId2(), spend},
        levelUp, &AllianceLawMgr::HandleBatchReturn);
    alliance.PlayerData.SetResearchContributionStats(count + 1, sum + points, false);
    if (onSuccess) onSuccess(multiplier, bonus);
}

void ShowCrownContributionPrompt(int32_t researchCost, std::function<void()> contribute) {
    const auto text = [](const char* id) { return MiscMessageMgr::GetWithLoc(id); };
    WinMgr::ShowOkCancelTogglePopup(
        text("alliance_laws_gems_prompt_title"),
        MiscMessageMgr::GetWithLoc("alliance_laws_gems_prompt_body_format", researchCost),
        text("alliance_laws_gems_prompt_checkbox"), text("popup_ok"), text("popup_cancel"), true,
        [contribute = std::move(contribute)](bool neverAgain) {
            WinMgr::HideOkCancelTogglePopup();
            // A time above 0 is what keeps TryContributeToLaw from showing this prompt again.
            // Cancelling stores nothing, even with the box ticked.
            if (neverAgain) Main::pm()->LastLawContributionPromptTime(static_cast<float>(Main::getUnwarpedTime()));
            contribute();
        },
        [](bool) { WinMgr::HideOkCancelTogglePopup(); });
}

// --- the server's answers

AllianceLaw ReadLawOfReply(const JsonValue& record, const char* key) {
    // Unknown text becomes NONE, so callers have to be ready for something that is no law.
    return RVGUtil::ParseEnumDefault(record[key].ToText(), AllianceLaw::NONE);
}

// The player may have left the alliance meanwhile.
void ApplyConfirmedProgress(const JsonValue& laws) {
    if (!HomeAlliance().IsPlayerCurrentAllianceLoaded()) return;
    AllianceResearchModel& research = HomeAlliance().ResearchData;
    for (const JsonValue& record : laws.Items()) {
        const AllianceLaw law = ReadLawOfReply(record, "id");
        if (!IsLaw(law)) continue;
        if (!research.GetLawModel(law)) research.UnlockLaw(law);
        const int32_t progress = record["progress"].ToInt();
        // Progress only goes up here. Local points are added before the server answers, so a lower
        // number may just lack contributions still under way: with 120 here and 110 confirmed, 120
        // stays. The dependency check comes after the new progress is stored and uses the
        // resulting level.
        if (progress > research.GetLawModel(law)->Progress && research.SetProgressForLaw(law, progress))
            AllianceLawMgr::CheckDependenciesToLaw(law, research.GetLawLevel(law), false);
    }
}

// Takes the points back and refunds the price of a contribution that was never sent.
void UndoUnsentContribution(const JsonValue& contribution) {
    const AllianceLaw law = ReadLawOfReply(contribution, "law");
    const int32_t points = contribution["pointsContributed"].ToInt();
    // Comes before the alliance check, so the price is refunded even to a player who has left the
    // alliance meanwhile.
    RefusedPayments::GiveBackUnsent(contribution["spend"], "alliance_research", ToText(law), points);
    AllianceResearchModel& research = HomeAlliance().ResearchData;
    if (!HomeAlliance().IsPlayerCurrentAllianceLoaded() || !research.GetLawModel(law)) return;
    const int32_t levelBefore = research.GetLawLevel(law);
    research.IncrementProgressForLaw(law, -points);
    // The check gets the level from before the loss, so that prerequisites at the lost level are
    // looked at too. Falling from 3 to 2 has to find the laws that need level 3.
    if (research.GetLawLevel(law) < levelBefore) AllianceLawMgr::CheckDependenciesToLaw(law, levelBefore, true);
}

// A law that the reply doesn't list counts as having 0 points.
int32_t FindServerProgress(const JsonValue& laws, AllianceLaw law) {
    for (const JsonValue& record : laws.Items())
        if (ReadLawOfReply(record, "id") == law) return record["progress"].ToInt();
    return 0;
}

// A dependency check put off until all refused contributions have been dealt with.
struct CheckDependencyData {
    AllianceLaw Law;
    int32_t Progress;  // the level to check against
    bool Undo;
};

void EnqueueCheckDependencies(std::vector<CheckDependencyData>& queue, CheckDependencyData check) {
    // The first entry of a law wins, as it knows the level from before any correction. With two
    // refused contributions to one law, the first sets the server's progress; the second finds
    // nothing left to change and would report the already lowered level.
    if (std::ranges::find(queue, check.Law, &CheckDependencyData::Law) == queue.end()) queue.push_back(check);
}

// Handles a reply that refuses contributions. Batches still waiting to be sent are withdrawn and
// undone first, then the refused ones are refunded and their laws set to the server's progress.
void TakeBackRefused(const JsonValue& data, const JsonValue& failed) {
    for (const JsonValue& contribution : ServerHVMREST::DequeuePendingAllianceBatches(Main::pm()->id()))
        UndoUnsentContribution(contribution);
    AllianceResearchModel& research = HomeAlliance().ResearchData;
    std::vector<CheckDependencyData> checks;
    for (const JsonValue& record : failed.Items()) {
        RefusedPayments::GiveBack(record);
        const AllianceLaw law = ReadLawOfReply(record, "law");
        const int32_t progress = FindServerProgress(data["laws"], law);
        // Skips what is no law, and a law that is locked here and has no points on the server,
        // which would otherwise be unlocked for nothing.
        if (!IsLaw(law) || (progress == 0 && !research.GetLawModel(law))) continue;
        if (!research.GetLawModel(law)) research.UnlockLaw(law);
        const bool hasRisen = research.GetLawModel(law)->Progress < progress;
        const int32_t levelBefore = research.GetLawLevel(law);
        research.SetProgressForLaw(law, progress);
        // A rise is checked as an unlock at the new level, anything else as an undo at the old
        // one. If progress falls from level 3 to level 2, the entry is level 3 with Undo set; if
        // it rises from 2 to 3, it is level 3 without Undo.
        EnqueueCheckDependencies(checks, {law, hasRisen ? research.GetLawLevel(law) : levelBefore, !hasRisen});
    }
    // Waits until every refused law has its corrected progress, since a dependent law may need
    // several of them.
    for (const CheckDependencyData& check : checks)
        AllianceLawMgr::CheckDependenciesToLaw(check.Law, check.Progress, check.Undo);
    HomeAlliance().PlayerData.LoadContributionData(data, false, true);
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("alliance_law_batch_fail"));
    Main::SavePlayerModelImmediate();
    Main::SavePlayerState();
}

}  // namespace

// --- questions

LastKnownLaws& AllianceLawMgr::LastKnownData() {
    static LastKnownLaws s_known = [] {
        LastKnownLaws known;
        known.Reset();
        known.Load();
        return known;
    }();
    return s_known;
}

// Without an argument it asks about the current player, and answers false if there is none either.
bool AllianceLawMgr::HasBuiltParliament(const PlayerModel* player) {
    if (!player) player = Main::pm();
    return player && player->GetTotalStat(TagEnum::STAT_HAS_ACTIVE_PARLIAMENT) > 0;
}

engine::Ref<EntityController> AllianceLawMgr::GetParliament() {
    return TagQuery::First(TagEnum::parliament);
}

bool AllianceLawMgr::CanTriggerFtue() {
    // The test for a player has to stay ahead of the stat and alliance lookups, which dereference
    // it.
    return GlobalVars::EnableAllianceLaws && Main::pm() && HomeTotal(TagEnum::STAT_FTUE_ALLIANCE_LAWS_FINISHED) < 1 &&
           HomeAlliance().IsPlayerCurrentAllianceLoaded() && HasBuiltParliament();
}

// Works out the terms of a contribution without changing anything. Checks run from the general to
// the specific, and the first that fails returns what has been filled in so far. A player who is
// merely short of resources still gets price, currency and wallet size, so the terms can be shown.
// The parliament isn't tested here but in TryContributeToLaw.
AllianceLawMgr::Eligibility AllianceLawMgr::CanContributeToLaw(AllianceLaw law) {
    Eligibility terms;
    if (!IsLaw(law) || !HomeAlliance().IsPlayerCurrentAllianceLoaded() || !Main::IsAtPeacefulHome() ||
        WinMgr::IsMapEditorWinActive()) {
        DBG::Log(
            "[ALLIANCE] Unable to contribute to law. law={0}, IsPlayerCurrentAllianceLoaded={1}, IsAtPeacefulHome={2}, "
            "IsMapEditorWinActive={3}",
            DBG::ERROR, DBG::Player, law, HomeAlliance().IsPlayerCurrentAllianceLoaded(), Main::IsAtPeacefulHome(),
            WinMgr::IsMapEditorWinActive());
        return terms;
    }
    const AllianceLawModel* model = HomeAlliance().ResearchData.GetLawModel(law);
    if (!model) {
        DBG::Log("[ALLIANCE] Unable to contribute to law. lawModel is null.", DBG::WARN, DBG::Player);
        return terms;
    }
    terms.pointsUntilNextLevel = LawData().GetLawConfig(law).GetPointsUntilNextLevel(model->Progress);
    // A law at its highest level needs 0 more points. That is an ordinary state, so it isn't
    // logged.
    if (terms.pointsUntilNextLevel <= 0) return terms;
    ResourceEnum resource{};
    terms.researchCost = GetResearchCostWithBonuses(law, resource);
    if (terms.researchCost < 1 || resource == ResourceEnum::NONE) {
        DBG::Log("[ALLIANCE] Unable to contribute to law. Invalid research cost. costType={0}, researchCost={1}",
                 DBG::WARN, DBG::Player, resource, terms.researchCost);
        return terms;
    }
    terms.costTypeTag = ResourceEnumExtensions::ToTagEnum(resource);
    terms.walletSize = HomeTotal(terms.costTypeTag);
    terms.canContribute = terms.walletSize >= terms.researchCost;
    return terms;
}

// Sums the percentage reductions that apply to the resource and takes them off the price once,
// rounding toward zero. With reductions of 10 and 5, a price of 999 becomes 999 - 149.85 = 849.15,
// so 849. Prices in GEMS get no reduction, and a price below 1, such as the -1 for a missing row,
// passes through unchanged for the caller to reject.
int32_t AllianceLawMgr::GetResearchCostWithBonuses(AllianceLaw law, ResourceEnum& resourceType) {
    const PlayerModel& player = *Main::pm();
    const int32_t cost =
        LawData().GetResearchCost(player.GetAge(), player.am.PlayerData.ResearchNumContributions(), law, resourceType);
    if (resourceType == ResourceEnum::GEMS || cost < 1) return cost;
    int32_t bonus = player.GetTotalStat(TagEnum::legal_cost_reduction);
    const auto add = [&](bool applies, TagEnum stat) { bonus += applies ? player.GetTotalStat(stat) : 0; };
    // Covers the resources other than oil; GEMS have already returned above.
    add(resourceType != ResourceEnum::OIL, TagEnum::TECH_FOOD_GOLD_LAW_CONTRIBUTION_BONUS);
    add(resourceType == ResourceEnum::FOOD, TagEnum::TECH_FOOD_LAW_CONTRIBUTION_BONUS);
    add(resourceType == ResourceEnum::GOLD, TagEnum::TECH_GOLD_LAW_CONTRIBUTION_BONUS);
    add(resourceType == ResourceEnum::OIL, TagEnum::TECH_OIL_LAW_CONTRIBUTION_BONUS);
    return bonus < 1 ? cost : engine::RoundTowardZero(cost + bonus / -100.0 * cost);
}

AllianceLawMgr::Progress AllianceLawMgr::GetBranchLevelProgress(const BranchConfig& branch) {
    Progress progress;
    const bool isLoaded = HomeAlliance().IsPlayerCurrentAllianceLoaded();
    for (const AllianceLaw law : branch.Laws) {
        progress.totalLevels += LawData().GetLawConfig(law).GetMaxLevel();
        // A negative level counts as 0, so it can't lower the branch's sum. Without a loaded
        // alliance, just the total is filled in.
        if (isLoaded) progress.researchedLevels += std::max(0, HomeAlliance().ResearchData.GetLawLevel(law));
    }
    return progress;
}

// True for a law that no other law lists as a prerequisite, at whatever level, so nothing further
// in the tree depends on it.
bool AllianceLawMgr::CheckIfLawIsCapstone(AllianceLaw law) {
    return std::ranges::none_of(LawData().m_laws, [law](const AllianceLawConfig& other) {
        return std::ranges::find(other.Prerequisites, law, &AllianceLawPrereqConfig::LawId) !=
               other.Prerequisites.end();
    });
}

ContributionMultiplierParliamentLevel::Modifiers AllianceLawMgr::GetMultiplierChanceModifiers() {
    return ContributionMultiplierParliamentLevel::GetModifiers(HomeTotal(TagEnum::TECH_10X_MULTIPLIER_CHANCE_BONUS),
                                                               HomeTotal(TagEnum::TECH_20X_MULTIPLIER_CHANCE_BONUS));
}

// The place in the multiplier table decides which stat can replace the amount. A positive stat
// takes the amount's place instead of adding to it: 10 with a stat of 15 gives 15, not 25.
int32_t AllianceLawMgr::GetImprovedMultiplier(size_t place, int32_t amount) {
    const TagEnum replacement = ContributionMultiplierParliamentLevel::GetReplacement(place);
    const int32_t better = replacement == TagEnum::NULL_TAG ? 0 : HomeTotal(replacement);
    return better > 0 ? better : amount;
}

// The multiplier of the next contribution, and 1 if the parliament's level has no table. While the
// count is 0, the stadium's stat, if any, sets the multiplier and no roll is made; otherwise the
// roll picks a table entry. Either way the entry's place then decides about an improved amount.
// Repeated calls agree as long as the count, seed and stats stay the same.
uint16_t AllianceLawMgr::GetMultiplierWithBonuses(int32_t parliamentLevel) {
    const ContributionMultiplierParliamentLevel* table = LawData().GetMultiplierLevel(parliamentLevel);
    if (!table) return 1;
    int32_t index = 0;
    uint16_t multiplier = 0;
    const int32_t stadium = HomeTotal(TagEnum::WONDER_OLYMPIC_STADIUM_CONTRIBUTION_MULTIPLIER);
    if (stadium >= 1 && HomeAlliance().PlayerData.ResearchNumContributions() == 0) {
        multiplier = static_cast<uint16_t>(stadium);
        const auto& entries = table->GetMultiplierConfigs();
        const auto same = std::ranges::find(entries, multiplier, &ContributionMultiplierConfig::Amount);
        // The stadium's amount may not be in the table; place 0 is used then.
        index = same != entries.end() ? static_cast<int32_t>(same - entries.begin()) : 0;
    } else {
        multiplier = table->Pick(RollMultiplier(parliamentLevel), GetMultiplierChanceModifiers(), index);
    }
    return static_cast<uint16_t>(GetImprovedMultiplier(static_cast<size_t>(index), multiplier));
}

// --- actions

void AllianceLawMgr::TryContributeToLaw(AllianceLaw law, ContributionSuccessCallback onSuccess, Action onFailure) {
    const Eligibility terms = CanContributeToLaw(law);
    const bool hasParliament = GetParliamentLevel() > 0;
    // Logged just when the parliament is the sole obstacle; the other reasons are
    // CanContributeToLaw's to report.
    if (terms.canContribute && !hasParliament)
        DBG::Log("[ALLIANCE] Law {0} ({1}) cannot be contributed to due to lack of parliament", DBG::WARN, DBG::Player,
                 law, static_cast<int32_t>(law));
    if (!terms.canContribute || !hasParliament) {
        if (onFailure) onFailure();
        return;
    }
    // Captures by value, because the prompt can outlive this call. The copied terms are the price
    // the player agreed to, which PerformContribution compares with the current one.
    const auto contribute = [=] { PerformContribution(law, terms, onSuccess, onFailure); };
    if (terms.costTypeTag == TagEnum::GEMS && Main::pm()->LastLawContributionPromptTime() <= 0)
        ShowCrownContributionPrompt(terms.researchCost, contribute);
    else
        contribute();
}

// Returns whether a request was sent, not whether the highlight changed. The model changes when
// the server confirms the law, and switching off is sent as NONE.
bool AllianceLawMgr::HighlightLaw(AllianceLaw law, bool highlighted, Action onServerResponse) {
    if (!HomeAlliance().ResearchData.GetLawModel(law) || !HomeAlliance().PlayerData.IsLeaderOrColeader()) return false;
    ServerHVMREST::AllianceLawHighlight(
        Main::pm()->GetClanId2(), highlighted ? law : AllianceLaw::NONE,
        [](AllianceLaw confirmed) {
            if (Main::pm()) HomeAlliance().ResearchData.SetHighlightedLaw(confirmed);
        },
        std::move(onServerResponse));
    return true;
}

// --- dependencies

void AllianceLawMgr::CheckDependenciesToLaw(AllianceLaw law, int32_t lawLevel, bool undo) {
    if (!HomeAlliance().IsPlayerCurrentAllianceLoaded())
        return DBG::Log(
            "[ALLIANCE] Attempted to check alliance law dependencies, but no alliance data exists for user.", DBG::WARN,
            DBG::Player);
    AllianceResearchModel& research = HomeAlliance().ResearchData;
    for (const AllianceLaw dependent : EachOf<AllianceLaw>()) {
        // A law with a model is unlocked. Unlocking looks at laws without one, undoing at laws
        // with one.
        if (undo != (research.GetLawModel(dependent) != nullptr)) continue;
        const auto& needed = LawData().GetLawConfig(dependent).Prerequisites;
        // Narrows the work to laws that this level can affect. At level 3, a prerequisite of level
        // 2 on this law qualifies and one of level 4 doesn't.
        const auto cause = std::ranges::find_if(
            needed, [&](const AllianceLawPrereqConfig& one) { return one.LawId == law && one.Level <= lawLevel; });
        if (cause == needed.end()) continue;
        // The law that has just gained the level counts as met: its points are added only after this call.
        const bool areMet = std::ranges::all_of(needed, [&](const AllianceLawPrereqConfig& one) {
            // Compares addresses, so just the one prerequisite found above is waived; any other on
            // the list still has to be met. In an undo nothing is waived, or the lost level would
            // go unnoticed.
            return (!undo && &one == &*cause) || IsPrerequisiteMet(one);
        });
        if (areMet && !undo) research.UnlockLaw(dependent);
        if (!areMet && undo) research.LockLaw(dependent);
    }
}

// Can arrive after the player model is gone, hence the first test. The refused contributions come
// as JSON inside a text field, which needs parsing of its own; if that field is absent, the whole
// batch was accepted.
void AllianceLawMgr::HandleBatchReturn(const JsonValue& data) {
    if (!Main::pm() || !data.IsMap()) return;
    const std::string* failed = data["failedContributions"].AsText();
    failed ? TakeBackRefused(data, Util::JsonDeserialize(*failed)) : ApplyConfirmedProgress(data["laws"]);
}

// --- membership

void AllianceLawMgr::OnLeaveAllianceHandler() {
    PlayerModel* player = Main::pm();
    if (!player) return;
    // The bonuses go first, while the research data that Clear empties is still there.
    player->am.ResearchData.RemoveNonPersistentLawBonuses();
    player->am.ResearchData.Clear();
    const auto parliament = GetParliament();
    // A player who is in an alliance again by now keeps the parliament's FTUE.
    if (parliament && !player->IsInAlliance()) parliament->DisableFTUE();
}

// Readies the parliament's FTUE and, if that succeeds while the parliament is selected, drops the
// selection. ReadyFTUE stands before the selection test so that it runs whatever is selected.
void AllianceLawMgr::OnLoadNewlyJoinedAllianceHandler() {
    const auto parliament = GetParliament();
    if (parliament && parliament->ReadyFTUE({}, GuitarPick::Icon::FTUE) &&
        GameInputArbitrator::SelectedObject() == parliament.Get())
        GameInputArbitrator::DoUnselect(false);
}

}  // namespace game
