#include "garage/study/VehicleStudyUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "core/util/TimeText.h"
#include "engine/ui/arrange.h"
#include "engine/ui/controls/button.h"
#include "garage/study/VehicleStudyDestoryUILogic.h"
#include "net/session/NetSubsystem.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Vehicles.h"
#include "state/economy/CurrencyMessages.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/garage/vehicles/AVehicle.h"
#include "tables/ids.h"
#include "tables/rows_item.h"
#include "tables/rows_science.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/PageSlide.h"
#include "widgets/UIHelper.h"
#include "widgets/currency/TrailingUILogic.h"
#include "widgets/growth/Risen.h"

#include <algorithm>

using PROTO_TASK_VEHICLE_STUDY::EStudyTaskStatus;

namespace {

const StdScience* ScienceOf(std::int64_t id) { return GetMetaData<StdScience>(id); }

}  // namespace

// ---- cells

void StudyNode::Init(const StdVehicleStudyNode& node, const VehicleStudy::Record& study, bool chosen) {
  constexpr engine::Color kDark{0.4f, 0.4f, 0.4f, 1}, kLight{1, 1, 1, 1};
  mNode = node.ID;
  const int level = VehicleStudy::LevelOfNode(study, node.ID), most = VehicleStudy::MaxLevelOf(node);
  const bool open = VehicleStudy::IsOpen(study, node);
  const auto* science = ScienceOf(node.Skill);
  Text("NodeName", L(node.NodeName), UICommonUtil::Ink(open ? "text" : "dim"));
  Text("NodeLevel", level >= most ? L("ID_LegionSkillMax") : Format("{0}/{1}", level, most),
       UICommonUtil::Ink(level >= most ? "accent"
                         : level       ? "text"
                                       : "dim"));
  if (science) Picture("Icon", UICommonUtil::GetScienceIcon(science->apply_warshiptype, science->icon));
  UpdateColor(Part<engine::Picture>("Icon"), open ? kLight : kDark);
  Shown("Lock", !open);
  Shown("UpgradeIcon", CanRaise(study, node));
  Shown("PickedSprite", chosen);
}

bool StudyNode::CanRaise(const VehicleStudy::Record& study, const StdVehicleStudyNode& node) {
  const int level = VehicleStudy::LevelOfNode(study, node.ID);
  return VehicleDatas::Ins().IsOwnVehicleById(int(study.vehicle_std_id)) && VehicleStudy::IsOpen(study, node) &&
         level < VehicleStudy::MaxLevelOf(node) && ItemManager::CanPay(PriceOf(StudyNodeUpgradeCost(node, level)));
}

void StudySkillItem::Show(const StdVehicleStudySkill& skill, int points, bool chosen) {
  mSkill = skill.ID;
  const bool works = points >= skill.UnlockThePoints;
  if (const auto* science = ScienceOf(skill.Skill)) {
    Text("SkillName", L(science->name), UICommonUtil::Ink(works ? "text" : "dim"));
    Picture("Icon", UICommonUtil::GetScienceIcon(science->apply_warshiptype, science->icon));
  }
  Text("UnlockLabel", Format(L("ID_VehicleStudySkillAt"), skill.UnlockThePoints));
  ShowRisen(Part<engine::Node>("RisenLight"), std::to_string(skill.ID), {works});
  Shown("Lock", !works);
  Shown("PickedSprite", chosen);
}

void StudyTaskItem::LoadUI() {
  need("OKButton").click(this, &StudyTaskItem::OnClickOKButton);
  need("PublicItem1", mRewards[0]);
  need("PublicItem2", mRewards[1]);
  need("PublicItem3", mRewards[2]);
}

