/*
 * Finds or adds the text in one set that is never freed and whose nodes don't move, so equal texts
 * share one address and compare by pointer.
 */
#include "core/text/InternedText.h"

#include <set>

namespace game {

InternedText::InternedText(std::string_view text) {
    static auto* all = new std::set<std::string, std::less<>>;
    const auto known = all->find(text);
    m_text = &*(known != all->end() ? known : all->emplace(text).first);
}

}  // namespace game
