/*
 * Writes advertising events to the journal under the ids that the tables give them. The public
 * functions look up a key with EventID and pass the result to Send, which drops an event without
 * an id. UserMilitaryrankEvent turns ranks into such keys first.
 */
#include "platform/journal/MarketEvents.h"

#include "base/Format.h"
#include "platform/journal/Journal.h"
#include "tables/rows_general.h"
#include "tables/store.h"

#include <algorithm>
#include <set>

namespace MarketEvent {
namespace {

constexpr const char* kOpenChannels = "Firebase, Facebook, AppsFlyer";

// Events that occur before the tables are loaded.
constexpr std::pair<std::string_view, const char*> kEarly[] = {{"CDN下载完成", "market_cdn_download"},
                                                               {"CDN下载请求", "market_cdn_request"},
                                                               {"CDN下载失败", "market_cdn_failure"}};

std::string EventID(std::string_view key) {
  const auto& rows = GetMetaDataMap<StdMarketEvent>();
  for (const StdMarketEvent& row : rows)
    if (row.key == key) return std::string(row.EventId);
  // A loaded table is final: a key without a row has no id. The early names serve only while the
  // table is empty.
  if (!rows.empty()) return {};
  const auto* early = std::ranges::find(kEarly, key, [](const auto& event) { return event.first; });
  return early == std::end(kEarly) ? "" : early->second;
}

void Send(std::string_view operation, const std::string& id, Journal::Values more) {
  if (id.empty()) return;
  // Put in front, so that channels and event precede the details in the line of JSON.
  more.insert(more.begin(), {{"channels", kOpenChannels}, {"event", id}});
  Journal::Write("MarketSDK", operation, more);
}

}  // namespace

void SendOpenChannelMarketEvent(std::string_view key) { Send("SendEvent", EventID(key), {}); }

void SendOpenChannelMarketRechargeEvent(std::string_view key, float amount, const std::string& priceType,
                                        const std::string& rechargeID, std::uint32_t insideID,
                                        const std::string& orderID) {
  const std::string id = EventID(key);
  // A purchase is never dropped for lack of a row, since its key then serves as the id; only an
  // empty key is.
  Send("SendRechargeEvent", id.empty() ? std::string(key) : id,
       {{"amount", Format("{0}", amount)},
        {"priceType", priceType},
        {"rechargeID", rechargeID},
        {"insideID", std::to_string(insideID)},
        {"orderID", orderID}});
}

void UserMilitaryrankEvent(std::uint32_t first, std::uint32_t last) {
  std::set<std::uint32_t> reported;  // other tables may list a rank twice
  // Both ends count: from 3 to 5, the listed ones among "3级", "4级" and "5级" are sent. If first is
  // above last, nothing is.
  for (const StdMarketEventPointLevel& row : GetMetaDataMap<StdMarketEventPointLevel>())
    if (const auto rank = std::uint32_t(row.level); rank >= first && rank <= last && reported.insert(rank).second)
      SendOpenChannelMarketEvent(Format("{0}级", rank));
}

}  // namespace MarketEvent
