/*
 * Opens one of two options screens, depending on whether the last input came from a finger.
 */
#include "widgets/jumps/ShowOptions.h"

#include "engine/engine.h"
#include "engine/input.h"
#include "ui/UISubsystem.h"

class OptionPCUILogic;
class OptionUILogic;

void ShowOptions() {
  if (engine::Module<engine::Input>().LastByFinger())
    UISubsystem::PushUIPlugin<OptionUILogic>();
  else
    UISubsystem::PushUIPlugin<OptionPCUILogic>();
}
