#pragma once

#include <string>
#include <string_view>

// Corrections of screens among the downloaded resources: layout files that replace those that came with the game, until
// a new program version has them. tools/publisher creates them. They contain data only, never code, and only files that
// the game knows by name.
namespace HotPatchManager {

// The patches' places, as assets: that of the screens, and that of what all screens are made of.
inline constexpr std::string_view kPatches[] = {"Datas/tarskwar.patch", "Datas/tarskwar-firstpass.patch"};
inline constexpr std::string_view kLayout = "@ ";  // begins the line before a layout, followed by its name

void CheckLoadPatchs();

}  // namespace HotPatchManager
