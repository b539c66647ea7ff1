#pragma once

#include "economy/draws/DrawOdds.h"
#include "state/economy/shop/ShopLotteries.h"
#include "tables/row_names.h"
#include "ui/Screen.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/growth/CostView.h"

class MeberSchoolShopViewUILogic;
class MemberGetRewarMemberUIlogic;
class MemberSchoolRewardUILogic;

// The school: a lottery for crew members, one for each class of vehicles.
class MemberSchoolMainUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }
  static bool HasFreeDraw();  // whose recruit could stay: for red dots

private:
  void EverySecond() override;
  void SelectTypeBtn(std::uint32_t id);
  void PlayEffect(const char* effect);  // on the chosen draw
  void SetDataWhenSelectBtn();          // what the chosen draw costs
  void ShowTime();
  void OnClickBuyButton();
  void OnViewMember();
  void OnReceiveShopLotteryResult(const PROTO_SHOP::TSM_LOTTERY_RESULT& result, bool& shown);
  void ShowMemberCardWhenGetReward(std::shared_ptr<struct MemberData> member);
  const ShopLotteries::Offer* Chosen() const {
    return ShopLotteries::Ins().GetShopLottery(DrawShopId::Members, curSelectModeid_);
  }

  std::uint32_t curSelectModeid_ = 17;
  bool free_ = false;            // when it was last looked at
  std::int64_t shownTime_ = -1;  // s until the next free draw
  std::shared_ptr<CostView> cost_;
  std::shared_ptr<OddsButton> odds_;
  std::unique_ptr<PlayerCurrencyUI> playerCurrency_;
  Ref<MeberSchoolShopViewUILogic> schoolViewUI_;
  Ref<MemberSchoolRewardUILogic> schoolRewardUI_;
  Ref<MemberGetRewarMemberUIlogic> schoolRewardMemberUI_;
};
