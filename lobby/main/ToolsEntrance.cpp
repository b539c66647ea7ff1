/*
 * Adds the main screen's buttons for driving alone, help and quitting. Driving and quitting only
 * run a function and name no screen, so MainEntrances::IsWritten lets them pass.
 */
#include "battle/stage/RunMapStageEvent.h"
#include "lobby/main/MainEntrances.h"
#include "platform/SDKChannelManager.h"

#include <algorithm>
#include <string_view>

class DepotHelpUILogic;

namespace {

// The button to drive alone stays until the player's own things need its place. It is also in the help.
constexpr std::string_view kDrive = "DriveButton";
// Leaves its own button out of the count, as IsShown would call this function again without end.
// With 11 others shown it takes the twelfth place; with 12 it goes.
bool HasRoomForDrive() {
  constexpr int kPlaces = 12;  // of the menu
  return std::ranges::count_if(MainEntrances::Ins().All(), [](const auto& one) {
           return one->place == MainPlace::Menu && one->name != kDrive && MainEntrances::IsShown(*one);
         }) < kPlaces;
}

}  // namespace

void ToolsEntrance(MainEntrances& main) {
  // The place defaults to Menu, and the high order sorts it behind entries with a lower one.
  main.Add({.name = kDrive,
            .order = 1000,
            .text = "ID_DriveAlone",
            .open = {.run = [] { RunMapStageEvent::Enter(""); }},
            .shown = &HasRoomForDrive});
  main.Add({.name = "HelpButton",
            .place = MainPlace::Options,
            .order = 70,
            .text = "ID_Help",
            .open = Opens<DepotHelpUILogic>(),
            .sound = "点击帮助"});
  main.Add(
      {.name = "QuitButton", .place = MainPlace::Options, .order = 90, .text = "ID_Quit", .open = {.run = [] {
                                                                                            SDKChannelManager::Quit();
                                                                                          }}});
}
