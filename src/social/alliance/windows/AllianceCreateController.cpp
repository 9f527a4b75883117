/*
 * Runs the form that founds an alliance or, for a leader, edits the existing one, and the crest
 * picker that the form opens. OnEnable wires the widgets and refreshes them; the create button
 * passes the name and gold checks on its way to CreateAlliance, and the server's answer ends in
 * OnAnswer. IsLeader() chooses between the two uses. Two locks work together: m_guard belongs to
 * one form and paces its requests, while s_founding is shared by all forms and covers a founding
 * from payment to answer.
 */
#include "social/alliance/windows/AllianceCreateController.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/PlatformSettings.h"
#include "content/texts/LocMgr.h"
#include "core/io/JsonValue.h"
#include "core/text/NumericFormatter.h"
#include "core/text/TextNumbers.h"
#include "core/text/UtilTextFilters.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "server/RequestLock.h"
#include "server/requests/ServerAlliances.h"
#include "services/analytics/Analytics.h"
#include "social/alliance/AllianceModel.h"
#include "social/alliance/windows/AllianceBanners.h"
#include "social/alliance/windows/AllianceWinController.h"
#include "social/assistance/RefusedPayments.h"
#include "social/war/WorldWarMgr.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {
namespace {

const engine::TemplateComponent<SelectCrestController> s_crestPicker("SelectCrestController");
const engine::TemplateComponent<AllianceCreateController> s_createView("AllianceCreateController");

// The type stepper's value is an index into this table, so its range of 0 to 2 must match the
// entries. Value 1, for example, is stored in the record as PRIVATE.
constexpr const char* PRIVACY_TYPES[] = {"PUBLIC", "PRIVATE", "CLOSED"};

// Until the server has answered, however long that takes: each attempt costs the price.
RequestLock s_founding;

// The filters work on a copy on its way into the record; the input field keeps what was typed.
std::string Cleaned(const engine::InputField& field, bool isName) {
    return Util::ProfanityFilter(Util::EmojiFilter(TrimBlanks(field.Value())), isName);
}

}  // namespace

// --- the crest

void SelectCrestController::Choose(int32_t current, std::function<void(int32_t)> onChosen) {
    // SetPreview takes a slot's index in the grid for its crest number. The old slots must
    // therefore go first, and the new ones be added in order from 0.
    Util::DestroyChildren(*crestGrid, true);
    for (int32_t crest = 0; crest < GlobalVars::allianceCrestID; ++crest) {
        engine::SceneObject& slot = *engine::AddChild(*crestGrid, *crestSlot);
        slot.SetName("AllianceSlot" + std::to_string(crest));
        slot.SetActive(true);
        Extensions::SetUISpriteNameUsingXmlId(slot.FindDescendant("FrontSprite")->GetComponent<engine::Image>(),
                                              Clan2::GetCrestSpriteId(crest));
        Util::OnTap(&slot, "alliance_crest_click", [this, crest] { SetPreview(crest); });
    }
    // Set on each opening because the handler carries this call's onChosen. The crest is read from
    // m_selected at the tap, so it is the one previewed last.
    Util::OnTap(confirmButton, "alliance_crest_confirm", [this, onChosen = std::move(onChosen)] {
        Object().SetActive(false);
        onChosen(m_selected);
    });
    SetPreview(current);
    Object().SetActive(true);
}

// Goes over all slots, not just the chosen one, so that the slot selected before loses its
// highlight. The slots must exist by now, which is why Choose calls this after filling the grid.
void SelectCrestController::SetPreview(int32_t crest) {
    m_selected = crest;
    Extensions::SetUISpriteNameUsingXmlId(previewSprite, Clan2::GetCrestSpriteId(crest));
    for (int32_t i = 0; i < std::ssize(crestGrid->Children()); ++i)
        crestGrid->Children()[static_cast<size_t>(i)]->GetComponent<engine::Image>()->SetSpriteName(
            i == crest ? "card_selected" : "card");
}

// --- the form

bool AllianceCreateController::IsLeader() {
    return Main::pm()->IsInAlliance() && Main::pm()->GetAllianceRank() == AllianceRank::LEADER;
}

