#include "app/run.h"

#include "app/AppTable.h"
#include "app/InnerServer.h"
#include "app/LocalServer.h"
#include "app/Practice.h"
#include "app/ScriptFinger.h"
#include "app/free_run.h"
#include "base/Clock.h"
#include "base/Files.h"
#include "battle/replay/Recorder.h"
#include "battle/replay/Replay.h"
#include "battle/stage/RunMapStageEvent.h"
#include "core/Services.h"
#include "core/app/GameStartEntrance.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/GameQuality.h"
#include "core/state/GlobalDatas.h"
#include "engine/audio/mixer.h"
#include "engine/components.h"
#include "engine/engine.h"
#include "engine/image.h"
#include "engine/input.h"
#include "engine/input_script.h"
#include "engine/platform.h"
#include "engine/render/build_list.h"
#include "engine/render/screen.h"
#include "engine/video/film_screen.h"
#include "engine/workers.h"
#include "engine_gl/display.h"
#include "engine_gl/microphone.h"
#include "engine_gl/sound_device.h"
#include "io/video/VideoPlayerSubSystem.h"
#include "net/session/NetThread.h"
#include "platform/Editions.h"
#include "platform/updates/CDNManager.h"
#include "tables/rows_battle.h"
#include "tables/store.h"
#include "ui/ScreenShot.h"

#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

#include <cstdio>
#include <iostream>
#include <thread>

namespace {

using engine::Display;

// With a graphics card, the default is a higher frame rate, and shadows.
constexpr const char* kHighFps = "PrefsType_HighFPS";
// Scripts: one that is typed, and the default ones of runs without a window.
constexpr const char* kTyped = "-";  // from standard input, line by line
constexpr const char *kFromLogin = "data/scripts/login.txt", *kOnTheMap = "data/scripts/first_drive.txt";

// Opens a window. Without a display it returns null, and the run becomes a short headless one that ends with a picture.
std::unique_ptr<Display> OpenWindow(Options& options) {
  try {
    return Display::Window(options.width, options.height, "Tarskwar");
  } catch (const engine::NoDesktop& error) {
    std::printf("%s\nPlaying a short run without a window instead.\n", error.what());
    options.headless = true;
    if (options.shot.empty()) options.shot = "build/play.png";
    return nullptr;
  }
}

// The settings of this machine's server without what its operator tells players, such as that it is closed.
std::filesystem::path SettingsWithoutNews() {
  const std::filesystem::path copy = engine::Module<engine::Folders>().Temporary() / "server";
  std::filesystem::remove_all(copy);
  std::filesystem::copy("data/server", copy, std::filesystem::copy_options::recursive);
  for (const char* file : {"launcher.txt", "maintenance.txt", "notices.tsv"}) std::filesystem::remove(copy / file);
  return copy;
}

std::optional<engine::InputScript> ReadScript(const std::string& file) {
  if (file.empty() || file == kTyped) return {};
  const auto bytes = GameUtil::GetByteFromFile(file);
  if (!bytes) throw std::runtime_error("can't read the script " + file);
  return engine::InputScript(std::string_view(reinterpret_cast<const char*>(bytes->data()), bytes->size()));
}

// One run of the program, from the first frame to the last.
class Player : public Tracked {
public:
  Player(const Options& options, std::unique_ptr<Display> window)
      : options_(options), window_(std::move(window)), script_(ReadScript(options.script)) {
    if (window_) {
      sound_ = std::make_unique<engine::SoundDevice>(engine::Module<engine::Mixer>());
      engine::UseMicrophone();
    } else if (options.server.empty() || !options.replay.empty()) {
      clock_.emplace();
    }
    // Unbuffered, so that poll() notices each line.
    if (options.script == kTyped) std::setvbuf(stdin, nullptr, _IONBF, 0);
    engine::Module<engine::Workers>().waits = !window_;
    engine::Module<engine::FrameBuilder>().waits = !window_;
    engine::RegisterEngineComponents();
    engine::Module<engine::Screen>() = {options.width, options.height};
  }

