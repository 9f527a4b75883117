#include "engine/ui/Atlas.h"

#include <map>
#include <vector>

namespace engine {

const SpriteFrame* Atlas::Find(std::string_view frame) const {
    const int id = sprites ? sprites->FindFrame(frame) : -1;
    return id < 0 ? nullptr : &sprites->Frame(id);
}

namespace {
struct AtlasShelf {
    std::vector<AtlasPtr> atlases;  // in the order in which they came
    std::function<AtlasPtr(const std::string&)> loader;
    std::map<std::string, TextSymbol, std::less<>> symbols;
};
AtlasShelf& TheAtlasShelf() {
    static auto* shelf = new AtlasShelf;
    return *shelf;
}
}  // namespace

void Atlases::Add(AtlasPtr atlas) {
    auto& atlases = TheAtlasShelf().atlases;
    std::erase_if(atlases, [&atlas](const AtlasPtr& other) { return other->name == atlas->name; });
    atlases.push_back(std::move(atlas));
}

AtlasPtr Atlases::Find(std::string_view name) {
    auto& shelf = TheAtlasShelf();
    for (const AtlasPtr& atlas : shelf.atlases) {
        if (atlas->name == name) return atlas;
    }
    AtlasPtr loaded = shelf.loader ? shelf.loader(std::string(name)) : nullptr;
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
    TheAtlasShelf().atlases.clear();
    TheAtlasShelf().symbols.clear();
}

void RegisterTextSymbol(std::string name, TextSymbol symbol) {
    TheAtlasShelf().symbols[std::move(name)] = std::move(symbol);
}

const TextSymbol* FindTextSymbol(std::string_view name) {
    const auto found = TheAtlasShelf().symbols.find(name);
    return found == TheAtlasShelf().symbols.end() ? nullptr : &found->second;
}

}  // namespace engine
