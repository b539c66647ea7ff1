/*
 * Runs the factory screen, where the player begins an order, searches for parts, ends the order
 * and exchanges pieces for the vehicle. Next() derives the current step from the data in
 * VehicleFactoryManager, and the buttons, texts and requests follow that step. Requests go out
 * through mAnswer. OnFound starts the belt animation, and OnChanged redraws the screen through
 * ReloadDatas. While the animation runs, mSalvage is set and ReloadDatas leaves the workshop to
 * it.
 */
#include "garage/factory/VehicleFactoryUILogic.h"

#include "base/Format.h"
#include "core/Services.h"
#include "core/util/Text.h"
#include "garage/factory/FactoryPartsItem.h"
#include "protocol/PROTO_EXCHANGE.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/garage/items/ObtainItemData.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/ChoiceCell.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/vehicles/VehicleSigns.h"

#include <algorithm>

using namespace PROTO_VEHICLE_FACTORY;

class VehicleUpgradeUILogic;

class VehicleFactoryUILogic::FactoryGroupItem : public ChoiceCell<std::uint32_t> {
public:
  using ChoiceCell::ChoiceCell;
  void Init(const VehicleFactoryManager::Factory& factory, bool chosen) {
    mTData = factory.factory_id;
    // A factory that the table doesn't know keeps its cell, with a blank name.
    const auto* row = GetMetaData<StdFactory>(factory.factory_id);
    UpdateLabel("nameLab", row ? L(row->Labelname) : "");
    UpdateActive("bg_select", chosen);
    UpdateActive("RedSprite", VehicleFactoryManager::Ins().Waits(factory));
  }
};

void VehicleFactoryUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  need("GroupGrid", mGroupItemList);
  mGroupItemList.OnNew(
      [this](FactoryGroupItem& cell) { cell.OnSelect = {this, &VehicleFactoryUILogic::SelectFactory}; });
  need("AwardGrid", mAwardItemList);
  // The layout needs one MaterialsItem for each entry, numbered from 0 like the slots on the belt.
  for (std::size_t i = 0; i < mPartsItemList.size(); ++i) need(Format("MaterialsItem{0}", i), mPartsItemList[i]);
  need("FindButton", mFind);
  mFind->OnPay = {this, &VehicleFactoryUILogic::OnSeekClick};
  mFind->SetDraw();
  need("StartButton").click(this, &VehicleFactoryUILogic::OnStartBtnClick);
  mAnswer.Holds(Find<engine::Node>("StartButton"));
  mAnswer.Holds(mFind->PayButton());
  need("LookButton").click(this, &VehicleFactoryUILogic::OnFinalAwardClick);
}

void VehicleFactoryUILogic::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  mPlayerCurrency->ShowUsual();
  // Hides the mask, the claw and the belt items, so that a visit begins without anything from an
  // animation.
  StopSalvage();
  // OnFound comes before OnChanged, so mSalvage is already set when ReloadDatas runs. Otherwise
  // the new parts would appear on the vehicle before the claw brings them.
  Listen(VehicleFactoryEvents::Ins().OnFound, &VehicleFactoryUILogic::SetMaterials);
  Listen(VehicleFactoryEvents::Ins().OnChanged, &VehicleFactoryUILogic::ReloadDatas);
  Listen(ItemPackEvents::Ins().changed, &VehicleFactoryUILogic::ReloadDatas);  // crates also bring parts
}

// The main screen shows what the player hasn't seen on the belt.
void VehicleFactoryUILogic::HideUI() {
  using PROTO_VEHICLE_FACTORY::TSALVAGE;
  // Has to happen before StopSalvage, which clears mSalvage. Finds whose animation ran to its end
  // aren't added, as mSalvage is empty by then.
  if (mSalvage) ObtainedEarlier::Ins().Add(mFound, &TSALVAGE::item_id, &TSALVAGE::item_count);
  StopSalvage();
  Screen::HideUI();
}

void VehicleFactoryUILogic::ReloadDatas() {
  const VehicleFactoryManager& data = VehicleFactoryManager::Ins();
  const auto* factory = data.GetCurrentFactoryInfo();
  UpdateActive("EmptyLabel", !factory);
  UpdateActive("Body", factory != nullptr);
  if (!factory) return;
  mGroupItemList.Show(data.mFactoryInfoList,
                      [&data](FactoryGroupItem& cell, const VehicleFactoryManager::Factory& one) {
                        cell.Init(one, one.factory_id == data.mCurrentFactoryId);
                      });
  SetProgress();
  SetButtons();
  // Lists, progress and buttons are refreshed even during the animation. What follows isn't,
  // because the animation's steps switch the same parts on one by one.
  if (mSalvage) return;
  // The belt only stands there for an order. Until it begins, the vehicle has the workshop to itself.
  const bool works = VehicleFactoryManager::IsWorking(*factory);
  for (const char* part : {"Belt", "Floor"}) UpdateActive(part, works);
  constexpr float kAboveBelt = 116;
  // During an order the vehicle stands 116 above the centre at normal size, to leave room for the
  // belt. Otherwise it is centred and 1.6 times as large.
  Find<engine::Node>("Model")->SetLocalPosition({0, works ? kAboveBelt : 0, 0});
  const float size = works ? 1 : 1.6f;
  Find<engine::Node>("Model")->SetLocalScale({size, size, 1});
  static constexpr std::uint32_t kWhole[] = {1, 2, 3, 4, 5, 6};
  const bool won = Next() == Step::Exchange;  // the vehicle itself waits for the player, whatever the order has found
  UpdateActive("Ready", won);
  // With enough pieces for the vehicle, or with no order running, all six parts are shown. During
  // an order only the collected ones are: with parts 2 and 5, four shadows remain.
  SetOnShowVehicle(won || !works ? std::span<const std::uint32_t>(kWhole) : factory->collocted_parts);
}

