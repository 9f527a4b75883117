#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "core/ApplicationHooks.h"
#include "engine/Assets.h"

namespace game::Util {

// From the downloaded bundles, unless they are switched off, else from what is built in. Nothing when neither has an
// asset of the kind. The name tells enough: the extension is for the reader.
template <class T>
std::shared_ptr<T> LoadResourceAndCacheBundle(std::string_view path, std::string_view extension = {}) {
    std::string assetName;
    if (engine::AssetSource* bundle = Application().FindBundle(path, assetName)) {
        if (std::shared_ptr<T> asset = bundle->Load<T>(assetName)) return asset;
    }
    return engine::Assets::Load<T>(path);
}

}  // namespace game::Util
