#pragma once

#include "social/guild/GuildPages.h"
#include "ui/Screen.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

// Common parts of the guild's screens: buttons of its features, and the windows that they open.
class GuildScreen : public Screen {
public:
  // A GuildWindow over the whole screen. It is made when it is first opened.
  template <class T> void Open(Param param = {}) {
    if (!GetSubUI<T>()) Bring(AddSubUI(std::make_unique<T>()), kScreenType<T>.name);
    PushUIBase(GetSubUI<T>(), std::move(param));
  }
  static std::string NameOf(const std::string& role);  // if it is known; OtherRoles::changed is called when it arrives

protected:
  void MakeButtons();  // those whose place is in this layout
  void ShowButtons();
  void ShowLevel();                                     // and the guild's name, age and experience
  Ref<engine::Node> MakeOver(std::string_view layout);  // over the whole screen

private:
  void Bring(const Ref<UIBase>& window, std::string_view layout);
  std::vector<std::pair<Ref<engine::Node>, const GuildButton*>> mButtons;
};

// A window over one of them. Its layout has a `Popup`.
class GuildWindow : public Screen {
public:
  void LoadResource() override { ClosesWith("CloseButton", &GuildWindow::Close); }
  void Close() { GetOwner()->PopUIBase(); }
};
