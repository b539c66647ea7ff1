/*
 * Shows the running vehicle events: tabs to choose one, its vehicle or picture, its gift pack and
 * its page. Tabs, data listeners and the end of a gift all lead to ReloadDatas, which first
 * settles mChosen against the running events and then refills everything from that group. The page
 * is pushed only when mChosen differs from mOpen, so updates don't restart it. HideUI clears
 * mOpen, so that the next opening pushes the page again.
 */
#include "activities/vehicle/ActivityVehicleUILogic.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/looks/Items.h"
#include "resources/looks/Vehicles.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/helpers.h"
#include "tables/rows_activity.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/ChoiceCell.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/PageSlide.h"
#include "widgets/toast/CloseEnded.h"

#include <algorithm>

using namespace PROTO_TASKVEHICLE;

namespace {

std::string NameOf(const TTaskVehicleGroup& group) {
  const auto* vehicle = GetMetaData<StdVehicle>(group.vehicle_id);
  return vehicle ? L(vehicle->name) : "";
}

}  // namespace

class ActivityVehicleUILogic::Tab : public ChoiceCell<std::uint32_t> {
public:
  using ChoiceCell::ChoiceCell;
  void Show(const Group& group, bool chosen) {
    // The cell carries only the activity's id, not the group, whose pointer is fetched anew at
    // each reload.
    mTData = group.activity_id;
    // Several events can be about the same vehicle.
    const auto* event = ActivityDatas::Ins().GetActivity(group.activity_id);
    UpdateLabel("BtnItemLabel", event ? L(event->activity_name) : "");
    ShowChosen(chosen);
    UpdateActive("Red", ActivityDatas::Ins().IsShowActivityRedPoint(group.activity_id));
  }
};

void ActivityVehicleUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  need("ActivityVehicleTab", mTabs);
  mTabs.OnNew([this](Tab& tab) {
    tab.OnSelect = {*this, [this](std::uint32_t activity) {
                      mChosen = activity;
                      ReloadDatas();
                    }};
  });
  mPages.Load(*this);
  need("La_VehicleInfo", mVehicle);
  need("LA_GiftBagInfo", mGift);
  mGift->OnEnd = {this, &ActivityVehicleUILogic::ReloadDatas};
  mGift->OnBuy = {*this, [this](GoodsView& gift) {
                    // The group is looked up again at the moment of purchase, so if the chosen
                    // event no longer runs or has no gift, nothing is sent.
                    for (const Group* group : ActivityVehicleManager::Ins().Running())
                      if (group->activity_id == mChosen && group->gift)
                        gift.Buy()->Send(TCM_TASKVEHICLE_GIFT_BUY{.gift_id = group->gift->gift_id});
                  }};
}

void ActivityVehicleUILogic::ShowUI(const Param& param) {
  Listen(ActivityVehicleManager::Ins().changed, &ActivityVehicleUILogic::ReloadDatas);
  Listen(ActivityDatas::Ins().changed, &ActivityVehicleUILogic::ReloadDatas);
  Listen(ActivityLines::Ins().changed, &ActivityVehicleUILogic::ReloadDatas);
  Screen::ShowUI(param);
  mPlayerCurrency->ShowUsual();
  // Requested after the listeners are in place, so the answer can't arrive unnoticed.
  ActivityVehicleManager::RequestData();
}

void ActivityVehicleUILogic::HideUI() {
  mPreview.ClearPreview();
  mOpen = 0;
  PopAllUI();
  Screen::HideUI();
}

