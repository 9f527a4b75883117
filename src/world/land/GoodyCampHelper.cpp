/*
 * Runs the hiring of a group of mercenaries, from the recruit icon to their move into the player's
 * own camp. PlaceFigures puts them on the map as real entities, and m_myTroops refers to them
 * until FinishCollect hands those same entities over. TryToRecruit goes on to StartCollect when
 * CanCollect agrees; the tick of the collecting state then waits for the job time to run out, or
 * for m_buyThroughFlag, and calls FinishCollect. CancelExplore leads back to idle instead. The
 * entity itself leaves the simulation in the cleaning-up state, once its display has faded.
 */
#include "world/land/GoodyCampHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopCampHelper.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/ArmySettings.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "ui/info/InfoBarData.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/HelperActions.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilRandomPoints.h"
#include "world/production/GatherRewards.h"
#include "world/trade/UtilRecipes.h"

namespace game {

// Without reward nodes the list stays empty, which is why the methods below test for that before
// they use the first entry.
GoodyCampHelperConfig::GoodyCampHelperConfig(const BXmlNode& node)
    : numCitizens(Util::BXmlInt(node, "numCitizens", 0)), negotiateTime(Util::BXmlFloat(node, "time", 0)) {
    for (const BXmlNode& reward : node.FindChild("rewards").FindChildren("reward"))
        rewards.push_back(
            DeltaConfig::Get(Util::BXmlTagEnumNoEdit(reward, "name"), Util::BXmlInt(reward, "amount", 0)));
}

const GoodyCampHelperConfig& GoodyCampHelper::Config() const {
    return *ec.c->goodyCampHelperConfig;
}

// --- life

void GoodyCampHelper::InitOnceOnCreateNew() {
    using SM = StateMachine;
    m_stateMachine.Register(STATE_IDLE, SM::ON_ENTER, [] {});
    m_stateMachine.Register(STATE_COLLECTING, SM::ON_ENTER, [this] { ShowBar(nullptr, TagEnum::progress_bar_hire); });
    // Time run out and a purchase end the talks by the same path. IsCollecting asks where the
    // state machine is heading, so talks that were just cancelled are not finished as well.
    m_stateMachine.Register(STATE_COLLECTING, SM::ON_TICK, [this] {
        if (IsCollecting() && (GetJobTimeLeft() <= 0 || m_buyThroughFlag)) FinishCollect();
    });
    m_stateMachine.Register(STATE_CLEANING_UP, SM::ON_ENTER, [this] {
        // The fade may outlast the entity, so the callback holds a reference and checks it before
        // the removal. Without a display there is nothing to wait for.
        const auto remove = [self = engine::Ref(&ec)] {
            if (self) Main::RemoveFromSimulation(self.Get());
        };
        ec.display ? ec.display->FadeOut(remove) : remove();
    });
}

// A flag left over from earlier talks would end the next ones at their first tick, so it is
// cleared here as well as on finish and on cancel.
void GoodyCampHelper::Reset() {
    CitizenJob::Reset();
    m_buyThroughFlag = false;
    m_myTroops.clear();
    HideBar(TagEnum::progress_bar_hire);
}

void GoodyCampHelper::OnAddedToSimulation() {
    CitizenJob::OnAddedToSimulation();
    // Away from the peaceful home no figures are made, so m_myTroops stays empty there.
    if (!Main::IsAtPeacefulHome()) return;
    PlaceFigures();
    if (ec.display) ec.display->changeState("default");
}

void GoodyCampHelper::OnRemovedFromSimulation() {
    m_myTroops.clear();
}

// Makes one entity for each single mercenary, at a random spot on the camp's base: rewards of 5
// and 3 give eight figures. Old references are dropped first, so that a second call does not mix
// two sets. If a kind cannot be created, its loop ends and the next kind is tried.
void GoodyCampHelper::PlaceFigures() {
    m_myTroops.clear();
    for (const DeltaConfig& reward : Config().rewards) {
        for (int i = 0; i < reward.GetAmount() && ec.pm; ++i) {
            EntityController* figure = EntityFactory::CreateEntityByConfig(reward.tag, *ec.pm);
            if (!figure) break;
            figure->ForcePosition(Util::GetRandomInBounds(ec.isobody->GetBaseBounds(), 0, 0));
            Main::AddToSimulation(figure);
            m_myTroops.emplace_back(figure);
        }
    }
}

// Holds the waiting figures neutral and idle, whatever else has changed them. It must stop once
// the camp is cleaning up, because by then FinishCollect has given them the player's colour.
void GoodyCampHelper::SimTick() {
    CitizenJob::SimTick();
    if (!Main::IsAtPeacefulHome() || WillBe(STATE_CLEANING_UP)) return;
    for (const auto& figure : m_myTroops) {
        if (!figure) continue;
        if (figure->GetEntityColor() != GlobalVars::NeutralColor) figure->SetEntityColor(GlobalVars::NeutralColor);
        if (figure->GetLastDisplayStateAction() != TagEnum::idle) figure->ChangeDisplayState(TagEnum::idle);
    }
}

void GoodyCampHelper::RenderTick() {
    if (Is(STATE_COLLECTING)) UpdateBar(Config().negotiateTime, GetJobTimeLeft(), false);
}

// --- the talks

TagEnum GoodyCampHelper::GetMercType() const {
    // The first kind stands for the whole camp; further kinds count in GetRewardAmount but not
    // here.
    return Config().rewards.empty() ? TagEnum::NULL_TAG : Config().rewards.front().tag;
}

int GoodyCampHelper::GetRewardAmount() const {
    int room = 0;
    for (const DeltaConfig& reward : Config().rewards)
        room += Util::GetMercenaryPopulation(reward.tag, reward.GetAmount());
    return room;
}

// Room for the mercenaries of other camps that are being explored counts as taken.
bool GoodyCampHelper::HasRoom() const {
    // With a cap of 20, 10 mercenaries hired and 5 here, another camp in talks over 5 still fits,
    // as 20 >= 20; one more would not. The sum is 64-bit so that adding up several camps does not
    // overflow.
    const auto camp = TagQuery::First(TagEnum::mercenary_camp);
    int64_t used = int64_t{TroopMgr::GetTotalMercenaryPopulation()} + GetRewardAmount();
    for (const auto& other : TagQuery::All(TagEnum::merc_camp))
        if (other && other != &ec && other->IsCollecting()) used += other->GetRewardAmount();
    return camp && camp->GetMercenaryCap() >= used;
}

// TryToRecruit goes through the same conditions one by one to tell the player which failed, so a
// new condition here needs a message there.
bool GoodyCampHelper::CanCollect() const {
    const auto camp = TagQuery::First(TagEnum::mercenary_camp);
    return HasFreeCitizens() && camp && camp->GetLevel() > 0 && HasRoom();
}

void GoodyCampHelper::StartCollect() {
    if (!CanCollect() || !BeginJob() || !ec.pm) return;
    ec.pm->InvalidateRetrainMercenaries();
    Main::SavePlayerModel();
}

void GoodyCampHelper::FinishCollect() {
    if (!IsCollecting() || !ec.pm) return;
    const auto camp = TagQuery::First(TagEnum::mercenary_camp);
    if (!camp) return CancelExplore();  // sold meanwhile
    m_buyThroughFlag = false;
    HideBar(TagEnum::progress_bar_hire);
    // The state changes before the figures do, so that SimTick leaves them alone from now on.
    EndJob(STATE_CLEANING_UP);
    for (const auto& figure : m_myTroops) {
        if (!figure) continue;
        figure->SetEntityColor(GlobalVars::GoodGuyColor);
        camp->AddTroop(figure->entityId);
        if (auto* formation = camp->Get<TroopCampHelper>()) formation->AddTroopToCamp(*figure);
        figure->SetTroopHome(camp.Get());
    }
    // This drops the references, not the entities, which now have the player's camp as their home.
    m_myTroops.clear();
    Main::UpdateEntity(*camp);
    // ec is still used below; it leaves the simulation later, in the cleaning-up state.
    Main::DeleteGameObject(ec);
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("goody_mercs_joined", ec.GetDisplayName()));
    if (PlayerModel* home = Main::pm()) {
        // The event's name is built from the kind of mercenary. A kind without such an event gives
        // NULL_TAG and advances just the general hiring event, which counts population blocks
        // instead of hires.
        const TagEnum hired = Tag::GetTagFromString("event_hire_" + Tag::GetStringFromTag(GetMercType()), true);
        if (hired != TagEnum::NULL_TAG) home->UpdateEventProgress(hired, 1);
        if (!Config().rewards.empty())
            home->UpdateEventProgress(TagEnum::event_hire_mercs,
                                      Util::GetNumPopBlocksForMerc(Config().rewards.front()));
    }
    ec.pm->InvalidateRetrainMercenaries();
    Main::SavePlayerState();  // in one batch with the camp's removal and the crowns that may have paid for it
    QuestMgr::AddLifetimeStat(TagEnum::trade_mercenary_count, 1);
    QuestMgr::AddLifetimeStat(Tag::GetTagFromString("negotiate"), 1);
}

