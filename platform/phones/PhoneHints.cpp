/*
 * Writes hints for phone makers' services about what the game is doing. Scene events and calls to
 * WriteHints select rows of one table by their moment, while Update watches the frame rate setting
 * and reports the measured rate about every five seconds. The records all pass through Write,
 * which drops them unless this device or edition belongs to the maker in question.
 */
#include "platform/phones/PhoneHints.h"

#include "base/Files.h"
#include "base/Format.h"
#include "core/app/GameManager.h"
#include "core/event/EventSubsystem.h"
#include "core/setting/GameQuality.h"
#include "core/setting/GameSetting.h"
#include "core/stage/StageSubsystem.h"
#include "platform/Editions.h"
#include "platform/halls/LaunchValues.h"
#include "platform/journal/Journal.h"
#include "platform/phones/FrameRateAvailable.h"
#include "rules/lobby/GameVersion.h"

#include <algorithm>

namespace {

using Makers = PhoneHints::Makers;
using enum PhoneHints::Moment;

// A phone maker's service, and whether this device has it.
struct Maker {
  std::string_view service;
  // Points to the flag in Makers instead of copying it, so the tables can be constexpr although
  // the device is examined at run time.
  bool Makers::* here;
};
constexpr Maker kSamsung{"SamsungSceneSDK", &Makers::Samsung}, kRedMagic{"RedMagicSDK", &Makers::RedMagic},
    kVivo{"VivoVGBSDK", &Makers::Vivo};

// A moment may have several rows, which are written in this order: ToBattle gives Red Magic light,
// performance and vibration. A space parts the pairs, so a value may contain a comma, as in
// "duration=1,500".
constexpr struct {
  PhoneHints::Moment moment;
  const Maker& maker;
  std::string_view operation, values;  // "name=value name=value"
} kHints[] = {
    {Loading, kSamsung, "UpdateGameInfo", "2=3"},
    {LoginReady, kSamsung, "UpdateGameInfo", "2=4"},
    {LobbyReady, kSamsung, "UpdateGameInfo", "2=0"},
    {FieldReady, kSamsung, "UpdateGameInfo", "2=7"},

    {ToField, kRedMagic, "ReportScenceId", "sceneId=5"},
    {ToHall, kRedMagic, "ReportScenceId", "sceneId=0"},
    {ToBattle, kRedMagic, "SetLightEffect", "loop=7 duration=1000"},
    {ToBattle, kRedMagic, "SetPerformance", "cpu=3 gpu=3"},
    {ToBattle, kRedMagic, "GameVibrator", "loop=-1 duration=1,500"},
    {FromBattle, kRedMagic, "SetPerformance", "cpu=2 gpu=2"},
    {Victory, kRedMagic, "SetLightEffect", "loop=2 duration=1000"},
    {Victory, kRedMagic, "GameVibrator", "loop=-1 duration=1,500"},
    {Defeat, kRedMagic, "SetLightEffect", "loop=4 duration=1000"},
    {Defeat, kRedMagic, "GameVibrator", "loop=-1 duration=1,500"},
    {Streak, kRedMagic, "GameVibrator", "loop=-1 duration=1,500"},

    {ToField, kVivo, "SendScene", "scene=8"},
    {ToHall, kVivo, "SendScene", "scene=4"},
};

void Write(const Maker& maker, std::string_view operation, const Journal::Values& values) {
  if (Makers::Ins().*maker.here) Journal::Write(maker.service, operation, values);
}

// "Red Magic" on a device that names itself NAME="Red Magic".
std::string OsName() {
  std::string name = ValueOf(ReadHallValues(GameUtil::GetStringFromFile("/etc/os-release"), "\n"), "NAME");
  // The quotes belong to the file's syntax; Makers compares the bare name.
  std::erase(name, '"');
  return name;
}

bool IsField(StageType stage) {
  return stage == StageType_Arena || stage == StageType_Guide || stage == StageType_RunMap;
}

// The codes are 0 for high, 1 for medium and 2 for low quality.
void WriteQuality() {
  // Clamped before the subtraction, so a quality above 2 also gives "0" and the code can't become
  // negative.
  const std::string code = std::to_string(2 - std::clamp(int(GameSetting::Quality()), 0, 2));
  Write(kVivo, "SendQuality",
        {{"Modle", code}, {"Effect", code}, {"Refrash", std::to_string(GameSetting::HighFps())}, {"Resolution", code}});
}

}  // namespace

// Samsung is told by the edition's package, the other two by the device itself.
PhoneHints::Makers::Makers()
    : Samsung(Editions::Current().package == "com.morvath.pvrn.samsung"),
      RedMagic(OsName() == "Red Magic"),
      Vivo(FrameRateAvailable::IsVivoDevice()) {}

void PhoneHints::WriteHints(Moment moment) {
  for (const auto& hint : kHints) {
    if (hint.moment != moment) continue;
    const HallValues values = ReadHallValues(hint.values, " ");
    Write(hint.maker, hint.operation, {values.begin(), values.end()});
  }
}

void PhoneHints::Init() {
  Write(kRedMagic, "SetLightEffect", {{"loop", "3"}, {"duration", "1000"}});
  Write(kSamsung, "UpdateGameInfo", {{"1", std::string(GameVersion())}});
  EventSubsystem::RegisterEventFunc(MsgType_Scene, MsgCmd_Scene_Load, {this, &PhoneHints::OnSceneLoad});
  EventSubsystem::RegisterEventFunc(MsgType_Scene, MsgCmd_Scene_Finished, {this, &PhoneHints::OnSceneFinished});
}

void PhoneHints::OnSceneLoad(const MessageObject&) {
  const StageType stage = StageSubsystem::CurStateType();
  // The current stage decides, so it must already be the new one when the event arrives. This call
  // finds rows for Red Magic and Vivo, the next one for Samsung.
  WriteHints(IsField(stage) ? ToField : ToHall);
  WriteHints(Loading);
}

void PhoneHints::OnSceneFinished(const MessageObject&) {
  const StageType stage = StageSubsystem::CurStateType();
  WriteHints(IsField(stage) ? FieldReady : stage == StageType_Login ? LoginReady : LobbyReady);
}

void PhoneHints::Update() {
  constexpr double kEvery = 5;  // s
  constexpr int kMost = 90;
  const auto rate = [&](int fps) { return std::to_string(std::clamp(fps, 0, kMost)); };
  // The exchange stores the new setting while comparing it with the old one, so each change is
  // reported once. highFps_ starts at 0, so any other setting is reported in the first Update.
  if (const int wanted = GameSetting::HighFps(); std::exchange(highFps_, wanted) != wanted) {
    Write(kSamsung, "UpdateGameInfo", {{"4", rate(wanted)}});
    WriteQuality();
  }
  const double now = GameManager::RealtimeSinceStartup();
  if (now < next_) return;
  // In the first Update next_ is still 0, so nothing is written and only the time is set: if that
  // is at 12 s, the first average follows at about 17 s.
  if (next_ > 0) Write(kSamsung, "UpdateGameInfo", {{"3", rate(int(GameManager::AverageFPS()))}});
  next_ = now + kEvery;
}
