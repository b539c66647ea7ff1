#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "protocol/PROTO_RANK.h"
#include "tables/row_names.h"

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

// The places of a leaderboard, as far as they were requested.
struct RankBoard {
  struct Entry {
    std::string who;  // a player, or a guild
    std::uint32_t score = 0, place = 0;
  };
  std::vector<Entry> Entries() const;  // from the first place on, without gaps except where somebody has moved
  std::uint32_t Known() const;         // the last place of these
  static std::vector<Entry> Read(const std::vector<PROTO_RANK::TRANK_PLAYER>& players);
  std::uint32_t ownPlace = 0, ownScore = 0;  // 0: the player, or their guild, isn't in it

  std::map<std::uint32_t, Entry> places;  // `who` is empty if the player has moved to another place
  double answered = 0;                    // Clock::Now(); 0: nothing has arrived yet
  bool outdated = false;                  // until the next answer
  std::uint32_t renewed = 0;              // the first of the places that are on their way again; 0: none
};

// All leaderboards that the server keeps, by their rows in StdRank. That of the races has one for each course.
//
//   Listen(RankBoards::Ins().changed, &Mine::OnBoard);  // void OnBoard(std::uint32_t board)
//   RankBoards::Ins().Show(BoardId::Melee);
//
// RankListUILogic is a list of one.
class RankBoards : public LoginDatas<RankBoards> {
  using Key = std::pair<std::uint32_t, std::uint32_t>;  // board and course

public:
  static constexpr std::uint32_t kPage = 20;  // places per request
  static bool IsOfGuilds(std::uint32_t board);
  static bool IsOfLadder(std::uint32_t board) {
    return board == BoardId::Ladder || board == BoardId::TeamLadder || board == BoardId::SingleLadder;
  }

  const RankBoard& Of(std::uint32_t board, std::uint32_t course = 0) { return boards_[{board, course}]; }
  // Requests the first places, unless they have just arrived.
  void Show(std::uint32_t board, std::uint32_t page = kPage, std::uint32_t course = 0);
  // Requests them again, as many as there are, since they may have changed.
  void ShowAnew(std::uint32_t board, std::uint32_t course = 0);
  void Expire();  // `Show` requests every board again, such as in a new week or month
  // Requests the following places; false if there are no more.
  bool More(std::uint32_t board, std::uint32_t page = kPage, std::uint32_t course = 0);
  // That of the event in which guilds collect, or did last; 0: there is none.
  static std::uint32_t OfCollection();
  void SetOwnScore(std::uint32_t board, std::uint32_t score);  // received in another message
  // The boards of events have their own requests, and their answers are passed to `Take` below.
  using Question = std::function<void(std::uint32_t from, std::uint32_t to)>;  // places, both included
  void AskBy(std::uint32_t board, Question ask) { questions_[board] = std::move(ask); }
  // The event's page has closed. Its board may be an ordinary one, which other screens show with all its places.
  void AskAsUsual(std::uint32_t board) {
    if (questions_.erase(board)) boards_[{board, 0}].outdated = true;
  }
  Callback<void(std::uint32_t board)> changed;

  void Take(const PROTO_RANK::TSM_RANK_RESULT& message);
  void Take(const PROTO_ARMY_FRAME::TSM_ARMY_BATTLE_RANK& message);
  void Take(const PROTO_ARMY_FRAME::TSM_RANK_RESULT& guilds);
  void Take(std::uint32_t board, std::uint32_t ownPlace, std::uint32_t ownScore,
            std::vector<RankBoard::Entry> entries) {
    Take(Key(board, 0), ownPlace, ownScore, std::move(entries));
  }

private:
  void Take(Key key, std::uint32_t ownPlace, std::uint32_t ownScore, std::vector<RankBoard::Entry> entries);
  void AskForPlaces(std::uint32_t board, std::uint32_t course, std::uint32_t from, std::uint32_t to) const;
  std::map<Key, RankBoard> boards_;
  std::map<std::uint32_t, Question> questions_;
};
