#pragma once

#include "social/guild/screens/GuildScreen.h"
#include "social/guild/screens/JoinConditions.h"
#include "widgets/growth/CostView.h"

#include <memory>

// The guild's name and conditions for joining, if the player's position allows changing them.
class LegionSettingUI final : public GuildWindow {
public:
  static bool MaySet();  // anything here

  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

protected:
  bool IsNeedSyncServerFunctionSwitch() const override { return IsVisible(); }
  void OnSyncFunctionSwitchState() override { ReloadDatas(); }

private:
  void OnClickOk();
  void OnClickChangeName();
  void OnClickAutoCheck(const Ref<engine::UIToggle>& toggle);

  std::shared_ptr<JoinConditions> mConditions;
};

// Another name, for money. The window stays until the guild has it.
class LegionChangeNameSubUI final : public GuildWindow {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OnClickSureBut();
  void OnError(std::uint32_t) { ReloadDatas(); }
  void OnChanged();

  std::string mAsked;  // the requested name
  std::shared_ptr<CostView> mCost;
};