// The figures stay where they are, so the camp can be recruited again, and the start time is set
// anew.
void GoodyCampHelper::CancelExplore() {
    if (!IsCollecting()) return;
    m_buyThroughFlag = false;
    EndJob(STATE_IDLE);
    m_startTime = Main::getTime();
    HideBar(TagEnum::progress_bar_hire);
    Main::UpdateEntity(ec);
}

// The talks must be both the current and the coming state. The flag blocks a second payment
// between the purchase and the tick that carries it out.
bool GoodyCampHelper::CanBuyThrough() const {
    return Is(STATE_COLLECTING) && IsCollecting() && !m_buyThroughFlag &&
           OwnerTotal(TagEnum::GEMS) >= ec.GetJobBuyThroughCost();
}

// Paying only raises the flag; the collecting tick does the rest. A failed payment leaves the
// talks running.
void GoodyCampHelper::DoJobBuyThrough() {
    if (CanBuyThrough() && PayBuyThrough("expansion_item")) m_buyThroughFlag = true;
}

// --- what the player sees

void GoodyCampHelper::ShowMercInfo() {
    if (const auto troop = TroopConfig::Get(GetMercType()))
        WinMgr::ShowTroopInfoWin(*troop, 0, TagEnum::NULL_TAG, TagEnum::NULL_TAG);
}

