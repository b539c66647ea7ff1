#pragma once

#include "protocol/PROTO_RANK.h"
#include "social/people/OtherRoles.h"
#include "ui/CellList.h"
#include "ui/Screen.h"
#include "ui/rewards/CommonRankRewardUILogic.h"

// The tabs of the melee's screen.

class RankDetailItem : public Cell<PROTO_RANK::TRANK_PLAYER> {
public:
  using Cell<PROTO_RANK::TRANK_PLAYER>::Cell;
  void ReloadDatas(PROTO_RANK::TRANK_PLAYER player) override;

private:
  void ShowRole(const OtherRoleInfo& who);
};

// Who has the most points this week. It asks for more places when the player has pulled the list to its end.
class MeleeFightRankDetailUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  void DragFinished();

  CellList<RankDetailItem> mItemList;
  Ref<engine::ScrollView> mScrollView;
  double mRefreshTime = 0;   // of the last such question
  bool mRequestMore = false;  // and whether it waits for the answer: then the list stays where it is
};

// What the places bring at the end of the week.
class MeleeFightRankRewardRewardUILogic : public CommonRankRewardUILogic {
protected:
  void InitData() override;
};

// What every melee brings. Its layout tells it.
class MeleeFightJoinRewardUILogic : public Screen {};
