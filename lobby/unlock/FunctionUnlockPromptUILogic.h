#pragma once

#include "ui/Screen.h"

// A line of the main screen: the next rank that gives a vehicle or unlocks something, and what.
class FunctionUnlockPromptUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;

protected:
  void OnUpdate(float deltaTime) override;

private:
  void UpdatePrompt();
  void OnHold(Ref<engine::Node> line, bool held);

  std::uint32_t mCurrentMilitaryLevel = 0;  // for which it was filled
  std::uint32_t mNext = 0;                  // the rank that it announces
  std::string mBrings;
};
