#pragma once

#include <string>
#include <string_view>

#include "engine/graphics/Drawable.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/Widget.h"

namespace engine {

// A picture of an atlas, by name. Without an atlas of its own, the first one that has the name is taken.
class Image : public Widget {
  public:
    enum class Type : uint8_t {
        Sliced,  // edges keep their size, if the picture has any; else as simple
        Simple,  // stretched
        Tiled,
        Filled,  // only a share of it, see SetFillAmount
        Fitted,  // as large as it can be in its own proportions
    };
    enum class Fill : uint8_t { Horizontal, Vertical, Radial };

    const std::string& SpriteName() const { return m_spriteName; }
    void SetSpriteName(std::string_view name);
    const AtlasPtr& GetAtlas() const { return m_atlas; }
    void SetAtlas(AtlasPtr atlas);
    const SpriteFrame* Frame() const;     // missing: none
    bool usesMemoryManagedAtlas = false;  // it is counted in its atlas's refCount, by whoever sets both

    Type GetType() const { return m_type; }
    void SetType(Type type);
    void SetFill(Fill fill, bool inverted = false);
    float FillAmount() const { return m_fillAmount; }
    void SetFillAmount(float share);  // 0 to 1
    void SetFlipped(bool horizontally, bool vertically = false);

    void MakePixelPerfect(float factor = 1);  // takes the picture's own size

  protected:
    void Build(Quads& quads) override;

  private:
    const Atlas* FindAtlas() const;
    void BuildSliced(Quads& quads, const TexturePtr& texture, const SpriteFrame& frame) const;
    void BuildTiled(Quads& quads, const TexturePtr& texture, const SpriteFrame& frame) const;
    void BuildFilled(Quads& quads, const TexturePtr& texture, const Rect& uv) const;

    std::string m_spriteName;
    AtlasPtr m_atlas;
    Type m_type = Type::Sliced;
    Fill m_fill = Fill::Horizontal;
    bool m_fillInverted = false, m_flipX = false, m_flipY = false;
    float m_fillAmount = 1;
};

// A picture with a texture of its own, not from an atlas.
class TextureView : public Widget {
  public:
    const TexturePtr& GetTexture() const { return m_texture; }
    void SetTexture(TexturePtr texture);
    std::string assetName;       // name to load it by again, once more has been downloaded
    void SetUv(const Rect& uv);  // the part of it that shows
    void MakePixelPerfect(float factor = 1);

  protected:
    void Build(Quads& quads) override;

  private:
    TexturePtr m_texture;
    Rect m_uv{0, 0, 1, 1};
};

// Shows the world sprites and particles at and below its object among the widgets, at its own depth. They have the
// canvas's layer, so that no camera draws them too.
class DrawableHost : public Widget {
  public:
    void Draw(float alpha) override;

  private:
    std::vector<Drawable*> m_found;  // kept only for its room
};

}  // namespace engine
