#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/obtain/PublicBigItemUI.h"

#include <vector>

struct StdVehicle;

// The player has reached a new military rank: its badge, the vehicle that it gives or unlocks, then its rewards one by
// one. Several ranks are shown one after the other; GlobalDatas::MilitaryUpStart is the current one.
class MilitaryUpUILogic : public Screen {
public:
  using CloseAction = Callback<void(std::uint32_t rank, bool complete)>;

  bool IsHidePreUI() const override { return false; }
  bool CanReflesh() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  void HideUI() override;

  void SetCloseAction(CloseAction action) { mCloseCallback = std::move(action); }  // runs after each rank

private:
  enum class Vehicle { None, Comes, Waits };  // for a tap

  void Close();
  void ShowRewards(bool vehicle);
  void ShowHint(bool closes);  // what a tap does: it closes the screen, or leads on
  void ShowNextReward();
  void Next();

  CellList<PublicBigItemUI> mItems;
  std::vector<std::shared_ptr<ItemData>> mRewards;
  int mIndex = 0;  // number of rewards shown
  Vehicle mVehicle = Vehicle::None;
  bool mIsShowOver = false;
  std::uint32_t mCurrentLevel = 0;
  bool mIsComplete = false;
  CloseAction mCloseCallback;
  LifeSpan mRun;  // lifetime of delayed steps: covered by the team's search for a battle, it begins again afterwards
};

// The vehicles that a rank gives, or whose research it unlocks.
std::vector<const StdVehicle*> MilitaryVehicle(std::uint32_t rank);
