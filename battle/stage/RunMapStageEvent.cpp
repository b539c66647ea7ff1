/*
 * Lets the player drive alone on a map, with the client itself making the changes that a server's
 * messages would make. Enter picks a row of the map table and switches stage; when the scene is
 * ready, CreateLocalVehicle requests a vehicle, and its callback OnVehicleLoaded sets up the
 * offline lock step, places the vehicle and starts the game. Choices such as StdHCM and
 * StdVehicleID wait in the single instance between these steps. The console commands for death,
 * buffs and revival build protocol records and queue them for the normal message handling.
 */
#include "battle/stage/RunMapStageEvent.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/MoveSettings.h"
#include "battle/stage/Parade.h"
#include "battle/vehicle/ActorProperty.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/event/EventSubsystem.h"
#include "core/event/TimerSubsystem.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "engine/log.h"
#include "net/codec/NetProtocolManager.h"
#include "net/session/NetSession.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "rules/battle/FindProp.h"
#include "rules/battle/PlateHp.h"
#include "scene/SceneSubsystem.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "tables/rows_battle.h"
#include "tables/store.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>
#include <utility>

namespace {

constexpr int kFrameLength = 45;                   // ms
constexpr float kCountdown = 5, kGameTime = 3000;  // s
// 20000 is 20 metres a second, or 72 km/h. OnVehicleLoaded writes it over the speed limits in the
// vehicle's property table, which holds speeds times 1000.
constexpr float kTopSpeed = 20000;                 // mm per second, for all vehicles: this map is for fast drives

// Handles a record as if a battle server had sent it: at the same point of a frame, and visible to recordings.
template <class Record> void HandleServerRecord(Record record) {
  // The message is built at once and held by the closure, so the caller's temporary record needn't
  // live until the frame callback runs. The tap gets the message before the handlers do.
  GameManager::GetSubsystem<TimerSubsystem>()->RegisteFrame(
      {RunMapStageEvent::Ins(), [message = NetProtocolManager::MessageOf(std::move(record))] {
         NetTap::Ins().received(SocketType::Socket_Arena, message);
         EventSubsystem::InnerProcessMessage(message);
       }});
}

// Driven when the console named no vehicle and the player has none selected.
constexpr std::int64_t kWithoutLobby = 12001;  // StdVehicle

using Properties = std::vector<PROTO_ARENA_LOGIC::TProp>;

// What the player's upgrades and crew make of their vehicle.
Properties PropertiesOf(const AVehicle& vehicle) { return FightProps(SharesOf(vehicle.Setup())); }

// Without a lobby it doesn't matter.
int HitPoints(const std::optional<Properties>& properties) {
  if (properties)
    if (const auto found = FindProp(*properties, VehicleProp::HitPoints)) return *found;
  // Each call draws a new number, so a caller that needs the same value twice must keep it, as
  // OnVehicleLoaded does for maximum and current hit points.
  return FRandom::RangedRandom(LockStepSettings::Ins().random, 10000, 20000);
}

std::vector<PROTO_ARENA_LOGIC::TWEAPON_INFO> WeaponsOf(const AVehicle& vehicle, int hitPoints) {
  // The shares belong to the whole vehicle, so they are worked out once; the loop then derives
  // each weapon's own properties from them.
  const FightShares shares = SharesOf(vehicle.Setup());
  auto weapons = vehicle.MountedWeapons();
  for (auto& weapon : weapons) {
    // Slot 203 becomes index 3. This has to come first, because FightProps below looks up the
    // weapon by this index.
    weapon.index = weapon.slot % 100;  // shots name their weapon by it
    const Properties props = FightProps(shares, int(weapon.index));
    weapon.props.assign(props.begin(), props.end());
    weapon.HP = std::uint32_t(PlateHp(weapon, hitPoints));  // armour plates without any are hidden
  }
  return weapons;
}

std::vector<PROTO_ARENA_LOGIC::TPainting> OwnPaints(const AVehicle& vehicle) {
  std::vector<PROTO_ARENA_LOGIC::TPainting> paints;
  for (const std::uint32_t paint : vehicle.PaintIds) paints.push_back({.stdID = paint});
  return paints;
}

}  // namespace

RunMapStageEvent& RunMapStageEvent::Ins() { return engine::Module<RunMapStageEvent>(); }

void RunMapStageEvent::RegisteRunMapStageEvent() { Ins().Serve(StageSubsystem::RunMapStage()); }

