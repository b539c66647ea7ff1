#pragma once

#include <string>
#include <string_view>

// Corrections of screens among the downloaded resources: layout files that take the place of those that came with the
// game, until a new program has them. tools/publisher makes them. They are data: no code comes this way, and no file
// that the game doesn't know by its name.
namespace HotPatchManager {

// The patches' places, as assets: that of the screens, and that of what all screens are made of.
inline constexpr std::string_view kPatches[] = {"Datas/tarskwar.patch", "Datas/tarskwar-firstpass.patch"};
inline constexpr std::string_view kLayout = "@ ";  // begins the line before a layout, with its name

void CheckLoadPatchs();

}  // namespace HotPatchManager
