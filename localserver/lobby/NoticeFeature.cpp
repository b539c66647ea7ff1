#include "localserver/lobby/ServerData.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_ACTIVITY.h"

using namespace localserver;
using namespace PROTO_ACTIVITY;

// Notices and adverts: data/server/notices.tsv, with the members of the record as columns. Pictures without a host lie in
// data/server/web.
void NoticeFeature(Lobby& lobby) {
  lobby.OnEnter([](Player& player) {
    TSM_NOTICE_LIST all{.notice_list = ServerRecords<TNOTICE>(player.lobby, "notices.tsv")};
    for (TNOTICE& notice : all.notice_list) {
      if (!notice.end_time) notice.end_time = 4'000'000'000;  // for good
      if (!notice.background.empty() && notice.background.find("://") == std::string::npos)
        notice.background = player.lobby.WebAddress(player.role) + "/" + notice.background;
    }
    player.Send(std::move(all));
  });
}
