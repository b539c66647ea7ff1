#pragma once

#include "protocol/PROTO_RANK.h"
#include "widgets/rankings/RankList.h"

#include <cstdint>
#include <map>
#include <memory>

// A player's best time on a floor.
class ToCRankItem : public RankRow {
public:
  using RankRow::RankRow;
  void ReloadDatas(RankBoard::Entry entry) override;
};

// The rewards at the end of the month.
class TowerRankRewards : public Named<CommonRankRewardUILogic> {
protected:
  void InitData() override;
};

// The fastest players on the selected elite floor this month.
class TOCRankUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;

private:
  void OnReceiveClimbTowerRankResult(const PROTO_RANK::TSM_RANK_CLIMB_TOWER& message);
  void Show(const PROTO_RANK::TSM_RANK_CLIMB_TOWER& message);
  void AskForMore();

  std::map<std::uint32_t, RankBoard::Entry> mPlaces;  // some servers send them in several messages
  Ref<engine::ScrollView> mView;
  double mAsked = 0;  // Clock::Now()
  CellList<ToCRankItem> mRankWrap;
  std::shared_ptr<ToCRankItem> mOwnerRank;
  Ref<TowerRankRewards> mAwardWrap;
};
