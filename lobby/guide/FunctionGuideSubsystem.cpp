#include "lobby/guide/FunctionGuideSubsystem.h"

#include "base/Clock.h"
#include "base/Number.h"
#include "base/Split.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/event/EventSubsystem.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/setting/GamePrefs.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "engine/engine.h"
#include "engine/log.h"
#include "engine/ui/touch_router.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/unlock/NewFunctions.h"
#include "rules/garage/EquipRules.h"
#include "scene/GameActor.h"
#include "state/garage/equipment/EquipManager.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/lobby/GuideDatas.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/rows_guide.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/dialogs/MaskData.h"
#include "widgets/dialogs/OkCancelDialog.h"
#include "widgets/growth/VehiclePanels.h"

#include <algorithm>
#include <string>
#include <vector>

class CanvasGuideMainUILogic;
class DepotMainUILogic;
class GuideMainUILogic;
class MaskUILogic;
class VehicleRDUILogic;
class VehicleUpgradeUILogic;
class WaitingUILogic;

namespace {

// etype. kBattle: reached when a battle has been fought; kLeftOut: without a target, only kept for players who stopped
// there
constexpr int kDialogue = 1, kBattle = 3, kLeftOut = 4;
constexpr double kPatience = 10;  // seconds

using Row = StdFunctionGuideStep;

const Row* StepAt(int id) { return GetMetaData<Row>(id); }

// The guide's next action: wait until a step's target is visible, or tap the controls that lead to a step.
struct GuideActions : LoginDatas<GuideActions> {
  struct {
    int step = 0;
    double next = 0, givesUp = 0;  // Clock::Now
  } waiting;
  struct {
    int step = 0, failures = 0;
    std::vector<std::string> taps;  // paths of the controls
    double next = 0;
  } tapping;
};

template <class T> bool IsRegistered() { return ScreenTable::Ins().Find(kScreenType<T>); }
bool HasPanel(std::string_view name) { return IsRegistered<VehicleUpgradeUILogic>() && VehiclePanels::Ins().Has(name); }

// The lessons after the first one, by their first step. A lesson is skipped, together with the battle after it, if its
// screens don't exist.
struct Lesson {
  int first;
  bool (*hasScreens)();
};
constexpr Lesson kLessons[] = {{201100, [] { return HasPanel("EquipUpgrade"); }},
                               {201300, [] { return HasPanel("PartRD") && IsRegistered<VehicleRDUILogic>(); }},
                               {201500, [] { return true; }}};

bool HasSpareGun() {
  const auto vehicle = SelectedVehicle::Ins().Get();
  const auto* slot = vehicle ? GetMetaData<StdEquipSlot>(VehicleSlot(vehicle->Id(), 1)) : nullptr;  // of the main gun
  return slot && std::ranges::any_of(EquipManager::Ins().mEquipList, [&](const EquipManager::Equip& one) {
           const auto* row = GetMetaData<StdEquip>(one.EquipStdID);
           return one.EquipSlotStdID == 0 && row && EquipFits(*row, *slot, vehicle->CurRank);
         });
}
bool OwnsPlover() {
  constexpr int kPlover = 110030, kOfOtherPublishers = 130003;  // whose lesson has the same steps
  const VehicleDatas& vehicles = VehicleDatas::Ins();
  return vehicles.IsOwnVehicleById(kPlover) || vehicles.IsOwnVehicleById(kOfOtherPublishers);
}
// steps that lead to the Plover: its first part, its purchase, and the step after that
constexpr int kPloverFirstPart = 204102, kPloverBought = 204111, kAfterPlover = 209200;

// Optional steps: `first` and those behind it are skipped, up to `after`, unless isOpen().
struct Detour {
  int first, after;  // ids of steps
  bool (*isOpen)();
};
constexpr Detour kDetours[] = {{204003, 204008, [] { return HasPanel("WeaponList") && HasSpareGun(); }},
                               {kPloverFirstPart, kAfterPlover, [] { return !OwnsPlover(); }}};

bool IsWritten(const Lesson& lesson) { return StepAt(lesson.first) && lesson.hasScreens(); }

// The last step before the battle that ends the lesson with this step; 0 if no lesson contains it.
int BattleAfter(int step) {
  constexpr int kMost = 200;  // steps; ends the loop if the table contains a cycle
  for (const Lesson& lesson : kLessons) {
    bool within = false;
    const Row* row = StepAt(lesson.first);
    for (int i = 0; row && i < kMost; ++i) {
      const Row* next = StepAt(row->nextGuideId);
      if (next && next->etype == kBattle) {
        if (within) return row->id;
        break;
      }
      within |= row->id == step;
      row = next;
    }
  }
  return 0;
}

// ---- finding controls

// "Name", or "Name#2" for the second visible sibling of that name: lists keep a hidden template before their cells.
Ref<engine::Node> Child(const Ref<engine::Node>& above, std::string_view name) {
  const std::size_t mark = name.find('#');
  const Ref<engine::Node> first =
      above ? engine::FindBelow(*above, name.substr(0, mark), engine::Include::Active) : nullptr;
  if (!first || mark == name.npos) return first;
  int left = ReadNumber<int>(name.substr(mark + 1)).value_or(0);
  for (engine::Node* one : first->Parent()->Children())
    if (one->name == first->name && one->ActiveSelf() && --left == 0) return one;
  return {};
}

// Each name is looked up at any depth below the previous one, so that layouts can be rearranged.
Ref<engine::Node> FindVisible(std::string_view path) {
  const Ref<engine::Canvas> screens = GameActor::GetCachedUICamera();
  Ref<engine::Node> node = screens && !path.empty() ? &screens->Node() : nullptr;
  ForEachPart(path, "/", [&node](std::string_view name) { node = Child(node, name); });
  return node && node->Active() ? node : nullptr;
}

// Whether the game waits for a server or a scene.
bool IsWaiting() { return UIHelper::IsLoading() || UISubsystem::IsVisible<WaitingUILogic>(); }
bool ScreensRest() { return UIEventListener::CanTriggerEvent() && !IsWaiting() && !UISubsystem::IsAnimationUI(); }

Ref<UIBase> ScreenOf(const Row& step) {
  const Ref<UIBase> top = UISubsystem::GetTopUI();
  return top && step.IsSub ? top->GetSubTopUI() : top;
}

void EnterWaitingStep(GuideActions& actions) {
  constexpr double kLooksEvery = 0.3;
  if (!actions.waiting.step || Clock::Now() < actions.waiting.next) return;
  if (IsWaiting() || FunctionGuideSubsystem::IsDisturbed()) actions.waiting.givesUp = Clock::Now() + kPatience;
  actions.waiting.next = Clock::Now() + kLooksEvery;
  const Row* step = StepAt(actions.waiting.step);
  const Ref<UIBase> screen = step ? ScreenOf(*step) : nullptr;
  if (screen && ScreensRest() &&
      (!FunctionGuideSubsystem::CanUseCompoentCheck(step) || FunctionGuideSubsystem::TargetOf(*step))) {
    actions.waiting.step = 0;
    screen->SetFunctionGuide(step->id, false, false);
  } else if (Clock::Now() > actions.waiting.givesUp) {
    FunctionGuideSubsystem::GiveUpLesson(actions.waiting.step);
  }
}

void TapNextControl(GuideActions& actions) {
  constexpr int kFailures = 10;
  auto& tapping = actions.tapping;
  if (!tapping.step || !ScreensRest() || FunctionGuideSubsystem::IsDisturbed() || Clock::Now() <= tapping.next) return;
  tapping.next = Clock::Now() + FunctionGuideSubsystem::FpsFactor();
  if (tapping.taps.empty()) return FunctionGuideSubsystem::SetFunctionGuide(std::exchange(tapping.step, 0));
  if (const Ref<engine::Node> control = FindVisible(tapping.taps.front())) {
    tapping.failures = 0;
    tapping.taps.erase(tapping.taps.begin());
    engine::Module<engine::TouchRouter>().Press(*control);
  } else if (++tapping.failures > kFailures) {
    FunctionGuideSubsystem::GiveUpLesson(tapping.step);
  }
}

}  // namespace

