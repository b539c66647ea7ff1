#pragma once

#include "lobby/showroom/HallBoard.h"

#include <cstdint>
#include <string>

namespace engine {
class Label;
}

// The board of the camp war in the hall: whether it is open, the leading camp, and the time left. A tap opens it. A
// component of the node that contains its widgets.
class WarCampDepotUI final : public HallBoard {
public:
  static constexpr std::string_view kName = "WarCampDepotUI";
  static void Describe(auto&) {}

  // Also the number of its picture. 1 to 3: it runs, and this camp leads.
  enum Stage : std::uint32_t { Closed = 0, Over = 4, Announced = 5, CanJoin = 6 };
  Stage StageNow() const { return mActivityStage; }

  void OnStart() override;
  void OnUpdate() override;

private:
  void ReloadDatas();

  Stage mActivityStage = Closed;
  float mLooksAgain = 0, mAsksAgain = 0;  // seconds
  std::uint32_t mShown = 0;               // number of the picture
};
