#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/obtain/PublicBigItemUI.h"

#include <vector>

struct StdVehicle;

// The player has a new military rank: its badge, the vehicle that it brings or opens, then its rewards one by one.
// Whoever has risen by several sees them one after the other; GlobalDatas::MilitaryUpStart is the one on show.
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
  void ShowNextReward();
  void Next();

  CellList<PublicBigItemUI> mItems;
  std::vector<std::shared_ptr<ItemData>> mRewards;
  int mIndex = 0;  // so many of them are shown
  Vehicle mVehicle = Vehicle::None;
  bool mIsShowOver = false;
  std::uint32_t mCurrentLevel = 0;
  bool mIsComplete = false;
  CloseAction mCloseCallback;
};

// The vehicles that a rank brings, or whose research it opens.
std::vector<const StdVehicle*> MilitaryVehicle(std::uint32_t rank);
