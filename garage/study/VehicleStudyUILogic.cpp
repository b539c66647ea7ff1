/*
 * Shows the study of one vehicle on two pages: the tree of nodes with the abilities that points
 * unlock, and the tasks that bring rewards. VehicleStudyUILogic owns both and the reset dialog,
 * and ShowTasks switches between the pages. Records and tasks live in VehicleStudyModuleManager,
 * while the screens hold the vehicle and the selection. A button sends a request and changes no
 * record itself; the events that follow lead to ReloadDatas, which fills the cells again. Of the
 * selected node and the selected ability at most one is set, and ShowPanel depends on that.
 */
#include "garage/study/VehicleStudyUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "core/util/AssetLoads.h"
#include "core/util/TimeText.h"
#include "engine/ui/arrange.h"
#include "engine/ui/controls/button.h"
#include "garage/study/VehicleStudyDestoryUILogic.h"
#include "net/session/NetSubsystem.h"
#include "resources/GamePathHelper.h"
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

Items PriceOfNode(const StdVehicleStudyNode& node, int level) {  // none: it is free
  return PriceOf(StudyNodeUpgradeCost(node, level)).value_or(Items());
}

// The item that the study of this vehicle takes, for the currency bar.
std::vector<std::int32_t> NotesFor(std::uint32_t vehicle) {
  // Level 0 of the nodes is searched in order for the first item that isn't a currency, and the
  // search ends there, so the bar gets one extra item or none.
  for (const StdVehicleStudyNode* node : VehicleStudy::NodesOf(vehicle))
    for (const ItemCount& one : PriceOfNode(*node, 0))
      if (!CurrencyOf(GetMetaData<StdItem>(one.id))) return {std::int32_t(one.id)};
  return {};
}

std::string PictureOfTask(const StdVehicleStudyTask& task) {
  const std::string own = GamePathHelper::GetFlashGiftTexturePath(task.Picture);
  return AssetLoads::Exists<engine::Texture>(own) ? own : UICommonUtil::GetScienceIcon(0, task.Picture);
}

}  // namespace

// ---- cells

void StudyNode::Init(const StdVehicleStudyNode& node, const VehicleStudy::Record& study, bool chosen) {
  constexpr engine::Color kDark{0.4f, 0.4f, 0.4f, 1}, kLight{1, 1, 1, 1};
  node_ = node.ID;
  const int level = VehicleStudy::LevelOfNode(study, node.ID), most = VehicleStudy::MaxLevelOf(node);
  const bool open = VehicleStudy::IsOpen(study, node);
  const auto* science = ScienceOf(node.Skill);
  UpdateLabel("NodeName", L(node.NodeName), UICommonUtil::Ink(open ? "text" : "dim"));
  UpdateLabel("NodeLevel", level >= most ? L("ID_LegionSkillMax") : Format("{0}/{1}", level, most),
              UICommonUtil::Ink(level >= most ? "accent"
                                : level       ? "text"
                                              : "dim"));
  if (science) UpdateTexture("Icon", UICommonUtil::GetScienceIcon(science->apply_warshiptype, science->icon));
  UpdateColor(Part<engine::Picture>("Icon"), open ? kLight : kDark);
  UpdateActive("Lock", !open);
  UpdateActive("UpgradeIcon", CanRaise(study, node));
  UpdateActive("PickedSprite", chosen);
}

bool StudyNode::CanRaise(const VehicleStudy::Record& study, const StdVehicleStudyNode& node) {
  const int level = VehicleStudy::LevelOfNode(study, node.ID);
  // The tests stop at the first that fails, so no price is asked for once the highest level is
  // reached. A free node hands CanPay an empty list.
  return VehicleDatas::Ins().IsOwnVehicleById(int(study.vehicle_std_id)) && VehicleStudy::IsOpen(study, node) &&
         level < VehicleStudy::MaxLevelOf(node) && ItemManager::CanPay(PriceOfNode(node, level));
}

void StudySkillItem::Show(const StdVehicleStudySkill& skill, int points, bool chosen) {
  skill_ = skill.ID;
  const bool works = points >= skill.UnlockThePoints;
  if (const auto* science = ScienceOf(skill.Skill)) {
    UpdateLabel("SkillName", L(science->name), UICommonUtil::Ink(works ? "text" : "dim"));
    UpdateTexture("Icon", UICommonUtil::GetScienceIcon(science->apply_warshiptype, science->icon));
  }
  UpdateLabel("UnlockLabel", Format(L("ID_VehicleStudySkillAt"), skill.UnlockThePoints));
  ShowRisen(Part<engine::Node>("RisenLight"), std::to_string(skill.ID), {works});
  UpdateActive("Lock", !works);
  UpdateActive("PickedSprite", chosen);
}

