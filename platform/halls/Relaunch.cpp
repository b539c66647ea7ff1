/*
 * Restarts the game through its launcher, or asks the player to do so if that can't be started;
 * either way the engine's quit flag ends this process, after a message once OK is pressed.
 */
#include "platform/halls/Relaunch.h"

#include "engine/engine.h"
#include "platform/halls/HelperProgram.h"
#include "platform/halls/LaunchValues.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

void EndGameAfter(const std::string& text) {
  UIHelper::ShowDialog(
      {.Desc = text, .OKStr = L("ID_OK"), .OKCallback = [] { engine::Engine::Current().quit = true; }});
}

void Relaunch(const std::vector<std::string>& more) {
  std::vector<std::string> words{"LAUNCHER_REBOOT=TRUE"};
  words.insert(words.end(), more.begin(), more.end());
  if (!StartProgram(LaunchValues::Of("ENTRANCE"), words)) return EndGameAfter(L("ID_Hall_StartByHand"));
  engine::Engine::Current().quit = true;
}
