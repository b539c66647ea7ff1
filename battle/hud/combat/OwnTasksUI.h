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
    explicit TaskItem(Ref<engine::Node> object) : mGameObj(std::move(object)) {}
    void InitText(std::uint32_t conditionId, std::uint32_t progress, const std::string& text);
    bool UpdateText();  // counts what the player has done in this battle; true: more than before

  private:
    void Show(std::uint64_t progress);
    Ref<engine::Node> mGameObj;
    const StdTaskComplete* taskComplete = nullptr;
    std::uint32_t mBase = 0;
    std::uint64_t mProgress = 0;
  };
  using Items = std::array<TaskItem, 3>;

  bool InitChallengeTaskInBattle();
  bool InitTaskChallengeInBattle();
  void ShowTasksOfTheDay();
  void Count();

  Items mTaskItemList, mTaskItemListChallenge;
  Ref<engine::Node> mTasks;
  std::vector<std::uint32_t> mTasksOfTheDay;  // empty: none are shown here
  float mAside = 0;                           // units; offset while the player types
  float mRead = 0;                            // s for which they are still shown
  engine::Vec3 mPlace;                        // with this offset
};
