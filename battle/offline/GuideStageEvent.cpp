/*
 * Runs the tutorial stage from loading to the login screen or lobby, and makes the messages that a
 * battle server would send. Once the scene is ready, the wrecks, the player's vehicle and the HUD
 * screens load, and PreLoadCallback counts them; the last one starts the opening video, whose end
 * creates GuideSkipUI and sets the script's first step. OnUpdate drives both each frame, until a
 * guide end message leads through the closing video, or past it, to ToLogin. Players from the
 * lobby, known by their Uid, do without the CDN work and go back there.
 */
#include "battle/offline/GuideStageEvent.h"

#include "battle/weapons/bullets/BattleBulletBase.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/event/EventSubsystem.h"
#include "core/event/TimerSubsystem.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/setting/GameQuality.h"
#include "core/setting/GameSetting.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "net/codec/NetProtocolManager.h"
#include "net/session/NetSession.h"
#include "net/session/NetSubsystem.h"
#include "platform/SDKChannelManager.h"
#include "platform/updates/CDNManager.h"
#include "platform/updates/LauncherManager.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "resources/ResourceSubsystem.h"
#include "scene/EnvorimentSetter.h"
#include "scene/SceneSubsystem.h"
#include "ui/UISubsystem.h"
#include "widgets/UIHelper.h"

class ArenaBattleUI;

using namespace PROTO_ARENA_LOGIC;

namespace {

// Created and deleted once during the loading screen, so that the battle doesn't stutter when it loads them.
constexpr const char* kScreens[] = {"CanvasArenaUI",      "CanvasGuideFrame",       "CanvasVehicleInfo",
                                    "CanvasJoystick",     "CanvasJoystick1",        "CanvasMipmap",
                                    "CanvasVehicleState", "CanvasVehicleBattleInfo"};
// 8 screens and 1 vehicle make 9 calls of PreLoadCallback; a screen added to kScreens is counted
// automatically.
constexpr int kPreloads = int(std::size(kScreens)) + 1;  // and the player's vehicle

void Point(std::string_view point) { Services::Ins().PointEvent(point, ""); }

// What a map has for other battles, and new players needn't see.
void HideDistractions() {
  for (const Ref<engine::Node>& one :
       {EnvorimentSetter::GetLevelRoadLine(), EnvorimentSetter::GetLevelRoadLineParticles(),
        EnvorimentSetter::GetLevelCloud()})
    if (one) one->SetActive(false);
}

// Players who repeat the tutorial come from the lobby, and return there.
bool IsFromLobby() { return !GlobalDatas::Datas().Uid.empty(); }

}  // namespace

GuideStageEvent& GuideStageEvent::Ins() { return engine::Module<GuideStageEvent>(); }
void GuideStageEvent::RegisteGuideStageEvent() { Ins().Serve(StageSubsystem::GuideStage()); }
void GuideStageEvent::RegisterCommand() {
  GameManager::GetSubsystem<ConsoleSubSystem>()->RegisterCommand(
      "Tutorial", "the battle in which new players learn to drive and shoot",
      [](const std::string&) { StageSubsystem::EnterGuideStage(); });
}

// ---- start

std::string GuideStageEvent::Map() const { return std::string(SceneSubsystem::GuideSceneName); }

void GuideStageEvent::OnEnter() {
  if (auto* net = GameManager::GetSubsystem<NetSubsystem>()) net->Disconnect(SocketType::Socket_Arena);
  RegisteStageEvent(MsgType_Arean_Guide, MsgCmd_Arean_BulletDestory, [this](const MessageObject& Msg) {
    // guideManage_ exists from OnSceneReady to OnLeave; bullets that end outside that time are
    // ignored.
    if (const auto bullet = Msg.Rec<BulletEnd>(); bullet && guideManage_) guideManage_->OnBulletDestory(*bullet);
  });
  RegisteStageEvent(MsgType_Arean_Guide, MsgCmd_Arean_Step_Update, [](const MessageObject& Msg) {
    // A step of 7 is reported as 70, and a message without a number as 0.
    Point(std::to_string(Msg.Obj.Int().value_or(0) * 10));  // analytics: how far players come
  });
  RegisteStageEvent(MsgType_Arean_Guide, MsgCmd_Aeran_Guide_End, {this, &GuideStageEvent::OnAeranGuideEnd});
  RegisteStageEvent(MsgType_Arean_Guide, MsgCmd_Aeran_Guide_NetSession_Disconnect,
                    [this](const MessageObject&) { OnAeranGuideNetSessionDisconnect(); });
  // The stage object is a module and serves every run, so the flags of the last one must go: with
  // ending_ still true, the next end message would be ignored. slow_ stays, since LowerQuality
  // reads it after the tutorial.
  inited_ = ending_ = sceneFirst_ = false;
}

