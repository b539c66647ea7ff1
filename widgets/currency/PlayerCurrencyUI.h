#pragma once

#include "base/Callback.h"
#include "engine/node.h"

#include <cstdint>
#include <map>
#include <memory>
#include <utility>
#include <vector>

class UIBase;

// The currency bar at the top right of most lobby screens: the player's balances, and buttons to get more. A layout
// includes it as "RoleCurrencyGrid CurrencyBar"; its screen selects the currencies, and the bar updates itself:
//
//   need("RoleCurrencyGrid", bar);
//   mPlayerCurrency = std::make_unique<PlayerCurrencyUI>(bar, this);
//   mPlayerCurrency->ShowUsual({CurrencyType_ArmyMoney});
//
// Types are those of PROTO_ITEMPACK::CurrencyType, or ids of items.
class PlayerCurrencyUI : public Tracked {
public:
  explicit PlayerCurrencyUI(Ref<engine::Node> bar, Ref<UIBase> owner = {});

  void ReloadDatas(const std::vector<std::int32_t>& types, bool rolling = false);
  void ShowUsual(std::vector<std::int32_t> own = {}) { ReloadDatas(Usual(std::move(own))); }
  // The screen's own currencies, then fuel, silver and gold. Only four fit beside a title: fuel makes room first, then
  // silver. Black gold stands last, and only where the player has or can buy it.
  static std::vector<std::int32_t> Usual(std::vector<std::int32_t> own = {});
  // What a click does instead of opening the shop that sells it.
  void SetClickCallback(std::int32_t type, VoidFunctionCallback click) { clickCallbacks_[type] = std::move(click); }

  static constexpr std::int32_t kAll = -1;
  void UpdateGoldDiamond(bool rolling = true, std::int32_t type = kAll);  // copies the amounts again

  // Of the first cell that shows it; none when no cell does.
  Ref<engine::Node> GetIconTrans(std::int32_t type) const;
  void SetActive(bool active);
  static bool IsUseful(std::int32_t type);  // the player has some, or can buy it
  static bool OpenSale(std::int32_t type);  // opens the shop that sells it; false if there is none

  // ---- Nothing in the game calls what follows.
  void ClearClickCallback() { clickCallbacks_.clear(); }

private:
  class CurrencyItem;
  std::shared_ptr<CurrencyItem> Find(std::int32_t type) const;
  void OnUpdateCurrency() { UpdateGoldDiamond(); }
  void OnClickCallback(std::int32_t type);

  Ref<UIBase> owner_;
  Ref<engine::Node> roleCurrencyGrid_, objTemplate_;
  std::vector<std::shared_ptr<CurrencyItem>> currencyItems_;  // those that the last list didn't need are hidden
  std::map<std::int32_t, VoidFunctionCallback> clickCallbacks_;
};