void StudyTaskItem::Show(const VehicleStudyModuleManager::Task& task, std::uint32_t vehicle) {
  const bool exchanged = mVehicle == vehicle && mTask.task_id && mTask.task_id != task.task_id;
  mTask = task;
  mVehicle = vehicle;
  const auto* row = GetMetaData<StdVehicleStudyTask>(task.task_id);
  const auto* asks = GetMetaData<StdTaskComplete>(task.task_id);
  if (!row || !asks) return;
  if (exchanged) UIHelper::PlayParitcle(Part<engine::Node>("ExchangeLight"), true);
  Text("TaskName", L(row->TaskName));
  // Some tasks ask for a certain vehicle, and how often.
  const auto* with = task.task_params.size() > 1 ? GetMetaData<StdVehicle>(task.task_params[0]) : nullptr;
  Text("TaskDes", with ? Format(L(row->TaskDescribe), L(with->name), task.task_params[1])
                       : Format(L(row->TaskDescribe), asks->ConditionP1));
  Picture("TaskIcon", UICommonUtil::GetScienceIcon(0, row->Picture));
  ShowRisen(Part<engine::Node>("RisenLight"), std::to_string(task.task_id),
            {task.task_status == EStudyTaskStatus::EGetReward});
  const bool runs = task.task_status != EStudyTaskStatus::ENotGet;
  Shown("ProgressLabel", runs);
  Text("ProgressLabel", Format(L("ID_VS_TaskaProgress"), task.task_progress, asks->ConditionP1));
  UpdateFillAmount(Part<engine::Sprite>("ProgressBar"),
                   float(task.task_progress) / float(std::max(1, int(asks->ConditionP1))));
  for (std::size_t i = 0; i < mRewards.size(); ++i) {
    const bool shown = i < task.task_reward.size();
    mRewards[i]->SetActive(shown);
    if (shown) mRewards[i]->Init(ItemData::CreatItemData(task.task_reward[i].item_id, task.task_reward[i].item_num));
  }
  const bool done = task.task_status == EStudyTaskStatus::EComplete;
  Shown("OKButton", task.task_status != EStudyTaskStatus::EGetReward);
  Shown("FinishedLabel", task.task_status == EStudyTaskStatus::EGetReward);
  Text("OKLabel",
       L(done   ? "ID_VS_TaskReward"
         : runs ? "ID_VS_TaskCancel"
                : "ID_VS_TaskAccept"),
       UICommonUtil::Ink(done ? "onmain" : "text"));
  UpdateNormalSprite(Part<engine::Button>("OKButton"), done ? "button.main" : "button.quiet");
}

void StudyTaskItem::OnClickOKButton() {
  using namespace PROTO_TASK_VEHICLE_STUDY;
  switch (mTask.task_status) {
    case ENotGet: return void(NetSubsystem::Send(TCM_GET_TASK{.vehicle_std_id = mVehicle, .task_id = mTask.task_id}));
    case EAlreadyGet:
      return void(NetSubsystem::Send(TCM_CANCEL_TASK{.vehicle_std_id = mVehicle, .task_id = mTask.task_id}));
    case EComplete:
      return void(NetSubsystem::Send(TCM_GET_REWARD{.vehicle_std_id = mVehicle, .task_id = mTask.task_id}));
    case EGetReward: return;
  }
}

// ---- tasks

void VehicleStudyTaskUILogic::LoadResource() {
  need("TaskGrid", mTaskItems);
  need("RefreshButton").click(this, &VehicleStudyTaskUILogic::OnRefresh);
  mRefreshing.Holds(Find<engine::Node>("RefreshButton"));
}

void VehicleStudyTaskUILogic::ShowUI(const Param& vehicle) {
  VehicleStdID = DataAs<std::uint32_t>(vehicle);
  Listen(VehicleStudyEvents::Ins().OnTasksChanged, &VehicleStudyTaskUILogic::ReloadDatas);
  VehicleStudyModuleManager::Ins().Expect(VehicleStdID);
  NetSubsystem::Send(PROTO_TASK_VEHICLE_STUDY::TCM_QUERY_TASK{.vehicle_std_id = VehicleStdID});
  Screen::ShowUI(vehicle);
}