// ---- properties of the steps

const Row* FunctionGuideSubsystem::GetFunctionGuideStep(std::uint32_t stepId) { return GetMetaData<Row>(stepId); }

bool FunctionGuideSubsystem::CanUseCompoentCheck(const Row* step) {
  return step && GetMetaData<StdFunctionGuidePath>(step->self_component_id);
}

Ref<engine::Node> FunctionGuideSubsystem::TargetOf(const Row& step) {
  const auto* path = GetMetaData<StdFunctionGuidePath>(step.self_component_id);
  return path ? FindVisible(path->component_path) : nullptr;
}

bool FunctionGuideSubsystem::IsShowSkip(std::uint32_t stepId) {
  const Row* step = stepId ? GetFunctionGuideStep(stepId) : nullptr;
  return step && step->etype != kDialogue && step->skip == 1 &&
         (step->skipto == 0 || step->skipto == int(GuideDatas::kEnd));
}

float FunctionGuideSubsystem::FpsFactor() { return std::max(30 / std::max(GameManager::FPS(), 1.0f), 1.0f); }

// ---- the next step

int FunctionGuideSubsystem::NextStep(const Row& step) {
  const auto* detour = std::ranges::find(kDetours, step.nextGuideId, &Detour::first);
  if (detour != std::end(kDetours)) return detour->isOpen() ? detour->first : detour->after;
  const auto* lesson = std::ranges::find(kLessons, step.nextGuideId, &Lesson::first);
  if (lesson == std::end(kLessons)) return step.nextGuideId;
  if (IsWritten(*lesson)) return lesson->first;
  // Later lessons explain what the promotion after the next battle unlocks, so that battle comes first.
  const auto* last = std::prev(std::end(kLessons));
  const auto* later = std::find_if(lesson, last, IsWritten);
  const int next = later == last ? last->first : BattleAfter(lesson->first);
  return StepAt(next) ? next : 0;
}

