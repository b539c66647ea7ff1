/*
 * Maps qualities and ranks to sprite names and colours by small constant tables. The lookups in
 * them go through At, so the functions differ mainly in their table, in whether they count from 0
 * or from 1, and in what stands for an unknown number. Colours written as hexadecimal text take
 * another path: ParseColor skips a prefix and GetColorByHex reads the digits.
 */
#include "resources/looks/Quality.h"

#include "base/Format.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <span>

namespace UICommonUtil {
namespace {

// `place` is signed on purpose: quality 0 arrives here as -1 and must get `other` instead of
// wrapping round to a huge index. Callers name T themselves, since it can't be deduced from a
// plain array.
template <class T> T At(std::span<const T> table, int place, T other) {
  return place >= 0 && place < int(table.size()) ? table[std::size_t(place)] : other;
}

std::string Sprite(std::string_view pattern, int quality, std::string_view other) {
  // In the order of the qualities from 1 on, so quality 3 puts "lan" into the pattern.
  static constexpr std::string_view kColors[] = {"bai", "lv", "lan", "zi", "cheng"};
  return Format(pattern, At<std::string_view>(kColors, quality - 1, other));
}

std::string Card(std::span<const std::string_view> colors, int rank, int type) {
  const std::string_view color = At<std::string_view>(colors, rank, {});
  // An empty colour marks a rank outside the table, for which no card may be named.
  return color.empty() ? "" : Format("member_card{0}_{1}", type, color);
}

}  // namespace

// Quality 2 breaks the pattern: its sprite ends in "lui", not in the "lv" of the table. An unknown
// quality looks like quality 1.
std::string GetQuality(int quality) { return quality == 2 ? "tp_wupin1_lui" : Sprite("tp_wupin1_{0}", quality, "bai"); }
// An unknown quality gets a sprite of its own here, "kong". The 1 after the placeholder belongs to
// the name: quality 5 is "tp_pinjie2_cheng1".
std::string GetQuality2(int quality) { return Sprite("tp_pinjie2_{0}1", quality, "kong"); }
std::string GetShopQuality(int quality) { return Sprite("tp_pinjie5_{0}", quality, "kong"); }
std::string GetFrameQuality(int quality) { return Sprite("tp_pinjiekuang_{0}", quality, "bai"); }
std::string GetFrameQuality1(int quality) { return Sprite("tp_pinjiekuang_{0}1", quality, "kong"); }

std::string RankSign(std::int64_t rank) { return Format("tp_denji_{0}", rank); }

std::string GetMemberQuitilyBigByRank(int rank, int type) {
  // Indexed by the rank itself: rank 3 with type 2 gives "member_card2_lan".
  static constexpr std::string_view kColors[] = {"bai", "bai", "lv", "lan", "zi", "cheng", "hong", "jin", "hongbai"};
  return Card(kColors, rank, type);
}

std::string GetCommanderQuitilyBigByRank(int rank, int type) {
  // From rank 3 on the colour changes every two ranks: 3 and 4 are "lv", 9 and 10 are "cheng".
  static constexpr std::string_view kColors[] = {"bai", "bai", "bai", "lv",    "lv",   "lan",
                                                 "lan", "zi",  "zi",  "cheng", "cheng"};
  return Card(kColors, rank, type);
}

engine::Color QualityColor(int quality) {
  static constexpr engine::Color kColors[] = {ColorDefault, Rgb(0xEEFFC8), Rgb(0xC8FFF9), Rgb(0xF7C8FF), Rgb(0xFFE2C8)};
  return At<engine::Color>(kColors, quality - 1, ColorDefault);
}

engine::Color GetVehiclePartRankColor(int rank) {
  static constexpr engine::Color kColors[] = {Rgb(0x9BA0AA), Rgb(0x5AC84B), Rgb(0x3CAAFA), Rgb(0xC855FF),
                                              Rgb(0xF57800)};
  return At<engine::Color>(kColors, rank - 1, ColorDefault);
}

std::string_view Quality16ColorByLegionLog(int quality) {
  // Without a "#", because GetItemNameIncludeColor puts the digits straight into its mark-up. The
  // values are those of GetVehiclePartRankColor except for quality 4.
  static constexpr std::string_view kColors[] = {"9BA0AA", "5AC84B", "3CAAFA", "A046C8", "F57800"};
  return At<std::string_view>(kColors, quality - 1, "ffffff");
}

engine::Color GetColorByInt(int index) {
  static constexpr engine::Color kColors[] = {ColorDefault,  Rgb(0x19A53C), Rgb(0x64A0FF),
                                              Rgb(0xD25AF0), Rgb(0xFFAA5A), Rgb(0xFF5050)};
  return At<engine::Color>(kColors, index, ColorDefault);
}

std::string GetChineseColorByInt(int index) {
  static constexpr std::string_view kNames[] = {"ID_Attribute_White",  "ID_Attribute_Green",  "ID_Attribute_Blue",
                                                "ID_Attribute_Purple", "ID_Attribute_Orange", "ID_Attribute_Red"};
  const std::string_view name = At<std::string_view>(kNames, index, {});
  return name.empty() ? "" : L(name);
}

engine::Color GetColorByHex(std::string_view text) {
  std::uint32_t rgb = 0;
  for (std::size_t at = 0; at < 6; at += 2) {
    // A start beyond the end would make substr throw, hence std::min; a missing pair is then empty
    // and adds 0, so "F578" reads as F57800.
    const std::string_view pair = text.substr(std::min(at, text.size()), 2);
    std::uint32_t part = 0;
    const auto [end, error] = std::from_chars(pair.data(), pair.data() + pair.size(), part, 16);
    // The number counts only if the whole pair was read: "5G" gives 0, not 5, and the other pairs
    // keep their values.
    rgb = rgb << 8 | (end == pair.data() + pair.size() ? part : 0);
  }
  return Rgb(rgb);
}

std::optional<engine::Color> ParseColor(std::string_view text, std::size_t offset) {
  if (text.empty()) return {};
  // Only an empty text gives nothing; one that ends before `offset` gives black.
  return GetColorByHex(text.substr(std::min(offset, text.size())));
}

}  // namespace UICommonUtil
