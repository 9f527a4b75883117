/*
 * Wraps a hashtable in one that takes the host's lock around changes, cloning and the making of
 * key and value views, and passes lookups, counting, CopyTo and enumeration straight on. The lock
 * belongs to the table that SyncRoot gives, so wrappers around the same host share it. Entries
 * stay in the host; the methods here do not use the table this class inherits.
 */
#include "core/collections/SmallerHashtable.h"

namespace game {

// Serialises changes to the host, and the taking of views and copies. Readers take no lock.
class SyncHashtable final : public SmallerHashtable {
  public:
    explicit SyncHashtable(SmallerHashtable& host) : host(&host) {}
    explicit SyncHashtable(std::unique_ptr<SmallerHashtable> host) : host(host.get()), m_owned(std::move(host)) {}

    void Add(const Object& key, const Object& value) override {
        const std::lock_guard guard(Lock());
        host->Add(key, value);
    }
    void Clear() override {
        const std::lock_guard guard(Lock());
        host->Clear();
    }
    std::unique_ptr<SmallerHashtable> Clone() const override {
        const std::lock_guard guard(Lock());
        // The new wrapper owns the host's clone and locks through that clone's SyncRoot, not
        // through this host's.
        return std::make_unique<SyncHashtable>(host->Clone());
    }
    void Remove(const Object& key) override {
        const std::lock_guard guard(Lock());
        host->Remove(key);
    }
    void Set(const Object& key, const Object& value) override {
        const std::lock_guard guard(Lock());
        host->Set(key, value);
    }
    View Keys() const override {
        const std::lock_guard guard(Lock());
        return host->Keys();
    }
    View Values() const override {
        const std::lock_guard guard(Lock());
        return host->Values();
    }
    bool Contains(const Object& key) const override { return host->Contains(key); }
    bool ContainsKey(const Object& key) const override { return host->ContainsKey(key); }
    bool ContainsValue(const Object& value) const override { return host->ContainsValue(value); }
    void CopyTo(std::span<Entry> array, int32_t arrayIndex) const override { host->CopyTo(array, arrayIndex); }
    Enumerator GetEnumerator() const override { return host->GetEnumerator(); }
    void GetObjectData(Snapshot& info) const override { info.Set("ParentTable", Object(host)); }
    int32_t Count() const override { return host->Count(); }
    bool IsSynchronized() const override { return true; }
    const SmallerHashtable& SyncRoot() const override { return host->SyncRoot(); }
    Object Get(const Object& key) const override { return host->Get(key); }

  private:
    // The mutex is recursive, so that a host which is itself a SyncHashtable can take the same
    // lock again on this thread.
    std::recursive_mutex& Lock() const { return host->SyncRoot().m_lock; }
    // Declared before m_owned, because members are initialised in this order: get() must run
    // before the pointer is moved away.
    SmallerHashtable* host;
    std::unique_ptr<SmallerHashtable> m_owned;  // a clone's host
};

// The wrapper only refers to the table, which must outlive it.
std::unique_ptr<SmallerHashtable> SmallerHashtable::Synchronized(SmallerHashtable& table) {
    return std::make_unique<SyncHashtable>(table);
}

}  // namespace game
