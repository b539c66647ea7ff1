/*
 * Keeps the gift bags that the server offers and works out where each one hangs, when it ends and
 * how it is shown. Server lists go through Merge, which joins each bag with its table row and
 * turns its remaining time into an end time. The queries then filter mBags by place, end and rank
 * at each call, so a bag that runs out disappears without a message. Places with newly added bags
 * wait in mNews until SetSeen removes them.
 */
#include "state/economy/giftbags/TimedBagDatas.h"

#include "base/MergeBy.h"
#include "resources/looks/Languages.h"
#include "state/economy/store/StoreEvents.h"
#include "state/garage/items/ItemPicture.h"
#include "tables/rows_item.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>
#include <optional>
#include <tuple>

using PROTO_FLASHSALEGIFT::TGiftInfo;

namespace {

bool IsForNewcomers(const TGiftInfo& bag) { return bag.OpenGiftType >= 5; }

// Newcomers are also offered bags that the tables don't have.
const StdFlashgift* RowOfBag(const TGiftInfo& bag) {
  // One shared row stands in for the missing ones, so that `row` is never null. Its limit of 99
  // lets IsForRank accept ranks up to 99, and its empty describe1 makes Name use the first item.
  static const StdFlashgift kNoRow = [] {
    StdFlashgift row;
    row.Thenumerica_Max = 99;
    return row;
  }();
  const auto* row = GetMetaData<StdFlashgift>(bag.ID);
  // A row from the tables wins for newcomers too. Null is left only for other bags without a row,
  // and Merge drops those.
  return row || !IsForNewcomers(bag) ? row : &kNoRow;
}

// Newcomers are decided before ShowControl, so the table can't move their bags to another place. A
// bag with any other ShowControl has no place: no screen's list includes it, but Find and Unlocks
// still reach it.
std::optional<BagPlace> PlaceOf(const TimedBag& bag) {
  if (IsForNewcomers(bag.info)) return BagPlace::Newcomers;
  switch (bag.row->ShowControl) {
    case 0: return BagPlace::Store;
    case 1: return BagPlace::Hall;
    default: return std::nullopt;
  }
}

bool IsForRank(const TimedBag& bag) {
  return std::cmp_greater_equal(bag.row->Thenumerica_Max, GlobalDatas::Datas().Militaryrank());
}

// An empty place equals none of the three, so bags without one are left out. The rank limit holds
// for newcomers' bags only.
bool HangsIn(const TimedBag& bag, BagPlace place) {
  return PlaceOf(bag) == place && !bag.IsOver() && (place != BagPlace::Newcomers || IsForRank(bag));
}

}  // namespace

// ---- TimedBag: one gift bag

bool TimedBag::IsOver() const { return until && GlobalDatas::Datas().CurServerTime() >= until; }

// Until the server has sent `tried`, IsReceive answers false, and the trial counts as unused.
bool TimedBag::CanTry() const {
  return row->tryout > 0 && CanBuy() &&
         !TimedBagDatas::Ins().IsReceive(PROTO_FLASHSALEGIFT::emTaskRewardType_Gift1, std::to_string(Id()));
}

std::string TimedBag::Name() const {
  constexpr int kWithTitle = 2;  // in the hall's other layouts, `title` names a picture
  const bool titled = PlaceOf(*this) == BagPlace::Hall && row->template_ == kWithTitle && !row->title.empty();
  if (titled) return row->title;
  // The first item is the best one, so its name stands in for a missing description. Without an
  // item row the result is the empty describe1.
  const auto* best = row->describe1.empty() && !items.empty() ? GetMetaData<StdItem>(items[0].id) : nullptr;
  return best ? best->item_name : row->describe1;
}

// Tries the front picture (in the store the icon, if the row names one), then the back picture,
// then that of the first item. An empty path means that the next one is tried.
std::string TimedBag::Picture() const {
  const std::optional<BagPlace> place = PlaceOf(*this);
  const auto own = [place](const std::string& name, bool inWords) {
    return PictureOfBag(place == BagPlace::Newcomers && inWords ? UICommonUtil::GetLocalizePictureName(name) : name);
  };
  const bool icon = place == BagPlace::Store && !row->Showicon.empty();
  if (std::string front = own(icon ? row->Showicon : row->frontpicture, row->FrontNeedLanguage == 1); !front.empty())
    return front;
  if (std::string back = own(row->picture, row->NeedLanguage == 1); !back.empty()) return back;
  const auto* best = items.empty() ? nullptr : GetMetaData<StdItem>(items[0].id);
  return best ? PictureOfItem(*best) : std::string();
}

// ---- TimedBagDatas: all gift bags

