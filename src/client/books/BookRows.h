#pragma once

#include <map>
#include <string>

#include "config/tags/TagEnum.h"
#include "core/collections/Registry.h"

namespace client {

// The numbers that a row has noted at one look, by names without spaces. They are kept over a restart.
struct BookNotes {
    std::map<std::string, double> numbers;

    double& operator[](const std::string& name) { return numbers[name]; }
    double Get(const std::string& name) const {  // 0 when it wasn't noted
        const auto found = numbers.find(name);
        return found == numbers.end() ? 0 : found->second;
    }
};

// The factor by which rewards for work on the land may have grown. A new age and a better temple raise them even for
// work that has already begun.
inline double MostGrowth(const BookNotes& before, const BookNotes& now) {
    return now.Get("age") > before.Get("age") ? 2 : 1.05;
}

// The highest factor by which bonuses can raise the yield of hunting, gathering and mining (LandBooks.cpp).
double MostGatheringBonus();

// What wonders add to each harvest of a resource, as a fraction of it (WonderBooks.cpp).
double WondersShareOfHarvest(game::TagEnum resource);

// Collects the changes that the rows expect between two looks.
class BookLedger {
  public:
    // A change of GOLD, FOOD, OIL, GEMS or XP by `least` to `most`. A price is negative.
    virtual void Expect(game::TagEnum stat, double least, double most) = 0;
    void Expect(game::TagEnum stat, double change) { Expect(stat, change, change); }
    // A job that had `secondsLeft` at the last look is done. If it wasn't due, crowns have paid for the rest.
    virtual void ExpectFinished(double secondsLeft) = 0;
    // Something else doesn't add up.
    virtual void Object(const std::string& problem) = 0;

  protected:
    ~BookLedger() = default;
};

// One kind of price or source. A feature adds its rows by a table in a source file of its own in this folder, as
// TreatyBooks.cpp does. A row goes by the state of the game and by configured prices, not by what the game says it did.
struct BookRow {
    void (*note)(BookNotes& notes);
    void (*account)(const BookNotes& before, const BookNotes& now, BookLedger& ledger);
    void (*noteWhileAway)(BookNotes& last) = nullptr;  // adds to the last look's notes while the city isn't shown
    bool (*isPaying)() = nullptr;  // true while a payment is being sent; the goods come with the answer
};
using BookRows = game::Registry<BookRow>;

}  // namespace client