void StudyTaskItem::LoadUI() {
  need("OKButton").click(this, &StudyTaskItem::OnClickOKButton);
  need("PublicItem1", rewards_[0]);
  need("PublicItem2", rewards_[1]);
  need("PublicItem3", rewards_[2]);
}

void StudyTaskItem::Show(const VehicleStudyModuleManager::Task& task, std::uint32_t vehicle) {
  // Must come before the fields are overwritten. Task 12 replaced by 15 on the same vehicle counts
  // as an exchange and lights up; the first filling, from id 0, or a change of vehicle does not.
  const bool exchanged = vehicle_ == vehicle && task_.task_id && task_.task_id != task.task_id;
  task_ = task;
  vehicle_ = vehicle;
  const auto* row = GetMetaData<StdVehicleStudyTask>(task.task_id);
  if (!row) return;
  if (exchanged) UIHelper::PlayParitcle(Part<engine::Node>("ExchangeLight"), true);
  UpdateLabel("TaskName", L(row->TaskName));
  // Some tasks ask for something with a certain vehicle, and for how much.
  const bool counted = task.task_params.size() > 1;
  const std::uint32_t goal = counted ? task.task_params[1] : 0;
  const std::uint32_t needed = counted ? task.task_params[0] : 0;
  const auto* with = GetMetaData<StdVehicle>(needed);
  UpdateLabel("TaskDes", !needed ? L(row->TaskDescribe)
                         : with  ? Format(L(row->TaskDescribe), L(with->name), goal)
                                 : "");  // the vehicle is newer than this game
  UpdateTexture("TaskIcon", PictureOfTask(*row));
  ShowRisen(Part<engine::Node>("RisenLight"), std::to_string(task.task_id),
            {task.task_status == EStudyTaskStatus::EGetReward});
  const bool runs = task.task_status != EStudyTaskStatus::ENotGet;
  enum { kIfCounted = 1, kAlways = 2 };  // StdVehicleStudyTask.TaskType
  UpdateActive("ProgressLabel", runs && (row->TaskType == kAlways || (row->TaskType == kIfCounted && counted)));
  UpdateLabel("ProgressLabel", goal ? Format("{0}/{1}", task.task_progress, goal)
                                    : Format("{0} {1}", L("ID_VS_TaskaProgress"), task.task_progress));
  // 3 of 5 fill 0.6 of the bar. Without a goal the bar is empty, which also avoids a division by
  // zero.
  UpdateFillAmount(Part<engine::Sprite>("ProgressBar"), goal ? float(task.task_progress) / float(goal) : 0);
  for (std::size_t i = 0; i < rewards_.size(); ++i) {
    const bool shown = i < task.task_reward.size();
    rewards_[i]->SetActive(shown);
    if (shown) rewards_[i]->Init(ItemData::CreatItemData(task.task_reward[i].item_id, task.task_reward[i].item_num));
  }
  const bool done = task.task_status == EStudyTaskStatus::EComplete;
  // A rewarded task has no further step, so the label takes the button's place. Before that the
  // button accepts, cancels or collects, in step with OnClickOKButton.
  UpdateActive("OKButton", task.task_status != EStudyTaskStatus::EGetReward);
  UpdateActive("FinishedLabel", task.task_status == EStudyTaskStatus::EGetReward);
  UpdateLabel("OKLabel",
              L(done   ? "ID_VS_TaskReward"
                : runs ? "ID_VS_TaskCancel"
                       : "ID_VS_TaskAccept"),
              UICommonUtil::Ink(done ? "onmain" : "text"));
  UpdateNormalSprite(Part<engine::Button>("OKButton"), done ? "button.main" : "button.quiet");
}

