#pragma once

#include "engine/ui/scroll/scroll_view.h"

namespace engine {

// On the content of a scroll view: when scrolling ends, the nearest child snaps to the middle.
class CenterOnChild : public Component {
public:
  static constexpr std::string_view kName = "CenterOnChild";
  float springStrength = 8;
  bool pages = false;  // a flick leads to the neighbour, however strong it is
  static void Describe(auto& v) {
    v("springStrength", &CenterOnChild::springStrength);
    v("pages", &CenterOnChild::pages);
  }
  Callback<void(Ref<class Node> child)> onCenter;  // it is on its way to the middle
  VoidFunctionCallback onFinished;                 // it has arrived

  Ref<class Node> Centered() const { return centered_; }
  void CenterOn(const Ref<class Node>& child);

  void OnEnable() override;
  void OnStart() override { Recenter(); }
  void OnLateUpdate() override;

protected:
  Ref<ScrollView> View() const;

private:
  void Recenter();
  std::vector<class Node*> Choices() const;

  Ref<class Node> centered_;
};

}  // namespace engine
