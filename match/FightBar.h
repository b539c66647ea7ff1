#pragma once

#include "lobby/vehicles/VehicleSelectionUILogic.h"
#include "ui/Screen.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

class NewDVehicleTypeSelectUILogic;
class ScienePageSelectUILogic;
struct StdTeamMode;

// A kind of vehicle that may fight today (FightBar::Admitted).
class LimitVehicleItem : public Cell<std::uint32_t> {
public:
  using Cell<std::uint32_t>::Cell;
  void ReloadDatas(std::uint32_t type) override;
};

// The bottom of a special mode's screen: in what the player fights there, and the way into it, alone or with friends,
// with the fuel that it takes.
//
//   mFight = AddSubUI<FightBar>("Bottom");
//   mFight->Offer(9);  // an EMatchMode
class FightBar : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

  void Offer(std::uint32_t mode, int difficulty = 1);
  std::function<bool()> Allows;  // asked before a battle or a new team; it tells the player why they can't fight
  void Wait(std::string until);  // in the button instead of FIGHT: it isn't time yet; empty: it is
  void Forget();                 // the next selection begins with the vehicle in their hall

  static std::vector<std::uint32_t> Admitted(std::uint32_t mode);  // kinds of vehicles that may fight today; none: all
  static bool Restrict(VehicleSelectionUILogic& list, std::uint32_t mode);  // to these; whether all kinds may fight

private:
  void OnUpdate(float) override;
  const StdTeamMode* Team() const;
  VehicleDatas::Vehicle& Chosen();      // by the player on this page; it outlives the page
  VehicleDatas::Vehicle FirstChoice();  // that one, or else the one in their hall, if it may fight here today
  void OnSelectVehicle(VehicleDatas::Vehicle vehicle);
  void OnClickVehicle();
  void OnStarMatch();
  void OnTeamMatch();
  void ShowPicker(bool shown);
  void ShowMoney();
  bool IsSpent() const;  // today's rewards are earned; the player can still fight

  std::string mWait;
  std::uint32_t mMode = 0;
  int mDifficulty = 1;
  VehicleDatas::Vehicle mSelectVehicle;
  Ref<VehicleSelectionUILogic> mPicker;
  Ref<NewDVehicleTypeSelectUILogic> mKinds;
  bool mAllKinds = true;  // may fight today, so the player can restrict the list by themselves
  Ref<ScienePageSelectUILogic> mPages;
  Ref<engine::Button> mStart;
  std::unique_ptr<PlayerCurrencyUI> mMoney;  // at the top of the page, where fighting costs some
};
