#pragma once

#include "lobby/showroom/HallBoard.h"

#include <string>

// The board for posters in the lobby's hall: what the player can buy for the first time, or the picture that the server
// names. A tap on it leads there. A component of the node on which the board's widgets stand.
class DepotAdvertisingPictureManager final : public HallBoard {
public:
  static constexpr std::string_view kName = "DepotAdvertisingPictureManager";
  static void Describe(auto&) {}

  const std::string& AdvertisingName() const { return mAdvertisingName; }

  void OnStart() override;
  void OnUpdate() override;

private:
  void ReloadChargeData();

  std::string mAdvertisingName, mAddress;
  float mLooksAgain = 0;  // seconds
};