  void Play() {
    if (window_ || (!options_.player.empty() && options_.replay.empty())) {  // recordings contain their own settings
      auto& folders = engine::Module<engine::Folders>();
      folders.UsePlayersOwn();
      if (!options_.player.empty()) folders.UseBelow(folders.Persistent() / "players" / options_.player);
    }
    if (window_) window_->Serve(engine::Module<engine::Desktop>());
    if (!options_.replay.empty()) replay_.emplace(Recording::Read(options_.replay), options_.frameRate);
    if (!options_.record.empty()) recorder_.emplace(options_.record);
    if (replay_ || recorder_ || options_.targets > 0 || !options_.map.empty())
      FirstStep::Ins().take = [this] { Begin(); };
    else
      FindServer();
    // New players first see the story and play the tutorial battle. Scripts start it themselves if they need it, and a
    // second player on this machine doesn't need it.
    if (window_ && !FirstStep::Ins().take && options_.script.empty() && options_.player.empty()) {
      Services::Ins().CanSkipCGVideo = [] { return VideoPlayerSubSystem::CanSkipCGVideo(); };
      engine::Module<engine::FilmScreen>().watched = true;
    }
    if (!options_.edition.empty()) Editions::Choose(options_.edition);
    if (const std::string_view os = Editions::Current().os; os == "Android" || os == "IOS")
      engine::Module<engine::Input>().ExpectFingers();
    GameStartEntrance game(GameTable());
    if (window_) ScreenShot::Ins().read = [this] { return ReadScreen(); };
    if (window_ && !window_->Software()) {
      if (!GamePrefs::HasPrefsType(kHighFps)) GamePrefs::SetIntValue(kHighFps, 60);
      GameSetting::SuggestShadows();
    }
    if (!options_.console.empty()) ListenTo(options_.console);
    const double start = Clock::Now();
    while (!engine_.quit && !Over(Clock::Now() - start)) {
      if (window_) {
        window_->PumpEvents(engine::Module<engine::Input>());
        engine::Module<engine::Screen>() = {window_->Width(), window_->Height()};
        if (window_->Closed()) break;
        sound_->Keep();
        if (const bool now = window_->Minimised(); std::exchange(minimised_, now) != now) {
          GameManager::Manager()->OnApplicationPause(minimised_);
          engine::Module<engine::FrameBuilder>().waits = minimised_;
        }
      }
      WaitForFrame();
      game.Step();
      if (ownServer_) ownServer_->Watch();
      if (innerServer_) innerServer_->Turn();
      if (practice_) practice_->Turn();
      if (window_ && !minimised_) window_->Draw(engine::CurrentFrame());
    }
    if (!problem_.empty()) throw std::runtime_error(problem_);
    if (!options_.shot.empty()) Shoot(options_.shot);
    if (replay_) PrintResult();
    if (recorder_ && !recorder_->Save()) throw std::runtime_error("can't write " + options_.record);
  }

private:
  void FindServer() {
    auto& host = Services::Ins().LauncherHost;
    if (!options_.server.empty()) {
      host = [this] { return options_.server; };
    } else if (window_) {
      ownServer_.emplace(localserver::StateFolder());
      host = [this] { return ownServer_->Address(); };
      CDNManager::Ins().whyNoServer = [this] { return ownServer_->Problem(); };
    } else {
      localserver::World::Options options;
      if (options_.script == kFromLogin) options.data = SettingsWithoutNews();  // the script expects none
      innerServer_.emplace(std::move(options));
      // The connections get no thread of their own: on a busy machine, it would lag behind the simulated clock.
      NetThread::Ins().loop = innerServer_->world.loop;
      host = [this] { return innerServer_->Address(); };
    }
  }

  void Begin() {
    if (options_.targets > 0) practice_.emplace();
    if (practice_ ? practice_->Enter(options_.map, options_.targets)
        : replay_ ? replay_->Enter()
                  : RunMapStageEvent::Enter(options_.map))
      return;
    problem_ = "there is no map " + (replay_ ? replay_->Map() : options_.map) + "; there are";
    for (const StdHelpClientMap& map : GetMetaDataMap<StdHelpClientMap>()) problem_ += " " + map.SceneName;
    engine_.quit = true;
  }

  void PrintResult() const {
    if (replay_->GameFrames() == 0) throw std::runtime_error("the recording holds no game frame");
    if (!replay_->Difference().empty()) {
      const std::string error = "the replay differs: " + replay_->Difference();
      if (!recorder_) throw std::runtime_error(error);
      std::puts(error.c_str());
    }
    std::printf("Replayed %d game frames; the last state is %016llx\n", replay_->GameFrames(),
                static_cast<unsigned long long>(replay_->Hash()));
  }

  bool Over(double seconds) {
    if (replay_) return replay_->Done() || (!replay_->Difference().empty() && !recorder_);
    const bool waits = FingerWaits(seconds);
    if (waits)
      scriptWaited_ = seconds - scriptTime_;
    else
      scriptTime_ = seconds - scriptWaited_;
    if (options_.script == kTyped && !waits && !finger_.Waits() && (!script_ || script_->Done()) && !ReadLine())
      return true;
    const Callback<void(const std::string&)> command{*this, [this](const std::string& text) { Command(text); }};
    if (script_ && !waits && !Try([&] { script_->Play(scriptTime_ - lineBegan_, command); })) script_.reset();
    if (options_.seconds > 0) return seconds >= options_.seconds;
    return script_ && options_.script != kTyped && script_->Done() && !finger_.Waits();
  }

  // A mistake ends a script, unless somebody types it: then it is reported, and the next line can be typed.
  template <class F> bool Try(F&& step) const {
    if (options_.script != kTyped) return step(), true;
    try {
      step();
      return true;
    } catch (const std::runtime_error& mistake) {
      std::puts(mistake.what());
      return false;
    }
  }

  bool FingerWaits(double seconds) {
    bool waits = false;
    if (!Try([&] { waits = finger_.Busy(seconds); })) finger_ = ScriptFinger(kTyping);
    return waits;
  }

