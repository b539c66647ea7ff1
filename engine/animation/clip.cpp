/*
 * Moves nodes along curves through keyed values. Play chooses a clip and looks up the node of each
 * of its parts, OnUpdate advances the time, and Show writes the tracks' values to the nodes.
 * nodes_ matches the parts of playing_ by index, so the two must change together.
 */
#include "engine/animation/clip.h"

#include "engine/engine.h"

#include <algorithm>

namespace engine {

Vec3 VectorTrack::At(float time) const {
  // The keys must be sorted by time. `next` is the first key later than `time`, so the key before
  // it is at or before `time`.
  const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
  if (next == keys.begin()) return keys.empty() ? Vec3{} : keys.front().value;
  if (next == keys.end()) return keys.back().value;
  // Hermite curve: the tangent at each key is the slope between its neighbours, so evenly rising keys stay linear.
  const auto slope = [this](auto key) {
    // At either end the key stands in for its missing neighbour, which leaves the slope of one
    // side. The divisor can't be 0, because the two keys around `time` differ in time and are both
    // within reach.
    const auto before = key == keys.begin() ? key : key - 1, after = key + 1 == keys.end() ? key : key + 1;
    return (after->value - before->value) / (after->time - before->time);
  };
  const auto last = next - 1;
  const float span = next->time - last->time, t = (time - last->time) / span, rest = 1 - t;
  // With keys 0, 10 and 20 at seconds 0, 1 and 2, both slopes are 10. At 0.5 the halves give 1.25
  // and 3.75, together 5, as on a straight line.
  return rest * rest * ((1 + 2 * t) * last->value + t * span * slope(last)) +
         t * t * ((1 + 2 * rest) * next->value - rest * span * slope(next));
}

std::vector<float> VectorTrack::Numbers() const {
  std::vector<float> numbers;
  for (const auto& [time, v] : keys) numbers.insert(numbers.end(), {time, v.x, v.y, v.z});
  return numbers;
}

VectorTrack VectorTrack::FromNumbers(const std::vector<float>& n) {
  VectorTrack track;
  // An incomplete group at the end is dropped: ten numbers make two keys.
  for (std::size_t i = 0; i + 4 <= n.size(); i += 4) track.keys.push_back({n[i], {n[i + 1], n[i + 2], n[i + 3]}});
  return track;
}

void Animation::Play(std::string_view name) {
  const auto found =
      std::ranges::find_if(clips, [name](const auto& clip) { return clip && (name.empty() || clip->name == name); });
  // An unknown name leaves the running clip alone.
  if (found == clips.end()) return;
  playing_ = *found;
  time_ = 0;
  nodes_.clear();
  // A node that isn't found still takes its place in the list, or the later parts would move the
  // wrong nodes. Show skips it.
  for (const auto& part : playing_->parts) nodes_.push_back(part.node.empty() ? &Node() : FindBelow(Node(), part.node));
  Show();
}

void Animation::Stop() { playing_ = nullptr; }

bool Animation::Playing(std::string_view name) const { return playing_ && (name.empty() || playing_->name == name); }

void Animation::SetInteger(std::string_view name, int value) {
  // Setting the same value again while the clip plays must not start it over.
  if ((value != 0) == Playing(name)) return;
  Play(value != 0 ? name : std::string_view());
}

void Animation::OnEnable() {
  if (playAutomatically) Play();
}

void Animation::OnUpdate() {
  if (!playing_) return;
  time_ += Time().delta * speed;
  const float length = playing_->length;
  // The remainder is kept, so a loop doesn't lose time: with a length of 2, 2.1 goes on at 0.1.
  if (playing_->loop && length > 0) time_ = std::fmod(time_, length);
  Show();
  // Stopping comes after Show, which reads playing_ and has to set the final pose first.
  if (!playing_->loop && time_ >= length) Stop();
}

void Animation::Show() const {
  for (std::size_t i = 0; i < nodes_.size(); ++i) {
    engine::Node* node = nodes_[i].get();
    if (!node) continue;
    const AnimationClip::Part& part = playing_->parts[i];
    if (!part.position.keys.empty()) node->SetLocalPosition(part.position.At(time_));
    if (!part.rotation.keys.empty()) node->SetLocalEuler(part.rotation.At(time_));
    if (!part.scale.keys.empty()) node->SetLocalScale(part.scale.At(time_));
  }
}

void RegisterAnimationComponents() { RegisterComponent<Animation>(); }

}  // namespace engine