void AllianceCreateController::WireOnce() {
    // exchange() returns the old value, so the first call goes on and later ones stop here.
    // Running the rest again would reset the crest to 0 and the language to the current one each
    // time the form is enabled.
    if (std::exchange(m_isWired, true)) return;
    typeStepper->Init({0, 2, 1},
                      [](int type) { return Clan2::GetPrivacyText(PRIVACY_TYPES[static_cast<size_t>(type)]); });
    medalStepper->Init({0, GlobalVars::MaxRatingReq, 100},
                       [](int medals) { return NumericFormatter::ToDelimitedString(medals); });
    languageLabel->SetText(LocMgr::GetLanguageDisplayName(LocMgr::GetCurrentLanguage()));
    Util::OnTap(crestButton, "alliance_create_crest_click",
                [this] { crestPicker->Choose(m_crest, [this](int32_t crest) { SetCrest(crest); }); });
    Util::OnTap(languageButton, "alliance_create_language_click", [this] {
        if (!GlobalVars::UnlockLanguages) return GlobalMessage::Add("Currently only English is supported");
        languageList->Choose({}, [this](const std::string& name) { languageLabel->SetText(name); });
    });
    Util::OnTap(&createButton->Object(), "alliance_create_click", [this] { OnCreateButton(); });
    SetCrest(0);
}

void AllianceCreateController::OnEnable() {
    Controller::OnEnable();
    // Without a player model nothing is wired and m_isWired stays false, so a later enabling can
    // still do it.
    if (!Main::pm()) return;
    WireOnce();
    UpdateUI();
}

void AllianceCreateController::UpdateUI() {
    // Both locks count: a form that is opened while another one's founding is pending must not
    // offer the button either.
    Util::EnableButton(createButton, !m_guard.IsUnderWay() && !s_founding.IsHeld());
    requirementLabel->SetText(MiscMessageMgr::GetWithLoc(IsLeader() ? "alliance_update_note" : "alliance_create_note"));
    if (IsLeader()) {
        createLabel->SetText(MiscMessageMgr::GetWithLoc("app_update_action"));
        // This writes the stored values over the fields, so each UpdateUI() discards a leader's
        // unsent edits.
        if (const Clan2* own = Main::pm()->Alliance()) ShowOwnAlliance(*own);
        return;
    }
    const std::string cost = NumericFormatter::ToDelimitedString(GlobalVars::CreateAllianceCost);
    const bool canPay = Main::pm()->GetTotalStat(TagEnum::GOLD) >= GlobalVars::CreateAllianceCost;
    createLabel->SetText((canPay ? cost : Extensions::Colorized(cost, UIMarkup::errorColor)) +
                         std::string(UIMarkup::goldIcon));
}

void AllianceCreateController::ShowOwnAlliance(const Clan2& alliance) {
    nameInput->SetValue(alliance.clanName);
    mottoInput->SetValue(alliance.motto);
    descriptionInput->SetValue(alliance.description);
    // The reverse of the lookup in ReadForm: CLOSED gives 2. A privacy text that is not in the
    // table leaves the stepper as it is.
    const auto* type = std::ranges::find(PRIVACY_TYPES, alliance.privacy);
    if (type != std::end(PRIVACY_TYPES)) typeStepper->SetValue(static_cast<int>(type - PRIVACY_TYPES));
    medalStepper->SetValue(alliance.ratingRequirement);
    languageLabel->SetText(alliance.language);
    SetCrest(alliance.crest);
}

void AllianceCreateController::SetCrest(int32_t crest) {
    m_crest = crest;
    Extensions::SetUISpriteNameUsingXmlId(crestSprite, Clan2::GetCrestSpriteId(crest));
}

