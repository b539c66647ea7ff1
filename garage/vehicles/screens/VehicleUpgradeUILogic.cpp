#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "engine/ui/scroll/scroll_view.h"
#include "garage/equipment/screens/VehicleEquipInfoUILogic.h"
#include "garage/vehicles/screens/VehicleSubPartUpgradeUILogic.h"
#include "garage/vehicles/screens/VehicleToBuy.h"
#include "garage/vehicles/screens/VehicleUpgradeEffectLogic.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/showroom/SceneDarker.h"
#include "lobby/showroom/SceneWall.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_COMMANDER.h"
#include "protocol/PROTO_MEMBER.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Items.h"
#include "resources/looks/Players.h"
#include "rules/garage/VehicleWays.h"
#include "scene/camera/DepotCameraFollow.h"
#include "state/economy/giftbags/WelfarePops.h"
#include "state/garage/advance/AdvancePartParam.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/promotion/VehicleRDPromotionDataManager.h"
#include "state/garage/study/VehicleStudyModuleManager.h"
#include "state/garage/vehicles/Improvement.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/lobby/unlock/Refusals.h"
#include "state/social/guild/LegionSkillDatas.h"
#include "tables/ids.h"
#include "tables/rows_item.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/ChoiceCell.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"
#include "widgets/currency/TitleUILogic.h"
#include "widgets/growth/VehiclePanels.h"
#include "widgets/obtain/NewVehicles.h"
#include "widgets/offers/Paying.h"
#include "widgets/tips/TipData.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>
#include <utility>

using namespace PROTO_VEHICLE;

namespace {

constexpr const char* kAround[] = {"TweenUp", "TweenRight", "TweenBottom",
                                   "Rewards"};  // hidden while the next rank is previewed

Ref<DepotCameraFollow> HallCamera() {
  return DepotCameraFollow::Of(DepotVehicleDatas::Ins().GetCurDepotVehicle().get());
}

}  // namespace

// A small button in the right column.
class VehicleUpgradeUILogic::SignCell : public ChoiceCell<const VehicleButton*> {
public:
  using ChoiceCell::ChoiceCell;

  void Show(const VehicleButton& button, const AVehicle& vehicle) {
    mTData = &button;
    RootObj->name = button.name;
    UpdateSprite("Icon", Format("garage.{0}", button.name));
    UpdateActive("SelectSprite", button.on && button.on(vehicle));
    ShowRed(vehicle);
    NameSign(RootObj, Format("garage.{0}", button.name), button.caption ? button.caption(vehicle) : L(button.text));
    ShowWait();
  }
  void ShowRed(const AVehicle& vehicle) { UpdateActive("RedState", mTData->red && mTData->red(vehicle)); }
  void ShowWait() { UpdateFillAmount(Find<engine::Sprite>("WaitSprite"), mTData->waits ? float(mTData->waits()) : 0); }
};

