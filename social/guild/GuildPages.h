#pragma once

#include "state/social/guild/LegionDataMod.h"
#include "ui/ScreenType.h"

#include <span>
#include <string_view>

class GuildScreen;

// What the guild's screens contain. Layouts are called like their classes, in data/ui/social.
struct GuildPage {
  LegionTabType tab;
  std::string_view button, text;  // of its tab
  ScreenRow panel;
  bool (*red)() = nullptr;  // something waits there
  std::string_view help{};  // text behind the question mark; none: the page explains itself
};
std::span<const GuildPage> GuildPages();

struct GuildButton {
  std::string_view name, text;
  // Of LegionMainSubUI: "FunctionGrid" at its bottom, "NoticeHead" and "ManifestoHead" beside these texts. Of the list
  // of guilds: "Tools".
  std::string_view place = "FunctionGrid";
  bool (*shown)() = nullptr;  // null: always
  bool (*red)() = nullptr;
  void (*open)(GuildScreen& screen) = nullptr;
};
std::span<const GuildButton> GuildButtons();
