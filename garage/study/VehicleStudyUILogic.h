#pragma once

#include "net/wait/AnswerWait.h"
#include "state/garage/study/VehicleStudyModuleManager.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/growth/CostView.h"
#include "widgets/items/PublicItemUI.h"
#include "widgets/skills/SkillText.h"

class VehicleStudyDestoryUILogic;

// One node of the study tree.
class StudyNode : public LooseCell<> {
public:
  explicit StudyNode(Ref<engine::Node> object) : LooseCell(std::move(object), true) {}
  TFunctionCallback<std::int64_t> onClickItemUI;  // with the node's row of StdVehicleStudyNode
  void Init(const StdVehicleStudyNode& node, const VehicleStudy::Record& study, bool chosen);
  static bool CanRaise(const VehicleStudy::Record& study, const StdVehicleStudyNode& node);  // the player can pay
  void OnClickItem(Ref<engine::Node>) override { onClickItemUI(node_); }

private:
  std::int64_t node_ = 0;
};

// The effect of a number of points.
class StudySkillItem : public LooseCell<> {
public:
  explicit StudySkillItem(Ref<engine::Node> object) : LooseCell(std::move(object), true) {}
  TFunctionCallback<std::int64_t> OnPress;  // with the skill's row of StdVehicleStudySkill
  void Show(const StdVehicleStudySkill& skill, int points, bool chosen);
  void OnClickItem(Ref<engine::Node>) override { OnPress(skill_); }

private:
  std::int64_t skill_ = 0;
};

class StudyTaskItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  void Show(const VehicleStudyModuleManager::Task& task, std::uint32_t vehicle);

private:
  void OnClickOKButton();
  VehicleStudyModuleManager::Task task_;
  std::uint32_t vehicle_ = 0;
  std::array<std::shared_ptr<PublicItemUI>, 3> rewards_;
};

// The tasks that give field notes.
class VehicleStudyTaskUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& vehicle) override;
  void ReloadDatas() override;

private:
  void OnUpdate(float) override;
  void OnRefresh();
  std::uint32_t vehicleStdID_ = 0;
  std::int64_t shownAt_ = 0;
  CellList<StudyTaskItem> taskItems_;
  AnswerWait refreshing_;  // a second tap would pay for other tasks, after the free ones
};

// Parameter of VehicleStudyUILogic: opens the tasks of this vehicle's study instead of its tree.
struct StudyTasksParam {
  VehicleDatas::Vehicle vehicle;
};

// The study tree of one remoulded vehicle. The parameter is the vehicle.
class VehicleStudyUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& vehicle) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }
  bool CanReflesh() const override { return false; }

  static bool CanRaise(std::uint32_t vehicle);  // the player can pay for a node
  std::uint32_t Vehicle() const;                // the one that was studied last; 0 before the first
  void ShowTasks(bool tasks);                   // selects the tab

private:
  void EverySecond() override;
  void OnSelectNodeCallBack(std::int64_t node);
  void OnSelectSkill(std::int64_t skill);
  void OnClickHandleNode();
  void OnStudied();
  void OnReset();
  void OnClickStudy() { ShowTasks(false); }
  void OnClickTask() { ShowTasks(true); }
  void ShowMarks(int most);
  void ShowPanel();

  VehicleDatas::Vehicle curAvehicle_;
  std::int64_t curSelectNode_ = 0, curSelectSkill_ = 0;  // selected node or skill; the other one is 0
  std::int64_t studied_ = 0;                             // the node that the player has last paid for
  int points_ = 0;                                       // of the study
  bool pointFlies_ = false;                              // to the bar
  bool onTasks_ = false;                                 // the selected tab
  std::vector<std::shared_ptr<StudyNode>> nodes_;
  CellList<StudySkillItem> skillItems_;
  CellList<Cell<int>> marks_;
  std::shared_ptr<SkillText> text_;
  std::shared_ptr<CostView> cost_;
  std::unique_ptr<PlayerCurrencyUI> playerCurrency_;
  Ref<VehicleStudyTaskUILogic> vsTaskUI_;
  Ref<VehicleStudyDestoryUILogic> vsDestroyUI_;
};
