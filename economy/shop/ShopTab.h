#pragma once

#include "protocol/PROTO_ITEMPACK.h"
#include "tables/enums.h"
#include "ui/ScreenType.h"
#include "ui/uibase.h"

#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

struct StdShopRank;

// The content of a tab of the shop. The tabs are rows of StdShopRank. A shop whose number begins with 1 or 4 sells
// goods at fixed prices and needs nothing more, and one that begins with 3 or 5 looks like 3001 or 5001. Any other one
// needs a file …ShopTab.cpp with one function of its name:
//
//   // garage/paint/draw/PaintShopTab.cpp
//   ShopTab PaintShopTab() {
//     return {.shop = 2008, .panel = ShopTab::Of<PaintingLotteryUILogic>(), .draw = "31", .help = "ID_Help_Explain40"};
//   }
//
// The panel's layout is called like its class. It is created when it is first shown, with the subtype of the tab's row,
// or else the shop's number. Results of a draw are shown in a window, unless the panel does that (ShopLotteryEvents).
// Jumps open the tab with the parameter "1|2008", or "1|2002|4" with a subtype.
struct ShopTab {
  struct Panel {
    std::string_view layout;
    std::unique_ptr<UIBase> (*create)();
    Ref<UIBase> MakeIn(const Ref<UIBase>& owner, const Ref<engine::Node>& place) const;  // hidden at first
  };
  template <class T> static Panel Of() {
    constexpr std::string_view kName = kScreenType<T>.name;
    return {kName.substr(kName.rfind(':') + 1), [] { return std::unique_ptr<UIBase>(std::make_unique<T>()); }};
  }

  std::uint32_t shop = 0;
  Panel panel;
  std::int32_t subtype = 0;  // for shops with several tabs: of the tab's row; 0: all that have no tab of their own
  std::string_view draw{};   // draw whose odds are listed; a panel with several calls ShopMainUILogic::ShowOdds
  std::string_view help{};   // text id of its help
  bool (*busy)() = nullptr;  // the tab can't be left while it returns true
  bool (*open)(std::uint32_t shop) = nullptr;  // for tabs that aren't always available
  std::vector<std::int32_t> currencies = {PROTO_ITEMPACK::CurrencyType_Silver, PROTO_ITEMPACK::CurrencyType_Gold};
  const StdShopRank* row = nullptr;  // filled by the functions below

  bool IsRed() const;  // the shop has a free draw or refresh, a claimable reward, or new goods
};

using ShopTabRecord = ShopTab();
std::span<ShopTabRecord* const> AllShopTabs();  // gathered by the build

// The tabs that are open to the player, in display order.
std::vector<ShopTab> OpenShopTabs(EShopShowType place = EShopShowType::ShopUI);
template <EShopShowType place> bool HasShopTabs() { return !OpenShopTabs(place).empty(); }
// The screen with the shop's tab; nullopt while the shop is closed.
std::optional<EShopShowType> PlaceOfShop(std::uint32_t shop);
inline bool IsShopOpen(std::uint32_t shop) { return PlaceOfShop(shop).has_value(); }
// The top bar of a tab with draws that items can pay for: these items, and gold.
std::vector<std::int32_t> TicketsAndGold(std::uint32_t shop, std::int32_t subtype = 0);