std::vector<TimedBag> TimedBagDatas::Of(BagPlace place) const {
  std::vector<TimedBag> bags;
  std::ranges::copy_if(mBags, std::back_inserter(bags), [place](const TimedBag& bag) { return HangsIn(bag, place); });
  // The highest Theorder comes first; bags with equal values keep their order in mBags.
  std::ranges::stable_sort(bags, std::greater(), [](const TimedBag& bag) { return bag.info.Theorder; });
  return bags;
}

std::vector<TimedBag> TimedBagDatas::ToBuy(BagPlace place) const {
  std::vector<TimedBag> bags = Of(place);
  std::erase_if(bags, [](const TimedBag& bag) { return bag.bought; });
  return bags;
}

const TimedBag* TimedBagDatas::EndsFirst(BagPlace place) const {
  const auto rank = [](const TimedBag& bag) {
    // False sorts before true, so bags with an end come before endless ones, then the earlier end
    // wins, then the higher Theorder. Of bags with `until` 0, 500 and 300, the one with 300 is
    // first.
    return std::tuple(bag.until == 0, bag.until, -std::int64_t(bag.info.Theorder));
  };
  const TimedBag* first = nullptr;  // no copies: the main screen calls this several times per second
  for (const TimedBag& bag : mBags)
    if (!bag.bought && HangsIn(bag, place) && (!first || rank(bag) < rank(*first))) first = &bag;
  return first;
}

const TimedBag* TimedBagDatas::Find(std::uint32_t id) const {
  const auto bag = std::ranges::find(mBags, id, &TimedBag::Id);
  return bag == mBags.end() ? nullptr : &*bag;
}

bool TimedBagDatas::Unlocks(std::int32_t function) const {
  return std::ranges::any_of(mBags, [function](const TimedBag& bag) {
    return bag.row->Jump_In == function && bag.CanBuy() && PlaceOf(bag) != BagPlace::Newcomers;
  });
}

bool TimedBagDatas::HasNews(BagPlace place) const {
  // News alone isn't enough, because the new bags may have been bought or have ended since.
  return std::ranges::count(mNews, place) > 0 && !ToBuy(place).empty();
}
// Add may have entered the place several times; this removes all of its entries at once.
void TimedBagDatas::SetSeen(BagPlace place) { std::erase(mNews, place); }

bool TimedBagDatas::IsReceive(PROTO_FLASHSALEGIFT::emTaskRewardType type, std::string_view id) const {
  return tried && std::ranges::any_of(*tried, [&](const PROTO_FLASHSALEGIFT::TTaskReward& one) {
           return one.reward_type == std::uint32_t(type) && one.ID == id;
         });
}

// ---- server messages

void TimedBagDatas::Receive(const PROTO_FLASHSALEGIFT::TSM_GIFT_LIST& message) {
  if (message.whole) mBags.clear();
  Merge(message.list);
}

void TimedBagDatas::Add(const std::vector<TGiftInfo>& news) {
  Merge(news);
  for (const BagPlace place : {BagPlace::Hall, BagPlace::Newcomers})
    if (std::ranges::any_of(news, [&](const TGiftInfo& info) {
          // Looks the bag up after Merge because its place depends on the table row. A bag that
          // Merge dropped gives null here. New bags for the store aren't announced.
          const TimedBag* bag = Find(info.ID);
          return bag && PlaceOf(*bag) == place;
        }))
      mNews.push_back(place);
}

void TimedBagDatas::Merge(const std::vector<TGiftInfo>& message) {
  for (const TGiftInfo& info : message) {
    // SurplusTime counts from now, so it is fixed to the server's clock on arrival: 300 received
    // at 1000 gives 1300, and IsOver is true from 1300 on. A 0 must stay 0, which means no end.
    TimedBag bag{.info = info,
                 .row = RowOfBag(info),
                 .until = info.SurplusTime ? GlobalDatas::Datas().CurServerTime() + info.SurplusTime : 0};
    if (!bag.row) continue;  // one without a place may still unlock something
    // The main item has to go in first, since Name and Picture take items[0] as the best.
    if (info.MainItem && info.MainItem->ItemID) bag.items.push_back({info.MainItem->ItemID, info.MainItem->ItemCount});
    for (const auto& item : info.OtherItem) {
      if (!item.ItemID) break;  // an empty place ends the list
      bag.items.push_back({item.ItemID, item.ItemCount});
    }
    MergeBy(mBags, std::move(bag), &TimedBag::Id);
  }
  changed();
  StoreEvents::Ins().changed();
}

void TimedBagDatas::SetBought(std::uint32_t id) {
  const auto bag = std::ranges::find(mBags, id, &TimedBag::Id);
  if (bag == mBags.end()) return;
  bag->bought = true;
  changed();
  StoreEvents::Ins().changed();
}
