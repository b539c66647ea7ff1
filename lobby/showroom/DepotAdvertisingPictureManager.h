#pragma once

#include "lobby/showroom/HallBoard.h"

#include <string>

// The poster board in the lobby's hall: an offer that the player hasn't bought yet, or the picture that the server
// names. A tap opens it. A component of the node that holds the board's widgets.
class DepotAdvertisingPictureManager final : public HallBoard {
public:
  static constexpr std::string_view kName = "DepotAdvertisingPictureManager";
  static void Describe(auto&) {}

  void OnStart() override;
  void OnUpdate() override;

  // ---- Nothing in the game calls what follows.
  const std::string& AdvertisingName() const { return mAdvertisingName; }

private:
  void ReloadChargeData();

  std::string mAdvertisingName, mAddress;
  float mLooksAgain = 0;  // seconds
};