// Sends the request that fits the state and leaves the cell as it is; it is filled again when
// OnTasksChanged arrives.
void StudyTaskItem::OnClickOKButton() {
  using namespace PROTO_TASK_VEHICLE_STUDY;
  switch (task_.task_status) {
    case ENotGet: return void(NetSubsystem::Send(TCM_GET_TASK{.vehicle_std_id = vehicle_, .task_id = task_.task_id}));
    case EAlreadyGet:
      return void(NetSubsystem::Send(TCM_CANCEL_TASK{.vehicle_std_id = vehicle_, .task_id = task_.task_id}));
    case EComplete:
      return void(NetSubsystem::Send(TCM_GET_REWARD{.vehicle_std_id = vehicle_, .task_id = task_.task_id}));
    case EGetReward: return;
  }
}

// ---- tasks

void VehicleStudyTaskUILogic::LoadResource() {
  need("TaskGrid", taskItems_);
  need("RefreshButton").click(this, &VehicleStudyTaskUILogic::OnRefresh);
  refreshing_.Holds(Find<engine::Node>("RefreshButton"));
}

// The vehicle and the listener are set before the request goes out, so that the answer finds both.
// The manager is told which vehicle to expect before that, too.
void VehicleStudyTaskUILogic::ShowUI(const Param& vehicle) {
  vehicleStdID_ = DataAs<std::uint32_t>(vehicle);
  Listen(VehicleStudyEvents::Ins().OnTasksChanged, &VehicleStudyTaskUILogic::ReloadDatas);
  VehicleStudyModuleManager::Ins().Expect(vehicleStdID_);
  NetSubsystem::Send(PROTO_TASK_VEHICLE_STUDY::TCM_QUERY_TASK{.vehicle_std_id = vehicleStdID_});
  Screen::ShowUI(vehicle);
}

void VehicleStudyTaskUILogic::ReloadDatas() {
  const VehicleStudyModuleManager& store = VehicleStudyModuleManager::Ins();
  const auto tasks = store.VsTasks.find(vehicleStdID_);
  const bool known = tasks != store.VsTasks.end();  // otherwise they have just been requested
  const auto shown = known ? tasks->second : std::vector<VehicleStudyModuleManager::Task>();
  taskItems_.Show(shown, [this](StudyTaskItem& item, const VehicleStudyModuleManager::Task& task) {
    item.Show(task, vehicleStdID_);
  });
  UpdateActive("Bottom", known);
  const auto& info = store.VsTaskInfo;
  // The manager holds the day's counts for one vehicle at a time, so those of another must not be
  // shown here. A total of 0 empties the line too.
  const bool counts = store.VsTaskVehicle == vehicleStdID_ && info.total_count;
  UpdateLabel("TipsLabel", counts ? Format(L("ID_VS_TaskCompleteToday"), info.complete_count, info.total_count) : "");
  // Accepted tasks stay, so there may be none to exchange. Some servers have more for the day than they show at once.
  const auto are = [&shown](EStudyTaskStatus status) {
    return std::ranges::count(shown, status, &VehicleStudyModuleManager::Task::task_status);
  };
  const bool more = counts && info.complete_count < info.total_count;
  // Enabled when there is an unaccepted task to exchange, or when all shown tasks are rewarded and
  // the day has more: with three rewarded tasks and 3 of 6 completed it can be pressed, with 6 of
  // 6 it can't.
  UpdateEnabled(Find<engine::Button>("RefreshButton"),
                are(EStudyTaskStatus::ENotGet) > 0 || (more && are(EStudyTaskStatus::EGetReward) == std::ssize(shown)));
  UpdateActive("RefreshSprite", info.refresh_cost_num != 0);
  UpdateSprite("RefreshSprite", UICommonUtil::GetCurrencySpriteName(int(info.refresh_cost_type), false));
  UpdateLabel("RefreshLabel", info.refresh_cost_num ? Format("{0}  {1}", info.refresh_cost_num, L("ID_VS_Others"))
                                                    : L("ID_VS_OthersFree"));
  // Makes the next OnUpdate write the time at once, even if the server time is still the same.
  shownAt_ = 0;
}

void VehicleStudyTaskUILogic::OnUpdate(float) {
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  if (!IsVisible() || now == shownAt_) return;
  const VehicleStudyModuleManager& store = VehicleStudyModuleManager::Ins();
  const std::int64_t before = std::exchange(shownAt_, now), next = store.VsTaskNextRefreshTime;
  UpdateLabel("TimeLabel", Format(L("ID_Yanxiutips"), GameUtil::FormatTimerToStringEx(next - now)));
  // Asks once for new tasks when the refresh time is crossed: with next at 100, before at 99 and
  // now at 100 it sends, and a second later before is 100 and it doesn't. It also stays silent if
  // next is 0 or if before is 0, as it is right after a reload.
  if (next && before && before < next && now >= next)
    NetSubsystem::Send(PROTO_TASK_VEHICLE_STUDY::TCM_QUERY_TASK{.vehicle_std_id = vehicleStdID_});
}

