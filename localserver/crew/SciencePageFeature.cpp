/*
 * Sells, selects and renames skill pages. Each handler first checks that the player may use
 * skills, then takes the page through SciencePages, stores the change and sends it back. A single
 * page goes out through SendPage, the choice for all four vehicle types through SendPagesInUse.
 * The refusals raised here come before the payment and before anything is stored.
 */
#include "base/Clock.h"
#include "localserver/crew/SciencePages.h"
#include "localserver/lobby/Names.h"
#include "rules/lobby/Errors.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_SCIENCE;

namespace {

using SciencePages::Page;

void SendPage(const Player& player, const Page& page) {
  TSM_SCIENCE_PAGE_UPDATE update;
  update.page.Make() = page.Record();
  player.Send(std::move(update));
}

void SendPagesInUse(const Player& player) {
  TSM_SCIENCE_PAGE_SET_UPDATE update;
  SciencePages::WriteInUse(player, update);
  player.Send(std::move(update));
}

void BuyPage(Player& player, const TCM_SCIENCE_PAGE_UNLOCK& request) {
  player.Need(FunctionType::Skill);
  const auto* row = GetMetaData<StdSciencePage>(request.page_idx);
  if (!row || row->type != std::int64_t(request.vehicle_type)) throw Refused(eRoom_NotForSale);
  const auto pages = SciencePages::All(player);
  const auto before = std::ranges::find(pages, request.page_idx, &Page::Id);
  // The first page of a type has expire 0 even when nothing is stored for it, so it counts as
  // lasting and can't be bought.
  if (before != pages.end() && before->Lasts()) throw Refused(eRoom_NotForSale);
  player.Pay({MoneyItem(std::uint32_t(row->currencyType)), row->price});
  // A renewal starts from the old page, so the name that the player gave it survives.
  Page page = before == pages.end() ? Page{.row = row} : *before;
  // Time is in days and runs from now: with 7, the page ends 7 * kDay after the purchase. With 0
  // it lasts for good.
  page.expire = row->Time > 0 ? Clock::UnixTime() + row->Time * Clock::kDay : 0;
  SciencePages::Set(player, page);
  SendPage(player, page);
  if (before != pages.end()) SendPagesInUse(player);  // if it was in use when it ran out, it is again
}

void UsePage(Player& player, const TCM_SCIENCE_PAGE_SET& request) {
  player.Need(FunctionType::Skill);
  const Page page = SciencePages::Need(player, request.page_idx);
  if (page.Kind() != request.vehicle_type) throw Refused(eRoom_NotForSale);
  SciencePages::Use(player, page);
  SendPagesInUse(player);
}

void NamePage(Player& player, const TCM_SCIENCE_PAGE_RENAME& request) {
  player.Need(FunctionType::Skill);
  Page page = SciencePages::Need(player, request.page_idx);
  page.name = CheckName(request.name);
  SciencePages::Set(player, page);
  SendPage(player, page);
}

}  // namespace

// Buying, choosing and naming the pages for skills. ScienceFeature.cpp has their tables.
void SciencePageFeature(Lobby& lobby) {
  lobby.On(BuyPage);
  lobby.On(UsePage);
  lobby.On(NamePage);
}
