/*
 * Joins the table of pages with what science_page and science_use hold for a player. All builds
 * the list anew on each call, and Need and InUse search that list, so expiry is judged at the
 * moment of asking. A page that expires stays stored.
 */
#include "localserver/crew/SciencePages.h"

#include "base/Clock.h"
#include "rules/lobby/Errors.h"
#include "tables/ids.h"
#include "tables/store.h"

#include <algorithm>
#include <tuple>

namespace localserver::SciencePages {

bool Page::Lasts() const { return expire == 0 || expire > Clock::UnixTime(); }

PROTO_SCIENCE::TPAGE Page::Record() const {
  // page_num is the last two digits of the row's id: 203 gives 3.
  return {.page_idx = Id(),
          .vehicle_type = Kind(),
          .expire = std::uint64_t(expire),
          .name = name.empty() ? row->Name : name,
          .page_num = std::uint32_t(row->id % 100)};
}

std::vector<Page> All(const Player& player) {
  std::vector<Page> pages;
  for (const StdSciencePage& row : GetMetaDataMap<StdSciencePage>()) {
    const auto stored = player.db.Rows<std::int64_t, std::string>(
        "SELECT expire, name FROM science_page WHERE role = ? AND page = ?", player.role, row.id);
    if (stored.empty() && row.id != SciencePageKey(int(row.type), 1)) continue;
    Page& page = pages.emplace_back(Page{.row = &row});
    // An unstored first page keeps the defaults, and Record then falls back to the table's name.
    if (!stored.empty()) std::tie(page.expire, page.name) = stored.front();
  }
  return pages;
}

Page Need(const Player& player, std::uint32_t id) {
  const auto pages = All(player);
  const auto page = std::ranges::find(pages, id, &Page::Id);
  if (page == pages.end() || !page->Lasts()) throw Refused(eRoom_NotForSale);
  return *page;
}

// Replaces expiry and name together, so pass a complete page, as All or Need returns it, with only
// the wanted field changed.
void Set(const Player& player, const Page& page) {
  player.db.Run("INSERT OR REPLACE INTO science_page VALUES (?, ?, ?, ?)", player.role, page.Id(), page.expire,
                page.name);
}

void Use(const Player& player, const Page& page) {
  player.db.Run("INSERT OR REPLACE INTO science_use VALUES (?, ?, ?)", player.role, page.Kind(), page.Id());
}

std::uint32_t InUse(const Player& player, std::uint32_t kind) {
  const auto first = std::uint32_t(SciencePageKey(int(kind), 1));
  const auto used =
      player.db.First<std::uint32_t>("SELECT page FROM science_use WHERE role = ? AND kind = ?", player.role, kind);
  if (!used || *used == first) return first;
  const auto pages = All(player);
  const auto page = std::ranges::find(pages, *used, &Page::Id);
  // The stored choice isn't touched here, so renewing the page brings it back into use without
  // choosing it again.
  return page != pages.end() && page->Lasts() ? *used : first;
}

}  // namespace localserver::SciencePages