// The handlers capture nothing and go through Ins(), so they act on the state at the time the
// command is typed. Those that need a vehicle do nothing while Vehicler is null.
void RunMapStageEvent::RegisterCommand() {
  auto* console = GameManager::GetSubsystem<ConsoleSubSystem>();
  console->RegisterCommand("RunMap", "MAP [VEHICLE]: drives on a map, by its scene's name, in any vehicle",
                           [](const std::string& words) {
                             // For "harbour 12005" the map is "harbour", and atoi skips the blank
                             // before 12005. Without a blank, end is npos: the vehicle stays as it
                             // was and substr returns the whole text.
                             const std::size_t end = words.find(' ');
                             if (end != words.npos) Ins().StdVehicleID = std::atoi(words.c_str() + end);
                             if (!Enter(words.substr(0, end))) engine::LogError("There is no map {0}", words);
                           });
  console->RegisterCommand("SyncLog", "logs where other players' vehicles are when they get their orders",
                           [](const std::string&) { MoveSettings::Ins().tracesOrders = true; });
  console->RegisterCommand(
      "Parade", "[paints]: puts one of every vehicle before the player's own, or copies of it in many paints",
      [](const std::string& what) {
        // Any argument other than "paints", including none, shows one of every vehicle.
        if (Ins().mVehicleManager && Ins().Vehicler)
          (what == "paints" ? ShowPaints : ShowParade)(*Ins().mVehicleManager, *Ins().Vehicler);
      });
  console->RegisterCommand(
      "Die", "[1]: destroys the player's vehicle; 1: its turret flies off", [](const std::string& flag) {
        // atoi returns 0 for an empty flag, so a plain "Die" sends status 0.
        if (const auto& vehicle = Ins().Vehicler)
          HandleServerRecord(PROTO_ARENA_LOGIC::TSM_DIE{.RemoteID = std::uint32_t(vehicle->GetVehicleID()),
                                                        .status = std::uint32_t(std::atoi(flag.c_str()))});
      });
  console->RegisterCommand(
      "Buff", "ID [SIDE]: a buff of StdScienceBuff for the player's vehicle, from its left (2) or right (3)",
      [](const std::string& words) {
        PROTO_ARENA_LOGIC::TBuffer buff{.BufferID = 1};
        // If SIDE is left out, the second extraction fails at the end of the text and HitParameter
        // keeps its default.
        std::istringstream(words) >> buff.StdBufferID >> buff.HitParameter;
        if (const auto& vehicle = Ins().Vehicler)
          HandleServerRecord(
              PROTO_ARENA_LOGIC::TSM_ADD_BUFFER{.RemoteID = std::uint32_t(vehicle->GetVehicleID()), .buffers = {buff}});
      });
  console->RegisterCommand("Relive", "[X Z HEADING]: brings it back to where the map begins, or to a place of the map",
                           [](const std::string& words) {
                             engine::Vec3 place = Ins().mBornPoint;
                             std::uint32_t heading = 0;
                             // Missing numbers leave their variables alone: with no arguments the
                             // place stays the spawn point, and "100" changes only x. The height
                             // can't be given and is always that of the spawn point.
                             std::istringstream(words) >> place.x >> place.z >> heading;
                             // The game turn is read here, when the command is given, not when the
                             // queued record is handled.
                             if (const auto& vehicle = Ins().Vehicler)
                               HandleServerRecord(PROTO_ARENA_LOGIC::TSM_RELIVE{
                                   .RemoteID = std::uint32_t(vehicle->GetVehicleID()),
                                   .x = place.x,
                                   .y = place.y,
                                   .z = place.z,
                                   .Angle = heading,
                                   .gameTurn = std::uint32_t(LockStepManager::Instance().GameTurn())});
                           });
}

bool RunMapStageEvent::Enter(std::string_view map) {
  const StdHelpClientMap* found = nullptr;
  for (const StdHelpClientMap& row : GetMetaDataMap<StdHelpClientMap>()) {
    const bool wanted = map.empty() || map == row.SceneName || map == std::to_string(row.protoID);
    // Among the matching rows the lowest protoID wins, whatever the order of the table. With an
    // empty name every row matches, so ids 7, 3 and 5 give map 3.
    if (wanted && (!found || row.protoID < found->protoID)) found = &row;
  }
  // Nothing has been changed up to here, so an unknown name leaves the current stage and
  // connection as they are.
  if (!found) return false;
  if (auto* net = GameManager::GetSubsystem<NetSubsystem>()) net->Disconnect(SocketType::Socket_Arena);
  SceneSubsystem::SetTargetLoadingScene(found->SceneName);
  StageSubsystem::EnterRunMapStage();
  // This points to the table's own row, not to a copy, so it is valid only as long as the table
  // is. CreateLocalVehicle reads it for the spawn point once the scene is ready.
  Ins().StdHCM = found;
  return true;
}

void RunMapStageEvent::ReportScene(const std::string& scene, std::string_view what) const {
  if (what != "Failed") Services::Ins().PointEvent("场景加载", scene);
}