void VehicleUpgradeUILogic::LoadResource() {
  OnCloseUI = {*this, [this](const Ref<engine::Node>&) { Close(); }};
  ShowsNewVehicles(*this, [this] { return ShowsNewVehicle(); });
  mTitleUIL = AddSubUI<TitleUILogic>("TweenUp");
  mUpgradeEffect = AddSubUI<VehicleUpgradeEffectLogic>("UnlockInfo");
  need("TweenLeft", mUpgradeProperty);
  need("AdvanceParts", mAdvanceParts);
  mAdvanceParts->OnClickAdvencePart = {this, &VehicleUpgradeUILogic::OnClickAdvencePart};
  need("VehicleRwardListObj", mVehicleRewardUI);
  need("ShareRankDataShow", mViewAllPCMUI);
  UpdateActive("ShareRankDataShow", false);  // only for other players' vehicles
  need("PartsGrid", mRDPartList);
  need("WeaponGroup", mRDEquipList);
  need("ButsTable", mButsTable);
  need("VskillGrid", mVehicleSkills);
  mVehicleSkills.OnNew([this](VSkillLevUpItem& cell) {
    cell.OnSelect = {
        *this, [this](std::int32_t skill) {
          UISubsystem::PushUIPlugin<VehicleSkillLevelUpUILogic>(nullptr, VehicleSkillParam{m_CurAvehicle, skill});
        }};
  });
  need("BecomesButton").click({*this, [this](const Ref<engine::Node>&) {
                                 if (mBecomes) mBecomes->open(*this);
                               }});
  need("StartLevelUpButton", mStartLevelUpButton);
  mRDPartList.OnNew([this](RDPartItem& cell) { cell.OnSelect = {this, &VehicleUpgradeUILogic::OnSelectPart}; });
  mRDEquipList.OnNew([this](RDEquipItem& cell) { cell.OnSelect = {this, &VehicleUpgradeUILogic::OnSelectEquip}; });
  mButsTable.OnNew([this](SignCell& cell) {
    cell.OnSelect = {*this, [this](const VehicleButton* button) {
                       button->act ? button->act(*mCurVehicleData()) : button->open(*this);
                     }};
  });
  mStartLevelUpButton->OnPay = {this, &VehicleUpgradeUILogic::OnStartUpgrage};
  need("LevelUpButton").click(this, &VehicleUpgradeUILogic::OnLeveUp);
  need("OnKeyLevelUpButton").click(this, &VehicleUpgradeUILogic::OnOneKeyLevelUp);
  need("CancleLevelUpButton").text("ID_Cancel").click(this, &VehicleUpgradeUILogic::OnCancleUpgrade);
  need("CanleViewButton").click({*this, [this](const Ref<engine::Node>&) { View(false); }});
  need("PutOnAllEquipButton").click(this, &VehicleUpgradeUILogic::OnPutOnAllEquip);
  need("PutDownAllEquipButton").click(this, &VehicleUpgradeUILogic::OnPutDownAllEquip);
  for (const char* button : {"PutOnAllEquipButton", "PutDownAllEquipButton"})
    mSwapping.Holds(Find<engine::Node>(button));
  need("VehicleRankEffect", mCelebration);
  for (const VehiclePanels::Row& row : VehiclePanels::Ins().Panels()) {
    const Ref<UIBase> panel = AddSubUI(row.create());
    panel->Init(this, row.Make(Find<engine::Node>(row.place)), {*this, [this, panel](const Ref<engine::Node>&) {
                                                                  while (GetSubTopUI() && GetSubTopUI() != panel)
                                                                    PopUIBase();  // those that were opened from it
                                                                  ClosePanel();
                                                                }});
    panel->ActiveRoot(false);
    mPanels.push_back({row.name, panel});
  }
  if (const auto parts = GetSubUI<VehicleSubPartUpgradeUILogic>())
    parts->OnPart = {
        *this, [this](std::size_t part) {
          mRDPartList.Each([part](RDPartItem& cell, int index) { cell.SetHighlight(std::size_t(index) == part); });
        }};
}

// ---- opening and closing