void VehicleStudyTaskUILogic::ReloadDatas() {
  const VehicleStudyModuleManager& store = VehicleStudyModuleManager::Ins();
  const auto tasks = store.VsTasks.find(VehicleStdID);
  const bool known = tasks != store.VsTasks.end();  // otherwise they have just been requested
  const auto shown = known ? tasks->second : std::vector<VehicleStudyModuleManager::Task>();
  mTaskItems.Show(shown, [this](StudyTaskItem& item, const VehicleStudyModuleManager::Task& task) {
    item.Show(task, VehicleStdID);
  });
  UpdateActive("Bottom", known);
  // Accepted tasks stay, so there may be none to exchange.
  UpdateEnabled(
      Find<engine::Button>("RefreshButton"),
      std::ranges::count(shown, EStudyTaskStatus::ENotGet, &VehicleStudyModuleManager::Task::task_status) > 0);
  const auto& info = store.VsTaskInfo;
  UpdateLabel("TipsLabel", store.VsTaskVehicle == VehicleStdID && info.total_count
                               ? Format(L("ID_VS_TaskCompleteToday"), info.complete_count, info.total_count)
                               : "");
  UpdateActive("RefreshSprite", info.refresh_cost_num != 0);
  UpdateSprite("RefreshSprite", UICommonUtil::GetCurrencySpriteName(int(info.refresh_cost_type), false));
  UpdateLabel("RefreshLabel", info.refresh_cost_num ? Format("{0}  {1}", info.refresh_cost_num, L("ID_VS_Others"))
                                                    : L("ID_VS_OthersFree"));
  mShownAt = 0;
}

void VehicleStudyTaskUILogic::OnUpdate(float) {
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  if (!IsVisible() || now == mShownAt) return;
  const VehicleStudyModuleManager& store = VehicleStudyModuleManager::Ins();
  const std::int64_t before = std::exchange(mShownAt, now), next = store.VsTaskNextRefreshTime;
  UpdateLabel("TimeLabel", Format(L("ID_Yanxiutips"), GameUtil::FormatTimerToStringEx(next - now)));
  if (next && before && before < next && now >= next)
    NetSubsystem::Send(PROTO_TASK_VEHICLE_STUDY::TCM_QUERY_TASK{.vehicle_std_id = VehicleStdID});
}

void VehicleStudyTaskUILogic::OnRefresh() {
  using namespace PROTO_TASK_VEHICLE_STUDY;
  mRefreshing.Send(TCM_REFRESH_TASK{.vehicle_std_id = VehicleStdID});
}

// ---- VehicleStudyUILogic

void VehicleStudyUILogic::LoadResource() {
  ClosesWith("MainCloseButton");
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  for (int i = 1; i <= 7; ++i) {
    mNodes.push_back(MakeCell<StudyNode>(Find<engine::Node>(Format("Node{0}", i))));
    mNodes.back()->onClickItemUI = {this, &VehicleStudyUILogic::OnSelectNodeCallBack};
  }
  need("Marks", mMarks);
  need("SkillGrid", mSkillItems);
  mSkillItems.OnNew([this](StudySkillItem& item) { item.OnPress = {this, &VehicleStudyUILogic::OnSelectSkill}; });
  need("Picked", mText);
  need("ItemGridCost", mCost);
  mCost->OnPay = {this, &VehicleStudyUILogic::OnClickHandleNode};
  mVSTaskUI = AddSubUI<VehicleStudyTaskUILogic>("StudyTask");
  mVSDestroyUI = AddSubUI<VehicleStudyDestoryUILogic>("DestroyVehicle");
  need("ResetButton").click(this, &VehicleStudyUILogic::OnReset);
  need("HelpBtn").click({*this, [](const Ref<engine::Node>&) {
                           UIHelper::ShowRuleDes({.Title = L("ID_VehicleStudy"), .Rule = L("ID_VehicleStudyHelp")});
                         }});
  need("StudyTab").click(this, &VehicleStudyUILogic::OnClickStudy);
  need("TaskTab").click(this, &VehicleStudyUILogic::OnClickTask);
}

std::uint32_t VehicleStudyUILogic::Vehicle() const { return mCurAvehicle ? std::uint32_t(mCurAvehicle->Id()) : 0; }

void VehicleStudyUILogic::ShowUI(const Param& vehicle) {
  using enum PROTO_ITEMPACK::CurrencyType;
  const auto tasksOf = vehicle.As<StudyTasksParam>();
  const bool tasks = tasksOf || (IsCovered() && mOnTasks);  // the player returns from the shop, for example
  if (auto shown = tasksOf ? tasksOf->vehicle : vehicle.As<AVehicle>()) {
    mCurAvehicle = std::move(shown);
    mCurSelectSkill = 0;
    mCurSelectNode = StudyNodeKey(Vehicle(), 1);
  }
  mPointFlies = false;
  Screen::ShowUI(vehicle);
  constexpr std::int32_t kFieldNotes = 6301;
  mPlayerCurrency->ShowUsual({kFieldNotes});
  Listen(VehicleStudyEvents::Ins().OnStudyChanged, &VehicleStudyUILogic::OnStudied);
  for (VoidFunctionCallback* event :
       {&VehicleStudyEvents::Ins().OnTasksChanged, &ItemPackEvents::Ins().changed,
        &CurrencyEvents::Ins().OnReceiveCurrencyupdate})  // the tasks' rewards decide what can be studied next
    Listen(*event, &VehicleStudyUILogic::ReloadDatas);
  ShowTasks(tasks);
}

