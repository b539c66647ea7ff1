/*
 * Keeps the display rules of each rule set as rows of one table and answers questions about them.
 * CurrentMode picks the mode from the running stage and match, Of turns a mode into its row, and
 * the remaining methods refine that row with live data, such as the custom room or the kill goal.
 * The table is constant, so references to its rows stay valid.
 */
#include "battle/hud/HudModes.h"

#include "base/Format.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/GameArenaManager.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/ArenaMatch.h"
#include "ui/ScreenType.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

// Declarations are enough, since the table only needs the addresses of the screen types, not the
// classes themselves.
class ArenaBattleInfoUI;
class ArenaMeleeBattleInfoUI;
class ArenaPveBattleInfoUI;
class PVEInterminableBattleInfoUI;

namespace {

using enum EBattleMode;
constexpr const ScreenType* kInfo = &kScreenType<ArenaBattleInfoUI>;
constexpr const ScreenType* kPve = &kScreenType<ArenaPveBattleInfoUI>;
constexpr const ScreenType* kMelee = &kScreenType<ArenaMeleeBattleInfoUI>;
constexpr const ScreenType* kEndless = &kScreenType<PVEInterminableBattleInfoUI>;

// Read from the match at each call, because the constant rows can't know what kind of room is
// being played.
bool IsCustomRoom() { return ArenaMatch::Ins().MatchMode == EMatchMode::EMatchModeCustom; }

// `watch`: players become spectators when they are destroyed. In convoy and defence missions they do when they have no
// respawns left (`ArenaWatch`).
constexpr HudMode kModes[] = {
    // clang-format off
    // rule set                  texts                          chat                    map    Tab      clock  death  watch  enemies               tasks
    {EBattleModeNormal,          "EBattleModeNormal",           HudMode::kChat,         true,  kInfo,   true,  true,  false, HudMode::kSeen,       true},
    {EBattleModeCenterFlag,      "EBattleModeCenterFlag",       HudMode::kChat,         true,  kInfo,   true,  true,  false, HudMode::kSeen,       true},
    {EBattleModeKillCount,       "EBattleModeKillCount",        HudMode::kChat,         true,  kInfo,   true,  true,  false, HudMode::kSeen,       true},
    {EBattleModeMultiFlag,       "EBattleModeMultiFlag",        HudMode::kChat,         true,  kInfo,   true,  true,  true,  HudMode::kSeen,       true},
    {EBattleModeTestDrive,       "EBattleModeTestDrive",        HudMode::kNoButton,     true,  kInfo,   false, false, false, HudMode::kSeen,       false},
    {EBattleModePVEEscort,       "EBattleModePVEEscort",        HudMode::kChat,         true,  kPve,    true,  false, false, HudMode::kBuildings,  false},
    {EBattleModePVEDefendAthena, "EBattleModePVEDefendAthena",  HudMode::kChat,         true,  kPve,    true,  false, false, HudMode::kBuildings,  false},
    {EBattleModeRacingRazi,      "EBattleModeRacingRazi",       HudMode::kNoChat,       false, nullptr, false, false, false, HudMode::kAll,        false},
    {EBattleModeNormalScuffle,   "EBattleModeNormalScuffle",    HudMode::kOthersOpenIt, true,  kMelee,  true,  false, false, HudMode::kAimed,      true},
    {EBattleModeClimbingTower,   "EBattleModeClimbingTower",    HudMode::kNoChat,       true,  nullptr, false, false, false, HudMode::kAll,        false},
    {EBattleModePVPDefendAthena, "EBattleModePVPDefendAthena",  HudMode::kChat,         true,  kInfo,   true,  false, false, HudMode::kSeen,       true},
    {EBattleModeArmyBattle,      "EBattleModeArmyBattle",       HudMode::kChat,         true,  kInfo,   true,  false, false, HudMode::kSeen,       true},
    {EBattleModeArmyBattleGame,  "EBattleModeArmyBattleGame",   HudMode::kChat,         true,  kInfo,   true,  false, false, HudMode::kSeen,       true},
    {EBattleModeArmyBoss,        "EBattleModeArmyBoss",         HudMode::kChat,         true,  kInfo,   true,  false, false, HudMode::kSeen,       true},
    {EBattleModeInfinite,        "EBattleModeInfinite",         HudMode::kChat,         true,  kEndless, true, false, true,  HudMode::kSeen,       true},
    {EBattleModeRunMap,          "EBattleModeNormal",           HudMode::kNoButton,     true,  nullptr, false, true,  false, HudMode::kSeen,       false},
    {EBattleModeGuide,           "EBattleModeNormal",           HudMode::kNoChat,       false, nullptr, false, false, false, HudMode::kSeen,       false},
    // clang-format on
};

}  // namespace

// A mode without a row gets the first one, EBattleModeNormal, so callers never have to test for a
// missing row. That row must therefore stay first.
const HudMode& HudMode::Of(EBattleMode mode) {
  const auto* found = std::ranges::find(kModes, mode, &HudMode::mode);
  return found == std::end(kModes) ? kModes[0] : *found;
}
// The order matters: a free drive wins over the tutorial, and both win over the battle mode of the
// match, which is asked last. Passing that one through Of means that an unlisted mode comes back
// as EBattleModeNormal, so the result has a row in each case.
EBattleMode HudMode::CurrentMode() {
  return GameArenaManager::IsRunMapMode() ? EBattleModeRunMap
         : StageSubsystem::IsGuideStage() ? EBattleModeGuide
                                          : Of(ArenaMatch::Ins().BattleMode).mode;
}
// The row alone isn't enough: EBattleModeMultiFlag has `watches` set, yet gives false in a custom
// room.
bool HudMode::WatchesAfterDeath() const { return watches && !IsCustomRoom(); }
std::string HudMode::HowToWin() const {
  // The fraction is cut off, so a goal below 1 counts as none and the general text is used.
  const int kills = int(ArenaRoster::Ins().WinScroe);
  // Compares the mode and not the name. Free drives and the tutorial borrow the name
  // EBattleModeNormal, but never show a kill goal: they get ID_EBattleModeNormalDesc.
  if (kills > 0 && (mode == EBattleModeNormal || mode == EBattleModeArmyBattle))
    return Format(L("ID_BattleKillGoal"), kills);
  // In a custom room EBattleModeMultiFlag gives ID_EBattleModeMultiFlagRoomDesc, elsewhere
  // ID_EBattleModeMultiFlagDesc. Both texts must exist in the language tables under these exact
  // keys.
  return L("ID_" + std::string(name) + (mode == EBattleModeMultiFlag && IsCustomRoom() ? "RoomDesc" : "Desc"));
}