void VehicleUpgradeUILogic::ShowUI(const Param& param) {
  const auto wanted = param.As<VehicleToBuy>();
  if (wanted)
    m_CurAvehicle = wanted->vehicle;
  else if (const auto vehicle = param.As<AVehicle>())
    m_CurAvehicle = vehicle;
  else if (const auto* row = param.Row<StdVehicle>())
    m_CurAvehicle = VehicleDatas::Ins().Of(std::uint32_t(row->id));
  else if (!IsCovered())
    m_CurAvehicle = nullptr;  // a task may have led here again from another vehicle's page
  if (!m_CurAvehicle) m_CurAvehicle = SelectedVehicle::Ins().Get();
  if (!IsCovered()) mUpgradeProperty->BeginAnew();
  if (m_CurAvehicle) {
    DepotVehicleDatas::Ins().CreateDepotVehicle(m_CurAvehicle);
    if (IsForSale()) NetSubsystem::Send(TCM_VEHICLE_DISCOUNT{.VehicleStdID = std::uint32_t(m_CurAvehicle->Id())});
  }
  Screen::ShowUI(param);
  SoundReplace::PlayUISound("打开载具升级");
  mTitleUIL->ShowUI("ID_Garage");
  IsCovered() ? ShowSides() : View(false);  // another screen came over it
  VehicleEvents& events = VehicleEvents::Ins();
  Listen(events.OnReceiveAddVhicle, &VehicleUpgradeUILogic::OnVehicle);
  Listen(events.OnReceiveDelVhicle, &VehicleUpgradeUILogic::OnVehicleGone);
  Listen(events.OnUpdated, &VehicleUpgradeUILogic::OnVehicleUpdated);
  Listen(events.OnRefused, &VehicleUpgradeUILogic::OnCancleUpgrade);
  for (auto* event : {&events.OnReceiveVehicleDiscount, &events.OnReceiveVehicleRemouldUpdate})
    Listen(*event, &VehicleUpgradeUILogic::ReloadDatas);
  for (VoidFunctionCallback* event : ImprovementEvents()) Listen(*event, &VehicleUpgradeUILogic::ReloadDatas);
  Listen(LegionSkillDatas::Ins().changed, &VehicleUpgradeUILogic::ReloadDatas);  // other members raise them
  // The answer may come after the player has left the study.
  Listen(VehicleStudyEvents::Ins().OnStudyChanged, &VehicleUpgradeUILogic::ReloadDatas);
  // Claimed rewards arrive before the tasks' new states, which the button of the promotion shows.
  Listen(VehicleRDPromotionDataManager::Ins().tasks.changed, &VehicleUpgradeUILogic::ReloadDatas);
  const auto reopen = std::exchange(mReopen, {});
  std::vector<Ref<UIBase>> panels = std::exchange(mLeftOpen, {});
  if (IsCovered() && !panels.empty()) {
    if (reopen) {
      reopen();
      mReopen = reopen;  // the player may leave once more
      panels.erase(panels.begin());
    }
    for (const Ref<UIBase>& panel : panels)
      if (!panel->IsOutdated()) PushUIBase(panel);
  }
  if (wanted) AskToBuy();
}

void VehicleUpgradeUILogic::HideUI() {
  mCelebration->End();
  OnCancleUpgrade();
  const auto reopen = GetSubTopUI() ? mReopen : nullptr;
  mLeftOpen.clear();
  while (const Ref<UIBase> panel = GetSubTopUI()) {
    mLeftOpen.insert(mLeftOpen.begin(), panel);
    PopUIBase();
  }
  AimAt(nullptr);
  mReopen = reopen;
  mVehicleRewardUI->Clear();
  if (const auto camera = HallCamera()) camera->EndFlights();
  if (CurHideUIType == HideUIType::Back) {
    View(false);
    SoundReplace::PlayUISound("关闭（退出）载具升级");
    m_CurAvehicle = nullptr;
    DepotVehicleDatas::Ins().ShowOwn();
  }
  Screen::HideUI();
}

void VehicleUpgradeUILogic::ReloadDatas() {
  if (!m_CurAvehicle || !IsInitUI()) return;
  const AVehicle& vehicle = *m_CurAvehicle;
  using At = VehicleUpgradeProperty::At;
  mUpgradeProperty->Reload(mLookedAt ? mLookedAt : m_CurAvehicle, mPreview == Preview::None   ? At::Now
                                                                  : mPreview == Preview::Rank ? At::Next
                                                                                              : At::NextWithParts);
  ShowSigns();
  mVehicleSkills.Show(VehicleRemouldData::GetProtoVehicleSkillList(vehicle.Id()),
                      [&vehicle](VSkillLevUpItem& cell, const ProtoVehicleSkill& skill) { cell.Init(vehicle, skill); });
  mRDPartList.Show(std::vector<std::size_t>{0, 1, 2, 3},
                   [&vehicle](RDPartItem& cell, std::size_t part) { cell.Init(vehicle, part); });
  mAdvanceParts->Init(vehicle);
  mVehicleRewardUI->Show(vehicle);
  const bool withCrew = vehicle.SharedSetup && (!vehicle.SharedSetup->All<PROTO_MEMBER::TMember>().empty() ||
                                                !vehicle.SharedSetup->All<PROTO_COMMANDER::TCommander>().empty());
  UpdateActive("VehicleParts", !withCrew);
  UpdateActive("ShareRankDataShow", withCrew);
  if (withCrew) mViewAllPCMUI->Init(vehicle);
  ShowEquipList();
  RefreshLevelUpButtonState();
}

