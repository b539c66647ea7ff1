#pragma once

#include "engine/math/types.h"
#include "engine/ui/tween.h"
#include "engine/ui/widget.h"

#include <vector>

namespace engine {

// Interpolates between two values. Colours stay between them, all others may overshoot.
constexpr float Between(float a, float b, float factor) { return a + (b - a) * factor; }
constexpr Vec3 Between(Vec3 a, Vec3 b, float factor) { return a + (b - a) * factor; }
constexpr Color Between(Color a, Color b, float factor) { return Lerp(a, b, factor); }

// From one value to another.
template <class V> class ValueTween : public Tween {
public:
  V from{}, to{};
  static void DescribeValues(auto& v) {
    DescribeTween(v);
    v("from", &ValueTween::from);
    v("to", &ValueTween::to);
  }

  virtual V Value() const = 0;
  virtual void SetValue(const V& value) = 0;
  void SetStartToCurrentValue() override { from = Value(); }
  void SetEndToCurrentValue() override { to = Value(); }

protected:
  void Show(float factor, bool) override { SetValue(Between(from, to, factor)); }
};

// Plays the node's tween of this class, which is added if it has none, from the current value. Without a duration it
// ends at once. Does nothing for a missing node.
template <class T, class V> Ref<T> BeginTween(const Ref<Node>& node, float duration, const V& to, float delay = 0) {
  if (!node) return {};
  const Ref<T> tween = node->GetOrAdd<T>();
  tween->Start(duration, delay);
  tween->SetStartToCurrentValue();
  tween->to = to;
  if (duration > 0) return tween;
  tween->Sample(1, true);
  tween->SetEnabled(false);
  return tween;
}

// ---- place, turn and size

class TweenPosition : public ValueTween<Vec3> {
public:
  static constexpr std::string_view kName = "TweenPosition";
  enum class Space : std::int32_t {
    Parent,  // as code writes positions
    Place,   // from where the layout puts it
    World,
  };
  Space space = Space::Parent;
  static void Describe(auto& v) {
    DescribeValues(v);
    v("space", &TweenPosition::space);
  }
  Vec3 Value() const override;
  void SetValue(const Vec3& value) override;
  Vec3 Home() const;       // origin of both ends, relative to the parent
  void CountFromParent();  // the same movement, with positions as code writes them
};

class TweenRotation : public ValueTween<Vec3> {  // degrees
public:
  static constexpr std::string_view kName = "TweenRotation";
  static void Describe(auto& v) { DescribeValues(v); }
  Vec3 Value() const override { return Node().LocalEuler(); }
  void SetValue(const Vec3& value) override { Node().SetLocalEuler(value); }
};

class TweenScale : public ValueTween<Vec3> {
public:
  static constexpr std::string_view kName = "TweenScale";
  static void Describe(auto& v) { DescribeValues(v); }
  Vec3 Value() const override { return Node().LocalScale(); }
  void SetValue(const Vec3& value) override { Node().SetLocalScale(value); }
};

class TweenHeight : public ValueTween<float> {  // of the widget; its neighbours in a column make room
public:
  static constexpr std::string_view kName = "TweenHeight";
  static void Describe(auto& v) { DescribeValues(v); }
  float Value() const override;
  void SetValue(const float& value) override;
};

// ---- looks

class TweenFill : public ValueTween<float> {  // how much of a sprite, picture or bar is drawn
public:
  static constexpr std::string_view kName = "TweenFill";
  static void Describe(auto& v) { DescribeValues(v); }
  float Value() const override;
  void SetValue(const float& value) override;
};

class TweenColor : public ValueTween<Color> {
public:
  static constexpr std::string_view kName = "TweenColor";
  static void Describe(auto& v) { DescribeValues(v); }
  Color Value() const override;
  void SetValue(const Color& value) override;
};

// Alpha of a widget or panel, which fades all below it too, or of something in the scene. The other classes differ in
// what they fade.
class TweenAlpha : public ValueTween<float> {
public:
  static constexpr std::string_view kName = "TweenAlpha";
  TweenAlpha() { from = to = 1; }
  static void Describe(auto& v) { DescribeValues(v); }
  float Value() const override;
  void SetValue(const float& value) override;

protected:
  void Show(float factor, bool) override { SetValue(Lerp(from, to, factor)); }
  virtual std::vector<Ref<Component>> Faded() const;
};

class TweenAlphaEx : public TweenAlpha {
public:
  static constexpr std::string_view kName = "TweenAlphaEx";
  static Ref<TweenAlphaEx> Begin(const Ref<engine::Node>& node, float duration, float alpha);  // in group 9
};

class TweenAlphaPanel : public TweenAlpha {  // all panels at and below its node
public:
  static constexpr std::string_view kName = "TweenAlphaPanel";
  static Ref<TweenAlphaPanel> Begin(const Ref<engine::Node>& node, float duration, float alpha, float delay = 0) {
    return BeginTween<TweenAlphaPanel>(node, duration, alpha, delay);
  }

protected:
  std::vector<Ref<Component>> Faded() const override;
};

class TweenCanvasAlpha : public TweenAlpha {
public:
  static constexpr std::string_view kName = "TweenCanvasAlpha";
  bool Grouped = false;  // also nodes below those without a widget
  static void Describe(auto& v) {
    DescribeValues(v);
    v("Grouped", &TweenCanvasAlpha::Grouped);
  }
  static Ref<TweenCanvasAlpha> Begin(const Ref<engine::Node>& node, float duration, float alpha) {
    return BeginTween<TweenCanvasAlpha>(node, duration, alpha);
  }

protected:
  std::vector<Ref<Component>> Faded() const override;
};

// ---- effects

class TweenAlphaParticle : public TweenAlpha {  // the particle systems at and below its node
public:
  static constexpr std::string_view kName = "TweenAlphaParticle";
  bool IsOnlyParticleSystemRender = true;  // else all that a camera draws
  static void Describe(auto& v) {
    DescribeValues(v);
    v("IsOnlyParticleSystemRender", &TweenAlphaParticle::IsOnlyParticleSystemRender);
  }

protected:
  std::vector<Ref<Component>> Faded() const override;
};

class TweenPlayParticle : public Tween {  // starts the effect below it when its time has come
public:
  static constexpr std::string_view kName = "TweenPlayParticle";
  static void Describe(auto& v) { DescribeTween(v); }
  void OnEnable() override;

protected:
  void Show(float factor, bool finished) override;
};

}  // namespace engine
