#pragma once

#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/NewVehicle.h"

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

class LogicState;
class VehicleLocalPlayer;
enum class EWatchViewMode : std::int32_t;  // scene/camera/CameraFallow.h
namespace GameUtil {
enum class ECANVAS_SORTING_LAYER : std::int32_t;  // core/util/SceneUtil.h
}

// Which class drives which type of vehicle; RegisterVehicles fills it.
struct VehicleClasses : RunDatas<VehicleClasses> {
  std::map<::EVehicleType, std::function<std::shared_ptr<VehicleBase>(const NewVehicle&)>> make;
};

// The world of one battle: its vehicles, clock and roots. A stage makes one when it is entered; the last one made is
// Manager(). What vehicles and weapons ask about it is in `Battlefield`.
class GameArenaManager final : public Battlefield {
public:
  GameArenaManager();
  ~GameArenaManager() override;
  static GameArenaManager* Manager();  // null before the first battle

  // ---- vehicles
  // Creates and adds a vehicle; its models are loaded later. Null if there is no such vehicle.
  Ref<VehicleBase> CreateRemoteVehicle(NewVehicle made);
  void RemoveVehicle(int VehicleID);
  std::vector<Ref<VehicleBase>> Blockhouses() const;  // the buildings to defend or to destroy

  // ---- quick phrases of the players, which are shown one after the other
  void PushVoice(PROTO_ARENA_LOGIC::TSM_VOICE Voice);
  std::optional<PROTO_ARENA_LOGIC::TSM_VOICE> PopVoice();  // the oldest

  // ---- roots of what a battle puts into the scene
  static Ref<engine::Node> CanvasRootGameObject();
  static Ref<engine::Node> LocalHudUIRootObj();
  static void InitRootGameObject();
  TFunctionCallback<bool> OnShowArenaCanvasCallback;
  static void ShowArenaCanvas(bool Show);  // everything over the battle; screens use BattleCover instead
  // Adds a root of widgets to the battle's canvas. Greater layers are drawn above.
  static void AddArenaCanvas(const Ref<engine::Node>& Root, GameUtil::ECANVAS_SORTING_LAYER Layer);

  // ---- frames. The stage calls them.
  void PreInitVehicleManager();   // the scene begins to load
  void PostInitVehicleManager();  // it is loaded
  void UpdateVehicleManager();
  void LateUpdateVehicleManager();
  void OnApplicationPause(bool Pause);
  void OnApplicationFocus(bool Focus);
  void DestroyVehicleManager();  // the stage is left

  // ---- clock, in seconds
  void OnArenaGameStart(float TimeToStartGame, float GameTime, float TotalGameTime);
  int GetTimeToStartGame() const;            // value of the countdown
  int GetGameTime() const;                   // remaining
  int GetGameTimeFromRuning() const;         // elapsed
  void SetRaceGameCountDown(int CountDown);  // time left for the other racers when the first one has finished
  bool IsStartRaceCountDown() const { return startRaceCountDown_; }
  bool IsGameEnd() const { return gameEnd_; }

  // ---- the end (ArenaEnd.cpp)
  // The player's vehicle shows the result for some seconds, before the battle can be left.
  enum class EndEffect : std::int32_t { Over = 11000, Won, Lost, MissionOver };  // rows of StdBattleEffect
  void ShowEnd(EndEffect effect, double seconds = 1);
  void OnArenaGameBattleReport(const PROTO_ARENA_LOGIC::TSM_BATTLE_REPORT& report);  // also of melees
  void OnArenaGameBattlePveRaceReport();
  void OnArenaGameEnd();  // leads back to the lobby

  // How spectators look at the battle. Those who fly freely see all vehicles.
  void SetWatchView(EWatchViewMode mode) const;

  void DescribeState(LogicState& state) const;  // of all that the battle computes

private:
  void UpdateVehicleTeamView(float time);
  void UpdateGameTime(float time);
  static void ReportFrameRate();

  std::vector<std::shared_ptr<VehicleBase>> removed_;  // until the next frame
  std::unique_ptr<VehicleLocalPlayer> localPlayer_;
  Ref<engine::Node> vehicleRoot_;
  bool isReport_ = false;  // the frame rate was reported, at half time
  float gameMaxTime_ = 0, totalGameTime_ = 0;
  float updateVehicleViewTime_ = 0;
  bool foundEnemyFlag_ = false;  // their side has seen the first enemy
  bool gameEnd_ = false, startRaceCountDown_ = false;
  double endDelay_ = 0;  // s that the result needs on the screen
  std::deque<PROTO_ARENA_LOGIC::TSM_VOICE> voices_;
};
