// Makes a film of a battle, for the story before the game. The result is committed:
//
//   filmer data/films/cg1_hw.txt data/assets/Videos/cg1_hw.mp4
//
// It takes some minutes and needs ffmpeg (`apt install ffmpeg`). `filmer FILM.txt /tmp/a.mp4 320x180 15` makes a quick
// preview: small, and with only every 15th frame. A film always shows the same battle, but a changed shot changes what
// happens after it.
//
// A film is a list of shots, in the order of the battle; the time between them isn't shown:
//   battle MAP SIDE                           SIDE: vehicles on each side
//   shot FROM TO eye=A>B look=A>B [by=N] [fov=DEGREES]
// FROM and TO are seconds of the battle. The camera moves from A to B, each x,y,z; a height that begins with + is
// relative to the ground. With `by`, positions are metres to the right of, above and in front of vehicle N. `fade`
// before a shot fades it in, `end` after the last one fades it out.
#include "base/Files.h"
#include "base/Split.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "engine/audio/mixer.h"
#include "engine/render/build_list.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "engine/terrain.h"
#include "engine_gl/display.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/VehicleOf.h"
#include "scene/camera/CameraView.h"
#include "tests/rig/LobbyRig.h"

#include <cstdio>

namespace {

using namespace engine;

constexpr int kRate = 30;  // frames per second, as in the rig

struct Shot {
  double from = 0, to = 0;
  std::string eye[2], look[2];
  int by = 0;
  float fov = 42;
  bool fade = false, end = false;
};

struct FilmText {
  std::string map;
  int side = 10;
  std::vector<Shot> shots;

  explicit FilmText(const std::string& file) {
    const std::string text = GameUtil::GetStringFromFile(file);
    if (text.empty()) throw std::runtime_error("can't read " + file);
    bool fade = false;
    ForEachPart(text, "\n", [&](std::string_view line) {
      std::istringstream words{std::string(line.substr(0, line.find('#')))};
      std::string word;
      if (!(words >> word)) return;
      if (word == "battle")
        words >> map >> side;
      else if (word == "fade")
        fade = true;
      else if (word == "end")
        shots.back().end = true;
      else if (word == "shot")
        Add(words).fade = std::exchange(fade, false);
      else
        throw std::runtime_error(file + ": " + word + "?");
    });
  }

private:
  Shot& Add(std::istream& words) {
    Shot& shot = shots.emplace_back();
    words >> shot.from >> shot.to;
    for (std::string word; words >> word;) {
      const std::size_t is = word.find('=');
      const std::string name = word.substr(0, is), value = word.substr(is + 1);
      const auto both = [&value](std::string(&ends)[2]) {
        ends[0] = value.substr(0, value.find('>'));
        ends[1] = value.substr(value.find('>') + 1);  // the same as ends[0] without a >
      };
      if (name == "eye")
        both(shot.eye);
      else if (name == "look")
        both(shot.look);
      else if (name == "by")
        shot.by = std::stoi(value);
      else if (name == "fov")
        shot.fov = std::stof(value);
      else
        throw std::runtime_error("a shot has no " + name);
    }
    return shot;
  }
};

class Studio {
public:
  Studio(const FilmText& film, int width, int height) : film_(film), display_(Display::Headless(width, height)) {
    Module<Screen>() = {width, height};
    Module<Mixer>().TakeDevice(true);
    rig_.Login("Ann");
    localserver::Fights& fights = rig_.World().lobby.Part<localserver::Fights>();
    fights.Start(Plan());
    battle_ = fights.battles.Of(rig_.Player().Uid());
  }

  void Make(const std::string& pictures, const std::string& sounds, int every) {
    const std::unique_ptr<FILE, int (*)(FILE*)> out(popen(pictures.c_str(), "w"), &pclose),
        sound(std::fopen(sounds.c_str(), "w"), &std::fclose);
    for (const Shot& shot : film_.shots) {
      while (Now() < shot.from - 0.5) Frame();
      for (; Now() < shot.from; Frame()) Aim(shot, 0);  // loads the details near the camera
      const int frames = int((shot.to - shot.from) * kRate);
      for (int i = 0; i < frames; ++i) {
        Aim(shot, float(i) / float(frames));
        Frame();
        std::vector<float> received(std::size_t(Mixer::kRate / kRate) * 2);
        Module<Mixer>().Pull(received);
        std::fwrite(received.data(), sizeof(float), received.size(), sound.get());
        if (i % every == 0) Take(Light(shot, i / double(kRate)), *out);
      }
      std::printf("%.0f s of the battle\n", Now());
    }
  }

private:
  localserver::BattlePlan Plan() {
    constexpr std::uint32_t kVehicles[] = {110024, 110025, 110030, 110026, 110034,
                                           110027, 110028, 110033, 110029, 110036};
    localserver::BattlePlan plan{.map = localserver::BattleMaps::Any(EBattleMode::EBattleModeNormal)};
    for (const auto& known : localserver::BattleMaps::All())
      if (known.scene == film_.map) plan.map = known;
    for (int i = 0; i < 2 * film_.side; ++i)
      plan.seats.push_back({.camp = std::uint32_t(i % 2),
                            .vehicle = localserver::VehicleOf(kVehicles[std::size_t(i / 2) % std::size(kVehicles)])});
    plan.seats.front().role = rig_.Player().Uid();
    std::mt19937 random(1);
    localserver::MakeOpponents(plan, 5, random);
    return plan;
  }

