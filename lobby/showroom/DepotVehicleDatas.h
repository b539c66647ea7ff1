#pragma once

#include "core/state/LoginDatas.h"
#include "lobby/showroom/DepotVehicle.h"

// The vehicle in the hall. Usually it is the one that the player has selected; screens can show another one for a
// while.
struct DepotVehicleDatas : LoginDatas<DepotVehicleDatas> {
  using Vehicle = std::shared_ptr<AVehicle>;
  using Loaded = DepotVehicle::Loaded;

  void SelectUserVehicle(Vehicle vehicle);  // saved for the next session, and shown in the hall

  // Puts a vehicle into the hall. The callback is called once it is there with its weapons; not for the vehicle that is
  // already there, unless ForceLoad rebuilds it. isNew: the player has just received it, with its default weapons.
  void CreateDepotVehicle(Vehicle NewVehicle, Loaded OnVehicleLoadedCallback = {}, bool isNew = false,
                          bool ForceLoad = false);
  // For HideUI of screens that have shown another vehicle or none: the selected one is back, as it is. `own`: another
  // one of the player's instead, such as the one that they drive for their team.
  void ShowOwn(Vehicle own = {});
  // For ShowUI of screens behind which players see their own vehicle. They may have left another one in the hall, for
  // example when a friend invites them while they look around in the garage.
  void KeepOwn(Vehicle own = {});
  // Shows the vehicle in the hall as if it wore these rows of StdPaint, until `WearOwn`. Only what differs is made
  // again.
  void TryOn(std::span<const std::uint32_t> paints);
  void WearOwn();
  void ShowWeapons();                                // they have mounted others, or they have become others
  void CreateDriveDepotVehicle(Vehicle NewVehicle);  // with all weapons that it can ever have
  Ref<DepotVehicle> GetCurDepotVehicle();            // the picked one is built if the hall is empty
  void DestoryDepotVehicle();
  void ShowOrHideDepotVehicle(bool show);  // hidden it leaves the camera alone

  void RefreshWall();   // behind the vehicle: the player and the vehicle's values
  void TakeListAnew();  // the server has sent all vehicles again: the selected one may be gone

private:
  void Build(const DepotVehicle::Plan& plan);
  std::unique_ptr<DepotVehicle> curDepotVehicle_;
  std::vector<std::uint32_t> weapons_;  // StdEquip, of that vehicle
  bool hidden_ = false;
  bool allWeapons_ = false;  // by CreateDriveDepotVehicle
};
