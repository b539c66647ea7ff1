#pragma once

#include "core/state/RunDatas.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "state/social/guild/LegionDataMod.h"
#include "ui/ScreenType.h"
#include "ui/uibase.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

class GuildScreen;

// The content of the guild's screens. Layouts are called like their classes, in data/ui/social. A tab appears when it
// has a page.
struct GuildPage {
  LegionTabType tab;
  std::function<bool()> red{};  // something waits there
  std::string_view help{};      // text behind the question mark; none: the page explains itself
};

struct GuildButton {
  std::string_view name;
  int order = 0;
  std::string_view text;
  // Of LegionMainSubUI: "FunctionGrid" at its bottom, "NoticeHead" and "ManifestoHead" beside these texts. Of the list
  // of guilds: "Tools".
  std::string_view place = "FunctionGrid";
  std::function<bool()> shown{}, red{};  // none: always, never
  std::function<void(GuildScreen& screen)> open{};
};

class GuildPages : public RunDatas<GuildPages> {
public:
  GuildPages();  // lists them

  struct Part {
    std::string_view layout;
    std::unique_ptr<UIBase> (*create)();
    GuildPage page{};
    std::string_view box{};  // of a panel
  };
  template <class T> void Page(GuildPage page) { pages_.push_back({kScreenType<T>.name, &Create<T>, std::move(page)}); }
  // Always there, in a box of LegionFrame.ui.
  template <class T> void Panel(std::string_view box) { panels_.push_back({kScreenType<T>.name, &Create<T>, {}, box}); }
  void Button(GuildButton button) { buttons_.push_back(std::move(button)); }

  std::span<const Part> Pages() const { return pages_; }  // in the order of their tabs
  std::span<const Part> Panels() const { return panels_; }
  std::span<const GuildButton> Buttons() const { return buttons_; }

private:
  template <class T> static std::unique_ptr<UIBase> Create() { return std::make_unique<T>(); }
  std::vector<Part> pages_, panels_;
  std::vector<GuildButton> buttons_;
};
