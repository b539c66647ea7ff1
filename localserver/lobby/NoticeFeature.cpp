#include "localserver/World.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_ACTIVITY.h"

using namespace localserver;
using namespace PROTO_ACTIVITY;

namespace {

constexpr const char* kFile = "notices.tsv";

void Send(const Player& player) {
  TSM_NOTICE_LIST all{.notice_list = ServerRecords<TNOTICE>(player.lobby, kFile)};
  for (TNOTICE& notice : all.notice_list) {
    if (!notice.end_time) notice.end_time = 4'000'000'000;  // for good
    if (!notice.background.empty() && notice.background.find("://") == std::string::npos)
      notice.background = player.lobby.WebAddress(player.role) + "/" + notice.background;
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
    for (const Player& player : lobby.Online()) Send(player);
  });
}
