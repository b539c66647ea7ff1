#include "platform/channels/StoredAccounts.h"

#include "base/Files.h"
#include "core/state/RunDatas.h"
#include "engine/engine.h"
#include "engine/log.h"
#include "engine/platform.h"

#include <unistd.h>

#include <filesystem>
#include <optional>

namespace {

using Accounts = nlohmann::ordered_json;
namespace fs = std::filesystem;

// What couldn't be stored counts until the game ends. Otherwise each return to the login screen would make a new guest.
struct UnstoredAccounts : RunDatas<UnstoredAccounts> {
  std::optional<Accounts> all;
};

fs::path AccountsFile(std::string_view ending = "") {
  return engine::Module<engine::Folders>().Settings() / ("accounts.json" + std::string(ending));
}
fs::path LastGood() { return AccountsFile(".copy"); }

std::optional<Accounts> ReadAccounts(const fs::path& file) {
  auto all = Accounts::parse(GameUtil::GetStringFromFile(file), nullptr, false);
  return all.is_object() ? std::optional(std::move(all)) : std::nullopt;
}

}  // namespace

Accounts StoredAccounts::Read() {
  if (const auto& unstored = UnstoredAccounts::Ins().all) return *unstored;
  const fs::path file = AccountsFile(), damaged = AccountsFile(".damaged");
  if (!GameUtil::FileExsit(file)) return Accounts::object();  // the first start, or the player has deleted it
  if (auto all = ReadAccounts(file)) return *all;
  std::error_code ignored;
  fs::copy_file(file, damaged, fs::copy_options::overwrite_existing, ignored);
  auto copy = ReadAccounts(LastGood());
  engine::LogError("{0} is damaged; {1}", damaged, copy ? "its copy is used" : "its accounts are lost");
  return copy.value_or(Accounts::object());
}

bool StoredAccounts::Write(const Accounts& all) {
  const auto save = [&all](const fs::path& file) {
    // Another user's, such as after a start with sudo. Its account would be lost.
    if (GameUtil::FileExsit(file) && access(file.c_str(), R_OK) != 0) return false;
    return ReadAccounts(file) == all || GameUtil::SavePrivateFile(file, all.dump(2));
  };
  const bool stored = save(AccountsFile()), copied = save(LastGood());
  UnstoredAccounts::Ins().all = stored ? std::nullopt : std::optional(all);
  return stored && copied;
}
