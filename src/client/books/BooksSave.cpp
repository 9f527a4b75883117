#include <fstream>
#include <utility>

#include "client/books/Books.h"

// The last page is kept over a new start.
namespace client {

void Books::Save(const std::string& file) const {
    std::ofstream out(file);
    if (!m_last) return;
    out.precision(17);
    out << m_last->time << ' ' << m_last->crowns << ' ' << m_last->experience;
    for (size_t i = 0; i < RESOURCES; ++i) out << ' ' << m_last->totals[i] << ' ' << m_last->room[i];
    out << ' ' << m_last->notes.numbers.size();
    for (const auto& [name, number] : m_last->notes.numbers) out << ' ' << name << ' ' << number;
    for (const auto& [id, e] : m_last->entries)
        out << '\n'
            << id << ' ' << e.kind << ' ' << e.level << ' ' << e.waits << ' ' << e.makes << ' ' << e.gathers << ' '
            << e.gives << ' ' << e.job << ' ' << e.timeLeft << ' ' << e.refund << ' ' << e.source << ' '
            << e.refundSource << ' ' << e.regrows;
}

void Books::Load(const std::string& file) {
    std::ifstream in(file);
    Page page;
    if (!(in >> page.time >> page.crowns >> page.experience)) return;
    for (size_t i = 0; i < RESOURCES; ++i) in >> page.totals[i] >> page.room[i];
    size_t notes = 0;
    in >> notes;
    for (std::string name; notes > 0 && in >> name; --notes) in >> page.notes[name];
    Entry e;
    for (int id = 0; in >> id >> e.kind >> e.level >> e.waits >> e.makes >> e.gathers >> e.gives >> e.job >>
                     e.timeLeft >> e.refund >> e.source >> e.refundSource >> e.regrows;)
        page.entries.emplace(id, e);
    m_last = std::move(page);
}

}  // namespace client