void VehicleUpgradeUILogic::OnUpdate(float) {
  mButsTable.Each([](SignCell& cell, int) { cell.ShowWait(); });
  UpdateActive("razi_ui_jinjie", mGlows && !GetSubTopUI());  // it is larger than its button, and would frame a panel
  UpdateActive("BonusPlace", !GetSubTopUI());                // a panel would cover its end on narrow screens
}

// At midnight the rewards of study tasks are mailed.
void VehicleUpgradeUILogic::EverySecond() {
  if (m_CurAvehicle) mButsTable.Each([this](SignCell& cell, int) { cell.ShowRed(*m_CurAvehicle); });
}

void VehicleUpgradeUILogic::ShowSigns() {
  const AVehicle& vehicle = *m_CurAvehicle;
  mBecomes = nullptr;
  std::vector<const VehicleButton*> buttons;
  for (const VehicleButton& button : VehiclePanels::Ins().Buttons()) {
    if (button.shown && !button.shown(vehicle)) continue;
    if (button.caption && !mBecomes && !Rises())
      mBecomes = &button;
    else
      buttons.push_back(&button);
  }
  mButsTable.Show(std::move(buttons),
                  [&vehicle](SignCell& cell, const VehicleButton* button) { cell.Show(*button, vehicle); });
  UpdateActive("BecomesButton", mBecomes != nullptr);
  if (!mBecomes) return;
  const bool due = mBecomes->red && mBecomes->red(vehicle);
  const Ref<engine::Node> object = Find<engine::Node>("BecomesButton");
  UpdateNormalSprite(Find<engine::Button>("BecomesButton"), due ? "button.main" : "button.quiet");
  UpdateLabel(GetUIComponet<engine::Label>(object, "Label"), mBecomes->caption(vehicle),
              UICommonUtil::Ink(due ? "onmain" : "text"));
  UpdateActive(GetUIGameObject(object, "RedState"), due);
}

void VehicleUpgradeUILogic::ShowEquipList() {
  const AVehicle& vehicle = *m_CurAvehicle;
  mRDEquipList.Show(
      RDEquipItem::AllOf(vehicle),
      [this](RDEquipItem& cell, const stEquip& equip) {
        cell.Init(*m_CurAvehicle, equip);
        cell.SetHighlight(mCurSelectSlot && cell.Slot() == mCurSelectSlot);
      },
      kKeepPlace);
  const bool better = !SwapsOf(vehicle, SwapAll::ForTheBest).empty(),
             weaker = !SwapsOf(vehicle, SwapAll::ForTheWeakest).empty();
  UpdateActive("PutOnAllEquipButton", better);
  UpdateActive("PutDownAllEquipButton", weaker);
  UpdateActive("SwapAll", better || weaker);
}

void VehicleUpgradeUILogic::Swap(SwapAll way) {
  const auto swaps = SwapsOf(*m_CurAvehicle, way);
  if (mSwapping.Waits() || swaps.empty()) return;
  mSwapping.Around([&] {
    for (const TCM_REPLACE_EQUIP& swap : swaps) NetSubsystem::Send(swap);
  });
}

// ---- panels

void VehicleUpgradeUILogic::OpenAlone(std::string_view name, Param param) {
  const auto panel = std::ranges::find(mPanels, name, &Panel::name);
  if (panel == mPanels.end()) return;
  if (GetSubTopUI() != panel->ui) PopAllUI();
  PushUIBase(panel->ui, param);
}

void VehicleUpgradeUILogic::ClosePanel() {
  PopUIBase();
  if (!GetSubTopUI()) AimAt(nullptr);
}

void VehicleUpgradeUILogic::Close() {
  if (mCelebration->Runs()) return mCelebration->End();
  if (mPreview != Preview::None) return OnCancleUpgrade();
  if (IsViewing()) return View(false);
  if (GetSubTopUI()) return ClosePanel();
  UISubsystem::CloseUI(this);
}

void VehicleUpgradeUILogic::OnSelectPart(std::size_t part) {
  if (m_CurAvehicle->SharedSetup) return;
  if (IsLent(*m_CurAvehicle)) return UIHelper::ShowToast({.mDesc = L("ID_LentStaysAsItIs")});
  SoundReplace::PlayUISound("点击配件");
  AimAt(nullptr);
  OpenAlone("PartRD", VehiclePartParam{m_CurAvehicle, part});
  mReopen = [this] { OpenAlone("PartRD", {}); };  // it may show the next part by then
}