int FunctionGuideSubsystem::StepToResume() {
  constexpr int kFirst = 201000, kFirstFought = 209000;
  int reached = int(GuideDatas::Ins().ServerSyncGuideStep);
  if (reached == 0) return kFirst;
  const Row* step = StepAt(reached);
  if (step && step->etype == kLeftOut && !CanUseCompoentCheck(step)) step = StepAt(reached = step->nextGuideId);
  if (!step) return 0;
  if (step->etype == kBattle) return NextStep(*step);
  if (reached >= kPloverFirstPart && reached <= kPloverBought && OwnsPlover()) return kAfterPlover;
  // The player has left the game after the first battle, before its report arrived.
  const Row* fought = step->nextGuideId == kFirstFought ? StepAt(kFirstFought) : nullptr;
  if (fought && GlobalDatas::Datas().Militaryrank() > 1) return NextStep(*fought);
  return reached;
}

bool FunctionGuideSubsystem::LeadsIntoBattle() {
  const Row* step = StepAt(int(GuideDatas::Ins().ServerSyncGuideStep));
  const Row* next = step ? StepAt(step->nextGuideId) : nullptr;
  return next && next->etype == kBattle;
}

bool FunctionGuideSubsystem::IsLeading() {
  const GuideActions& actions = GuideActions::Ins();
  return actions.waiting.step || actions.tapping.step || UISubsystem::IsVisible<MaskUILogic>() ||
         UISubsystem::IsVisible<GuideMainUILogic>();
}

void FunctionGuideSubsystem::BattleOver() {
  if (GuideDatas::IsFinished() || !LeadsIntoBattle()) return;
  std::uint32_t& reached = GuideDatas::Ins().ServerSyncGuideStep;
  const Row* battle = StepAt(StepAt(int(reached))->nextGuideId);
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Fun_Guide, MsgCmd_Fun_Step_Update, battle->id));
  reached = std::uint32_t(battle->id);
  Services::Ins().PointEvent("第一场战斗结算收到", "|");
  Services::Ins().MarketEvent("第一场战斗结算");
}

void FunctionGuideSubsystem::ProcessingSkilGuideStepToEnd(Skip why) {
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Fun_Guide, MsgCmd_Fun_Step_Update, int(GuideDatas::kEnd)));
  GuideActions::Ins() = {};
  UIHelper::HidMask();
  UIHelper::HidGuideSkip();
  GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
  FunctionUnlockManager::GuideUnlockComplete(true);
  if (why != Skip::ByPlayer) return;
  // A lesson may have shown another vehicle. Screens that cover the hall keep theirs in it until they close.
  if (UISubsystem::IsVisible<DepotMainUILogic>())
    DepotVehicleDatas::Ins().CreateDepotVehicle(SelectedVehicle::Ins().Get());
  UIHelper::ShowToast({L("ID_yindao_tiaoguo")});
  Services::Ins().PointEvent("点击引导跳过", "|");
}

