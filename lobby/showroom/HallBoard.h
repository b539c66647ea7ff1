#pragma once

#include "engine/component.h"
#include "engine/math/types.h"

#include <string_view>

namespace engine {
class Picture;
}

// A board with widgets in the lobby's hall, one of whose pictures answers a tap. Its node has a Canvas in the world:
//
//   void MyBoard::OnStart() { Hang("SceneMine", "Poster"); }
//   void MyBoard::OnUpdate() { if (IsTapped()) … }
class HallBoard : public engine::Component {
protected:
  void Hang(std::string_view layout, std::string_view picture);  // makes its widgets
  // Not by a finger that turns the camera, nor through a screen or the vehicle.
  bool IsTapped();
  // Widgets are drawn over everything else in the hall. So hide a board while something is in front of it, such as a
  // vehicle that the camera looks at closely.
  bool IsCovered() const;
  bool IsBehindButtons() const;  // of the main screen, which has more of them on a narrow display

  Ref<engine::Node> mBoard;  // above all of its widgets
  Ref<engine::Picture> mPicture;

private:
  int mFinger = -1;  // that came down on it
  engine::Vec2 mFrom;
};