void VehicleUpgradeUILogic::OnClickAdvencePart(const StdEquipSlot* slot) {
  PopAllUI();
  AimAt(nullptr);
  OpenAlone("AdvancePart", AdvancePartParam{m_CurAvehicle, slot});
  mReopen = [this] { OpenAlone("AdvancePart", {}); };
}

void VehicleUpgradeUILogic::OnSelectEquip(RDEquipItem& cell) {
  const StdEquipSlot* const slot = cell.Slot() == mCurSelectSlot ? nullptr : cell.Slot();
  PopAllUI();
  AimAt(slot);
  if (!slot) return;
  SoundReplace::PlayUISound("点击下方装备");
  WelfarePops::SaveState(WelfarePops::kSawWeaponDetails);
  OpenEquip(slot);
}

void VehicleUpgradeUILogic::OpenEquip(const StdEquipSlot* slot) {
  OpenAlone("EquipUpgrade", VehicleEquipParam{m_CurAvehicle, slot});
  mReopen = [this, slot] {
    AimAt(slot);
    OpenEquip(slot);
  };
}

void VehicleUpgradeUILogic::ReplacePromotionVehicle(const VehicleDatas::Vehicle& vehicle) {
  const VehicleDatas::Vehicle looked = vehicle == m_CurAvehicle ? nullptr : vehicle;
  if (std::exchange(mLookedAt, looked) == looked || !m_CurAvehicle) return;
  const VehicleDatas::Vehicle& shown = mLookedAt ? mLookedAt : m_CurAvehicle;
  DepotVehicleDatas::Ins().CreateDepotVehicle(shown);
  UICommonUtil::SetRadarData(*shown);
  mUpgradeProperty->Init(shown, VehicleUpgradeProperty::At::Now);
}

void VehicleUpgradeUILogic::AimAt(const StdEquipSlot* slot) {
  mReopen = nullptr;
  mCurSelectSlot = slot;
  mRDEquipList.Each([slot](RDEquipItem& cell, int) { cell.SetHighlight(slot && cell.Slot() == slot); });
  mRDPartList.Each([](RDPartItem& cell, int) { cell.SetHighlight(false); });
  const auto hall = DepotVehicleDatas::Ins().GetCurDepotVehicle();
  if (!hall) return;
  hall->CameraAimEquipment(slot ? hall->GetVehicleEquipmentBySlotID(int(slot->id)) : nullptr);
  if (!slot) hall->KeepOutlines(false);  // the player goes on to something else, such as a picture of the vehicle
}

// ---- the next rank

std::optional<Items> VehicleUpgradeUILogic::Price(Preview what) const {
  return what == Preview::WithParts ? m_CurAvehicle->NextRank().price : m_CurAvehicle->RankPrice();
}

bool VehicleUpgradeUILogic::IsForSale() const {
  return !m_CurAvehicle->IsOwn() && WayOf(*m_CurAvehicle->VehicleData()) == VehicleWay::ForGold;
}

std::string VehicleUpgradeUILogic::NameOfNext() const {
  const AVehicle& vehicle = *m_CurAvehicle;
  if (vehicle.IsOwn()) return Format(L("ID_RankUpTo"), vehicle.CurRank + 1);
  if (vehicle.PercentOff()) return Format(L("ID_BuyVehicleCheaper"), vehicle.PercentOff());
  return L(IsForSale() ? "ID_BuyVehicle" : "ID_RD_Now");
}

std::string VehicleUpgradeUILogic::Blocked() const {
  const AVehicle& vehicle = *m_CurAvehicle;
  const StdVehicle& row = *vehicle.VehicleData();
  constexpr int kBuying = int(FunctionType::BuyVehicleByGold);
  if (IsForSale())
    return FunctionUnlockManager::QueryFunctionUnlockState(kBuying)
               ? ""
               : UICommon::LevelLimitText(kBuying, L("ID_Glod_Vehicle"));
  if (!vehicle.IsOwn() && !vehicle.IsResearchOpen()) return UICommonUtil::UnlocksAtRank(row.unlock_level);
  if (mPreview == Preview::WithParts || vehicle.NextRank().parts.empty()) return {};
  return L(vehicle.IsOwn() ? "ID_RaisePartsFirst" : "ID_ResearchPartsFirst");
}

