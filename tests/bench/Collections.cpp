// SmallerDictionary beside std::unordered_map and absl::flat_hash_map: the same keys, the same work, one run.
#include <absl/container/flat_hash_map.h>
#include <benchmark/benchmark.h>

#include <random>
#include <unordered_map>

#include "core/collections/SmallerDictionary.h"
#include "support/Race.h"

namespace game::test {
namespace {

template <class Key>
Key MakeKey(uint32_t number) {
    if constexpr (std::is_same_v<Key, std::string>)
        return "unit_" + std::to_string(number);
    else
        return static_cast<Key>(number);
}

template <class Key>
struct Keys {
    std::vector<Key> present, shuffled, absent;

    explicit Keys(int count) {
        std::mt19937 random(static_cast<uint32_t>(count));
        std::unordered_map<uint32_t, bool> seen;
        while (present.size() < static_cast<size_t>(count) || absent.size() < static_cast<size_t>(count)) {
            const uint32_t number = random() >> 1;
            if (!seen.emplace(number, true).second) continue;
            (present.size() < static_cast<size_t>(count) ? present : absent).push_back(MakeKey<Key>(number));
        }
        shuffled = present;
        std::shuffle(shuffled.begin(), shuffled.end(), random);
    }
};

// The three maps under one set of names.
template <class Key>
struct Ours {
    using Map = SmallerDictionary<Key, int>;
    static void Insert(Map& map, const Key& key, int value) { map.Set(key, value); }
    static const int* Find(const Map& map, const Key& key) { return map.Find(key); }
};
template <class StandardMap>
struct Theirs {
    using Map = StandardMap;
    using Key = typename Map::key_type;
    static void Insert(Map& map, const Key& key, int value) { map[key] = value; }
    static const int* Find(const Map& map, const Key& key) {
        const auto found = map.find(key);
        return found == map.end() ? nullptr : &found->second;
    }
};

template <class Kind, class Key>
class Contestant {
  public:
    explicit Contestant(const Keys<Key>& keys) : m_keys(keys) { Fill(m_map); }

    // From empty. Few maps live at a time, so that small ones stay in the cache; destroying them doesn't count.
    double Insert(int repeat) const {
        double seconds = 0;
        for (int done = 0; done < repeat; done += MAPS_AT_A_TIME) {
            std::vector<typename Kind::Map> maps(static_cast<size_t>(std::min(MAPS_AT_A_TIME, repeat - done)));
            seconds += Race::Time([&] {
                for (auto& map : maps) Fill(map);
            });
        }
        return seconds;
    }
    double Find(const std::vector<Key>& keys, int repeat) const {
        return Race::Time([&] {
            int64_t sum = 0;
            for (int i = 0; i < repeat; ++i)
                for (const Key& key : keys)
                    if (const int* value = Kind::Find(m_map, key)) sum += *value;
            benchmark::DoNotOptimize(sum);
        });
    }
    double Walk(int repeat) const {
        return Race::Time([&] {
            for (int i = 0; i < repeat; ++i) {
                int64_t sum = 0;
                for (auto& [key, value] : m_map) sum += value;
                benchmark::DoNotOptimize(sum);
            }
        });
    }

  private:
    static constexpr int MAPS_AT_A_TIME = 10;
    void Fill(typename Kind::Map& map) const {
        int value = 0;
        for (const Key& key : m_keys.present) Kind::Insert(map, key, ++value);
    }
    const Keys<Key>& m_keys;
    typename Kind::Map m_map;
};

template <class Key>
void Compare(const char* kind, int count) {
    const Keys<Key> keys(count);
    const Contestant<Ours<Key>, Key> ours(keys);
    const Contestant<Theirs<std::unordered_map<Key, int>>, Key> standard(keys);
    const Contestant<Theirs<absl::flat_hash_map<Key, int>>, Key> flat(keys);
    const int repeat = std::max(1, 200000 / count);
    const Race race(count > 100000 ? 5 : 15);
    const auto report = [&](const char* work, auto run) {
        const std::vector<double> seconds =
            race.Run([&] { return run(ours); }, [&] { return run(standard); }, [&] { return run(flat); });
        std::printf("%-8s %8d  %-8s %8.2f ns   unordered_map %6.2f x   flat_hash_map %6.2f x\n", kind, count, work,
                    seconds[0] * 1e9 / repeat / count, seconds[1] / seconds[0], seconds[2] / seconds[0]);
    };
    report("look-up", [&](const auto& map) { return map.Find(keys.shuffled, repeat); });
    report("miss", [&](const auto& map) { return map.Find(keys.absent, repeat); });
    report("insert", [&](const auto& map) { return map.Insert(repeat); });
    report("walk", [&](const auto& map) { return map.Walk(repeat); });
}

}  // namespace
}  // namespace game::test

int main() {
    std::printf("Time of SmallerDictionary for each entry, and how many times longer the others take\n");
    // A map grows when its 99th entry comes: 100 entries have just paid for room that 200 make use of.
    for (const int count : {100, 200, 50000, 1000000}) game::test::Compare<int>("integer", count);
    for (const int count : {100, 200, 50000, 1000000}) game::test::Compare<std::string>("text", count);
}
