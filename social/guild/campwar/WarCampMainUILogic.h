#pragma once

#include "social/guild/campwar/CampDialogs.h"
#include "state/social/guild/campwar/CampDatas.h"
#include "tables/row_names.h"
#include "widgets/items/PublicItemScrollViewControl.h"
#include "widgets/rankings/RankList.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>

// A camp in the war: its points, its best player, and for members the ways to help it.
class InfoItem : public Cell<std::uint32_t> {  // camp
public:
  using Cell<std::uint32_t>::Cell;
  void LoadUI() override;
  void ReloadDatas(std::uint32_t camp) override;
  void ReloadCommander(const std::string& name);
  VoidFunctionCallback OnRaise, OnBuy;

private:
  void OnClickButton(Ref<engine::Node>);
  std::uint32_t mItemCount = 0;
};

class CampRankUILogic final : public RankListUILogic {
public:
  CampRankUILogic() : RankListUILogic(BoardId::CampWar) {}
};

// The war as a member of a camp sees it.
class WarCampMainUILogic final : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& isPlay) override;
  void HideUI() override;
  void ReloadDatas() override;

protected:
  void OnUpdate(float deltaTime) override;

private:
  void OnReceiveCamps();
  void OnBoard(std::uint32_t board);
  void OnRole(const std::string&) { ReloadCommanders(); }
  void ReloadCommanders();
  void RefreshTime();

  std::array<std::shared_ptr<InfoItem>, 3> mInfoItems;
  std::unique_ptr<PublicItemScrollViewControl> mRewards;
  Ref<CampRankUILogic> mRankCommonUILogic;
  std::vector<std::uint32_t> mPoints;        // of the camps, when the ranking was requested
  std::pair<CampDatas::Phase, bool> mPhase;  // the one that is shown, and whether pennants are sold
  float mRefIntegralTime = 0;                // seconds until it asks for the points again
};