  double Now() const {
    return double(battle_->Frame()) / localserver::Battle::kFramesPerSecond - battle_->plan.countdown;
  }

  void Frame() {
    for (const auto& [id, vehicle] : GameArenaManager::Manager() ? GameArenaManager::Manager()->GetAllVehicles()
                                                                 : std::map<int, std::shared_ptr<VehicleBase>>())
      vehicle->IsFreeView = true;
    Module<Workers>().waits = true;
    rig_.Step(1.0 / kRate);
  }

  Vec3 Place(const std::string& text, const VehicleBase* beside) const {
    Vec3 place;
    char comma;
    std::string height;
    std::istringstream in(text);
    in >> place.x >> comma;
    std::getline(in, height, ',');
    in >> place.z;
    place.y = std::stof(height);
    if (beside) place = beside->GetPosition() + beside->GetRotation() * place;
    const auto ground = Terrain::Active();
    if (ground && (height.starts_with('+') || beside)) {
      const float low = ground->Height(place) + ground->Node().Position().y;
      place.y = beside ? std::max(place.y, low + 0.5f) : place.y + low;
    }
    return place;
  }

  void Aim(const Shot& shot, float part) {
    const auto vehicle = shot.by ? GameArenaManager::Manager()->GetVehicle(shot.by) : Ref<VehicleBase>();
    const float soft = part * part * (3 - 2 * part);
    const auto between = [&](const std::string(&ends)[2]) {
      return Lerp(Place(ends[0], vehicle.get()), Place(ends[1], vehicle.get()), soft);
    };
    const Vec3 eye = between(shot.eye), look = between(shot.look);
    CameraView& view = CameraView::Ins();
    view.EnabledUpdateCamera = false;
    view.CameraPosition = eye;
    view.CameraTargetPosition = look;
    const auto camera = GameActor::GetCachedCamera();
    camera->Node().SetPose(eye, LookRotation(look - eye));
    camera->fov = shot.fov;
  }

  static float Light(const Shot& shot, double time) {
    const double length = shot.to - shot.from;
    double light = 1;
    if (shot.fade) light = std::min(light, time / 1.2);
    if (shot.end) light = std::min(light, (length - time) / 1.2);
    return float(std::max(light, 0.0));
  }

  void Take(float light, FILE& out) {
    while (const Ref<Node> line = Find("_GroundLine_")) line->SetActive(false);  // where something will land
    FrameList frame = CurrentFrame();
    frame.ui.Clear();
    // hides the effects of damage to the player
    for (View& view : frame.views) view.post.screen = view.post.glass = false;
    display_->Draw(frame);
    const auto picture = display_->ReadBack();
    for (std::uint8_t& part : picture->pixels) part = std::uint8_t(float(part) * light);
    const std::size_t row = std::size_t(picture->width) * 4;
    for (int y = picture->height - 1; y >= 0; --y)
      std::fwrite(picture->pixels.data() + std::size_t(y) * row, 1, row, &out);
  }

  const FilmText& film_;
  LobbyRig rig_;
  std::unique_ptr<Display> display_;
  localserver::Battle* battle_ = nullptr;
};

}  // namespace

int main(int count, char** words) {
  if (count < 3) return std::fputs("filmer FILM.txt FILM.mp4 [WIDTHxHEIGHT] [EVERY]\n", stderr), 1;
  const std::string out = words[2], size = count > 3 ? words[3] : "960x540", sound = out + ".f32", raw = out + ".mkv";
  const int every = count > 4 ? std::stoi(words[4]) : 1;
  const std::string rate = std::to_string(kRate) + "/" + std::to_string(every);
  try {
    const FilmText film(words[1]);
    Studio(film, std::stoi(size), std::stoi(size.substr(size.find('x') + 1)))
        .Make("ffmpeg -v error -y -f rawvideo -pix_fmt rgba -s " + size + " -r " + rate +
                  " -i - -c:v libx264 -qp 4 -preset veryfast '" + raw + "'",
              sound, every);
  } catch (const std::exception& error) {
    return std::fprintf(stderr, "filmer: %s\n", error.what()), 1;
  }
  const std::string join =
      "ffmpeg -v error -y -i '" + raw + "' -f f32le -ar 48000 -ac 2 -i '" + sound +
      "' -c:v libx264 -preset veryslow -crf 29 -pix_fmt yuv420p -c:a aac -b:a 96k -movflags +faststart '" + out + "'";
  const int failed = std::system(join.c_str());
  std::remove(sound.c_str());
  std::remove(raw.c_str());
  return failed != 0;
}
