#pragma once

#include "client/books/BookRows.h"

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string>

namespace game {
class EntityController;
struct DeltaConfig;
}  // namespace game

namespace client {

// Keeps accounts of the city from outside, for scenarios: whatever changes a total from one look to the next has to be
// a known price, harvest, refund or purchase with crowns, and each level has to have been paid for. It goes by what
// stands in the city and by the configured prices, not by what the game says it did.
class Books {
  public:
    // Returns what doesn't add up since the last look. Returns nothing at the first look, and while no city is shown.
    std::optional<std::string> Check();

    // Stores the last look, so that the city can be checked against it after a restart. If something doesn't add up,
    // FILE.before contains the look before.
    void Save(const std::string& file) const;
    void Load(const std::string& file);

  private:
    static constexpr size_t RESOURCES = 3;  // gold, food, oil

    enum { NONE, RUNS, READY };  // READY: paid, and ends with the next step or when the player confirms it
    struct Entry {
        int kind = 0, level = 0;
        int waits = 0;                       // made, and not yet collected
        int holds = 0;                       // at most
        double makes = 0;                    // in a second
        int gathers = 0;                     // 1 while citizens gather there
        int gives = 0;                       // when they are done
        int regrows = 0;                     // 1 while it grows again
        int job = NONE;                      // the next level
        double timeLeft = 0;                 // seconds, of any of these
        int refund = 0;                      // for giving the level up now
        int source = -1, refundSource = -1;  // the resources
    };
    struct Page {
        double time = 0;
        std::array<int64_t, RESOURCES> totals{}, room{};
        int64_t crowns = 0, experience = 0;
        BookNotes notes;
        std::map<int, Entry> entries;  // by unique id
    };
    // The least and the most that a total may have gained.
    struct Span {
        double least = 0, most = 0;
        void Add(double atLeast, double atMost) { least += atLeast, most += atMost; }
    };
    struct Changes final : BookLedger {
        using BookLedger::Expect;
        void Expect(game::TagEnum stat, double least, double most) override;
        void ExpectFinished(double secondsLeft) override;
        void Object(const std::string& what) override { problem += what + "; "; }

        std::array<Span, RESOURCES> resources;
        Span crownsSpent, experience;
        double elapsed = 0, mostGrowth = 1, shareOfTimeSaved = 0;
        bool wasRaided = false, usedManuals = false;
        bool usedSpeedUps = false;  // which may have ended a job
        std::string problem, paid;
    };

    bool IsTooEarly() const;
    static bool IsPaying();
    static std::optional<Page> Look();
    static void Write(const Page& page, const std::string& file);
    static Entry Describe(const game::EntityController& entity);
    static void Pay(int kind, int level, int copies, Changes& changes);
    static void AddNew(const Entry& entry, int copies, Changes& changes);
    static void AddHarvest(const Entry& before, const Entry& now, Changes& changes);
    static void AddLevels(const Entry& before, const Entry& now, Changes& changes);
    static void CheckGrowth(const Entry& before, const Entry& now, Changes& changes);
    static void AddRefund(const Entry& before, Changes& changes);
    static void AddRebate(const game::DeltaConfig& price, Changes& changes);
    static void CompareTotals(const Page& before, const Page& now, Changes& changes);

    std::optional<Page> m_last, m_disputed;
    bool m_hasNews = false;
};

}  // namespace client
