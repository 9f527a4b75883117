#pragma once

#include <string>
#include <vector>

#include "engine/Animation.h"
#include "engine/SceneObject.h"

namespace game {

// Plays the clips of an animation by an enumeration that lists them in their order.
template <class Clip>
class LegacyAnimationPlayer {
  public:
    // With playsSeveral, each clip gets an animation component of its own, so that several can play at once.
    explicit LegacyAnimationPlayer(engine::Animation& animation, bool playsSeveral = false) {
        const auto clips = animation.Clips();
        for (const engine::AnimationClipPtr& clip : clips) {
            engine::Animation* player = &animation;
            if (playsSeveral && !mAnimStates.empty()) {
                player = animation.Object().AddComponent<engine::Animation>();
                player->AddClip(clip);
            }
            mAnimStates.push_back({clip->name, player});
        }
    }

    void ResetAllActiveAnimationsToBeginning() {
        for (const State& state : mAnimStates) RewindIfUnderWay(state);
    }
    void Stop(bool resetToStart) {
        if (resetToStart) ResetAllActiveAnimationsToBeginning();
        for (const State& state : mAnimStates)
            if (state.player) state.player->Stop();
    }
    void Stop(Clip clip, bool resetToStart) {
        const State* state = Find(clip);
        if (!state || !state->player->IsPlaying(state->name)) return;
        if (resetToStart) RewindIfUnderWay(*state);
        state->player->Stop();
    }
    std::string PlayFromStart(Clip clip) {
        const State* state = Find(clip);
        if (!state) return {};
        state->player->Play(state->name);
        return state->name;
    }
    // A clip that is already playing isn't started again.
    void PlayAnimation(Clip clip) {
        const State* state = Find(clip);
        if (state && !state->player->IsPlaying(state->name)) state->player->Play(state->name);
    }
    void QueueAnimation(Clip clip) {
        if (const State* state = Find(clip)) state->player->Queue(state->name);
    }

  private:
    struct State {
        std::string name;
        engine::Ref<engine::Animation> player;
    };
    // Null, too, once the animated object is gone.
    const State* Find(Clip clip) const {
        const auto index = static_cast<size_t>(clip);
        return index < mAnimStates.size() && mAnimStates[index].player ? &mAnimStates[index] : nullptr;
    }
    static void RewindIfUnderWay(const State& state) {
        if (!state.player || !state.player->IsPlaying(state.name)) return;
        const float time = state.player->NormalizedTime();
        if (time != 0 && time != 1) state.player->Rewind();
    }

    std::vector<State> mAnimStates;
};

}  // namespace game
