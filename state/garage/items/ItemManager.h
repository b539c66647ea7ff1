#pragma once

#include "rules/economy/Prices.h"
#include "state/garage/items/ExPendItemData.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

// The player's items, as the server has them, and counts of items and currencies. "StdID" is the ID of an item's row.
// There may be several stacks of one item, each with its own "ItemID".
namespace ItemManager {

using Items = std::vector<std::shared_ptr<ItemData>>;

// ---- the bag. Only the server's messages change it (ItemPackMessages.cpp).
const Items& ItemInfoList();  // in the order of their arrival
void ClearItem();
void AddItem(std::span<const PROTO_ITEMPACK::stItem> ItemList);  // the whole bag, at login: stacks aren't merged
void AddItem(const PROTO_ITEMPACK::stItem& Data);                // adds to a stack, or creates it
void DelItem(std::uint32_t ItemID);
// Updates a stack, and returns by how much it has grown. Unknown stacks are ignored.
std::uint32_t UpdateItem(const PROTO_ITEMPACK::stItem& Data);

// ---- counts
// The count of any item: for currencies the balance, for command-room equipment the pieces, else the number in the bag.
// Use this one in new code.
std::uint32_t HowMany(std::uint32_t stdItemID);
// The same, but for currencies of single modes (tower, pass, guild, …) only the number in the bag, which is 0.
std::uint32_t GetItemCount(std::uint32_t stdItemID);
std::uint32_t GetItemCountOnly(std::uint32_t stdItemID);  // in the bag

bool IsMoneyType(std::uint32_t stdItemID);
// By PROTO_ITEMPACK::CurrencyType.
std::optional<std::uint32_t> BalanceOf(std::int32_t currency);  // nullopt if it is no currency with a balance

// ---- lists for screens: by the table's sort order, then by quality and age
enum class ItemType : std::int32_t { ItemType_All, ItemType_Stuff, ItemType_Item };  // all, materials, all others
enum class ItemStuffType : std::int32_t {                                            // StdItem::material_type
  StuffType_All = 0,
  StuffType_Carrying = 1,
  StuffType_Weapon = 2,
  StuffType_Officer = 3,
  StuffType_Science = 4,
  StuffType_Othere = 5,
  StuffType_MemberGift = 12,
};
Items GetItemList(ItemType Type, ItemStuffType State = ItemStuffType::StuffType_All);
// By groups of materials: the given types, or with kOtherStuff all others, or with kAllStuff all of them.
inline constexpr int kAllStuff = 1, kOtherStuff = 100;
Items GetItemList(ItemType Type, int State, std::span<const std::int32_t> materialTypes);

// ---- PriceOf for screens, with money and items separated. Empty for a missing row, for which the server refuses.
// Whether the player has that many. Of a few currencies only the server knows the balance, and decides.
bool Has(const ItemCount& one);
bool CanPay(const std::optional<::Items>& price);  // whether the player can pay the whole price; false for nullopt
::Items GetExPendsByExpendIdEx(std::int64_t expendid, int expendstuffration = kWholeShare);  // the items alone

bool IsShowStorageRedPoint();  // the bag has a usable item that the tables mark for a red dot

// ---- Nothing in the game calls what follows.
std::uint32_t GetItemCountDisMoney(std::uint32_t stdItemID);  // the balance counts for money only (StdMoney)
// All stacks of the item as one.
PROTO_ITEMPACK::stItem GetItem(std::uint32_t stdItemID);
// For old costs: currencies that it doesn't know, such as black gold, count as unlimited.
std::uint32_t GetMoneyCounnt(std::int32_t MoneType);
ExPendItemData GetExPendsByExpendId(std::int64_t expendid, int expendmoneyration = kWholeShare,
                                    int expendstuffration = kWholeShare);

}  // namespace ItemManager

// Items that features refer to by name.
enum ItemIdConst : std::uint32_t { SweepCoupon = 2208, TreasureVoucher = 2300 };
