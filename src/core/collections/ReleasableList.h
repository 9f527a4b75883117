#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace game {

// A list together with the action that hands it back to whoever made it. The list isn't cleared here: its pool does.
template <class T>
class ReleasableList {
  public:
    using ReleaseAction = std::function<void(ReleasableList&)>;
    ReleasableList(std::vector<T> list, ReleaseAction releaseAction)
        : List(std::move(list)), mReleaseAction(std::move(releaseAction)) {}

    std::vector<T> List;
    void Release() { mReleaseAction(*this); }

  private:
    ReleaseAction mReleaseAction;
};

// The result of a query: releases the list at the end of the scope that received it.
//
//     const auto units = grid.GetUnitsInArea(...);
//     for (const auto& unit : units->List) ...
template <class T>
class ReleasableListScope {
  public:
    explicit ReleasableListScope(std::shared_ptr<ReleasableList<T>> list) : m_list(std::move(list)) {}
    ReleasableListScope(ReleasableListScope&&) noexcept = default;
    ReleasableListScope& operator=(ReleasableListScope&& other) noexcept {
        Release();
        m_list = std::move(other.m_list);
        return *this;
    }
    ~ReleasableListScope() { Release(); }
    void Release() {
        if (const auto list = std::exchange(m_list, nullptr)) list->Release();
    }
    ReleasableList<T>& operator*() const { return *m_list; }
    ReleasableList<T>* operator->() const { return m_list.get(); }

  private:
    std::shared_ptr<ReleasableList<T>> m_list;
};

}  // namespace game
