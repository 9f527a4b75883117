/*
 * Turns a text id into a localized message on the screen, plain or, for a refusal, in the error
 * colour, so that windows need not build the markup.
 */
#pragma once

#include "content/texts/MiscMessageMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"

namespace game::AllianceBanners {

template <class... Args>
void Say(const char* textId, const Args&... args) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(textId, args...));
}

inline void Refuse(const char* textId) {
    GlobalMessage::Add(Extensions::Colorized(MiscMessageMgr::GetWithLoc(textId), UIMarkup::errorColor));
}

}  // namespace game::AllianceBanners