void AllianceCreateController::OnCreateButton() {
    if (TrimBlanks(nameInput->Value()).empty()) return AllianceBanners::Refuse("alliance_invalid_name");
    // At a cost of 1000, a player with 700 gold lacks 300 and is offered that amount, while one
    // with 1200 gets -200 and goes straight on. A leader's changes cost nothing, so the amount
    // does not matter then.
    const int32_t missing = GlobalVars::CreateAllianceCost - Main::pm()->GetTotalStat(TagEnum::GOLD);
    if (IsLeader() || missing <= 0) return CreateAlliance();
    WinMgr::ShowResourceBuyPopup(missing, TagEnum::GOLD,
                                 [self = engine::Ref(this)] {
                                     if (self) self->CreateAlliance();
                                 },
                                 {"alliance", "create_alliance", 1});
}

Clan2 AllianceCreateController::ReadForm() const {
    Clan2 alliance;
    alliance.clanName = Cleaned(*nameInput, true);
    alliance.motto = Cleaned(*mottoInput, false);
    alliance.description = Cleaned(*descriptionInput, false);
    alliance.crest = m_crest;
    alliance.privacy = PRIVACY_TYPES[static_cast<size_t>(typeStepper->Value())];
    alliance.ratingRequirement = medalStepper->Value();
    alliance.language = languageLabel->Text();
    return alliance;
}

// The price is taken in the save that founds the alliance, and refunded if the server refuses.
void AllianceCreateController::CreateAlliance() {
    // s_founding is tested first, so that a tap during a founding does not take m_guard. Once
    // TryBegin() has succeeded, the guard stays held until OnAnswer ends it; a new early return
    // below this line would have to end it too.
    if (s_founding.IsHeld() || !m_guard.TryBegin()) return;
    Util::EnableButton(createButton, false);
    Clan2 alliance = ReadForm();
    if (IsLeader()) {
        // The form does not contain the id, and the server needs it to know which alliance to
        // change.
        alliance.clanId = Main::pm()->GetClanId2();
        return ServerHVMREST::UpdateAlliance(alliance, [self = engine::Ref(this)](const Clan2* changed) {
            if (self) self->OnAnswer(changed, false);
        });
    }
    GlobalVars::createdAlliance = 1;  // the message about the membership mentions it
    // Held before the payment, so that no second form can pay while this founding is pending. It
    // was seen to be free above, so the result is not needed.
    s_founding.TryHold();
    const JsonValue spend = RefusedPayments::Pay(TagEnum::GOLD, GlobalVars::CreateAllianceCost);
    Main::SavePlayerModelImmediate();
    ServerHVMREST::SaveNewAlliance(alliance, spend, [self = engine::Ref(this)](const Clan2* founded) {
        // The lock, the flag and the membership concern the whole game and are settled even if the
        // form no longer exists; only the display depends on self. The lock must be released
        // before OnAnswer, whose UpdateUI() reads it to enable the button.
        s_founding.Release();
        if (!founded) GlobalVars::createdAlliance = 0;
        if (founded && Main::pm()) Main::pm()->OnAllianceCreated(*founded);
        if (self) self->OnAnswer(founded, true);
    });
}

void AllianceCreateController::OnAnswer(const Clan2* alliance, bool wasFounded) {
    // Must come before UpdateUI(), which keeps the button disabled while the guard is under way.
    m_guard.End();
    if (!alliance) {  // what was typed stays
        // Enabled directly rather than through UpdateUI(), which would replace a leader's text
        // with the stored values.
        Util::EnableButton(createButton, true);
        return AllianceBanners::Refuse("alliance_cant_happen");
    }
    UpdateUI();
    PlayerModel& player = *Main::pm();
    // For a founded alliance the callback has already called OnAllianceCreated. A changed one has
    // no such step, so the player's copy of the record, name and crest is brought up to date here.
    if (!wasFounded) {
        player.am.SharedData = *alliance;
        player.SetAllianceNameAndCrest(alliance->clanName, alliance->crest);
        Analytics::AllianceEvent(*alliance);
        WorldWarMgr::SetDirty();
    }
    if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->SetAllianceDirty();
    // The form has to sit inside an AllianceWinController, which is redrawn before it switches to
    // the alliance's tab.
    auto& window = *Object().GetComponentInParent<AllianceWinController>();
    window.UpdateUI();
    window.OpenTab(AllianceWinController::Tab::Alliance);
}

}  // namespace game
