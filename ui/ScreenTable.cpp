/*
 * Keeps the screens in the order in which they were added and searches them one by one, either by
 * the address of their type constant or by their bare class name.
 */
#include "ui/ScreenTable.h"

#include "engine/assets/files.h"

#include <algorithm>
#include <utility>

void ScreenTable::Add(const ScreenRow& screen, std::string path, bool invitationsWait) {
  if (!Find(*screen.type)) screens_.push_back({screen, std::move(path), invitationsWait});
}

const ScreenTable::Entry* ScreenTable::Find(const ScreenType& type) const {
  const auto found = std::ranges::find(screens_, &type, [](const Entry& entry) { return entry.row.type; });
  // The pointer leads into the vector, so it holds only until another screen is added.
  return found == screens_.end() ? nullptr : &*found;
}

const ScreenTable::Entry* ScreenTable::FindByName(std::string_view name) const {
  // Without a separator find_last_of gives npos, and npos + 1 wraps to 0, which keeps the whole
  // name.
  const auto plain = [](std::string_view full) { return engine::LowerCase(full.substr(full.find_last_of(":.") + 1)); };
  const auto found =
      std::ranges::find(screens_, plain(name), [&](const Entry& entry) { return plain(entry.row.type->name); });
  return found == screens_.end() ? nullptr : &*found;
}
