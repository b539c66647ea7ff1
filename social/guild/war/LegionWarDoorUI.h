#pragma once

#include "ui/Screen.h"

// The way from the guild's screen into its war, and how long that is open.
class LegionWarDoorUI final : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

protected:
  void OnUpdate(float) override;

private:
  void OnClickWarButton();
  Ref<engine::Label> mWarTime;
};
