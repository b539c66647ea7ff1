/*
 * Describes the game's start as data: named functions that run before the subsystems, the
 * subsystems, and named functions that run after them. The arrays are compile-time constants that
 * hold functions without calling them, so nothing starts until a caller of GameTable goes through
 * the rows. Position is the only thing here that expresses a dependency: a new part belongs below
 * the parts it needs at its start, and above those that need it.
 */
#include "app/AppTable.h"

#include "app/free_run.h"
#include "battle/arena/Register.h"
#include "battle/driving/FightPilot.h"
#include "battle/hud/modes/Briefings.h"
#include "battle/offline/GuideStageEvent.h"
#include "battle/race/RacePilot.h"
#include "battle/results/ShowResults.h"
#include "battle/stage/ArenaStageEvent.h"
#include "battle/stage/RunMapStageEvent.h"
#include "battle/vehicle/AIMainNode.h"
#include "battle/vehicle/KismitSubsystem.h"
#include "core/event/EventSubsystem.h"
#include "core/event/TimerSubsystem.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/log/LogSubsystem.h"
#include "core/script/ScriptSubsystem.h"
#include "core/setting/GameSetting.h"
#include "core/stage/StageSubsystem.h"
#include "economy/Register.h"
#include "io/Register.h"
#include "io/input/InputSubsystem.h"
#include "io/input/JoystickSubsystem.h"
#include "io/sound/VoiceSoundPlaySubsystem.h"
#include "io/video/VideoPlayerSubSystem.h"
#include "io/voice/VoiceChatSubSystem.h"
#include "lobby/Register.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "lobby/login/LoginStageEvent.h"
#include "lobby/login/ScanQRCodeUILogic.h"
#include "lobby/stage/ComingBack.h"
#include "lobby/stage/DepotStageEvent.h"
#include "lobby/stage/ReplaceDepotStageEvent.h"
#include "lobby/unlock/NewFunctions.h"
#include "net/codec/GameNetProtocolDefine.h"
#include "net/session/NetSubsystem.h"
#include "platform/SDKChannelManager.h"
#include "platform/journal/PlayerReports.h"
#include "platform/phones/MobilePhoneDeviceChecker.h"
#include "platform/phones/PhoneHints.h"
#include "resources/DepotResReplaceSubSystem.h"
#include "resources/ResourceSubsystem.h"
#include "scene/Register.h"
#include "scene/SceneSubsystem.h"
#include "social/Register.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"
#include "ui/diagnostics/ConsoleGUI.h"
#include "ui/diagnostics/RuntimeProfier.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/Register.h"
#include "widgets/Widgets.h"

