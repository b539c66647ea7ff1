#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"

struct StdCountryFlag;

class MiddleCountryFlagItem : public Cell<const StdCountryFlag*> {
public:
  explicit MiddleCountryFlagItem(Ref<engine::Node> object) : Cell<const StdCountryFlag*>(std::move(object), true) {}
  void ReloadDatas(const StdCountryFlag* flag) override;
  void OnClickItem(Ref<engine::Node>) override;  // takes it at once
};

// The countries from which the player chooses theirs. The profile closes it once the server has agreed.
class ChangeCountryFlagLogic final : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ReloadDatas() override;

private:
  CellList<MiddleCountryFlagItem> mFlags;
};