// At midnight the rewards are mailed.
void VehicleStudyUILogic::EverySecond() {
  UpdateActive("TaskRed", VehicleStudyModuleManager::Ins().HasTaskReward(Vehicle()));
}

void VehicleStudyUILogic::HideUI() {
  PopAllUI();
  if (mVSTaskUI->IsVisible()) mVSTaskUI->HideUI();
  Screen::HideUI();
}

void VehicleStudyUILogic::ShowTasks(bool tasks) {
  mOnTasks = tasks;
  UpdateEnabled(Find<engine::Button>("StudyTab"), tasks);
  UpdateEnabled(Find<engine::Button>("TaskTab"), !tasks);
  UpdateActive("StudySub", !tasks);
  if (tasks)
    mVSTaskUI->ShowUI(int(Vehicle()));
  else if (mVSTaskUI->IsVisible())
    mVSTaskUI->HideUI();
  SlideIn(Find<engine::Node>("Panels"));
}

void VehicleStudyUILogic::ReloadDatas() {
  const auto study = VehicleStudyModuleManager::Ins().GetVehicleStudyData(Vehicle());
  const bool own = mCurAvehicle && mCurAvehicle->IsOwn();  // otherwise the player can only see what there will be
  UpdateActive("TaskTab", own);
  UpdateActive("ResetButton", own);
  UpdateActive("TaskRed", VehicleStudyModuleManager::Ins().HasTaskReward(Vehicle()));
  UpdateLabel("VehicleName", mCurAvehicle ? L(mCurAvehicle->VehicleData()->name) : "");
  if (mCurAvehicle) UpdateSprite("ClassGround", Format("study.class{0}", mCurAvehicle->VehicleData()->type));
  int most = 0;
  const auto nodes = VehicleStudy::NodesOf(Vehicle());
  for (std::size_t i = 0; i < mNodes.size(); ++i) {
    UpdateActive(Format("Node{0}", i + 1), i < nodes.size());
    if (i >= nodes.size()) continue;
    most += VehicleStudy::MaxLevelOf(*nodes[i]);
    mNodes[i]->Init(*nodes[i], study, nodes[i]->ID == mCurSelectNode);
    if (i == 0) continue;  // no line leads to the first
    UpdateColor(Find<engine::Sprite>(Format("To{0}", i + 1)),
                UICommonUtil::Ink(VehicleStudy::IsOpen(study, *nodes[i]) ? "accent" : "dim"));
  }
  mPoints = int(study.cur_process);
  UpdateLabel("StudyPoints", Format(L("ID_VehicleStudyPoints"), mPoints, most));
  if (!mPointFlies) UpdateFillAmount(Find<engine::Sprite>("StudyBar"), most ? float(mPoints) / float(most) : 0);
  mSkillItems.Show(VehicleStudy::SkillsOf(Vehicle()), [this](StudySkillItem& item, const StdVehicleStudySkill* skill) {
    item.Show(*skill, mPoints, skill->ID == mCurSelectSkill);
  });
  ShowMarks(most);
  ShowPanel();
}

// On the bar, at the points that each ability takes.
void VehicleStudyUILogic::ShowMarks(int most) {
  std::vector<int> sections;  // of the bar, in points; each ability's mark is at the end of one
  int before = 0;
  for (const StdVehicleStudySkill* skill : VehicleStudy::SkillsOf(Vehicle()))
    sections.push_back(int(skill->UnlockThePoints) - std::exchange(before, int(skill->UnlockThePoints)));
  const int marks = int(sections.size());
  if (before < most) sections.push_back(most - before);
  mMarks.Show(std::move(sections), [marks](Cell<int>& section, int points, int index) {
    if (const auto place = section.GetItemObj()->Get<engine::Place>()) place->share = float(points);
    UpdateActive(GetUIGameObject(section.GetItemObj(), "Mark"), index < marks);
  });
  if (const auto bar = Find<engine::Flow>("Marks")) bar->Reposition();
}

