#include "lobby/main/DepotMainUILogic.h"
#include "lobby/main/Search.h"
#include "lobby/showroom/DepotVehicleDatas.h"

#include "base/Format.h"
#include "battle/stage/RunMapStageEvent.h"
#include "core/state/GlobalDatas.h"
#include "io/options/ShowOptions.h"
#include "platform/SDKChannelManager.h"
#include "ui/UIHelper.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/looks/Currency.h"
#include "ui/looks/Players.h"

class LoginNoticeUILogic;
using engine::Node;

void DepotMainUILogic::Init(Ref<UIBase> Owner, Ref<Node> UIObj, OnDelegateCloseUI) {
  UIBase::Init(std::move(Owner), std::move(UIObj), [](const Ref<Node>&) { SDKChannelManager::Quit(); });
}

void DepotMainUILogic::LoadResource() {
  need("UserNameLabel", mUserNameLabel);
  need("RankLabel", mRankLabel);
  need("MoneyLabel", mMoneyLabel);
  need("DriveButton").click(this, &DepotMainUILogic::OnClickDrive);
  need("FightButton", mFightButton).click(this, &DepotMainUILogic::OnClickFight);
  need("OptionButton").click(this, &DepotMainUILogic::OnClickOption);
  need("NoticeButton").click(this, &DepotMainUILogic::OnClickNotice);
  need("QuitButton").click([](const Ref<Node>&) { SDKChannelManager::Quit(); });
}

void DepotMainUILogic::ShowUI(const Param& param) {
  UIBase::ShowUI(param);
  Listen(Search::Ins().OnChange, &DepotMainUILogic::ReloadDatas);
}

void DepotMainUILogic::ReloadDatas() {
  DepotVehicleDatas::Ins().GetCurDepotVehicle();
  UpdateLabel(mFightButton, L(Search::Ins().on ? "ID_Searching" : "ID_Fight"));
  const GlobalDatas& player = GlobalDatas::Datas();
  UpdateLabel(mUserNameLabel, player.Name);
  UpdateLabel(mRankLabel, UICommonUtil::GetMilitaryRankName(player.Militaryrank()));
  UpdateLabel(mMoneyLabel, Format("{0} {1}   {2} {3}", UICommonUtil::GetCurrencyName(2), player.Silver,
                                  UICommonUtil::GetCurrencyName(1), player.Gold));
}

void DepotMainUILogic::OnClickDrive(Ref<Node>) { RunMapStageEvent::Enter(""); }
void DepotMainUILogic::OnClickFight(Ref<Node>) {
  SearchOpponents();
}
void DepotMainUILogic::OnClickOption(Ref<Node>) { ShowOptions(); }
void DepotMainUILogic::OnClickNotice(Ref<Node>) { UISubsystem::PushUIPlugin<LoginNoticeUILogic>(); }
