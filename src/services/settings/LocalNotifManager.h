#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "app/MainTypes.h"
#include "engine/Pending.h"

namespace game {

// A reminder that the device shows while the game is closed.
struct LocalNotif {
    enum class Category { ResourceCollection, ResourceGeneration, Building, ArmyLoadout, Misc };

    std::string text;
    Category category{};
    double delay = 0;      // seconds from now
    std::string resource;  // whose picture it shows: a kind's name
};

// A source of reminders. It is asked when the game goes to the background.
class LocalNotifSource {
  public:
    virtual std::vector<LocalNotif> onRetrieveNotif() const = 0;

  protected:
    ~LocalNotifSource() = default;
};

struct LocalNotifManager {
    // delay: seconds from now. resource: the name of the kind whose picture it shows.
    static LocalNotif CreateLocalNotif(std::string_view messageId, LocalNotif::Category category, double delay,
                                       std::string resource);
    static LocalNotif CreateLocalNotifWithText(std::string text, LocalNotif::Category category, double delay,
                                               std::string resource);

    PENDING("reminders: what is due while the player is away");
    static void OnGameStateChanged(GamePlayState, GamePlayState) {}
    static void RegisterNotifSource(LocalNotifSource&) {}  // once, however often it is called
    static void UnregisterNotifSource(LocalNotifSource&) {}
};

}  // namespace game