void VehicleStudyUILogic::ShowPanel() {
  const auto study = VehicleStudyModuleManager::Ins().GetVehicleStudyData(Vehicle());
  if (const auto* skill = GetMetaData<StdVehicleStudySkill>(mCurSelectSkill)) {
    if (const auto* science = ScienceOf(skill->Skill)) mText->Show(*science, 1);
    const bool works = int(study.cur_process) >= skill->UnlockThePoints;
    UpdateLabel("TipLabel",
                works ? L("ID_VS_SkillWorks") : Format(L("ID_VehicleStudySkillAt"), skill->UnlockThePoints));
  } else if (const auto* node = GetMetaData<StdVehicleStudyNode>(mCurSelectNode)) {
    const int level = VehicleStudy::LevelOfNode(study, node->ID);
    if (const auto* science = ScienceOf(node->Skill)) mText->Show(*science, level);
    const bool highest = level >= VehicleStudy::MaxLevelOf(*node);
    const auto* before = GetMetaData<StdVehicleStudyNode>(node->SkillType);
    std::string blocked = mCurAvehicle->IsOwn() ? "" : L("ID_GetVehicleFirst");
    if (blocked.empty() && before && !VehicleStudy::IsOpen(study, *node))
      blocked = Format(L("ID_VS_NodeUnlockTip"), L(before->NodeName), node->precondition);
    UpdateLabel("TipLabel", highest ? L("ID_Skill_Highest") : "");
    if (!highest)
      mCost->Show(PriceOf(StudyNodeUpgradeCost(*node, level)), L(level ? "ID_Levelup" : "ID_VehicleStudyActive"),
                  blocked);
    UpdateActive("TipLabel", highest);
    UpdateActive("ItemGridCost", !highest);
    return;
  }
  UpdateActive("TipLabel", true);
  UpdateActive("ItemGridCost", false);
}

void VehicleStudyUILogic::OnSelectNodeCallBack(std::int64_t node) {
  mCurSelectNode = node;
  mCurSelectSkill = 0;
  ReloadDatas();
}
void VehicleStudyUILogic::OnSelectSkill(std::int64_t skill) {
  mCurSelectSkill = skill;
  mCurSelectNode = 0;
  ReloadDatas();
}

void VehicleStudyUILogic::OnClickHandleNode() {
  SoundReplace::PlayUISound("点击升级");
  mStudied = mCurSelectNode;
  mCost->Send(
      PROTO_VEHICLE_STUDY::TCM_SCIENCE_LEVEL_UP{.std_id = std::uint32_t(mCurSelectNode), .vehicle_std_id = Vehicle()});
}

// A point flies from the node to the bar, which grows when it arrives.
void VehicleStudyUILogic::OnStudied() {
  constexpr double kFlight = 0.6;  // s, as in TrailingFrame.ui
  const auto study = VehicleStudyModuleManager::Ins().GetVehicleStudyData(Vehicle());
  mPointFlies = int(study.cur_process) > mPoints;
  ReloadDatas();
  if (!mPointFlies) return;
  After(kFlight, [this] {
    mPointFlies = false;
    if (IsVisible()) ReloadDatas();
  });
  const auto nodes = VehicleStudy::NodesOf(Vehicle());
  for (std::size_t i = 0; i < nodes.size(); ++i)
    if (nodes[i]->ID == mStudied)
      TrailingUILogic::PlayTrailingSpecialAnimation(Find<engine::Node>(Format("Node{0}", i + 1)),
                                                    Find<engine::Node>("StudyBar"), 0);
}

void VehicleStudyUILogic::OnReset() {
  if (VehicleStudy::ReturnsOfStudy(VehicleStudyModuleManager::Ins().GetVehicleStudyData(Vehicle())).empty())
    return UIHelper::ShowToast({L("ID_VS_NothingYet")});
  PushUIBase(mVSDestroyUI, mCurAvehicle);
}

bool VehicleStudyUILogic::CanRaise(std::uint32_t vehicle) {
  const auto study = VehicleStudyModuleManager::Ins().GetVehicleStudyData(vehicle);
  return std::ranges::any_of(VehicleStudy::NodesOf(vehicle),
                             [&study](const auto* node) { return StudyNode::CanRaise(study, *node); });
}