  // The game waits for the next typed line, whose time counts from the previous one. With another machine's server it
  // continues meanwhile, because that doesn't wait.
  bool ReadLine() {
    std::fflush(stdout);
    pollfd typed{.fd = STDIN_FILENO, .events = POLLIN, .revents = 0};
    if (!clock_ && poll(&typed, 1, 0) == 0) return true;
    std::string line;
    if (!std::getline(std::cin, line)) return false;
    script_.reset();
    Try([&] { script_.emplace(line); });
    lineBegan_ = scriptTime_;
    return true;
  }

  // Runs the commands of a script that aren't input.
  void Command(const std::string& text) {
    if (text.starts_with("shot "))
      Shoot(text.substr(5));
    else if (text.starts_with("until "))
      GoOnUntil(text.substr(6));
    else if (!finger_.Take(text))
      Console().Run(text);
  }

  // "23:59": skips to that time, today or tomorrow; "30 days": by a number of days. Only the calendar changes: timers
  // don't run faster.
  void GoOnUntil(const std::string& hour) {
    std::tm date = Clock::LocalDate();
    date.tm_sec = 0;
    int days = 0;
    if (hour.ends_with(" days")) std::sscanf(hour.c_str(), "%d", &days);
    date.tm_mday += days;
    if (!clock_ || (days <= 0 && std::sscanf(hour.c_str(), "%d:%d", &date.tm_hour, &date.tm_min) != 2))
      throw std::runtime_error("\"until 23:59\" and \"until 30 days\" are for runs without a window, not: " + hour);
    date.tm_isdst = -1;
    if (std::mktime(&date) <= Clock::UnixTime()) {
      ++date.tm_mday;
      date.tm_isdst = -1;
    }
    GlobalDatas& player = GlobalDatas::Datas();
    player.SetCurServerTime(player.CurServerTime() + std::mktime(&date) - Clock::UnixTime());
    clock_->SetUnixTime(std::mktime(&date));
    std::printf("It is %s\n", Clock::LocalText().c_str());
  }

  static ConsoleSubSystem& Console() { return *GameManager::GetSubsystem<ConsoleSubSystem>(); }
  static void ListenTo(const std::string& file) {
    const int opened = file == "-" ? STDIN_FILENO : open(file.c_str(), O_RDONLY | O_CLOEXEC);
    if (opened < 0) throw std::runtime_error("can't read the commands in " + file);
    Console().Listen(opened);
  }

  // With a window, sleeps until the next frame is due; without one, advances the clock.
  void WaitForFrame() {
    if (replay_) return clock_->Advance(replay_->NextFrame());
    const int rate = minimised_ ? std::min(kUnseenRate, engine_.time.targetFps) : engine_.time.targetFps;
    const double length = 1 / (options_.frameRate > 0 ? options_.frameRate : rate);
    if (clock_) return clock_->Advance(length);
    nextFrame_ = std::max(nextFrame_ + length, Clock::Now() - length);
    std::this_thread::sleep_for(std::chrono::duration<double>(nextFrame_ - Clock::Now()));
  }

  std::shared_ptr<engine::Texture> ReadScreen() {
    if (!window_ && !offScreen_) offScreen_ = Display::Headless(options_.width, options_.height);
    Display& display = window_ ? *window_ : *offScreen_;
    display.Draw(engine::CurrentFrame());
    return display.ReadBack();
  }

  void Shoot(const std::string& file) {
    if (!GameUtil::SaveByteToFile(file, engine::EncodePng(*ReadScreen())))
      throw std::runtime_error("can't write " + file);
    std::printf("Picture: %s\n", file.c_str());
  }

  const Options options_;
  std::optional<Clock::Stepped> clock_;  // without a window, unless the server runs elsewhere
  engine::Engine engine_;
  std::unique_ptr<Display> window_, offScreen_;
  std::unique_ptr<engine::SoundDevice> sound_;
  std::optional<engine::InputScript> script_;
  static constexpr double kTyping = 10;  // seconds: timeout for a typed name, which exists or doesn't
  ScriptFinger finger_ = options_.script == kTyped ? ScriptFinger(kTyping) : ScriptFinger();
  double scriptTime_ = 0, scriptWaited_ = 0, lineBegan_ = 0;  // s
  std::optional<LocalServer> ownServer_;                      // with a window
  std::optional<InnerServer> innerServer_;                    // without one
  std::optional<Practice> practice_;
  std::optional<Recorder> recorder_;
  std::optional<Replay> replay_;
  std::string problem_;
  double nextFrame_ = 0;
  static constexpr int kUnseenRate = 20;  // frames a second: one for each game frame of a battle
  bool minimised_ = false;
};

}  // namespace

int Run(Options options) {
  try {
    if (!GameUtil::DirectoryExsit("data/ui"))
      throw std::runtime_error("there are no game files here: start it by ./play, or in the folder where that lies");
    auto window = options.headless ? nullptr : OpenWindow(options);
    if (options.headless && options.seconds == 0 && options.script.empty() && options.console.empty() &&
        options.replay.empty())
      options.script = options.map.empty() && options.record.empty() && options.targets == 0
                           ? kFromLogin
                           : kOnTheMap;  // without a player, a script has to drive and to end the run
    Player(options, std::move(window)).Play();
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "tarskwar: %s\n", error.what());
    return 1;
  }
}