// The order of the checks matters. Enough pieces for the vehicle come first, even during an order.
// A running order means Search with up to five parts and Finish with six. Without one, remaining
// orders mean Begin, and none left means None, as does a missing factory or table row.
VehicleFactoryUILogic::Step VehicleFactoryUILogic::Next() const {
  const VehicleFactoryManager& data = VehicleFactoryManager::Ins();
  const auto* factory = data.GetCurrentFactoryInfo();
  const StdFactory* row = data.Row();
  if (!factory || !row) return Step::None;
  if (VehicleFactoryManager::HasAllPieces(*row)) return Step::Exchange;
  if (VehicleFactoryManager::IsWorking(*factory))
    return factory->collocted_parts.size() < VehicleFactoryManager::kParts ? Step::Search : Step::Finish;
  return factory->order_count > 0 ? Step::Begin : Step::None;
}

// The picture has six parts. Missing ones are shown as shadows.
void VehicleFactoryUILogic::SetOnShowVehicle(std::span<const std::uint32_t> parts) {
  const auto* vehicle = VehicleFactoryManager::VehicleOf(VehicleFactoryManager::Ins().Row());
  if (!vehicle) return;
  const std::string picture = GamePathHelper::GetIconPath(vehicle->item_icon);
  UpdateTexture("VehicleBg", picture);
  for (std::uint32_t place = 1; place <= VehicleFactoryManager::kParts; ++place) {
    const Ref<engine::Node> part = Find<engine::Node>(Format("module{0}", place));
    // Background and parts use the same picture, so a part that is switched off leaves the
    // background visible in its place.
    UIHelper::UpdateTexture(GetUIComponet<engine::Picture>(part, "Part"), picture);
    UpdateActive(part, std::ranges::count(parts, place) > 0);
  }
}

void VehicleFactoryUILogic::SetProgress() {
  const StdFactory* row = VehicleFactoryManager::Ins().Row();
  const auto* vehicle = VehicleFactoryManager::VehicleOf(row);
  if (!vehicle) return;
  UpdateLabel("VehicleName", L(vehicle->name));
  UpdateLabel("GradeLabel",
              GameUtil::Localized(AVehicleHelper::GetVehicleScore(vehicle->id, std::max(vehicle->rank_begin, 1))));
  VehicleSigns(Find<engine::Node>("Signs")).Show(std::uint32_t(vehicle->id), std::max(vehicle->rank_begin, 1));
  UpdateActive("LookButton", row->details == 1);
  const auto have = ItemManager::GetItemCount(std::uint32_t(row->pieceid));
  UpdateLabel("ProgressLabel", Format("{0}/{1}", have, row->needpiece));
  // The bar is capped while the label isn't: 30 pieces of 20 read "30/20" beside a full bar. If no
  // pieces are needed the bar is full, which also avoids a division by zero.
  UpdateFillAmount(Find<engine::Sprite>("ProgressBar"),
                   row->needpiece > 0 ? std::min(float(have) / float(row->needpiece), 1.f) : 1);
}