bool VehicleUpgradeUILogic::Rises() const {
  const AVehicle& vehicle = *m_CurAvehicle;
  const VehicleWay way = WayOf(*vehicle.VehicleData());
  return !vehicle.SharedSetup && way != VehicleWay::Lent && vehicle.CurRank < vehicle.VehicleData()->rank_max &&
         (vehicle.IsOwn() || way == VehicleWay::ForGold || (way == VehicleWay::Researched && vehicle.RankPrice()));
}

void VehicleUpgradeUILogic::RefreshLevelUpButtonState() {
  const AVehicle& vehicle = *m_CurAvehicle;
  const bool rises = Rises();
  const bool previewed = mPreview != Preview::None;
  UpdateActive("RDbtnObj", rises && !previewed);
  UpdateActive("StartObj", rises && previewed);
  if (!rises) return;
  ShowPrice("LevelUpButton", Price(Preview::Rank), NameOfNext());
  const bool together = vehicle.IsOwn() && !vehicle.NextRank().parts.empty() &&
                        FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::OneKeyRank));
  UpdateActive("OnKeyLevelUpButton", together);
  if (together) ShowPrice("OnKeyLevelUpButton", Price(Preview::WithParts), L("ID_VehicleOneKeyRankUp"));
  mGlows = Blocked().empty() && ItemManager::CanPay(Price(Preview::Rank));
  if (previewed) mStartLevelUpButton->Show(Price(mPreview), vehicle.IsOwn() ? L("ID_RankUp") : NameOfNext(), Blocked());
}

// The button also works if the player can't pay yet, since it opens the preview.
void VehicleUpgradeUILogic::ShowPrice(std::string_view button, const std::optional<Items>& price, std::string caption) {
  const Ref<engine::Node> object = Find<engine::Node>(button);
  const bool due = Blocked().empty() && ItemManager::CanPay(price);
  const bool main = button == "LevelUpButton" && due;
  const auto ink = [&](bool enough) { return UICommonUtil::Ink(!enough ? "bad" : main ? "onmain" : "text"); };
  if (button == "LevelUpButton")
    UpdateNormalSprite(Find<engine::Button>(button), main ? "button.main" : "button.quiet");
  UpdateLabel(GetUIComponet<engine::Label>(object, "Label"), std::move(caption), ink(true));
  const Items all = price.value_or(Items());
  const auto money =
      std::ranges::find_if(all, [](const ItemCount& one) { return CurrencyOf(GetMetaData<StdItem>(one.id)) != 0; });
  UpdateActive(GetUIGameObject(object, "PriceRow"), money != all.end());
  if (money == all.end()) return;
  const int currency = int(CurrencyOf(GetMetaData<StdItem>(money->id)));
  UpdateSprite(GetUIComponet<engine::Sprite>(object, "IconSprite"),
               UICommonUtil::GetCurrencySpriteName(currency, false));
  const std::string before =
      m_CurAvehicle->PercentOff() ? Format("[s]{0}[/s] ", m_CurAvehicle->VehicleData()->gold_price) : "";
  UpdateLabel(GetUIComponet<engine::Label>(object, "NeedcurrentyLabel"), before + std::to_string(money->count),
              ink(ItemManager::CanPay(Items{*money})));
}

void VehicleUpgradeUILogic::OnLeveUp() { IsForSale() ? AskToBuy() : BeginPreview(Preview::Rank); }

void VehicleUpgradeUILogic::AskToBuy() {
  const Items price = Price(Preview::Rank).value_or(Items());
  if (price.empty()) return;
  if (std::string blocked = Blocked(); !blocked.empty()) return UIHelper::ShowToast({.mDesc = std::move(blocked)});
  if (!CanPayOrShowSources(price)) return;
  UIHelper::PushDialog(
      {.Desc = UICommonUtil::BuyQuestion(price.front(), L(m_CurAvehicle->VehicleData()->name)),
       .OKStr = L("ID_BuyVehicle"),
       .OKCallback = {*this,
                      [this, asked = m_CurAvehicle, price] {
                        // The week's discount may have ended while the question was open.
                        if (asked == m_CurAvehicle && asked->RankPrice() != price) return AskToBuy();
                        Unseen::Pays(mRoot, price, Format(L("ID_Act_Got"), L(asked->VehicleData()->name)));
                        NetSubsystem::Send(TCM_VEHICLE_BUY{.VehicleStdID = std::uint32_t(asked->Id())});
                      }},
       .CancelStr = L("ID_Cancel")});
}

