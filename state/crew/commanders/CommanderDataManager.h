#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_COMMANDER.h"
#include "rules/crew/CommanderRules.h"

#include <optional>
#include <string>
#include <vector>

struct StdCommander;
struct StdSynthesis;

// A commander: the server's record, or the initial values, and their row.
struct CommanderData {
  explicit CommanderData(const StdCommander& row);  // the player hasn't got them

  PROTO_COMMANDER::TCommander ServerCommander;
  const StdCommander* protoCommander;
  bool isHave = false;
  bool useFlag = false;     // they are the chief
  bool IsAideFlag = false;  // they are a second

  std::uint32_t CommanderStdID() const { return ServerCommander.stdID; }
  int CurLevel() const;  // at most what the tables have, like the rank
  int CurRank() const;
  std::string CommanderName() const;
  std::string CommanderDes() const;
  std::string GetMilitaryRankNameByrank(int rank) const;
  std::string MilitaryRankName() const { return GetMilitaryRankNameByrank(CurRank()); }
  bool IsMaxLevel() const;
  bool IsMaxRank() const;
  float LevelShare() const;  // of the way to their next level; 1 at the highest
  std::vector<CommanderRules::UnlockSkillstruct> GetSkillList() const;
  std::string RankBrings(int rank) const;     // "Steady hands, strategy points +2"; empty: nothing
  bool bCommanderISStageup() const;           // the player has what their promotion takes
  const StdSynthesis* SynthesisInfo() const;  // how they are recruited; null: not with letters
  bool CanRecruit() const;                    // the player hasn't got them, but enough letters

  CommanderData Learned(std::int64_t exp) const;  // the commander with this much more experience
  CommanderData Promoted() const;                 // the commander with the next rank, if there is one
};

// The player's commanders. Only the server's messages change them (CommanderMessages.cpp).
struct CommanderDataManager : LoginDatas<CommanderDataManager> {
  void BeginLogin() { mOwned.clear(); }
  void UpdateCommander(const PROTO_COMMANDER::TCommander& commander);  // also a new one
  void UpdateCommanderSet(std::uint32_t chief, std::vector<std::uint32_t> seconds);

  bool GetIsHave(std::int32_t id) const;
  std::optional<CommanderData> GetCommander(std::uint32_t id) const;  // also one that they haven't got
  std::optional<CommanderData> Chief() const { return GetCommander(SetCurCommanderID); }
  std::optional<CommanderData> Second() const {  // the first of them
    return GetCommander(SetCurCommanderIDSecend.empty() ? 0 : SetCurCommanderIDSecend.front());
  }
  std::vector<PROTO_COMMANDER::TCommander> Serving() const;  // the chief and the seconds, with their `status`
  // All of them: active ones, then the player's others, then the rest.
  std::vector<CommanderData> ListstdCommander() const;
  bool GetCommandersCanRankup() const;
  // How many kinds of red dots their screen has: for promotions, recruits and strategy skills. 0 while it is locked.
  int CountWaiting() const;

  std::uint32_t SetCurCommanderID = 0;                 // the chief
  std::vector<std::uint32_t> SetCurCommanderIDSecend;  // other servers may allow several

private:
  std::vector<PROTO_COMMANDER::TCommander> mOwned;
};

// Events for screens. The store is up to date by then.
struct CommanderEvents : RunDatas<CommanderEvents> {
  VoidFunctionCallback OnCommandersChanged;
  // A promotion: the commander as they were before, and whether it has succeeded.
  Callback<void(CommanderData before, bool success)> OnRankUp;
};
