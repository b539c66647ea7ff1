#pragma once

#include "engine/component.h"
#include "ui/binding.h"

// The console in the game's window: in debug mode F12 opens it, or three fingers that rest on the screen for 2 s. Also
// shows the latest error there, and has the commands that hide and show all screens.
class ConsoleGUI final : public engine::Component, private UIBinding {
public:
  static constexpr std::string_view kName = "ConsoleGUI";
  static void Register();

  void OnUpdate() override;

private:
  void Toggle();
  void ConsoleOKCallback();
  void ShowException(const std::string& text);
  Ref<engine::Node> BindingRoot() const override { return mWindow; }

  Ref<engine::Node> mWindow;
  Ref<engine::Label> mExceptionText;
  float mTouchTime = 0;  // s that three fingers have rested
};
