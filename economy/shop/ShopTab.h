#pragma once

#include "protocol/PROTO_ITEMPACK.h"
#include "tables/enums.h"
#include "ui/ScreenType.h"
#include "ui/uibase.h"

#include <memory>
#include <span>
#include <string_view>
#include <vector>

// A tab of the shop. Each is a file …ShopTab.cpp with one function of its name; the tab is there as soon as that file
// is:
//
//   // garage/paint/draw/PaintShopTab.cpp
//   ShopTab PaintShopTab() {
//     return {.shop = 2008, .order = 40, .name = "ID_PaintingLotteryTitle", .panel =
//     ShopTab::Of<PaintingLotteryUILogic>(),
//             .function = FunctionType::Paint, .help = "ID_Help_Explain40"};
//   }
//
// The panel's layout is called like its class; it is made when it is first shown, with the shop's number. What a draw
// has brought the shop shows by itself, unless the panel does. Jumps open the tab with the parameter "1|2008".
struct ShopTab {
  struct Panel {
    std::string_view layout;
    std::unique_ptr<UIBase> (*create)();
  };
  template <class T> static Panel Of() {
    return {kScreenType<T>.name, [] { return std::unique_ptr<UIBase>(std::make_unique<T>()); }};
  }

  std::uint32_t shop = 0;
  int order = 0;          // among its neighbours
  std::string_view name;  // text id
  Panel panel;
  FunctionType function = FunctionType::None;  // that a rank opens; until then there is no such tab
  std::string_view help{};                     // text id: explains the odds
  bool showsResults = false;                   // the panel itself
  bool (*busy)() = nullptr;                    // nobody leaves while it is true
  EShopShowType place = EShopShowType::ShopUI;
  std::vector<std::int32_t> currencies = {PROTO_ITEMPACK::CurrencyType_Silver, PROTO_ITEMPACK::CurrencyType_Gold};
};

using ShopTabRecord = ShopTab();
std::span<ShopTabRecord* const> AllShopTabs();  // gathered by the build

// Those that the player may use, in their order.
std::vector<ShopTab> OpenShopTabs(EShopShowType place = EShopShowType::ShopUI);
template <EShopShowType place> bool HasShopTabs() { return !OpenShopTabs(place).empty(); }
bool IsShopOpen(std::uint32_t shop);
