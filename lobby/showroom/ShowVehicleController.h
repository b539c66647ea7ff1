#pragma once

#include "lobby/showroom/DepotVehicle.h"

class GetVehicleUILogic;

// Shows a vehicle on a pedestal that turns, somewhere in a scene: what the player has just got, or can get. A component
// of the pedestal.
//
//   const auto show = pedestal->Add<ShowVehicleController>();
//   show->CreateVehiclePreview({.vehicle = vehicle, .finished = {this, &Mine::Next}});
class ShowVehicleController final : public engine::Component {
public:
  struct Show {
    std::shared_ptr<AVehicle> vehicle;
    std::vector<std::uint32_t> paints{};  // StdPaint; none: its own
    engine::Vec3 place{};                 // above the pedestal
    Ref<engine::Node> title{};            // a GetVehicle.ui, which names it
    bool stays = false;                   // until ShowFinished; else for 3.5 s, or until a tap
    VoidFunctionCallback finished{};      // once
  };
  ShowVehicleController();
  ~ShowVehicleController() override;
  void CreateVehiclePreview(Show show);  // replaces the previous one
  Ref<DepotVehicle> GetPreviewDepotVehicle() const { return mVehicle.get(); }
  void ShowFinished();

  void OnUpdate() override;
  void OnDestroy() override { mVehicle.reset(); }  // its parent is destroyed with the pedestal

private:
  void OnLoaded(Ref<DepotVehicle> vehicle);

  Show mShow;
  bool mRuns = false, mIsStart = false;  // it is visible; its vehicle is loaded
  float mTimer = 0, mSpeed = 0;          // s that are left; degrees a second
  engine::Quat mOriginal;                // of the pedestal
  Ref<engine::Node> mPlace;              // of the vehicle
  std::unique_ptr<DepotVehicle> mVehicle;
  std::unique_ptr<GetVehicleUILogic> mTitle;
};
