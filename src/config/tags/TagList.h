#pragma once

#include <bitset>
#include <initializer_list>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

// Tags in their order, a tag perhaps more than once. Whether a tag is among them is one bit.
class TagList {
  public:
    TagList() = default;
    TagList(std::initializer_list<TagEnum> tags) {
        for (TagEnum tag : tags) Add(tag);
    }

    bool Contains(TagEnum tag) const {
        return static_cast<size_t>(tag) < TAG_COUNT && m_held[static_cast<size_t>(tag)];
    }
    size_t Count() const { return m_tags.size(); }
    TagEnum operator[](size_t index) const { return m_tags[index]; }
    auto begin() const { return m_tags.begin(); }
    auto end() const { return m_tags.end(); }

    void Reserve(size_t count) { m_tags.reserve(count); }
    void Add(TagEnum tag);
    // Takes out the first occurrence; false when there is none.
    bool Remove(TagEnum tag);

    friend bool operator==(const TagList& a, const TagList& b) { return a.m_tags == b.m_tags; }

  private:
    std::vector<TagEnum> m_tags;
    std::bitset<TAG_COUNT> m_held;
};

}  // namespace game
