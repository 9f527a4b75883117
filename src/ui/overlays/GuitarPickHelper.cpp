/*
 * Shows, hides and answers taps on one icon over an entity, using the command and sprite from that
 * entity's configuration. Showing attaches a pick on demand, and later steps reach it through an
 * ownership check, since picks are pooled and can pass to another entity. A hide flag blocks
 * showing while it is set. A tap sends the configured command first and then hides the icon.
 */
#include "ui/overlays/GuitarPickHelper.h"

#include "config/bxml/UtilBXml.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

GuitarPickHelperConfig::GuitarPickHelperConfig(const BXmlNode& node)
    : Action(Util::BXmlEnum(node, "action", CommandManager::CommandType::NONE)),
      Sprite(Util::BXmlString(node, "sprite", "")),
      DismissOnEntitySelect(Util::BXmlBool(node, "dismissOnEntitySelect", false)) {}

const GuitarPickHelperConfig& GuitarPickHelper::Config() const {
    return *ec.c->guitarPickHelperConfig;
}

GuitarPickControllerV2* GuitarPickHelper::OwnPick() const {
    // Holding a reference is not enough: a pick that went back to its pool no longer answers to
    // this entity.
    return m_guitarPick && m_guitarPick->IsOf(ec) ? m_guitarPick.Get() : nullptr;
}

void GuitarPickHelper::EnsureGuitarPick() {
    if (!OwnPick()) m_guitarPick = Util::AttachGuitarpickV2ToGameObject(ec, Config().Action, Config().Sprite);
}

void GuitarPickHelper::ShowGuitarPick(bool enabled) {
    // Clearing the flag does not bring the pick back; that takes another call to this method.
    if (m_hideGuitarPick) return;
    EnsureGuitarPick();
    GuitarPickControllerV2* pick = OwnPick();
    if (!pick) return;
    Util::EnableGameObject(&pick->Object());
    enabled ? pick->ShowEnabledBackground() : pick->ShowDisabledBackground();
}

void GuitarPickHelper::HideGuitarPick() {
    GuitarPickControllerV2* pick = OwnPick();
    if (!pick) return;
    Util::DisableGameObject(&pick->Object());
    ec.CheckSpeedUpGuitarPick();
}

void GuitarPickHelper::SetHideGuitarPick(bool hide) {
    m_hideGuitarPick = hide;
    if (hide) HideGuitarPick();
}

void GuitarPickHelper::Select() {
    if (Config().DismissOnEntitySelect) HideGuitarPick();
}

void GuitarPickHelper::ClickGuitarPick() {
    CommandManager::Instance().SendCommandImmediate(Config().Action, &ec);
    HideGuitarPick();
}

REGISTER_HELPER(GuitarPickHelper, GuitarPickHelperConfig);

}  // namespace game
