#pragma once

#include "net/wait/AnswerWait.h"
#include "protocol/PROTO_SCIENCE.h"
#include "ui/LooseCell.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/count/CountControler.h"
#include "widgets/growth/LevelBar.h"
#include "widgets/growth/ValueRow.h"

struct StdRowUnlock;
struct StdScience;

// Research: continues after a tree is full. Its levels take experience from a store, which is filled with notes.

class SkillResearchItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  void Show(const StdScience* row);
  void Update(float seconds);  // the bar follows the experience

  Callback<void(const StdScience& row)> OnRaise;

private:
  const StdScience* mData = nullptr;
  int mCacheLevel = -1;
  LevelBar mBar;
};

// One kind of notes, and how many of them are handed in.
class ExpstoreItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  VoidFunctionCallback OnchangeCallback;
  void LoadUI() override;
  void Show(const StdRowUnlock* row);  // keeps the picked number until the player has more or fewer notes
  void Forget() { mRow = nullptr; }    // so that the next Show picks none
  PROTO_SCIENCE::TITEM Item() const;
  std::int64_t GetExp() const;

private:
  void OnChanged(std::uint32_t) { OnchangeCallback(); }
  void OnMax();
  const StdRowUnlock* mRow = nullptr;
  SelectInputControler mCount;
};

class SkillResearchExpUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& vehicleType) override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void OnchangeCallback();  // sums up
  void OnClickExpButton();
  void OnReceiveSkilExpUpdate();

  int mVehicleType = 0;
  CellList<ExpstoreItem> mExpstoreItems;
  AnswerWait mHandingIn;
};

class SKillResearchUILogic : public Screen {
public:
  VoidFunctionCallback OnClose;
  void LoadResource() override;
  void ShowUI(const Param& vehicleType) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  void OnUpdate(float seconds) override;
  void OnRaise(const StdScience& row);
  void OnClickExpstoreButton();
  void Back() { OnClose(); }

  int mVehicleType = 0;
  CellList<SkillResearchItem> mSkillResearchUI;
  AnswerWait mRising;  // afterwards the store may be empty: a second request, also for another one, would be refused
  Ref<SkillResearchExpUILogic> mExp;
};