void VehicleUpgradeUILogic::BeginPreview(Preview what) {
  SoundReplace::PlayUISound("点击进阶");
  mPreview = what;
  mUpgradeEffect->ShowUI(m_CurAvehicle);
  EnterDarkHall();
}

void VehicleUpgradeUILogic::EnterDarkHall() {
  PopAllUI();
  AimAt(nullptr);
  for (const char* object : kAround) UpdateActive(object, false);
  SceneDarker::StartDarkerScene();
  if (const auto camera = HallCamera()) camera->SetFarDepotCamera();
  ReloadDatas();
}

void VehicleUpgradeUILogic::OnCancleUpgrade() {
  if (mPreview == Preview::None) return;
  mPreview = Preview::None;
  LeaveDarkHall();
}

void VehicleUpgradeUILogic::LeaveDarkHall() {
  mUpgradeEffect->HideUI();
  for (const char* object : kAround) UpdateActive(object, true);
  UICommonUtil::PlayTweenByTarget(Find<engine::Node>("TweenRight"), 0);  // it slides in again
  SceneDarker::StartBrighterScene();
  if (const auto camera = HallCamera()) camera->EndFlights();
  ReloadDatas();
}

void VehicleUpgradeUILogic::OnStartUpgrage() {
  const AVehicle& vehicle = *m_CurAvehicle;
  const auto id = std::uint32_t(vehicle.Id());
  SoundReplace::PlayUISound("点击进阶");
  if (vehicle.IsOwn())
    return mStartLevelUpButton->Send(TCM_VEHICLE_RANKUP{.VehicleStdID = id, .OneKey = mPreview == Preview::WithParts});
  mStartLevelUpButton->Send(TCM_VEHICLE_UNLOCK{.VehicleStdID = id});
}

void VehicleUpgradeUILogic::OnVehicle(std::uint32_t id) {
  const bool bought = m_CurAvehicle && !m_CurAvehicle->SharedSetup && std::uint32_t(m_CurAvehicle->Id()) == id &&
                      WayOf(*m_CurAvehicle->VehicleData()) == VehicleWay::ForGold;
  bought ? CelebrateNew(m_CurAvehicle) : ReloadDatas();
}

void VehicleUpgradeUILogic::OnVehicleUpdated(const VehicleUpdate& update) {
  if (!m_CurAvehicle || m_CurAvehicle->SharedSetup || update.id != std::uint32_t(m_CurAvehicle->Id())) return;
  const std::string name = L(m_CurAvehicle->VehicleData()->name);
  if (update.reason == UPDATE_BATTLELIST)
    UIHelper::ShowToast(
        {.mDesc = Format(L(m_CurAvehicle->IsBattleList() ? "ID_GoesIntoBattle" : "ID_StaysAtHome"), name)});
  else if (mPreview != Preview::None)
    Celebrate({.praise = Format(L(update.rank > 1 ? "ID_HasRank" : "ID_IsYoursNow"), name, update.rank),
               .besides = OpenedBy(update)},
              update.rankBefore);
  if (const auto hall = DepotVehicleDatas::Ins().GetCurDepotVehicle())
    hall->SetVehicleEquipStateWhenRecyle(update.rank);
  UICommonUtil::SetRadarData(*m_CurAvehicle);
  OnCancleUpgrade();
  ReloadDatas();
}

