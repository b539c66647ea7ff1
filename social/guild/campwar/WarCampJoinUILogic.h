#pragma once

#include "ui/Screen.h"
#include "widgets/items/PublicItemScrollViewControl.h"

#include <array>
#include <cstdint>
#include <memory>

// The three camps, the rewards of the war, and the button to join. The server chooses the camp; then a light runs over
// all three until it stops there, and its emblem flies to its place on the other panel.
class WarCampJoinUILogic final : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void EndFlight();  // also when the player leaves during the animation

protected:
  void OnUpdate(float deltaTime) override;

private:
  void OnReceiveCampIDSelfCallback();
  void Light(std::uint32_t camp);  // 0: none
  void Land();
  void Fly();
  void ShowHeldItems();

  std::array<Ref<engine::Node>, 3> camps_;
  Ref<engine::Node> tMarkSub_, flyer_;  // blocks touches during the animation; the emblem
  std::unique_ptr<PublicItemScrollViewControl> rewards_;
  int step_ = -1;                   // of the light; -1: it doesn't run
  float timer_ = 0;                 // seconds until the next one
  bool playing_ = false;            // from the first light until the emblem has its place
  bool isPushItemUILogic_ = false;  // rewards wait until they can be shown
};

// What members of the best camp get, as items of a list.
std::vector<PublicItemData> CampPrizeItems();
