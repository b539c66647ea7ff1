#pragma once

#include "base/Param.h"
#include "economy/shop/ShopTab.h"
#include "state/economy/store/StoreEvents.h"

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

struct StdShopSort;

// The pages of the store. Jumps use the page's number × 100000 plus the tab's number: 202001.
enum class ENewStoreType : std::int32_t {
  Normal,
  YueKa,          // the month card, which has its own screen
  RiChang,        // bags of the day, the week and payday
  XianShi,        // bags for a limited time
  RenXuan,        // a gift that the player puts together
  DianFeng,       // gifts for payments
  Vehicle,        // the featured vehicle, which changes every two weeks
  BlackGoldShop,  // goods for black gold
};

// A page of the store. Each has a file …StorePage.cpp with one function of its name:
//
//   // economy/gifts/ChoiceStorePage.cpp
//   StorePage ChoiceStorePage() {
//     return {.type = ENewStoreType::RenXuan,
//             .name = "ID_RenXuan",
//             .panel = ShopTab::Of<GiftOfChoicePanel>(),
//             .open = [] { return GiftOfChoiceDatas::Ins().IsOpen(); },
//             .began = [] { return EventBegan(GiftOfChoiceDatas::Ins().Event()); }};
//   }
//
// The panel's layout is called like its class. It is created when it is first shown, each time with the number of the
// selected tab (StdShopSort: labelNumber), or with `param`. If its goods change over time, it says which tabs have
// some, and calls `StoreEvents::changed`. Bags side by side are a `NewStoreBagPage`, which only needs their list.
struct StorePage {
  ENewStoreType type{};
  std::string_view name;  // text id
  ShopTab::Panel panel;
  std::string_view text{};                    // id of a line that explains the page; empty: none
  bool (*open)() = nullptr;                   // default: always open
  bool (*red)() = nullptr;                    // something free can be claimed
  bool (*redIn)(std::int32_t tab) = nullptr;  // the same for one of its tabs
  std::int64_t (*began)() = nullptr;          // when its sale began, which is marked as new until the player sees it
  bool (*sells)(std::int32_t tab) = nullptr;  // default: the page has no tabs
  bool (*awaits)() = nullptr;                 // new goods are on their way: the store stays on this page
  Param (*param)() = nullptr;                 // for panels whose parameter isn't a tab

  std::vector<const StdShopSort*> Tabs() const;  // currently available ones
  bool IsNew() const;
  void Visit() const;
};

using StorePageRecord = StorePage();
std::span<StorePageRecord* const> AllStorePages();  // gathered by the build
std::vector<StorePage> OpenStorePages();            // in display order
bool IsStoreRed();                                  // whether a page is new or has a red dot
std::int64_t EventBegan(std::uint32_t id);          // Unix time when this event (EventId) began, for StorePage::began
