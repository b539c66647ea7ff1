#pragma once

#include "rules/social/GuildPosts.h"
#include "ui/language/StringMessageLoc.h"

#include <string>

// What a guild's member is (EArmyJob), such as "Deputy leader". Empty if there is no such post.
inline std::string PostName(std::int64_t job) {
  const std::string_view text = GuildPostText(job);
  return text.empty() ? std::string() : L(text);
}
