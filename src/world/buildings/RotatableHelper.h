#pragma once

#include <span>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "world/entity/EntityHelper.h"

namespace game {

class RotatableConfig {};  // a marker

// An entity that can face four ways: n, e, s or w, in each layout of the base its own. A turn is tried out like a move:
// it stays when the entity is released at a good place.
class RotatableHelper : public EntityHelper {
  public:
    static constexpr TagEnum ORIENTATION_ORDERING[] = {TagEnum::n, TagEnum::e, TagEnum::s, TagEnum::w};

    explicit RotatableHelper(EntityController& entity);

    void Reset() override;
    TagEnum GetOrientation() const { return GetLayoutOrientation(); }
    void SetOrientation(TagEnum orientation) { SetLayoutOrientation(orientation); }
    TagEnum GetLayoutOrientation() const;  // in the active layout; e unless it was turned
    void SetLayoutOrientation(TagEnum orientation);
    TagEnum GetLayout(int index) const;  // the stored value in the current set of layouts (city or world war)
    void CopyOrientation(int fromIndex, int toIndex, bool fromIsWorldWar, bool toIsWorldWar);

    void Rotate();
    void Unselect() override { m_isRotating = false; }
    void MoveSelectionBack();  // the entity returns to where it stood, and faces as it did
    // Cells of the footprint, as they lie with the present facing.
    std::vector<engine::Vector2> RotateCoordinates(const std::vector<engine::Vector2>& cells) const;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;

    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

  private:
    using Layouts = std::vector<TagEnum>;  // NULL_TAG: never set
    Layouts& LayoutsInForce() const;
    int GetActiveSlot() const;

    mutable Layouts m_layouts, m_worldWarLayouts;
    TagEnum m_previousOrientation = TagEnum::NULL_TAG;
    bool m_isRotating = false;
};

}  // namespace game