void FunctionGuideSubsystem::GiveUpLesson(int guideId) {
  engine::LogWarning("the guide skips the lesson of step {0}: a control that it needs isn't there", guideId);
  const int battle = BattleAfter(guideId);
  if (!battle) return ProcessingSkilGuideStepToEnd(Skip::Failed);
  GuideActions::Ins() = {};
  UIHelper::HidMask();
  UIHelper::HidGuideSkip();
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Fun_Guide, MsgCmd_Fun_Step_Update, battle));
  GuideDatas::Ins().ServerSyncGuideStep = std::uint32_t(battle);  // the main screen continues the guide from this step
}

bool FunctionGuideSubsystem::IsDisturbed() {
  const Ref<UIBase> top = UISubsystem::GetTopUI();
  const Ref<engine::Node> root = top ? top->GetGameObject() : nullptr;
  if (OkCancelDialog::InFront()) return true;
  return root && std::ranges::none_of(GetMetaDataMap<StdFunctionGuidePath>(), [&](const StdFunctionGuidePath& path) {
           return std::string_view(path.component_path).substr(0, path.component_path.find('/')) == root->name;
         });
}

void FunctionGuideSubsystem::SelectLessonVehicle(int guideId) {
  constexpr int kKestrel = 110024;
  const int lesson = BattleAfter(guideId);
  if (!lesson || lesson != BattleAfter(kLessons[0].first)) return;
  if (const auto kestrel = VehicleDatas::Ins().GetVehicleById(kKestrel))
    DepotVehicleDatas::Ins().SelectUserVehicle(kestrel);
}

void FunctionGuideSubsystem::SetFunctionGuide(int guideId) {
  GuideActions::Ins().waiting = {.step = StepAt(guideId) ? guideId : 0, .givesUp = Clock::Now() + kPatience};
}

bool FunctionGuideSubsystem::TriggerAutoGoToGuideUI(int guideId) {
  const Row* step = StepAt(guideId);
  if (!step || step->trigger_components.empty()) return false;
  SelectLessonVehicle(guideId);
  auto& tapping = GuideActions::Ins().tapping;
  tapping = {};
  tapping.step = guideId;
  ForEachPart(step->trigger_components, "|", [&tapping](std::string_view part) {
    const auto* path = GetMetaData<StdFunctionGuidePath>(ReadNumber<int>(part).value_or(0));
    // an empty path finds no control, so the guide gives the lesson up
    tapping.taps.push_back(path ? path->component_path : "");
  });
  UIHelper::ShowMask({});
  return true;
}

void FunctionGuideSubsystem::Follow(const Row& step) {
  UIHelper::HidGuideSkip();
  const Row* next = StepAt(NextStep(step));
  if (!next || next->etype == kBattle) return UIHelper::HidMask();
  UIHelper::ShowMask({});
  SetFunctionGuide(next->id);
}

void FunctionGuideSubsystem::Init() {
  auto* console = GameManager::GetSubsystem<ConsoleSubSystem>();
  if (!console) return;
  const auto endTutorial = [] { StageSubsystem::ProcessGuideMessage(std::uint32_t(MsgCmd_Aeran_Guide_End)); };
  console->RegisterCommand("OpenGuide", "开启引导", [endTutorial](const std::string&) {
    GamePrefs::SetBoolValue(PrefsType_Skip_FuncGuide, false);
    endTutorial();
  });
  console->RegisterCommand("CloseGuide", "关闭功能引导", [endTutorial](const std::string&) {
    const bool inLobby = StageSubsystem::CurStateType() == StageType_Depot && !GlobalDatas::Datas().Uid.empty();
    if (inLobby && !GuideDatas::IsFinished()) {
      ProcessingSkilGuideStepToEnd(Skip::Failed);
      return UIHelper::HideGuideDialog();  // now it leads to no other step
    }
    GamePrefs::SetBoolValue(PrefsType_Skip_FuncGuide, true);  // for the next login
    endTutorial();
  });
}

void FunctionGuideSubsystem::Update() {
  if (GuideDatas::IsFinished()) return;
  TapNextControl(GuideActions::Ins());
  EnterWaitingStep(GuideActions::Ins());
}
