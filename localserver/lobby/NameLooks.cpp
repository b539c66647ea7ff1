/*
 * Keeps two looks of each name in a table beside the one that holds the names, and finds similar
 * names by comparing looks instead of computing them for all. Renaming has to go through Store, or
 * Alike would still search by the former name.
 */
#include "localserver/lobby/NameLooks.h"

#include "base/Format.h"
#include "localserver/lobby/Names.h"

#include <utility>

namespace localserver {

NameLooks::NameLooks(Lobby& lobby, std::string table) : lobby_(lobby), table_(std::move(table)) {
  // The key holds both columns, so several ids can share a look. The index serves searches by id,
  // as in the DELETE of Store.
  lobby.Tables(table_ + "_look",
               {Format("CREATE TABLE {0}_look (look TEXT, {0} INTEGER, PRIMARY KEY (look, {0})) WITHOUT ROWID;"
                       "CREATE INDEX {0}_look_of ON {0}_look ({0})",
                       table_)});
  lobby.Do("names", [this] {  // names that are older than this table
    for (const auto& [id, name] : lobby_.db.Rows<std::int64_t, std::string>(
             Format("SELECT id, name FROM {0} WHERE id NOT IN (SELECT {0} FROM {0}_look)", table_)))
      Store(id, name);
  });
}

void NameLooks::Store(std::int64_t id, const std::string& name) const {
  // Without this, a former name would stay occupied.
  lobby_.db.Run(Format("DELETE FROM {0}_look WHERE {0} = ?", table_), id);
  // Both looks can be equal; the second row is then ignored instead of breaking the key.
  for (const std::string& look : LooksOf(name))
    lobby_.db.Run(Format("INSERT OR IGNORE INTO {0}_look VALUES (?, ?)", table_), look, id);
}

std::vector<std::int64_t> NameLooks::Alike(const std::string& name, std::int64_t except) const {
  const auto [look, other] = LooksOf(name);
  return lobby_.db.Rows<std::int64_t>(  // without those who have been deleted
      Format("SELECT id FROM {0} WHERE id IN (SELECT {0} FROM {0}_look WHERE look IN (?, ?)) AND id <> ?", table_),
      look, other, except);
}

}  // namespace localserver
