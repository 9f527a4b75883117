/*
 * Lets a building start a peace treaty and then wait out a cooldown. The action icon leads to a
 * question, and a yes leads to StartTreaty, which begins the treaty and stamps m_startTime. That
 * one saved value drives everything else: OnCooldown compares the time since then with the
 * shortened cooldown, and the icon and the progress bar follow from it.
 */
#include "progression/wonders/TreatyHelper.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/bxml/UtilBXml.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "progression/wonders/PeaceTreatyConfig.h"
#include "progression/wonders/PowerCooldown.h"
#include "progression/wonders/UtilWonders.h"
#include "server/ServerHVMREST.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {
namespace {

constexpr double SECONDS_PER_DAY = 86400, SECONDS_PER_HOUR = 3600;
constexpr TagEnum COOLDOWN_HOURS = TagEnum::TECH_WONDER_PEACE_TREATY_COOLDOWN_BONUS;

InfoBarData MakeTimeRow(const char* subtitle, double seconds) {
    return {.title = UIMarkup::GetTimeString(seconds),
            .subtitle = MiscMessageMgr::GetWithLoc(subtitle),
            .spriteId = "icon_action_time_bonus"};
}

// Adds both rows or neither: without a treaty or a player, the list stays as it was.
void AddTreatyRows(std::vector<InfoBarData>& rows, const PeaceTreatyConfig* treaty, double cooldown) {
    const PlayerModel* player = Main::pm();
    if (!treaty || !player) return;
    rows.push_back(MakeTimeRow("info_treaty_length", treaty->GetTreatyLength(*player, true)));
    rows.push_back(MakeTimeRow("info_treaty_cooldown", cooldown));
}

}  // namespace

TreatyHelperConfig::TreatyHelperConfig(const BXmlNode& node)
    : treaty(Util::BXmlTagEnumNoEdit(node, "treaty")),
      cooldown(static_cast<int64_t>(Util::BXmlDouble(node, "cooldown", 0))) {}

// Works from the kind alone, without a building, so the owner's stat is read directly. The kind
// must have a treatyHelperConfig. For 5 days and a stat of 6 on an early wonder, 432000 - 21600 =
// 410400 seconds are shown.
void TreatyHelper::AddRows(std::vector<InfoBarData>& rows, const EntityConfig& kind, const PlayerModel& owner) {
    const TreatyHelperConfig& config = *kind.treatyHelperConfig;
    const double cut = Util::IsPreAtomicAgeWonder(kind.tag) ? owner.GetTotalStat(COOLDOWN_HOURS) * SECONDS_PER_HOUR : 0;
    AddTreatyRows(rows, PeaceTreatyConfig::Get(config.treaty),
                  static_cast<double>(config.cooldown) * SECONDS_PER_DAY - cut);
}

const TreatyHelperConfig& TreatyHelper::Config() const {
    return *ec.c->treatyHelperConfig;
}

const PeaceTreatyConfig* TreatyHelper::Treaty() const {
    return PeaceTreatyConfig::Get(Config().treaty);
}

double TreatyHelper::GetCooldownWithTechBonusInSeconds() const {
    return PowerCooldown::WithTechnologies(ec, static_cast<double>(Config().cooldown) * SECONDS_PER_DAY,
                                           COOLDOWN_HOURS);
}

double TreatyHelper::GetElapsed() const {
    return Main::getTime() - static_cast<double>(m_startTime);
}

// The treaty is ready as soon as the elapsed time equals the cooldown. A cooldown that
// technologies have brought down to zero therefore doesn't block it.
bool TreatyHelper::OnCooldown() const {
    return GetElapsed() < GetCooldownWithTechBonusInSeconds();
}

void TreatyHelper::RenderTick() {
    if (!ec.IsSelected() || !ec.IsConstructed()) return;  // until it stands, the bar shows the work on it
    // The cooldown can end while the building stays selected, so the bar is hidden from here and
    // not only in Unselect.
    if (OnCooldown())
        PowerCooldown::UpdateBar(ec, GetElapsed(), GetCooldownWithTechBonusInSeconds());
    else
        PowerCooldown::ShowBar(ec, false);
}

void TreatyHelper::Select() {
    if (ec.IsConstructed() && OnCooldown()) PowerCooldown::ShowBar(ec, true);
}

void TreatyHelper::Unselect() {
    // The same test as in Select, so on an unfinished building the bar that shows the construction
    // is left alone.
    if (ec.IsConstructed() && OnCooldown()) PowerCooldown::ShowBar(ec, false);
}

void TreatyHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    // AskToStart dereferences Treaty() without a test and relies on the icon being offered only
    // when the treaty exists.
    if (!ec.IsConstructed() || OnCooldown() || !Treaty()) return;
    ActionIconData& icon = list.emplace_back(ActionIconData::Make("action_treaty", "treaty_store_large"));
    // The icon can outlive the building, so the action holds a reference that is tested on the
    // click. The popup in AskToStart does the same.
    icon.action = [self = engine::Ref(&ec)] {
        if (self) self->Get<TreatyHelper>()->AskToStart();
    };
}

void TreatyHelper::AskToStart() {
    const std::string length = UIMarkup::GetTimeString(Treaty()->GetTreatyLength(*Main::pm(), true));
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_treaty_title"),
                           MiscMessageMgr::GetWithLoc("popup_treaty_body", length), [self = engine::Ref(&ec)] {
                               if (self) self->Get<TreatyHelper>()->StartTreaty();
                           });
}

// The question may have been open for a while: it is asked once more whether the treaty is ready.
void TreatyHelper::StartTreaty() {
    const PlayerStatusModel* status = Main::psm();
    const PeaceTreatyConfig* treaty = Treaty();
    if (!status || !treaty || OnCooldown()) return;
    // A visible shield that is still running blocks the start, and neither the shield nor the
    // cooldown changes. A hidden one doesn't block; Begin then replaces its end time and shows it
    // again.
    if (status->shieldEndTime - Main::getTime() > 0 && !status->shieldHidden)
        return GlobalMessage::Add(std::string(UIMarkup::errorColor) +
                                  MiscMessageMgr::GetWithLoc("market_treaty_active") +
                                  std::string(UIMarkup::endMarkup));
    // The order matters: the shield begins and m_startTime is stamped before the entity is passed
    // on for its update, so that the update carries the new start. The flush comes last, to send
    // the changes together.
    treaty->Begin(*Main::pm());
    m_startTime = static_cast<int64_t>(Main::getUnwarpedTime());
    PowerCooldown::ShowBar(ec, true);
    Main::UpdateEntity(ec);
    ServerHVMREST::FlushAllBatches();
}

void TreatyHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    AddTreatyRows(list, Treaty(), GetCooldownWithTechBonusInSeconds());
}

JsonValue TreatyHelper::GetSaveObject() {
    return JsonValue::MakeMap({{"m_startTime", m_startTime}});
}

void TreatyHelper::LoadObject(const JsonValue& save) {
    // The current value is the fallback, so a save without this entry leaves m_startTime
    // unchanged.
    m_startTime = save["m_startTime"].ToLong(m_startTime);
}

REGISTER_HELPER(TreatyHelper, TreatyHelperConfig);

}  // namespace game