// From the lobby, everything is loaded already. An update would replace files that the game is using, and without an
// answer of the launcher service the player couldn't return.
void GuideStageEvent::OnLoadingScene() {
  if (IsFromLobby()) return BattleStage::OnLoadingScene();
  Point("CDN初始化");
  CDNManager::Ins().Init({this, &GuideStageEvent::EnterGuideLogic}, {}, false);
}
void GuideStageEvent::ReportScene(const std::string&, std::string_view what) const {
  if (what != "Failed") Point(what == "Start" ? "战场引导load开始" : "战场引导load结束");
}
void GuideStageEvent::OnSceneLoaded() {
  if (IsFromLobby()) return EnterGuideLogic();
  CDNManager::Ins().SceneLoadFinished();
  // Set after SceneLoadFinished, so a callback made within that call still finds it false.
  sceneFirst_ = true;
}
void GuideStageEvent::OnSceneFailed() {
  if (IsFromLobby()) return BattleStage::OnSceneFailed();
  StageSubsystem::EnterLoginStage(false);
}

// Called when scene, tables and texts are loaded.
void GuideStageEvent::EnterGuideLogic() {
  Point("预加载引导资源");
  if (sceneFirst_) UIHelper::ShowLoadingUI();  // its texts weren't loaded before
  PrepareScene();
}

void GuideStageEvent::OnSceneReady() {
  ArenaMatch::Ins().BattleMode = EBattleMode::EBattleModeNormal;
  guideManage_ = std::make_unique<ArenaGuideManage>(*mVehicleManager);
  GameArenaManager::ShowArenaCanvas(false);
  PreLoadArenaUI();  // first, since it counts what the vehicles report
  GuideVehicles& vehicles = guideManage_->Vehicles;
  // Wrecks first, then the player's vehicle, then one PreLoadCallback for both. InitVehicle calls
  // back even if its vehicle can't be created, so that the loading screen doesn't wait for it
  // forever.
  vehicles.CreateDamagedEffect();
  vehicles.CreateBurnVehicle({*this, [this, &vehicles] {
                                vehicles.InitVehicle({*this, [this] {
                                                        HideDistractions();
                                                        PreLoadCallback();
                                                      }});
                              }});
}

void GuideStageEvent::PreLoadArenaUI() {
  // Set before the first request, so that a screen that loads at once is counted down from 9.
  preLoadResCount_ = kPreloads;
  for (const char* screen : kScreens)
    ResourceSubsystem::LoadResourceInstanceAsyn(0, std::string("GUI/BattlePrefab/") + screen,
                                                {*this, [this](const Ref<engine::Node>& made) {
                                                   engine::DestroyNow(made);
                                                   PreLoadCallback();
                                                 }});
}

void GuideStageEvent::PreLoadCallback() {
  --preLoadResCount_;
  // After 3 of 9 calls, 6 are left and the progress is 1 - 6/9, about 0.33.
  const float progress = 1 - float(preLoadResCount_) / kPreloads;
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Scene, MsgCmd_Scene_Res_PreLoadProgress, progress));
  if (preLoadResCount_ == 0) PlayStartCGVideo();
}

void GuideStageEvent::PlayStartCGVideo() {
  // On this way out inited_ stays false, so OnUpdate does nothing, and the end message leads to
  // login or lobby without a video.
  if (!guideManage_->Vehicles.SelfVehicler)
    // the player's vehicle couldn't be created
    return StageSubsystem::ProcessGuideMessage(std::uint32_t(MsgCmd_Aeran_Guide_End), true);
  Point("播放cg1开始");
  UISubsystem::PushUIPlugin<ArenaBattleUI>();
  mVehicleManager->OnArenaGameStart(0, 3000, -1);
  // From here OnUpdate also runs while the video plays, with the script still at step 0 until the
  // callback sets the first one.
  inited_ = true;
  Services::Ins().PlayVideo("cg1_hw.mp4", {this, &GuideStageEvent::OnVideoCG1EndPlayCallback});
}

