#pragma once

#include "engine/component.h"
#include "engine/fields.h"

namespace engine {

// A vector over time, smoothly through its keys; before the first and after the last it stays.
struct VectorTrack {
  struct Key {
    float time = 0;
    Vec3 value;
  };
  std::vector<Key> keys;
  Vec3 At(float time) const;

  // As files keep it: time, x, y and z of each key.
  std::vector<float> Numbers() const;
  static VectorTrack FromNumbers(const std::vector<float>& numbers);
};

// How nodes move over time, against their parents. Files: "….data.json".
struct AnimationClip : Asset {
  struct Part {
    std::string node;                       // by name or path below the animation's node; empty: that node itself
    VectorTrack position, rotation, scale;  // rotation in degrees; what has no keys stays as it is
    static void Describe(auto& v) {
      v("node", &Part::node);
      v("position", &Part::position);
      v("rotation", &Part::rotation);
      v("scale", &Part::scale);
    }
  };
  std::vector<Part> parts;
  float length = 0;  // seconds
  bool loop = false;
  static void Describe(auto& v) {
    v("parts", &AnimationClip::parts);
    v("length", &AnimationClip::length);
    v("loop", &AnimationClip::loop);
  }
};

// Plays clips on its node and those below, one at a time. A clip's name is that of its file.
class Animation : public Component {
public:
  static constexpr std::string_view kName = "Animation";
  std::vector<std::shared_ptr<const AnimationClip>> clips;
  bool playAutomatically = true;  // the first clip, whenever the node becomes active
  float speed = 1;
  static void Describe(auto& v) {
    v("clips", &Animation::clips);
    v("playAutomatically", &Animation::playAutomatically);
    v("speed", &Animation::speed);
  }

  void Play(std::string_view name = {});  // from its start; without a name the first clip
  void Stop();                            // all stays where it is
  bool Playing(std::string_view name = {}) const;

  // A switch: while it isn't 0, the clip of its name plays, else the first clip.
  void SetInteger(std::string_view name, int value);

  void OnEnable() override;
  void OnUpdate() override;

private:
  void Show() const;
  std::shared_ptr<const AnimationClip> playing_;
  std::vector<Ref<engine::Node>> nodes_;  // one for each of its parts
  float time_ = 0;
};

void RegisterAnimationComponents();

}  // namespace engine