void ActivityVehicleUILogic::ReloadDatas() {
  const std::vector<const Group*> running = ActivityVehicleManager::Ins().Running();
  // Also guards the fallback below, which takes the first element.
  if (running.empty()) return CloseEnded(this);
  auto chosen = std::ranges::find(running, mChosen, &Group::activity_id);
  // If the chosen event has ended, or none was chosen yet, the first running one is taken.
  if (chosen == running.end()) chosen = running.begin();
  const Group& group = **chosen;
  // Stored before the tabs are shown, as they compare their own id with it.
  mChosen = group.activity_id;
  if (const auto* event = ActivityDatas::Ins().GetActivity(mChosen)) ActivityDatas::SetSeen(*event);
  UpdateActive("Tabs", running.size() > 1);
  mTabs.Show(running, [this](Tab& tab, const Group* one) { tab.Show(*one, one->activity_id == mChosen); });
  UpdateLabel("Title", NameOf(group));
  ShowVehicle(group);
  ShowGift(group);
  // std::exchange stores the new id and returns the old one. If mOpen is 0 and mChosen 7, it
  // returns 0 and the page is opened; at the next reload it returns 7 and the method ends here.
  if (std::exchange(mOpen, mChosen) == mChosen) return;
  PopAllUI();
  const auto* event = ActivityDatas::Ins().GetActivity(mChosen);
  if (const Ref<ActivityPage> page = event ? mPages.Of(*event) : nullptr) {
    // This screen already shows the event's picture in place of the vehicle, so the page leaves it
    // out.
    page->showsPicture = false;
    PushUIBase(page, Param(mChosen));
    SlideIn(Find<engine::Node>("Pages"));
  }
}

// The event's picture, if it has one, takes the place of the turning vehicle.
void ActivityVehicleUILogic::ShowVehicle(const Group& group) {
  const auto vehicle = VehicleDatas::Ins().Of(group.vehicle_id);
  if (!mVehicle->Show(vehicle)) return;
  const auto picture = Find<engine::Picture>("La_VehicleRenderTexture");
  const auto* event = ActivityDatas::Ins().GetActivity(group.activity_id);
  if (const std::string own = event ? ActivityDatas::PictureOf(*event) : ""; !own.empty()) {
    // The vehicle's preview is dropped first, since the picture takes over its place.
    mPreview.ClearPreview();
    return ShowActivityPicture(picture, own);
  }
  constexpr PreviewController::Size kView{720, 700};
  mPreview.CreateVehiclePreview(vehicle, kView);
  if (picture) picture->SetTexture(mPreview.GetTexture());
}

void ActivityVehicleUILogic::ShowGift(const Group& group) {
  const StdVehicleActiveGiftList* row = ActivityVehicleManager::GiftOf(group);
  UpdateActive("LA_GiftBagInfo", row != nullptr);
  // From here on group.gift is dereferenced, so a row from GiftOf must imply that the group has a
  // gift.
  if (!row) return;
  // The minimum keeps the unsigned result from wrapping: with a limit of 1 and 2 bought, it is 1 -
  // 1 = 0 instead of 4294967295.
  const std::uint32_t left = group.gift->max_num - std::min(group.gift->buy_num, group.gift->max_num);
  Goods goods{.name = L("ID_ActivityVehicle_Desc"),
              .items = ReadPairs(*row, "Reward{}", "RewardNum{}", PairRule::StopAtEmptyId),
              .until = group.gift->end_time};
  // The count appears only for packs that can be bought more than once.
  if (group.gift->max_num > 1) goods.left = Format(L("ID_Pass_BoughtOf"), group.gift->buy_num, group.gift->max_num);
  if (!left) {  // players who got the vehicle elsewhere don't need its pack
    const bool owned = VehicleDatas::Ins().IsOwnVehicleById(int(group.vehicle_id));
    goods.done = L(owned ? "ID_Shop_Owned" : "ID_OP_Bought");
  } else if (row->currency > 0) {
    // A currency above 0 means a price in an item, with a question before the purchase. Otherwise
    // the row's Product serves as the price tag.
    const ItemCount cost{MoneyItem(std::uint32_t(row->currency)), row->Theprice};
    goods.price = {
        .items = {cost}, .question = UICommonUtil::BuyQuestion(cost, goods.name), .goods = std::uint32_t(row->ID)};
  } else {
    // The row with ID 12 gives "5|12".
    goods.price = {.tag = row->Product, .activity = Format("5|{0}", row->ID)};
  }
  mGift->ShowGoods(goods);
}
