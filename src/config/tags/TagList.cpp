/*
 * Changes the ordered list and the bit set together, so that Contains can answer from one bit.
 */
#include "config/tags/TagList.h"

#include <algorithm>

namespace game {

void TagList::Add(TagEnum tag) {
    // Throws for a value from TAG_COUNT up, before the list has changed.
    m_held.set(static_cast<size_t>(tag));
    m_tags.push_back(tag);
}

bool TagList::Remove(TagEnum tag) {
    const auto first = std::find(m_tags.begin(), m_tags.end(), tag);
    if (first == m_tags.end()) return false;
    const auto next = m_tags.erase(first);
    // A tag may stand there twice: removing A from A, B, A leaves B, A, and the bit stays set.
    // Searching from the gap is enough, since the first occurrence was the one erased.
    m_held.set(static_cast<size_t>(tag), std::find(next, m_tags.end(), tag) != m_tags.end());
    return true;
}

}  // namespace game
