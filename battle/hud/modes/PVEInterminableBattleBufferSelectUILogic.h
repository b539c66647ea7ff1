#pragma once

#include "battle/arena/InterminableBuffs.h"
#include "engine/ui/tween_kinds.h"
#include "io/input/BattleCover.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <optional>

// A buff on offer. The first tap chooses it, its button takes it.
class InterminableBattleBufferSelectItem final : public Cell<InterminableBufferData> {
public:
  explicit InterminableBattleBufferSelectItem(Ref<engine::Node> object) : Named(std::move(object), true) {}
  void LoadUI() override;
  void ReloadDatas(InterminableBufferData buffer) override;
  void OnClickItem(Ref<engine::Node>) override { chosen(*this); }
  void Select(bool on);
  bool Selected() const { return selected_; }
  void ShowTaken(bool taken);  // a buff was chosen: its card keeps everything but the icon, the others disappear

  Callback<void(InterminableBattleBufferSelectItem&)> chosen, taken;

private:
  bool selected_ = false;
};

// Between two waves of the endless mode, players choose one of several buffs. Its icon then flies to the map. When the
// time is over, they get the one that they tapped last, or else a random one.
class PVEInterminableBattleBufferSelectUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }
  bool CanReflesh() const override { return false; }  // would begin the countdown again

protected:
  void OnUpdate(float DeltaTime) override;

private:
  InterminableBattleBufferSelectItem* Selected();  // the card that the player has tapped; null if there is none
  void Take(InterminableBattleBufferSelectItem& card);
  void FlyToMap(const InterminableBattleBufferSelectItem& card);

  CellList<InterminableBattleBufferSelectItem> grid_;
  Ref<engine::TweenPosition> tweenPosition_;  // of the icon that flies
  float autoCloseTime_ = 0;                   // s left
  int autoCloseCountdown_ = -1;
  bool clickSelectFinish_ = false;
  std::optional<BattleCover> cover_;
};