void VehicleStudyTaskUILogic::OnRefresh() {
  using namespace PROTO_TASK_VEHICLE_STUDY;
  refreshing_.Send(TCM_REFRESH_TASK{.vehicle_std_id = vehicleStdID_});
}

// ---- VehicleStudyUILogic

void VehicleStudyUILogic::LoadResource() {
  ClosesWith("MainCloseButton");
  need("RoleCurrencyGrid", playerCurrency_, this);
  // The layout has seven places, named from 1, while nodes_ counts from 0: nodes_[2] is Node3.
  // ReloadDatas and OnStudied rely on that shift.
  for (int i = 1; i <= 7; ++i) {
    nodes_.push_back(MakeCell<StudyNode>(Find<engine::Node>(Format("Node{0}", i))));
    nodes_.back()->onClickItemUI = {this, &VehicleStudyUILogic::OnSelectNodeCallBack};
  }
  need("Marks", marks_);
  need("SkillGrid", skillItems_);
  skillItems_.OnNew([this](StudySkillItem& item) { item.OnPress = {this, &VehicleStudyUILogic::OnSelectSkill}; });
  need("Picked", text_);
  need("ItemGridCost", cost_);
  cost_->OnPay = {this, &VehicleStudyUILogic::OnClickHandleNode};
  vsTaskUI_ = AddSubUI<VehicleStudyTaskUILogic>("StudyTask");
  vsDestroyUI_ = AddSubUI<VehicleStudyDestoryUILogic>("DestroyVehicle");
  need("ResetButton").click(this, &VehicleStudyUILogic::OnReset);
  need("HelpBtn").click({*this, [](const Ref<engine::Node>&) {
                           UIHelper::ShowRuleDes({.Title = L("ID_VehicleStudy"), .Rule = L("ID_VehicleStudyHelp")});
                         }});
  need("StudyTab").click(this, &VehicleStudyUILogic::OnClickStudy);
  need("TaskTab").click(this, &VehicleStudyUILogic::OnClickTask);
}

std::uint32_t VehicleStudyUILogic::Vehicle() const { return curAvehicle_ ? std::uint32_t(curAvehicle_->Id()) : 0; }

void VehicleStudyUILogic::ShowUI(const Param& vehicle) {
  using enum PROTO_ITEMPACK::CurrencyType;
  const auto tasksOf = vehicle.As<StudyTasksParam>();
  const bool tasks = tasksOf || (IsCovered() && onTasks_);  // the player returns from the shop, for example
  // A new vehicle starts at its first node, and the key needs curAvehicle_ to be set already.
  // Without a vehicle in the parameter, the old one and its selection stay.
  if (auto shown = tasksOf ? tasksOf->vehicle : vehicle.As<AVehicle>()) {
    curAvehicle_ = std::move(shown);
    curSelectSkill_ = 0;
    curSelectNode_ = StudyNodeKey(Vehicle(), 1);
  }
  // ReloadDatas leaves the bar alone while this is true, so a flight that was under way at the
  // last closing must not carry over.
  pointFlies_ = false;
  Screen::ShowUI(vehicle);
  playerCurrency_->ShowUsual(NotesFor(Vehicle()));
  // Goes to OnStudied rather than ReloadDatas, because the old points are needed to see a gain.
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
  // ShowTasks shows the task page directly instead of pushing it, so it is hidden by hand.
  if (vsTaskUI_->IsVisible()) vsTaskUI_->HideUI();
  Screen::HideUI();
}

void VehicleStudyUILogic::ShowTasks(bool tasks) {
  onTasks_ = tasks;
  UpdateEnabled(Find<engine::Button>("StudyTab"), tasks);
  UpdateEnabled(Find<engine::Button>("TaskTab"), !tasks);
  UpdateActive("StudySub", !tasks);
  // ShowUI runs even if the page is open already, and so requests the tasks again. The id travels
  // as an int.
  if (tasks)
    vsTaskUI_->ShowUI(int(Vehicle()));
  else if (vsTaskUI_->IsVisible())
    vsTaskUI_->HideUI();
  SlideIn(Find<engine::Node>("Panels"));
}

