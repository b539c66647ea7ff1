// The console command "Where": prints what the player sees, for scripts and for tests with several games.
#include "base/Format.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/BattleReportDataManager.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/app/GameManager.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/ArenaMatch.h"
#include "core/state/GlobalDatas.h"
#include "engine/log.h"
#include "engine/render/camera.h"
#include "lobby/stage/ComingBack.h"
#include "rules/battle/BattleRewards.h"
#include "ui/UISubsystem.h"
#include "widgets/UIHelper.h"

#include <cmath>
#include <utility>

namespace {

// Scores 4 and 7 give "4:7". An empty roster gives "-", so that a script still finds a word in
// this place.
std::string Scores() {
  std::string all;
  for (const GameScroe& score : ArenaRoster::Ins().Scroes) all += Format("{0}{1}", all.empty() ? "" : ":", score.Scroe);
  return all.empty() ? "-" : all;
}

std::string Place(const VehicleBase& vehicle) {
  // Only x and z are printed, rounded to whole numbers, so a vehicle at x 117.6 and z 140.2 stands
  // "at 118 140".
  const engine::Vec3 at = vehicle.Logic().position;
  return Format("{0} at {1} {2} hp {3}", vehicle.GetVehicleID(), std::lround(at.x), std::lround(at.z), vehicle.GetHP());
}

// "battle 1700000000-3 turn 1200 score 4:7 fights vehicle 2 at 118 140 hp 950 camera 13, others 1 at 80 95 hp 0, …"
// The camera's distance is in metres.
std::string InBattle() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (StageSubsystem::CurStateType() != StageType_Arena || !arena) return "no battle";
  // The end is asked first, so a finished battle is "over" even if the arena still counts as
  // ready.
  std::string text = Format("battle {0} turn {1} score {2} {3}", ArenaMatch::Ins().LastBattleId,
                            LockStepManager::Instance().GameTurn(), Scores(),
                            arena->IsGameEnd()     ? "over"
                            : arena->IsGameReady() ? "fights"
                                                   : "begins");
  const bool watches = GlobalDatas::Datas().IsLookBattle;
  // A guest has no vehicle of their own. The reference then stays empty, which leaves out the
  // camera and lists every vehicle among the others. It can also be empty for a player without a
  // local vehicle; then neither "guest" nor "vehicle" is printed.
  const Ref<VehicleBase> own = watches ? Ref<VehicleBase>() : arena->GetLocalVehicle();
  text += watches ? " guest" : own ? " vehicle " + Place(*own) : "";
  // The distance runs from the camera to the point it aims at on the own vehicle, so both have to
  // exist.
  if (const auto eye = GameActor::GetCachedCamera(); own && eye)
    text += Format(" camera {0}", std::lround(Distance(eye->Node().Position(), own->GetCameraTargetPosition(false))));
  // The first exchange hands out ", others " and leaves ", " for all following vehicles. With no
  // other vehicle the word "others" doesn't appear.
  const char* before = ", others ";
  for (const auto& [id, vehicle] : arena->GetAllVehicles())
    if (vehicle.get() != own.get()) text += std::exchange(before, ", ") + Place(*vehicle);
  return text;
}

// "result 1700000000-3 score 4:7 silver 870": the result that the player hasn't closed yet.
std::string Result() {
  const BattleReportDataManager& reports = BattleReportDataManager::Ins();
  // A report without arena data belongs to a mission and has neither a battle id nor a score to
  // print.
  if (!reports.IsHaveReportData()) return "no result";
  if (!reports.ArenaReportData) return "result of a mission";
  std::string score;
  for (const std::uint32_t one : reports.ArenaReportData->battleScore)
    score += Format("{0}{1}", score.empty() ? "" : ":", one);
  // The player's own entry can be missing, and then 0 is printed as the silver.
  const auto* own = reports.MySelfReprot();
  return Format("result {0} score {1} silver {2}", reports.ArenaReportData->battleID, score,
                own ? TotalOf(*own->gold) : 0);
}

}  // namespace

// Registers nothing if there is no console.
void ComingBack::RegisterCommand() {
  auto* console = GameManager::GetSubsystem<ConsoleSubSystem>();
  if (!console) return;
  console->RegisterCommand("Where", "tells where the player is, in a few words", [](const std::string&) {
    // Indexed by the value of Now(), so the words must follow the order of that enum. A further
    // phase needs a word here, or the index runs past the array.
    constexpr const char* kPhases[] = {"up", "trying", "asking", "removed"};
    // Loading takes precedence over the top screen, and a screen without a game object counts as
    // "none".
    const Ref<UIBase> top = UISubsystem::GetTopUI();
    engine::LogMessage("Where: lines {0}, screen {1}, {2}, {3}", kPhases[int(Ins().Now())],
                       UIHelper::IsLoading()         ? "loading"
                       : top && top->GetGameObject() ? top->GetGameObject()->name
                                                     : "none",
                       Result(), InBattle());
  });
}
