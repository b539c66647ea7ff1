#include "localserver/World.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_ACTIVITY.h"

using namespace localserver;
using namespace PROTO_ACTIVITY;

namespace {

constexpr const char* kFile = "notices.tsv";

bool IsFile(const std::string& picture) { return !picture.empty() && picture.find("://") == picture.npos; }

// Those whose picture is missing would be empty windows: they are logged, and left out until it is there.
std::vector<DataRow> Notices(const Lobby& lobby) {
  std::vector<DataRow> rows = ServerRows(lobby, kFile);
  std::erase_if(rows, [&](const DataRow& row) {
    const std::string picture = row.Text("background");
    const bool isMissing = IsFile(picture) && !ChangeOfPage(lobby, picture);
    if (isMissing) row.Report("background", "is no file in data/server/web");
    return isMissing;
  });
  return rows;
}

void Send(const Player& player) {
  constexpr std::int64_t kForGood = 4'000'000'000;
  TSM_NOTICE_LIST all;
  for (DataRow& row : Notices(player.lobby)) {
    TNOTICE notice{.begin_time = std::uint64_t(row.Day("from").value_or(0)),
                   .end_time = std::uint64_t(row.Day("until", "23:59:59").value_or(kForGood))};
    if (!Guard(row.place, [&] { Fill(notice, row); })) continue;
    if (!notice.notice_type) notice.notice_type = 1;  // on neither page nobody would find it
    if (IsFile(notice.background)) notice.background = PictureAddress(player, notice.background);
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
  OnServerFileChange(lobby, kFile, [&lobby] {
    Notices(lobby);  // logs what is wrong even if nobody is online
    lobby.ForAll(Send);
  });
  Guard(kFile, [&lobby] { Notices(lobby); });
}
