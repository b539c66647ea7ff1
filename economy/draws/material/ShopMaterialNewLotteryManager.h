#pragma once

#include "tables/rows_lottery.h"
#include "ui/tabs/CommonTabUILogic.h"

#include <cstdint>
#include <string>
#include <vector>

// A vehicle or weapon among a draw's possible results.
struct ShopMaterialPreviewData {
  int ID = 0;        // row of StdItem
  int CustomID = 0;  // the vehicle's id, 0 for a weapon
  int SortKey = 0;
  std::string Picture{};
  bool IsOwned() const;
};

// The shop's draws by kind of vehicle (StdShopLotteryDrop): subtype 1 gives vehicles, 2 and 3 have a wish, 4 is paid
// with tickets. A key combines a kind of vehicle and a subtype.
namespace ShopMaterialNewLotteryManager {

inline constexpr int kVehicles = 1, kTickets = 4;  // subtypes
inline constexpr float kLuckGlows = 0.7f;  // share of a luck meter from which it glows: the guaranteed item comes soon

int KeyOf(const StdShopLotteryDrop& row);
int KeyOf(int vehicleType, int subtype);
std::string NameOf(const StdShopLotteryDrop& row);     // of what it gives: its own text, or that of its subtype
std::string OwnNameOf(const StdShopLotteryDrop& row);  // empty: it is called like its subtype

std::vector<std::shared_ptr<CommonTabData>> GetTabDataList(int subtype);     // one tab per type of vehicle
const StdShopLotteryDrop* GetStdShopLotteryDrop(int key);                    // null if there is no such draw
std::vector<ShopMaterialPreviewData> GetStdPreviewDataList(int key);         // in display order
const StdShopLotteryDrop* GetLotteryAllStdShopLotteryDrop(int lotteryType);  // for tickets: 1, or 10 at once

// The vehicles among this draw's results; empty for all others.
std::vector<int> GetLotteryPoolVehicleID(std::uint32_t row);
bool IsAllOwned(std::uint32_t row);  // the player owns all possible results
// Runs `draw`. If the player owns all possible results, they must confirm it first, once a day.
void AskIfAllOwned(std::uint32_t row, VoidFunctionCallback draw);

}  // namespace ShopMaterialNewLotteryManager
