#pragma once

#include "engine/ui/arrange.h"
#include "engine/ui/scroll/scroll_view.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "ui/lists/CellList.h"
#include "widgets/obtain/PublicBigItemUI.h"

#include <cstdint>
#include <string>
#include <vector>

// Why a player has won no items; `usually`: id of the text if they fought and had fuel.
std::string WhyNoItems(const PROTO_ARENA_LOGIC::TRoleReport& own, std::string_view usually);

// Without those that the game's tables don't have.
std::vector<PROTO_ARENA_LOGIC::TItemReward> KnownItems(std::vector<PROTO_ARENA_LOGIC::TItemReward> items);

// A line below an item's name, such as what has increased its number.
struct ItemRemark {
  std::uint32_t item = 0;
  std::string text;
};

// The items won in a battle. The first time they appear one after the other, later all at once.
class RewardReveal {
public:
  explicit RewardReveal(const char* sound) : mSound(sound) {}  // of each item (StdUISound)
  void Take(const Ref<engine::Node>& list);

  // Returns the reason if there are none; otherwise empty.
  std::string Show(const PROTO_ARENA_LOGIC::TRoleReport& own, bool atOnce, ItemRemark remark = {});
  void Begin();  // the first may come
  void Update(float seconds);
  void Hide();  // items that weren't shown yet appear the next time
  int Count() const { return mItems.Count(); }

private:
  void PlayNext();

  const char* mSound;
  CellList<PublicBattleResultItemUI> mItems;
  Ref<engine::ScrollView> mView;
  Ref<engine::Grid> mGrid;
  int mPlayIndex = 0;
  float mTickPlay = 0;  // s until the next one
  bool mPlayin = false;
};
