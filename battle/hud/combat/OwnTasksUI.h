#pragma once

#include "battle/hud/HudPanel.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

#include <array>
#include <vector>

struct StdTaskComplete;

// The player's tasks for battles, and their progress: the peak challenge's task, below it those of the day. They are
// there before the fight, whenever one of them advances, and while the player waits for their next vehicle.
class OwnTasksUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  // A task's line, with its progress at the start of the battle.
  class TaskItem {
  public:
    TaskItem() = default;
    explicit TaskItem(Ref<engine::Node> object) : gameObj_(std::move(object)) {}
    void InitText(std::uint32_t conditionId, std::uint32_t progress, const std::string& text);
    bool UpdateText();  // counts what the player has done in this battle; true: more than before

  private:
    void Show(std::uint64_t progress);
    Ref<engine::Node> gameObj_;
    const StdTaskComplete* taskComplete_ = nullptr;
    std::uint32_t base_ = 0;
    std::uint64_t progress_ = 0;
  };
  using Items = std::array<TaskItem, 3>;

  bool InitChallengeTaskInBattle();
  bool InitTaskChallengeInBattle();
  void ShowTasksOfTheDay();
  void Count();

  Items taskItemList_, taskItemListChallenge_;
  Ref<engine::Node> tasks_;
  std::vector<std::uint32_t> tasksOfTheDay_;  // empty: none are shown here
  float aside_ = 0;                           // units; offset while the player types
  float read_ = 0;                            // s for which they are still shown
  engine::Vec3 place_;                        // with this offset
};
