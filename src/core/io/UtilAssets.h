#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "core/ApplicationHooks.h"
#include "engine/Assets.h"

namespace game::Util {

// Loads an asset from the downloaded bundles, unless they are switched off, or else from the built-in ones. Returns
// null when neither has one of that type. `extension` isn't used: it only documents the call.
template <class T>
std::shared_ptr<T> LoadResourceAndCacheBundle(std::string_view path, std::string_view extension = {}) {
    std::string assetName;
    if (engine::AssetSource* bundle = Application().FindBundle(path, assetName)) {
        if (std::shared_ptr<T> asset = bundle->Load<T>(assetName)) return asset;
    }
    return engine::Assets::Load<T>(path);
}

}  // namespace game::Util