void VehicleStudyUILogic::ReloadDatas() {
  const auto study = VehicleStudyModuleManager::Ins().GetVehicleStudyData(Vehicle());
  const bool own = curAvehicle_ && curAvehicle_->IsOwn();  // otherwise the player can only see what there will be
  UpdateActive("TaskTab", own);
  UpdateActive("ResetButton", own);
  UpdateActive("TaskRed", VehicleStudyModuleManager::Ins().HasTaskReward(Vehicle()));
  UpdateLabel("VehicleName", curAvehicle_ ? L(curAvehicle_->VehicleData()->name) : "");
  if (curAvehicle_) UpdateSprite("ClassGround", Format("study.class{0}", curAvehicle_->VehicleData()->type));
  int most = 0;
  const auto nodes = VehicleStudy::NodesOf(Vehicle());
  for (std::size_t i = 0; i < nodes_.size(); ++i) {
    // A vehicle may have fewer nodes than the layout has places; the surplus ones are hidden and
    // skipped.
    UpdateActive(Format("Node{0}", i + 1), i < nodes.size());
    if (i >= nodes.size()) continue;
    most += VehicleStudy::MaxLevelOf(*nodes[i]);
    nodes_[i]->Init(*nodes[i], study, nodes[i]->ID == curSelectNode_);
    if (i == 0) continue;  // no line leads to the first
    UpdateColor(Find<engine::Sprite>(Format("To{0}", i + 1)),
                UICommonUtil::Ink(VehicleStudy::IsOpen(study, *nodes[i]) ? "accent" : "dim"));
  }
  // Kept as a field for the ability cells below and for OnStudied, which compares the next record
  // with it.
  points_ = int(study.cur_process);
  UpdateLabel("StudyPoints", Format(L("ID_VehicleStudyPoints"), points_, most));
  // The bar waits while a point is flying. A vehicle without nodes gives 0 instead of a division
  // by zero.
  if (!pointFlies_) UpdateFillAmount(Find<engine::Sprite>("StudyBar"), most ? float(points_) / float(most) : 0);
  skillItems_.Show(VehicleStudy::SkillsOf(Vehicle()), [this](StudySkillItem& item, const StdVehicleStudySkill* skill) {
    item.Show(*skill, points_, skill->ID == curSelectSkill_);
  });
  ShowMarks(most);
  ShowPanel();
}

// On the bar, at the points that each ability takes.
void VehicleStudyUILogic::ShowMarks(int most) {
  // Abilities at 5, 12 and 20 points with a most of 25 give sections of 5, 7, 8 and 5. The
  // abilities must come by rising points, or a section would be negative.
  std::vector<int> sections;  // of the bar, in points; each ability's mark is at the end of one
  int before = 0;
  for (const StdVehicleStudySkill* skill : VehicleStudy::SkillsOf(Vehicle()))
    sections.push_back(int(skill->UnlockThePoints) - std::exchange(before, int(skill->UnlockThePoints)));
  // Counted before the rest is added: in that example three sections end in a mark and the fourth
  // has none. If the last ability takes all the points, there is no rest.
  const int marks = int(sections.size());
  if (before < most) sections.push_back(most - before);
  marks_.Show(std::move(sections), [marks](Cell<int>& section, int points, int index) {
    if (const auto place = section.GetItemObj()->Get<engine::Place>()) place->share = float(points);
    UpdateActive(GetUIGameObject(section.GetItemObj(), "Mark"), index < marks);
  });
  // The cells have new shares now, so the row is laid out again after they are filled.
  if (const auto bar = Find<engine::Flow>("Marks")) bar->Reposition();
}

