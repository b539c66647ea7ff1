#include "ui/ScreenTable.h"

#include "base/Files.h"
#include "core/util/Text.h"
#include "engine/assets/files.h"
#include "engine/log.h"
#include "engine/ui/words.h"

#include <algorithm>

ScreenTable::ScreenTable() {
  const std::string table = GameUtil::GetStringFromFile("ui/screens.tsv");
  for (std::string_view line : engine::SplitLines(table)) {
    const auto cells = StringHelper::StringSplitLitter(line, '\t');  // class, template, folder, invitations
    if (cells.size() >= 3)
      lines_.emplace(cells[0], Line{std::string(cells[1]), cells.size() > 3 && cells[3] == "wait"});
  }
  lines_.erase("class");  // the heading
}

void ScreenTable::Add(std::span<const ScreenRow> screens) {
  for (const ScreenRow& row : screens) {
    const auto line = lines_.find(row.type->name);
    if (line == lines_.end())
      engine::LogError("{0} has no line in ui/screens.tsv", row.type->name);
    else
      Add(row, line->second.path, line->second.invitationsWait);
  }
}
void ScreenTable::Add(const ScreenRow& screen, std::string path, bool invitationsWait) {
  if (!Find(*screen.type)) screens_.push_back({screen, std::move(path), invitationsWait});
}

const ScreenTable::Entry* ScreenTable::Find(const ScreenType& type) const {
  const auto found = std::ranges::find(screens_, &type, [](const Entry& entry) { return entry.row.type; });
  return found == screens_.end() ? nullptr : &*found;
}

const ScreenTable::Entry* ScreenTable::FindByName(std::string_view name) const {
  const auto plain = [](std::string_view full) { return engine::LowerCase(full.substr(full.rfind(':') + 1)); };
  const auto found =
      std::ranges::find(screens_, plain(name), [&](const Entry& entry) { return plain(entry.row.type->name); });
  return found == screens_.end() ? nullptr : &*found;
}

std::vector<std::string> ScreenTable::Missing() const {
  std::vector<std::string> missing;
  for (const auto& [name, line] : lines_)
    if (std::ranges::none_of(screens_, [&](const Entry& entry) { return entry.row.type->name == name; }))
      missing.push_back(name);
  return missing;
}
