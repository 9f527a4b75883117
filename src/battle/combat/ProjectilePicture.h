#pragma once

#include "battle/combat/ProjectileConfig.h"
#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Ref.h"

namespace game {

class EntityController;

// Where a projectile is seen during its flight, in iso positions. Heights are negative.
struct ProjectilePath {
    engine::Vector3 source, destination;

    engine::Vector3 At(const ProjectileConfig& config, float seconds) const;
};

// The visible side of a projectile: its image and its smoke trail. Pictures are pooled by kind. Images are drawn
// pointing to the right.
class ProjectilePicture : public engine::Component {
  public:
    static ProjectilePicture* GetFreeProjectile(const ProjectileConfig& config);
    static void FlushPool();

    void Go(const ProjectilePath& path, EntityController* target);
    void Land();  // the image goes; the smoke fades
    void RepoolProjectile();
    bool HasSmoke() const { return static_cast<bool>(m_smoke); }
    void Update(float seconds) override;

  private:
    using ObjectRef = engine::Ref<engine::SceneObject>;

    engine::SceneObject* AddPart(const std::string& imageId);
    void MoveTo(float seconds);
    void Appear();

    ProjectileConfig config;
    ProjectilePath m_path;
    engine::Ref<EntityController> m_target;
    ObjectRef m_image, m_smoke;
    float m_timeElapsed = 0;  // negative during the delay
    bool m_enabled = false, m_visible = false;
};

}  // namespace game
