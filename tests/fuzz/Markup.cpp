// Texts as a server or a player may send them: they can be read as markup, and escaped they show as they are.
#include "engine/ui/Markup.h"

#include <cstdint>
#include <cstdlib>

#include "engine/ui/Atlas.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace engine;
    static const bool s_ready = (RegisterTextSymbol("coin", {}), true);
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    const MarkedText marked = ParseMarkup(text);
    if (!s_ready || marked.text.size() > 3 * size) std::abort();
    for (uint32_t i = 0; i < marked.text.size(); ++i) marked.SpanAt(i);
    for (const auto& symbol : marked.symbols) {
        if (symbol.at >= marked.text.size() || !marked.SymbolAt(symbol.at)) std::abort();
    }
    const MarkedText escaped = ParseMarkup("[b]" + EscapeMarkup(text) + "[/b]");
    if (escaped.text != text || !escaped.symbols.empty()) std::abort();
    return 0;
}
