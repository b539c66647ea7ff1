#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "state/garage/items/ItemData.h"

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <span>
#include <utility>
#include <vector>

// What the player gets at once, as the screens of this folder show it:
//
//   ObtainEvents::Ins().show(ObtainItemData::CreatObtainItemData(items));
struct ObtainItemData {
  using Items = std::vector<std::shared_ptr<ItemData>>;

  Items ItemList;                             // in the order in which they are shown
  VoidFunctionCallback UICloseClickCallBack;  // when the screen that shows them hides

  static std::shared_ptr<ObtainItemData> CreatObtainItemData(std::span<const std::shared_ptr<ItemData>> items = {});
  // From a message's list, with its members for the item and its number:
  //
  //   ObtainItemData::CreatObtainItemData(result.item_list, &TItem::item_id, &TItem::item_count)
  template <class List, class Id, class Count>
  static std::shared_ptr<ObtainItemData> CreatObtainItemData(const List& list, Id id, Count count) {
    const auto data = CreatObtainItemData();
    for (const auto& one : list)
      data->Add(ItemData::CreatItemData(std::uint32_t(std::invoke(id, one)), std::uint32_t(std::invoke(count, one))));
    return data;
  }

  void Add(const std::shared_ptr<ItemData>& item);  // joined with an equal item, as long as the stack has room
  void AddRepeat(std::shared_ptr<ItemData> item);   // as a separate entry

  void Sort();      // the rarest first, then the best
  void RankSort();  // in the order of the item table
};

// Collects everything that the server gives between its collect-begin and collect-end messages.
struct ObtainBatch : LoginDatas<ObtainBatch> {
  bool IsShowObtainItem = true;  // false while a screen shows the received items in its own way
  bool IsObtainBegin = false;
  std::shared_ptr<ObtainItemData> Obtain;  // until the screen that shows it hides
  std::uint32_t ShowType = 0;              // PROTO_ITEMPACK::emItemShowType

  void Begin();
  void Add(const std::shared_ptr<ItemData>& item);
  bool End(std::uint32_t showType);  // whether there is something to show
};

// How screens show items.
struct ObtainEvents : RunDatas<ObtainEvents> {
  TFunctionCallback<std::shared_ptr<ObtainItemData>> show;  // later, if that is too early; nothing if it is empty
  VoidFunctionCallback showBatch;                           // the last batch, as the server requests it
};

// Rewards that come with the data of a login, because the connection dropped before they arrived, or while the player
// fights: the main screen shows them (lobby/main/Arrival.h).
struct ObtainedEarlier : LoginDatas<ObtainedEarlier> {
  static bool IsTooEarly();
  void Add(std::shared_ptr<ObtainItemData> items) { mItems.push_back(std::move(items)); }
  // Prizes that the player hasn't seen yet; there may be none.
  template <class List, class Id, class Count> void Add(const List& prizes, Id id, Count count) {
    const auto unseen = ObtainItemData::CreatObtainItemData(prizes, id, count);
    if (!unseen->ItemList.empty()) Add(unseen);
  }
  bool ShowNext();  // false: nothing waits

private:
  std::deque<std::shared_ptr<ObtainItemData>> mItems;
};
