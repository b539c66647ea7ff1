#pragma once

#include "ui/Screen.h"

#include <cstdint>
#include <optional>

struct StdPveMode;

// The card of a special mode: when it is open, and the way in.
class PveModeItem : public Cell<const StdPveMode*> {
public:
  using Cell<const StdPveMode*>::Cell;
  void LoadUI() override;
  void ReloadDatas(const StdPveMode* row) override;
  static bool IsListed(const StdPveMode& row);
  static bool IsUnlocked(const StdPveMode& row);  // by the player's rank
  void UpdateNexttimeOpen();  // each frame: counts down to the next opening, and follows the bonus hours

  TFunctionCallback<const StdPveMode*> OnViewReward;  // of a mode that is closed

private:
  void OnStartPveBattle();

  bool IsHot() const;  // its bonus hours run

  bool isOpen_ = false, isLocked_ = false;  // open today, for all players; locked until a higher rank
  bool hot_ = false;
  std::optional<std::int64_t> nextOpen_;
  std::int64_t shownSecond_ = -1;
};