// ---- what a battle server would do

void RunMapStageEvent::OnSceneReady() {
  // This only starts a timer and the music, so the vehicle is already being created while the
  // loading screen is still up.
  SimulateGameStart();
  CreateLocalVehicle();
}

void RunMapStageEvent::SimulateGameStart() {
  constexpr double kSettle = 2;  // s; until the last objects are loaded
  // The player may leave within these two seconds. Without the check of the stage, the timer would
  // then close the loading screen of wherever they went.
  TimerSubsystem::After(kSettle, [] {
    if (StageSubsystem::CurStateType() == StageType_RunMap) UIHelper::CloseLoadingUI();
  });
  PlayBGMMusic();
}

void RunMapStageEvent::CreateLocalVehicle() {
  ArenaMatch::Ins().BattleMode = BattleMode;  // the battle's screen reads it
  if (StdHCM) mBornPoint = {StdHCM->BornPoint_x, StdHCM->BornPoint_y, StdHCM->BornPoint_z};
  // Reading the id also clears it, so a vehicle named in the console lasts for one drive. The next
  // one goes back to the player's selection.
  const std::int64_t other = std::exchange(StdVehicleID, 0);
  // A vehicle from the console leaves this null, and everything below that belongs to the player's
  // own vehicle depends on it: properties, weapons and paints.
  const auto picked = other ? nullptr : SelectedVehicle::Ins().Get();
  // Cleared first, since otherwise a drive in another vehicle would keep the properties of the
  // previous one, and OnVehicleLoaded would take its hit points from them.
  mProperties.reset();
  if (picked) mProperties = PropertiesOf(*picked);
  // After "RunMap harbour 12005" this requests vehicle 12005 with PaintID, no properties and no
  // weapon list. VEHICLE_ID is raised before use, so the first vehicle gets 10001. Setup goes on
  // in OnVehicleLoaded.
  Vehicler = mVehicleManager->CreateRemoteVehicle({
      .VType = VType,
      .ArenaCamp = CampID,
      .VehicleID = ++VEHICLE_ID,
      .Name = GlobalDatas::Datas().Name,
      .StdVehicleID = picked  ? picked->Id()
                      : other ? other
                              : kWithoutLobby,
      .LocalPlayer = true,
      .VehicleProps = mProperties,
      .EquipInfos = picked ? std::optional(WeaponsOf(*picked, HitPoints(mProperties))) : std::nullopt,
      .PaintIDs = picked ? OwnPaints(*picked) : std::vector<PROTO_ARENA_LOGIC::TPainting>{{.stdID = PaintID}},
      .UsePaintStyle = !picked || picked->UsePaintStyle,
      .UsePaintTheme = !picked || picked->UsePaintTheme,
      .ResFinishedCallback = {this, &RunMapStageEvent::OnVehicleLoaded},
  });
}

void RunMapStageEvent::OnVehicleLoaded(Ref<VehicleBase> vehicle) {
  // Without a vehicle the lock step isn't prepared and the game doesn't start.
  if (!vehicle) return;
  MoveSettings::Ins().s_bUseTerrainPhysics = true;
  LockStepManager& engine = LockStepManager::Instance();
  // The player is alone, so a single join and a maximum of one make up the whole match. The report
  // that loading is over waits until the vehicle has its place, hit points and speed.
  engine.PlayOffline();
  engine.NewPlayerJoin();
  LockStepManager::SetMaxPlayerCount(1);
  engine.PrepareGame(0, LockStepManager::FirstLockStepTurnID, kFrameLength, 0);

  vehicle->ArenaCamp = CampID;
  const int hp = HitPoints(mProperties);
  vehicle->SetMaxHp(hp);
  vehicle->SetHp(hp);
  vehicle->SetLogicPosition(mBornPoint);
  vehicle->SetLogicAngle(0);  // spawn points have no heading
  vehicle->SetFireAngle(0);
  vehicle->SetInitFireAngle(0);
  vehicle->SynVheicleStateImmediate(0);
  // Setting MaxMoveSpeed also sets its half, here 10000. The limit while turning isn't derived
  // from it and needs its own write; the limit for reversing keeps the vehicle's value.
  if (ActorProperty* properties = vehicle->GetActorProperty())
    for (const ActPropDef speed : {ActPropDef::MaxMoveSpeed, ActPropDef::MaxMoveSpeedOnRot})
      properties->SetActorProperty(speed, kTopSpeed);

  engine.NewPlayerLoadOver();
  // The countdown takes 5 s, and the game time of 3000 s gives 50 minutes.
  mVehicleManager->OnArenaGameStart(kCountdown, kGameTime, -1);
}
