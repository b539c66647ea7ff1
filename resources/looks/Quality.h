#pragma once

#include "core/util/ItemType.h"  // Quality16Color
#include "engine/math/types.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Looks of item qualities: 1 white, 2 green, 3 blue, 4 purple, 5 orange. Any other has no look; 6, red, only where a
// function mentions it. Results are names of sprites, unless stated otherwise.
namespace UICommonUtil {

constexpr engine::Color Rgb(std::uint32_t rgb) {  // 0xRRGGBB
  const auto part = [rgb](int shift) { return float(rgb >> shift & 0xFF) / 255; };
  return {part(16), part(8), part(0), 1};
}

inline constexpr engine::Color ColorDefault{1, 1, 1, 1}, ColorGray{0, 0, 0, 1}, ColorA_0{1, 1, 1, 0},
    ColorInputDefaultGray{1, 1, 1, 0.2f};

// Grounds and frames.
std::string GetQuality(int quality);
std::string GetQuality2(int quality);
std::string GetShopQuality(int quality);
inline std::string GetQualityRect(int quality) { return GetShopQuality(quality); }
std::string GetFrameQuality(int quality);
std::string GetFrameQuality1(int quality);

// The number of the rank that vehicles, equipment, skills and crew members have.
std::string RankSign(std::int64_t rank);

// Cards of crew members and commanders by their rank, from 0 on; `type` is the size that a screen needs. Empty for an
// unknown rank.
std::string GetMemberQuitilyBigByRank(int rank, int type);
std::string GetCommanderQuitilyBigByRank(int rank, int type);

// Colours.
engine::Color QualityColor(int quality);  // a tint for texts
engine::Color GetVehiclePartRankColor(int rank);
std::string_view Quality16ColorByLegionLog(int quality);  // as Quality16Color, for lines of logs
engine::Color GetColorByInt(int index);                   // index: the quality less one, red too
std::string GetChineseColorByInt(int index);              // its localised name

// "F57800". What is no number counts as 0.
engine::Color GetColorByHex(std::string_view text);
std::optional<engine::Color> ParseColor(std::string_view text, std::size_t offset = 0);  // nothing for an empty text

}  // namespace UICommonUtil
