#include "progression/collections/CoalitionData.h"

#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"

namespace game {

void CoalitionData::LoadData(const JsonValue& data) {
    m_maxActiveCoalitions = data["maxActiveCoalitions"].ToInt(m_maxActiveCoalitions);
    m_activeCoalitions.Clear();
    for (const auto& [key, coalition] : data["activeCoalitions"].Entries()) {
        const TagEnum kind = Tag::GetTagFromString(coalition["coalitionName"].ToText());
        if (kind != TagEnum::NULL_TAG) m_activeCoalitions.Set(kind, coalition["coalitionLevel"].ToInt());
    }
}

}  // namespace game
