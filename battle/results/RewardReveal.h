#pragma once

#include "engine/ui/arrange.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "ui/lists/CellList.h"
#include "widgets/obtain/PublicBigItemUI.h"

#include <string>

// The items that a battle has brought. At their first showing they come one after the other, later all at once.
class RewardReveal {
public:
  void Take(const Ref<engine::Node>& list);

  // The answer says why there is nothing; empty when there is something.
  std::string Show(const PROTO_ARENA_LOGIC::TRoleReport& own, bool atOnce);
  void Begin();  // the first may come
  void Update(float seconds);
  void Hide();  // what hadn't come yet is there the next time
  bool Empty() const { return mItems.Count() == 0; }

private:
  void PlayNext();

  CellList<PublicBattleResultItemUI> mItems;
  Ref<engine::Grid> mGrid;
  int mPlayIndex = 0;
  float mTickPlay = 0;  // s until the next one
  bool mPlayin = false;
};
