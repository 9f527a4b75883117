#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "app/MainTypes.h"

namespace game {

// A reminder that the device shows while nobody looks at the game.
struct LocalNotif {
    enum class Category { ResourceCollection, ResourceGeneration, Building, ArmyLoadout, Misc };  // the first wins

    std::string text;
    Category category{};
    double delay = 0;      // seconds from now
    std::string resource;  // what it is about: a kind's name or a word
};

// A source of reminders. It is asked when the player leaves the game or the city.
class LocalNotifSource {
  public:
    virtual std::vector<LocalNotif> onRetrieveNotif() const = 0;

  protected:
    ~LocalNotifSource() = default;
};

// Chooses the reminders when the game loses the focus: the most important one for each time of the configuration. All
// are withdrawn when the player comes back.
struct LocalNotifManager {
    // delay: seconds from now. resource: the name of the kind that it is about.
    static LocalNotif CreateLocalNotif(std::string_view messageId, LocalNotif::Category category, double delay,
                                       std::string resource);
    static LocalNotif CreateLocalNotifWithText(std::string text, LocalNotif::Category category, double delay,
                                               std::string resource);

    static void RegisterNotifSource(LocalNotifSource& source);  // once, however often it is called
    static void UnregisterNotifSource(LocalNotifSource& source);

    // Prepares the reminders from the city's state when the player leaves it for a battle or a visit.
    static void OnGameStateChanged(GamePlayState current, GamePlayState next);
    static void OnFocusChanged(bool hasFocus);
    static std::vector<LocalNotif> CreateNotifList();
};

}  // namespace game
