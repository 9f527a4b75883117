/*
 * A scoped object notes the stream position and the clock when it is made; its destructor turns
 * the differences into a record in the output list, which must outlive it.
 */
#include "config/bxml/BXmlStats.h"

#include <ostream>

#include "config/bxml/BXmlHelper.h"
#include "core/text/TextFormat.h"

namespace game {

std::string BXmlStat::ToString() const {
    // The shift rounds down: 2047 bytes are shown as 1KB.
    return TextFormat::Format("{0}: {1:N0}ms, {2:N0}KB", title, elapsedTime * 1000, elapsedMemory >> 10);
}

std::string BXmlStats::ToString() const {
    return BXmlHelper::ToStringEnumerable(stats);
}

BXmlScopedStat::BXmlScopedStat(BXmlStats& output, std::string title, std::ostream& stream)
    : output(output),
      title(std::move(title)),
      stream(stream),
      startMemory(stream.tellp()),
      m_start(std::chrono::steady_clock::now()) {}

BXmlScopedStat::~BXmlScopedStat() {
    const std::chrono::duration<double> elapsed = std::chrono::steady_clock::now() - m_start;
    output.AddStat({title, elapsed.count(), static_cast<int64_t>(stream.tellp()) - startMemory});
}

}  // namespace game
