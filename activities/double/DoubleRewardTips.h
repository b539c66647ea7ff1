#pragma once

#include "protocol/PROTO_DOUBLE_REWARD.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

class DoubleRewardItem : public Cell<PROTO_DOUBLE_REWARD::stDouble> {
public:
  using Cell<PROTO_DOUBLE_REWARD::stDouble>::Cell;
  void ReloadDatas(PROTO_DOUBLE_REWARD::stDouble offer) override;
};

// On the main screen: the cards that raise the next battle's rewards, one at a time. A tap switches to all of them and
// back.
class DoubleRewardTips : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

protected:
  void OnUpdate(float delta) override;

private:
  void OnDoubleRewardSelectCallBack();

  CellList<DoubleRewardItem> mItems;
  bool mAll = false;
  float mDoubleRewardSwitchTime = 0;  // seconds until the next card
};
