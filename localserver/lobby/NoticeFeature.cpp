#include "localserver/World.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_ACTIVITY.h"

using namespace localserver;
using namespace PROTO_ACTIVITY;

namespace {

constexpr const char* kFile = "notices.tsv";

void Send(const Player& player) {
  constexpr std::int64_t kForGood = 4'000'000'000;
  TSM_NOTICE_LIST all;
  for (DataRow& row : ServerRows(player.lobby, kFile)) {
    TNOTICE notice{.begin_time = std::uint64_t(row.Day("from").value_or(0)),
                   .end_time = std::uint64_t(row.Day("until", "23:59:59").value_or(kForGood))};
    if (!Guard(row.place, [&] { Fill(notice, row); })) continue;
    if (!notice.notice_type) notice.notice_type = 1;  // on neither page nobody would find it
    if (!notice.background.empty() && notice.background.find("://") == std::string::npos)
      notice.background = PictureAddress(player, notice.background);
    all.notice_list.push_back(std::move(notice));
  }
  player.Send(std::move(all));
}

}  // namespace

// Notices and adverts: data/server/notices.tsv, with the members of the record as columns. Pictures without a host are
// files in data/server/web.
void NoticeFeature(Lobby& lobby) {
  lobby.OnEnter(Send);
  // Players who are online get a new notice without logging in again.
  OnServerFileChange(lobby, kFile, [&lobby] { lobby.ForAll(Send); });
}