// "Unlocked: Repair, Gearbox": abilities, and places for advance parts. UnlockInfo shows those for weapons.
std::string VehicleUpgradeUILogic::OpenedBy(const VehicleUpdate& update) const {
  const auto opens = [&update](int rank) {
    return update.rankBefore > 0 && rank > update.rankBefore && rank <= update.rank;
  };
  std::string opened;
  for (const ProtoVehicleSkill& ability : VehicleRemouldData::GetProtoVehicleSkillList(m_CurAvehicle->Id()))
    if (const auto* science = GetMetaData<StdScience>(ability.SkillID); science && opens(ability.UnlockRank))
      AppendAnd(opened, L(science->name));
  for (const StdEquipSlot* slot : m_CurAvehicle->AdPartList())
    if (opens(slot->unlock_rank)) AppendAnd(opened, L(slot->Slotname));
  return opened.empty() ? opened : Format(L("ID_RankUnlocksSlots"), opened);
}

void VehicleUpgradeUILogic::CelebrateNew(const VehicleDatas::Vehicle& vehicle, VehicleCelebration::Occasion occasion) {
  mCelebration->End();
  View(false);  // the answer has come late
  m_CurAvehicle = vehicle;
  DepotVehicleDatas::Ins().CreateDepotVehicle(vehicle);
  mPreview = Preview::None;
  EnterDarkHall();
  if (occasion.praise.empty()) occasion.praise = Format(L("ID_IsYoursNow"), L(vehicle->VehicleData()->name));
  Celebrate(occasion);
}

bool VehicleUpgradeUILogic::ShowsNewVehicle() const {
  const auto promotion = std::ranges::find(mPanels, "PromotionObj", &Panel::name);
  return mCelebration->Runs() || (promotion != mPanels.end() && GetSubTopUI() == promotion->ui);
}

// In the dark hall. What the rank has unlocked lights up afterwards.
void VehicleUpgradeUILogic::Celebrate(const VehicleCelebration::Occasion& occasion, int rankBefore) {
  mPreview = Preview::None;  // from now on the server's values are shown
  UpdateActive("Bottom", false);
  mCelebration->Start(occasion, [this, rankBefore] {
    UpdateActive("Bottom", true);
    LeaveDarkHall();
    if (rankBefore) ShowUnlocked(rankBefore);
    // New players fight in what they have just researched or improved, if it is their best.
    constexpr std::uint32_t kNewPlayer = 3;  // their highest rank
    if (GuideDatas::IsFinished() && GlobalDatas::Datas().Militaryrank() <= kNewPlayer) SelectedVehicle::Ins().Forget();
  });
}

// New slots light up. They come last in a row that is longer than its view.
void VehicleUpgradeUILogic::ShowUnlocked(int rankBefore) {
  Ref<engine::Node> first;
  mRDEquipList.Each([&first, rankBefore](RDEquipItem& cell, int) {
    if (cell.CelebrateUnlock(rankBefore) && !first) first = cell.GetItemObj();
  });
  const auto view = Find<engine::ScrollView>("WeaponView");
  if (first && view) view->SetOffset(view->OffsetToCenter(*first));
}

// ---- buttons of the right column

void VehicleUpgradeUILogic::OnAddFightList() {
  const auto id = std::uint32_t(m_CurAvehicle->Id());
  if (!m_CurAvehicle->IsBattleList())
    mListing.Send(TCM_VEHICLE_BATTLELIST{.VehicleStdID = id});
  else if (VehicleDatas::Ins().GetLastingVehicleBattleNum() == 1)
    UIHelper::ShowToast({.mDesc = L("ID_LastVehicle")});
  else
    mListing.Send(TCM_VEHICLE_UNBATTLELIST{.VehicleStdID = id});
}

// The panels at the sides slide out first, and in again afterwards.
void VehicleUpgradeUILogic::View(bool view) {
  if (view == IsViewing()) return;
  if (view) SoundReplace::PlayUISound("点击观看模式");
  UpdateActive("CanleViewButton", view);
  PopAllUI();
  AimAt(nullptr);
  for (const char* object : {"TweenBottom", "Rewards", "Bottom"}) UpdateActive(object, !view);
  if (view) return BeginHideAnimation({this, &VehicleUpgradeUILogic::ShowSides});
  ShowSides();
  BeginShowAnimation();
}

void VehicleUpgradeUILogic::ShowSides() {
  const bool view = IsViewing();
  for (const char* object : {"TweenUp", "TweenLeft", "TweenRight"}) UpdateActive(object, !view);
  UpdateActive("Logo", view);  // for screenshots
}