// All parts of the game, in the order of their start. Each frame updates them in the same order, and they end in the
// reverse one.
namespace {

// Each row pairs a name with a function that takes no arguments. FirstStep has to stay below the
// login and depot rows: when a first step is set, ReplaceLogin gives those two stages other
// events, and registering the usual ones later could undo that. It looks at the first step just
// once, when this row runs, so a step that is set afterwards doesn't replace the login.
constexpr AppStep kBefore[] = {
    {"GameSetting", GameSetting::Register},
    {"PlayerReports", PlayerReports::Register},
    {"RegisterScene", RegisterScene},
    {"RegisterLobby", RegisterLobby},
    {"RegisterEconomy", RegisterEconomy},
    {"RegisterSocial", RegisterSocial},
    {"RegisterUI", RegisterUI},
    {"RegisterIo", RegisterIo},
    {"RegisterVehicles", RegisterVehicles},
    {"RegisterBriefings", RegisterBriefings},
    {"InitializeGameNetProtocolCM", GameNetProtocolDefine::InitializeGameNetProtocolCM},
    {"InitializeGameNetProtocolSM", GameNetProtocolDefine::InitializeGameNetProtocolSM},
    {"RegisteLoginStageEvent", LoginStageEvent::RegisteLoginStageEvent},
    {"RegisteDepotStageEvent", DepotStageEvent::RegisteDepotStageEvent},
    {"RegisteArenaStageEvent", ArenaStageEvent::RegisteArenaStageEvent},
    {"RegisteGuideStageEvent", GuideStageEvent::RegisteGuideStageEvent},
    {"RegisteRunMapStageEvent", RunMapStageEvent::RegisteRunMapStageEvent},
    {"RegisteReplaceStageEvent", ReplaceDepotStageEvent::RegisteReplaceStageEvent},
    {"FirstStep", FirstStep::ReplaceLogin},
};

// A row's place decides three things at once. NetSubsystem, for example, starts before
// UISubsystem, is updated before it in a frame, and ends after it. Moving a row to repair the
// start therefore also changes which subsystem sees the other's work in the same frame, and which
// one is still there when the other ends.
constexpr SubsystemRow kSubsystems[] = {
    Subsystem<NetSubsystem>("NetSubsystem"),
    Subsystem<EventSubsystem>("EventSubsystem"),
    Subsystem<ResourceSubsystem>("ResourceSubsystem"),
    Subsystem<LogSubsystem>("LogSubsystem"),
    Subsystem<TimerSubsystem>("TimerSubsystem"),
    Subsystem<ConsoleSubSystem>("ConsoleSubSystem"),
    Subsystem<VideoPlayerSubSystem>("VideoPlayerSubSystem"),
    Subsystem<JoystickSubsystem>("JoystickSubsystem"),
    Subsystem<InputSubsystem>("InputSubsystem"),
    Subsystem<SceneSubsystem>("SceneSubsystem"),
    Subsystem<UISubsystem>("UISubsystem"),
    Subsystem<StageSubsystem>("StageSubsystem"),
    Subsystem<ScriptSubsystem>("ScriptSubsystem"),
    Subsystem<VoiceChatSubSystem>("VoiceChatSubSystem"),
    Subsystem<FunctionGuideSubsystem>("FunctionGuideSubsystem"),
    Subsystem<VoiceSoundPlaySubsystem>("VoiceSoundPlaySubsystem"),
    Subsystem<KismitSubsystem>("KismitSubsystem"),
    Subsystem<DepotResReplaceSubSystem>("DepotResReplaceSubSystem"),
    Subsystem<PhoneHints>("PhoneHints"),
    Subsystem<ComingBack>("ComingBack"),
};

// These steps come after the subsystems, so they may use those that have started. Most add console
// commands of classes from all over the game. RegisterUILogic, which fills the ScreenTable, is a
// different function from RegisterUI in kBefore. GameStarted is the last row, so the steps above
// it have had their turn when it is called.
constexpr AppStep kAfter[] = {
    {"RegisterWidgets", RegisterWidgets},
    {"ConsoleGUI", ConsoleGUI::Register},
    {"ProfilerCommand", RuntimeProfier::RegisterCommand},
    {"RunMapCommand", RunMapStageEvent::RegisterCommand},
    {"RaceCommand", RacePilot::RegisterCommand},
    {"FightCommand", FightPilot::RegisterCommand},
    {"GraphCommand", AIMainNode::RegisterCommand},
    {"TutorialCommand", GuideStageEvent::RegisterCommand},
    {"ResultCommand", RegisterResultCommand},
    {"CheatCommand", DepotStageEvent::RegisterCheatCommand},
    {"WhereCommand", ComingBack::RegisterCommand},
    {"CameraCommand", ScanQRCodeUILogic::RegisterCommand},
    {"UnlockCommand", FunctionUnlockManager::RegisterCommand},
    {"InitCdnLanguage", StringMessageLoc::InitCdnLanguage},
    {"RegisterUILogic", RegisterUILogic},
    {"InitSDK", SDKChannelManager::InitSDK},
    {"MobilePhoneDeviceChecker", MobilePhoneDeviceChecker::StartCheck},
    {"GameStarted", PlayerReports::GameStarted},
};

// The list of managers is empty here. Designated initializers must follow the order in which
// AppTable declares its fields, or this doesn't compile.
constexpr AppTable kTable{.before = kBefore, .subsystems = kSubsystems, .managers = {}, .after = kAfter};

}  // namespace

// The table lives as long as the program, so callers may keep the reference.
const AppTable& GameTable() { return kTable; }