void VehicleStudyUILogic::ShowPanel() {
  const auto study = VehicleStudyModuleManager::Ins().GetVehicleStudyData(Vehicle());
  // An ability goes first; when none is selected the id is 0 and the node has its turn. The text
  // of an ability is for level 1, as it has no level of its own here.
  if (const auto* skill = GetMetaData<StdVehicleStudySkill>(curSelectSkill_)) {
    if (const auto* science = ScienceOf(skill->Skill)) text_->Show(*science, 1);
    const bool works = int(study.cur_process) >= skill->UnlockThePoints;
    UpdateLabel("TipLabel",
                works ? L("ID_VS_SkillWorks") : Format(L("ID_VehicleStudySkillAt"), skill->UnlockThePoints));
  } else if (const auto* node = GetMetaData<StdVehicleStudyNode>(curSelectNode_)) {
    const int level = VehicleStudy::LevelOfNode(study, node->ID);
    if (const auto* science = ScienceOf(node->Skill)) text_->Show(*science, level);
    const bool highest = level >= VehicleStudy::MaxLevelOf(*node);
    // SkillType is used as the id of the node that comes before this one; the hint names that node
    // together with precondition.
    const auto* before = GetMetaData<StdVehicleStudyNode>(node->SkillType);
    // Not owning the vehicle outweighs a closed node, so one reason is shown. curAvehicle_ must be
    // set by now, as it is when ShowUI selects a node.
    std::string blocked = curAvehicle_->IsOwn() ? "" : L("ID_GetVehicleFirst");
    if (blocked.empty() && before && !VehicleStudy::IsOpen(study, *node))
      blocked = Format(L("ID_VS_NodeUnlockTip"), L(before->NodeName), node->precondition);
    UpdateLabel("TipLabel", highest ? L("ID_Skill_Highest") : "");
    // The price is looked up with the level reached so far. At 0 the caption speaks of activating
    // the node, later of raising it.
    if (!highest) cost_->Show(PriceOfNode(*node, level), L(level ? "ID_Levelup" : "ID_VehicleStudyActive"), blocked);
    UpdateActive("TipLabel", highest);
    UpdateActive("ItemGridCost", !highest);
    return;
  }
  UpdateActive("TipLabel", true);
  UpdateActive("ItemGridCost", false);
}

void VehicleStudyUILogic::OnSelectNodeCallBack(std::int64_t node) {
  curSelectNode_ = node;
  curSelectSkill_ = 0;
  ReloadDatas();
}
void VehicleStudyUILogic::OnSelectSkill(std::int64_t skill) {
  curSelectSkill_ = skill;
  curSelectNode_ = 0;
  ReloadDatas();
}

void VehicleStudyUILogic::OnClickHandleNode() {
  SoundReplace::PlayUISound("点击升级");
  // Remembered because the selection may have changed when the answer comes, and the point has to
  // fly from the node that was raised.
  studied_ = curSelectNode_;
  cost_->Send(
      PROTO_VEHICLE_STUDY::TCM_SCIENCE_LEVEL_UP{.std_id = std::uint32_t(curSelectNode_), .vehicle_std_id = Vehicle()});
}

// A point flies from the node to the bar, which grows when it arrives.
void VehicleStudyUILogic::OnStudied() {
  constexpr double kFlight = 0.6;  // s, as in TrailingFrame.ui
  const auto study = VehicleStudyModuleManager::Ins().GetVehicleStudyData(Vehicle());
  // Compared before ReloadDatas overwrites points_. From 4 to 5 points the label shows 5 at once
  // and the bar grows after 0.6 s; after a reset the points fall and the bar follows directly.
  pointFlies_ = int(study.cur_process) > points_;
  ReloadDatas();
  if (!pointFlies_) return;
  After(kFlight, [this] {
    pointFlies_ = false;
    if (IsVisible()) ReloadDatas();
  });
  const auto nodes = VehicleStudy::NodesOf(Vehicle());
  // If studied_ is not among these nodes, nothing flies, yet the bar still grows after the delay.
  for (std::size_t i = 0; i < nodes.size(); ++i)
    if (nodes[i]->ID == studied_)
      TrailingUILogic::PlayTrailingSpecialAnimation(Find<engine::Node>(Format("Node{0}", i + 1)),
                                                    Find<engine::Node>("StudyBar"), 0);
}

void VehicleStudyUILogic::OnReset() {
  if (!VehicleStudy::HasBegun(VehicleStudyModuleManager::Ins().GetVehicleStudyData(Vehicle())))
    return UIHelper::ShowToast({L("ID_VS_NothingYet")});
  PushUIBase(vsDestroyUI_, curAvehicle_);
}

bool VehicleStudyUILogic::CanRaise(std::uint32_t vehicle) {
  const auto study = VehicleStudyModuleManager::Ins().GetVehicleStudyData(vehicle);
  // One node that can be raised is enough. The record carries the vehicle's id, which
  // StudyNode::CanRaise needs for its test of ownership.
  return std::ranges::any_of(VehicleStudy::NodesOf(vehicle),
                             [&study](const auto* node) { return StudyNode::CanRaise(study, *node); });
}
