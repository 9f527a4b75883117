#pragma once

#include <functional>
#include <memory>
#include <string>

#include "config/bxml/BXmlNode.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

// A read-only map of configuration nodes by key. Each value is built from its node on first access and cached. Hold its
// pointer to use it beyond ClearCache.
template <class TKey, class TValue>
class DeferredConfigDictionary {
  public:
    using KeyLoader = std::function<TKey(const BXmlNode&)>;
    using ValueLoader = std::function<std::shared_ptr<const TValue>(const BXmlNode&)>;

    // If several nodes have the same key, the last one counts.
    DeferredConfigDictionary(const BXmlNodeIterator& source, const KeyLoader& keyLoader, ValueLoader valueLoader)
        : mValueLoader(std::move(valueLoader)) {
        for (const BXmlNode& node : source) mNodes.Set(keyLoader(node), node);
    }

    // Fails for a key that no node has; TryGetValue gives nothing then.
    std::shared_ptr<const TValue> At(KeyView<TKey> key) {
        if (!ContainsKey(key)) ThrowKeyNotFound(DescribeKey(key));
        return TryGetValue(key);
    }
    std::shared_ptr<const TValue> TryGetValue(KeyView<TKey> key) {
        if (const auto* built = mCache.Find(key)) return *built;
        const BXmlNode* node = mNodes.Find(key);
        if (!node) return nullptr;
        // Cached only once it is built, because the loader may throw, or look up other keys.
        std::shared_ptr<const TValue> value = mValueLoader(*node);
        mCache.Set(TKey(key), value);
        return value;
    }
    bool ContainsKey(KeyView<TKey> key) const { return mNodes.ContainsKey(key); }

    int32_t Count() const { return mNodes.Count(); }
    int32_t BackedCount() const { return mNodes.Count(); }
    int32_t CachedCount() const { return mCache.Count(); }  // of the values built so far
    // All keys, whether their values are built or not.
    auto Keys_UNKNOWN_MEMORY_RESIDENCY() const { return mNodes.Keys(); }

    void ClearCache() { mCache.Clear(); }
    void Clear() {
        mCache.Clear();
        mNodes.Clear();
    }

  private:
    SmallerDictionary<TKey, std::shared_ptr<const TValue>> mCache;
    SmallerDictionary<TKey, BXmlNode> mNodes;
    ValueLoader mValueLoader;
};

}  // namespace game
