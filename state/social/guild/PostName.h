#pragma once

#include "tables/rows_guild.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <cstdint>
#include <string>

// What a guild's member is (EArmyJob), such as "Deputy leader". Empty if there is no such post.
inline std::string PostName(std::int64_t job) {
  const auto* post = GetMetaData<StdLegionMemLimit>(job);
  return post ? L(post->Postname) : std::string();
}