void GuideStageEvent::OnVideoCG1EndPlayCallback() {
  Point("播放cg1结束");
  UIHelper::CloseLoadingUI();
  LauncherManager::CloseHotUI();
  skip_ = std::make_unique<GuideSkipUI>();
  guideManage_->SetGuidStep(ArenaGuideManage::kFirst);
  PlayBGMMusic();
}

void GuideStageEvent::OnUpdate() {
  if (!inited_) return;
  if (skip_) skip_->Update();
  if (guideManage_) guideManage_->PreUpdate(GameManager::RealDeltaTime());
  BattleStage::OnUpdate();
}

// ---- end

void GuideStageEvent::OnAeranGuideEnd(const MessageObject& Msg) {
  // A second end message would start the closing video or the change of stage again.
  if (std::exchange(ending_, true)) return;
  skip_.reset();               // whoever has finished can't skip any more
  constexpr float kSlow = 20;  // frames per second
  // An average of 18 at any quality other than low sets slow_, exactly 20 doesn't. It is only
  // noted here; the lobby acts on it through LowerQuality.
  slow_ = GameManager::AverageFPS() < kSlow && GameSetting::Quality() != EQuality_Low;
  GameArenaManager::ShowArenaCanvas(false);
  Point("引导完成播放CG2开始");
  if (Msg.Obj.Int().value_or(0) != 0) return ToLogin();  // the player has skipped the tutorial
  Services::Ins().PlayVideo("cg2_hw.mp4", {this, &GuideStageEvent::ToLogin});
}

// Also the callback of the closing video, so finished and skipped tutorials both leave through
// here.
void GuideStageEvent::ToLogin() {
  if (IsFromLobby()) return StageSubsystem::EnterDepotStage();
  Point("战场引导完成准备前往登录界面");
  StageSubsystem::EnterLoginStage(true);
}

// The lobby let the player in while they were here: the way there restarts.
void GuideStageEvent::OnAeranGuideNetSessionDisconnect() {
  GameArenaManager::ShowArenaCanvas(false);
  TimerSubsystem::After(1, &SDKChannelManager::Logout);
}

void GuideStageEvent::OnLeave() {
  skip_.reset();
  guideManage_.reset();
}

void GuideStageEvent::LowerQuality() {
  // The exchange uses slow_ up, so one slow tutorial lowers the quality and shows the dialog once,
  // however often the lobby calls this.
  if (!std::exchange(Ins().slow_, false)) return;
  GameSetting::LowerQuality();
  const Services& services = Services::Ins();
  services.PushDialog({.text = services.L("ID_QualityLowTip"), .ok = services.L("ID_OK")});
}

// ---- messages that a battle server would send

void GuideStageEvent::ExecuteHpChangeLogic(const VehicleBase& shooter, std::int64_t weapon, const VehicleBase& target,
                                           int NewHp) {
  TSynHP change;
  change.RemoteID = std::uint32_t(target.GetVehicleID());
  // NewHp is what remains, not the damage. It must not be negative: -5 would become 4294967291.
  change.NewHP = std::uint32_t(NewHp);
  change.slotID = std::uint32_t(-1);
  change.SourceRemoteID = std::uint32_t(shooter.GetVehicleID());
  change.weaponId = std::uint32_t(weapon);
  TSM_SYN_HP record;
  record.hps.push_back(change);
  // The record is handed to the local event system in the form of a protocol message, so its
  // handlers get what a server's message would give them.
  EventSubsystem::InnerProcessMessage(NetProtocolManager::MessageOf(std::move(record)));
}

// Says only who died and by whom; hit points are changed by ExecuteHpChangeLogic, in a message of
// its own.
void GuideStageEvent::Destroy(const VehicleBase& shooter, const VehicleBase& target) {
  TSM_DIE end;
  end.RemoteID = std::uint32_t(target.GetVehicleID());
  end.KillerID = std::uint32_t(shooter.GetVehicleID());
  end.status = 1;
  EventSubsystem::InnerProcessMessage(NetProtocolManager::MessageOf(std::move(end)));
}