// Needs a current factory, which it reads without a check. ReloadDatas returns early when there is
// none.
void VehicleFactoryUILogic::SetButtons() {
  const VehicleFactoryManager& data = VehicleFactoryManager::Ins();
  const auto& factory = *data.GetCurrentFactoryInfo();
  const Step next = Next();
  const bool runs = VehicleFactoryManager::IsWorking(factory);
  const std::size_t parts = factory.collocted_parts.size();
  // The reward of an order; if one is running, what it would give now.
  const Items reward = data.GetReward(runs ? parts : VehicleFactoryManager::kParts);
  mAwardItemList.Show(reward, &PublicItemUI::ShowReward);
  // The preview is the reward with one more part: with three collected, the list shows the reward
  // for three and the label the count for four. The label stays blank if there is no such reward
  // or no running order.
  const Items later = data.GetReward(parts + 1);
  UpdateLabel("CurrentLabel", L(runs ? "id_Current_reward" : "id_Finish_the_reward"));
  UpdateLabel("NextLabel",
              runs && !later.empty() ? Format(L("id_Next_phase_reward_Preview"), later.front().count) : "");
  UpdateActive("FindButton", next == Step::Search);
  if (next == Step::Search) mFind->Show(data.GetConsume(), L("id_Find"));
  std::string note;
  if (next == Step::None) note = L("ID_FactoryTomorrow");
  if (next == Step::Search && data.mCurrentSalvage_count_free > 0)
    note = Format(L("id_Free_number_of_carrier_factories"), data.mCurrentSalvage_count_free);
  // At Begin the button itself stands for one order, so the note mentions orders only from two
  // upwards. In the other steps a single remaining order is already mentioned.
  const std::uint32_t offered = next == Step::Begin ? 1 : 0;  // the button says so
  if (factory.order_count > offered)
    note += (note.empty() ? "" : "\n") + Format(L("ID_FactoryOrders"), factory.order_count);
  UpdateLabel("FreeLabel", note);
  // During a search the button stays visible but quiet, since it would break the order off early.
  // Its caption is then the same as at Finish.
  const bool main = next == Step::Begin || next == Step::Finish || next == Step::Exchange;
  UpdateActive("StartButton", next != Step::None);
  UpdateNormalSprite(Find<engine::Button>("StartButton"), main ? "button.main" : "button.quiet");
  UpdateLabel(Find<engine::Label>("StartLabel"),
              next == Step::Exchange ? ExchangeText()
              : next == Step::Begin  ? L("id_Start_assembly")
                                     : L("id_End_assembly"),
              UICommonUtil::Ink(main ? "onmain" : "text"));
}

// Players who already own the vehicle get a replacement.
std::string VehicleFactoryUILogic::ExchangeText() const {
  const auto* vehicle = VehicleFactoryManager::VehicleOf(VehicleFactoryManager::Ins().Row());
  const auto* instead = vehicle ? GetMetaData<StdItem>(vehicle->VehicleTransformID) : nullptr;
  // The usual caption stays unless the player owns the vehicle and its replacement is a known
  // item.
  if (!instead || !VehicleDatas::Ins().IsOwnVehicleById(int(vehicle->id))) return L("id_Carrier_plant_exchange");
  return Format(L("ID_FactoryExchangeFor"), vehicle->VehicleTransformNub, L(instead->item_name));
}

// ---- buttons

void VehicleFactoryUILogic::SelectFactory(std::uint32_t factory) {
  // Only the choice on this device changes. The requests read it when a button is pressed.
  VehicleFactoryManager::Ins().mCurrentFactoryId = factory;
  ReloadDatas();
}

void VehicleFactoryUILogic::OnSeekClick() {
  mAnswer.Send(TCM_SALVAGE_REQUEST{.factory_id = VehicleFactoryManager::Ins().mCurrentFactoryId});
}

void VehicleFactoryUILogic::OnStartBtnClick() {
  const std::uint32_t factory = VehicleFactoryManager::Ins().mCurrentFactoryId;
  // The ID is captured at the click, so a confirmed dialog ends the order that it asked about,
  // even if another factory has been selected since.
  const auto end = [this, factory] { mAnswer.Send(TCM_SALVAGE_ORDER_END{.factory_id = factory}); };
  // The step is worked out anew at the click, so the action fits the current data even if the
  // caption was drawn earlier.
  switch (Next()) {
    case Step::Begin:
      Services::Ins().PointEvent("点击开始组装", "");
      mAnswer.Send(TCM_SALVAGE_ORDER_BEGIN{.factory_id = factory});
      return;
    case Step::Finish: return end();
    case Step::Exchange:
      // Row() can be used without a check here, because Next() returns Exchange only when the row
      // exists.
      mAnswer.Send(
          PROTO_EXCHANGE::TCM_EXCHANGE{.exchange_id = std::uint32_t(VehicleFactoryManager::Ins().Row()->exchangeid),
                                       .exchange_type = PROTO_EXCHANGE::EExchangeType_VehicleFactory});
      return;
    // Parts are still missing, so the player must confirm before the order ends. The text depends
    // on whether another order is left.
    case Step::Search: {  // an order from yesterday doesn't count as today's
      const auto* order = VehicleFactoryManager::Ins().GetCurrentFactoryInfo();
      const bool another = order && order->order_count > 0;
      return UIHelper::PushDialog({.Desc = L(another ? "ID_FactoryBreaksOffEarly" : "ID_FactoryBreaksOff"),
                                   .OKStr = L("ID_OK"),
                                   .OKCallback = {*this, end},
                                   .CancelStr = L("ID_Cancel")});
    }
    case Step::None: return;
  }
}

// Shows the vehicle that the factory makes, and does nothing if the current factory has none.
void VehicleFactoryUILogic::OnFinalAwardClick() {
  if (const auto* vehicle = VehicleFactoryManager::VehicleOf(VehicleFactoryManager::Ins().Row()))
    UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, VehicleDatas::Ins().Of(std::uint32_t(vehicle->id)));
}
