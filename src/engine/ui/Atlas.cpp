/*
 * Keeps one shelf for the whole program with atlases, frame aliases, text symbols and a loader,
 * and answers lookups by name. An atlas is looked for on the shelf first, then asked of the
 * loader, whose result stays on the shelf. A picture is searched through the atlases in the order
 * of adding, and its alias counts where an atlas has no frame of that very name.
 */
#include "engine/ui/Atlas.h"

#include <map>
#include <vector>

namespace engine {

namespace {
struct AtlasShelf {
    std::vector<AtlasPtr> atlases;  // in the order in which they came
    std::function<AtlasPtr(const std::string&)> loader;
    std::map<std::string, TextSymbol, std::less<>> symbols;
    std::map<std::string, std::string, std::less<>> aliases;
};
AtlasShelf& TheAtlasShelf() {
    // Allocated once and not deleted, so that it still exists while other static objects are
    // destroyed at exit.
    static auto* shelf = new AtlasShelf;
    return *shelf;
}
}  // namespace

const SpriteFrame* Atlas::Find(std::string_view frame) const {
    if (!sprites) return nullptr;
    int id = sprites->FindFrame(frame);
    if (id < 0) {
        const auto& aliases = TheAtlasShelf().aliases;
        const auto alias = aliases.find(frame);
        // One step only: an alias that points to another alias isn't followed.
        if (alias != aliases.end()) id = sprites->FindFrame(alias->second);
    }
    return id < 0 ? nullptr : &sprites->Frame(id);
}

void Atlases::AddAlias(std::string name, std::string frame) {
    TheAtlasShelf().aliases[std::move(name)] = std::move(frame);
}

void Atlases::Add(AtlasPtr atlas) {
    auto& atlases = TheAtlasShelf().atlases;
    // A newcomer replaces its namesake and goes to the end, which can change the atlas that
    // WithSprite picks.
    std::erase_if(atlases, [&atlas](const AtlasPtr& other) { return other->name == atlas->name; });
    atlases.push_back(std::move(atlas));
}

AtlasPtr Atlases::Loaded(std::string_view name) {
    for (const AtlasPtr& atlas : TheAtlasShelf().atlases) {
        if (atlas->name == name) return atlas;
    }
    return nullptr;
}

AtlasPtr Atlases::Find(std::string_view name) {
    if (AtlasPtr known = Loaded(name)) return known;
    const auto& loader = TheAtlasShelf().loader;
    AtlasPtr loaded = loader ? loader(std::string(name)) : nullptr;
    // A failed load isn't remembered, so the next call asks the loader again.
    if (loaded) Add(loaded);
    return loaded;
}

AtlasPtr Atlases::WithSprite(std::string_view frame) {
    for (const AtlasPtr& atlas : TheAtlasShelf().atlases) {
        if (atlas->Find(frame)) return atlas;
    }
    return nullptr;
}

void Atlases::SetLoader(std::function<AtlasPtr(const std::string&)> loader) {
    TheAtlasShelf().loader = std::move(loader);
}

void Atlases::Clear() {
    // Aliases, symbols and the loader stay, so Find can load atlases again afterwards.
    TheAtlasShelf().atlases.clear();
}

void RegisterTextSymbol(std::string name, TextSymbol symbol) {
    TheAtlasShelf().symbols[std::move(name)] = std::move(symbol);
}

const TextSymbol* FindTextSymbol(std::string_view name) {
    const auto found = TheAtlasShelf().symbols.find(name);
    // Points into the map: registering other symbols leaves it valid, registering the same name
    // changes what it shows.
    return found == TheAtlasShelf().symbols.end() ? nullptr : &found->second;
}

}  // namespace engine