// The recruit icon appears even when CanCollect would refuse, because TryToRecruit then gives the
// reason.
void GoodyCampHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (WillBe(STATE_IDLE))
        AddIcon(list, "action_recruit", "recruit",
                ActLater<GoodyCampHelper>(ec, [](GoodyCampHelper& camp) { camp.TryToRecruit(); }))
            .citizensConsumed = NumCitizensConsumed();
    if (!IsCollecting()) return;
    AddFinishIcon(list);
    AddIcon(list, "action_cancel", "cancel", ActLater<GoodyCampHelper>(ec, [](GoodyCampHelper& camp) {
                camp.AskToCancel(MiscMessageMgr::GetWithLoc("popup_mercs_recruit"));
            }));
}

void GoodyCampHelper::TryToRecruit() {
    if (!IsResting()) return;
    if (CanCollect()) return StartCollect();
    const auto camp = TagQuery::First(TagEnum::mercenary_camp);
    if (!camp) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("goody_mercs_build"));
    if (camp->GetLevel() < 1) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("goody_mercs_finished"));
    if (!HasRoom())
        return GlobalMessage::Add(
            Extensions::Colorized(MiscMessageMgr::GetWithLoc("goody_mercs_no_room"), UIMarkup::errorColor));
    // With camp, level and room checked, free citizens are the one condition of CanCollect left to
    // fail.
    TellThatCitizensLack({});
}

void GoodyCampHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    for (const DeltaConfig& reward : Config().rewards) {
        // Blocks are rounded up: with a size of 5, 7 mercenaries make (7 + 4) / 5 = 2. The minimum
        // of 1 prevents a division by zero.
        const int size = std::max(GlobalVars::MercArmyBlockSize, 1);
        const int blocks = (reward.GetAmount() + size - 1) / size;
        list.push_back(
            GatherRewards::Row("action_recruit",
                               MiscMessageMgr::GetWithLoc("action_mercs_army", blocks,
                                                          TroopConfig::GetDisplayName(reward.tag, ec.GetNation())),
                               "icon_action_" + Tag::GetStringFromTag(reward.tag)));
        list.back().max = 1;
    }
}

REGISTER_HELPER(GoodyCampHelper, GoodyCampHelperConfig);

}  // namespace game
