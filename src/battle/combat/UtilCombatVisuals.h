#pragma once

#include <string>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"

namespace engine {
class SceneObject;
}

namespace game {

class EntityController;

// Visual effects of hits, heals and buffs. Nothing here changes a battle's course.
namespace Util {

bool IsBattleSeen();  // false without a renderer: hits and shots then make no scene objects

void ShowDamageAnimation(const EntityController& source, EntityController& target);
void ShowEffectAt(TagEnum effect, engine::Vector3 isoPosition, int size);
void ShowImpact(TagEnum effect, engine::Vector3 isoPosition, int size);  // with the sound of a shell

// --- short sprite animations. Those with an id are capped, for each id and in all; -1 is no id.
void ShowHealAnimation(const EntityController& entity, float heightOffset = 0);
void ShowAnimation(const EntityController& entity, const std::string& name);
void ShowAnimation(int uniqueId, const std::string& name, engine::Vector3 isoPosition);
void ShowAnimation(int uniqueId, const std::string& name, engine::Vector3 screenPosition, float time, float scale,
                   float layer);
void RestartPicture(engine::SceneObject& picture);  // a pooled clip or effect plays from its start

// --- buffs: a looping effect, a tint, or both
TagEnum GetParticleFromBuff(TagEnum buff);
void ShowBuffEffect(EntityController& ec, TagEnum buff, bool isPersistentBattleFx = false,
                    TagEnum overrideParticle = TagEnum::NULL_TAG);
void HideBuffEffect(EntityController& ec, TagEnum buffEffect);  // a unit gets its side's colour back
void ShowSideColor(EntityController& unit);

}  // namespace Util
}  // namespace game
