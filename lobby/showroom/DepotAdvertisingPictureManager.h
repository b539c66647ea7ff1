#pragma once

#include "engine/component.h"
#include "engine/math/types.h"

#include <string>

namespace engine {
class Picture;
}

// The board for posters in the lobby's hall: what the player can buy for the first time, or the picture that the server
// names. A tap on it leads there. A component of the node on which the board's widgets stand.
class DepotAdvertisingPictureManager final : public engine::Component {
public:
  static constexpr std::string_view kName = "DepotAdvertisingPictureManager";
  static void Describe(auto&) {}

  const std::string& AdvertisingName() const { return mAdvertisingName; }

  void OnStart() override;
  void OnUpdate() override;

private:
  void ReloadChargeData();
  bool IsTapped();
  bool IsCovered() const;

  Ref<engine::Picture> mDropShadowGraphic;
  std::string mAdvertisingName, mAddress;
  float mLooksAgain = 0;  // seconds
  int mFinger = -1;       // that came down on the board
  engine::Vec2 mFrom;
};
