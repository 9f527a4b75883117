#pragma once

#include <string>
#include <string_view>

#include "core/collections/Registry.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

using DeepLinkParameters = SmallerDictionary<std::string, std::string>;

// What a link of one type opens. A feature registers its own, in its own source file:
//
//     static const DeepLinkActions MUSEUM_LINK = {{"museum", [](const DeepLinkParameters&) { OpenMuseumOrSayWhyNot();
//     }}};
struct DeepLinkAction {
    const char* type;
    void (*DoAction)(const DeepLinkParameters& parameters);
    bool (*CanPerformAction)(const DeepLinkParameters& parameters) = nullptr;  // while it can't, the link waits
};
using DeepLinkActions = Registry<DeepLinkAction>;

// Links that open a place in the game: ".../type=promo&promoType=sale&id=abc". One waits until the player is at home.
struct DeepLinkHandler {
    static void Open(const std::string& url);  // from the device, or from a mail
    static bool HasDeepLinkAction();
    static void ProcessDeepLink();  // if the game is ready for the one that waits
    static void Update();           // each frame: one that came too early opens as soon as the player is at home
    static void SendAnalytic();

    static void Reset();  // a soft reset begins: the link waits
    static void OnSoftResetComplete();

    static DeepLinkParameters GetParams(std::string_view url);
};

}  // namespace game
