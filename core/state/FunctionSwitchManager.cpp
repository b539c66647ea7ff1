/*
 * Decides by the server's version whether features are shown and open. Both queries look up the
 * feature's row and put each flag, with its version, through the same rule.
 */
#include "core/state/FunctionSwitchManager.h"

#include "base/Enum.h"
#include "core/state/GlobalDatas.h"
#include "tables/rows_general.h"
#include "tables/store.h"

#include <charconv>

namespace FunctionSwitchManager {
namespace {

// A part that doesn't start with a number stays 0: "1.x.3" gives 1, 0, 3.
std::vector<int> Parts(std::string_view version) {
  std::vector<int> parts;
  for (const auto part : std::views::split(version, '.')) {
    int number = 0;
    std::from_chars(part.data(), part.data() + part.size(), number);
    parts.push_back(number);
  }
  return parts;
}

// The flag is the feature's state from that server version on; older servers have the opposite.
bool Follows(std::int32_t flag, std::string_view version) { return (flag == 1) != (CheckServerVersion(version) < 0); }

}  // namespace

int CheckServerVersion(std::string_view version) {
  // Numbers compare by value, so "1.10.0" is newer than "1.9.0", which text order would reverse.
  const std::vector<int> server = Parts(GlobalDatas::Datas().CurServerVersion), other = Parts(version);
  if (server.size() != other.size() || server == other) return 0;
  return server < other ? -1 : 1;
}

bool IsShowFunction(EfunctionIdEnum id) {
  const auto* row = GetMetaData<StdFunctionSwitch>(Num(id));
  // With active 1 and active_var "1.5.0", a server at "1.4.0" hides the feature and one at "1.5.0"
  // shows it.
  return !row || Follows(row->active, row->active_var);
}

bool IsOpenFunction(EfunctionIdEnum id) {
  const auto* row = GetMetaData<StdFunctionSwitch>(Num(id));
  return !row || (Follows(row->active, row->active_var) && Follows(row->status, row->open_var));
}

}  // namespace FunctionSwitchManager
