#pragma once

#include "tables/helpers.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// How screens name and show items, by the ids of StdItem. Empty for an item that there isn't.
namespace UICommonUtil {

// "Steel", or with a count "Steel x12".
std::string GetItemName(std::int64_t id, std::uint32_t count = 0);

// The same as text mark-up, in the colour of its quality or in any: "[00ff00]Steel x12[-]".
std::string GetItemNameIncludeColor(std::int64_t id, std::uint32_t count = 0);
std::string GetItemNameIncludeColor(std::int64_t id, std::string_view color, std::uint32_t count);
std::string GetItemNameIncludeColorByLegionLog(std::int64_t id, std::uint32_t count = 0);  // for lines of logs

std::string GetItemNames(const std::vector<ItemCount>& goods);          // "Steel × 5, Wood": all of them
std::string Listed(const std::string& names, const std::string& next);  // "Wood" after "Steel": "Steel, Wood"

// "Buy “Steel × 5” for 60 Gold?": each question before a purchase names the goods and their price.
std::string BuyQuestion(const ItemCount& price, const std::string& goods);

std::string GetItemIcon(std::int64_t id);  // path of the picture
std::string MedalIcon(int medal);          // a sprite

// For icons without an image file: the first character of the item's name.
std::string GetIconMark(std::string_view path);

}  // namespace UICommonUtil
