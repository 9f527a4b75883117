/*
 * Appends each exchange as one line of JSON and flushes it at once, so that the line doesn't wait
 * in the stream's buffer.
 */
#include "ExchangeLog.h"

#include <stdexcept>

namespace gameserver {

ExchangeLog::ExchangeLog(const std::string& file) {
    if (file.empty()) return;
    m_file.open(file, std::ios::app | std::ios::binary);
    if (!m_file) throw std::runtime_error(file + " can't be written");
}

void ExchangeLog::Add(const Route& route, const Call& call, const std::string& request, const std::string& answer) {
    const JsonValue head = JsonValue::MakeMap({{"route", route.path},
                                               {"player", call.player},
                                               {"time", call.now},
                                               {"request", request},
                                               {"body", call.body}});
    std::string line = ToJson(head);
    // The answer is JSON text already, so it is spliced in unparsed: {"a":1} loses its last brace
    // and becomes {"a":1,"answer":...}.
    line.pop_back();
    m_file << line << ",\"answer\":" << answer << "}\n" << std::flush;
}

}  // namespace gameserver
