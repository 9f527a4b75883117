#pragma once

#include <algorithm>
#include <vector>

#include "config/settings/CitySettings.h"

namespace game {

// One entry for each age, from 1 on. An age outside the table asks for the nearest one.
template <class Entry>
class AgeTable {
  public:
    AgeTable() : m_entries(static_cast<size_t>(std::max(GlobalVars::NUM_AGES, 1))), m_isSet(m_entries.size()) {}

    void Set(int age, Entry entry) {  // ages that the game doesn't have are skipped
        if (age < 1 || static_cast<size_t>(age) > m_entries.size()) return;
        m_entries[static_cast<size_t>(age) - 1] = std::move(entry);
        m_isSet[static_cast<size_t>(age) - 1] = true;
    }
    // An age without an entry becomes like the one before it.
    void FillGaps() {
        for (size_t i = 1; i < m_entries.size(); ++i)
            if (!m_isSet[i]) m_entries[i] = m_entries[i - 1];
    }
    const Entry& operator[](int age) const {
        return m_entries[static_cast<size_t>(std::clamp(age, 1, static_cast<int>(m_entries.size()))) - 1];
    }

  private:
    std::vector<Entry> m_entries;
    std::vector<bool> m_isSet;
};

}  // namespace game
