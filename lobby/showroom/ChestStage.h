#pragma once

#include "lobby/showroom/ShowVehicleController.h"

// A small stage on which a chest drops and is tapped open, or a vehicle turns on its pedestal. It is behind the screen
// that owns it. That screen has no background, and disables the hall's camera:
//
//   class MineUILogic : public Screen {
//     bool EnableGameCamera() const override { return false; }
//     void ShowUI(const Param& param) override {
//       Screen::ShowUI(param);
//       mStage.Drop({.gold = true, .many = true}, {this, &MineUILogic::ShowCards});
//     }
//     void HideUI() override {
//       mStage.Close();
//       Screen::HideUI();
//     }
//     ChestStage mStage;
//   };
class ChestStage : public Tracked {
public:
  struct Burst {  // what flies out of the chest
    bool gold = false, many = false;
  };
  ChestStage() = default;
  ChestStage(const ChestStage&) = delete;
  ChestStage& operator=(const ChestStage&) = delete;
  ~ChestStage() override { Close(); }

  void Open();  // empty, as all that follows also does
  // Drops a new chest: `tapped` is called when the player taps it, `opened` after the burst.
  void Drop(Burst burst, VoidFunctionCallback opened, VoidFunctionCallback tapped = {});
  // The vehicle replaces the chest until its show has finished. A new show replaces the running one.
  void CreateVehicle(ShowVehicleController::Show show);
  void Close();  // stops everything; no more callbacks

  bool IsOpen() const { return bool(mRoot); }
  Ref<engine::Camera> GetCamera() const;

private:
  class Chest;
  void EndVehicle();
  void OnVehicleFinished();
  Ref<engine::Node> Part(std::string_view name) const;

  Ref<engine::Node> mRoot;
  Ref<Chest> mChest;
  bool mIsNeedShowBaoxiang = false;  // after the vehicle
  VoidFunctionCallback mFinished;    // of the vehicle
};
