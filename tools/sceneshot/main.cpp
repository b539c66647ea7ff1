// Takes screenshots of a scene as it looks in the game, from any position.
//
//   sceneshot SCENE eye=200,+3,180 look=200,+1,220 shot=/tmp/a.png eye=… shot=…
//
// Positions are x,y,z; a height that begins with + is relative to the ground. A file name with .jpg gives a small file.
// Other options before `shot`:
//   put=TEMPLATE@x,y,z,heading   adds a model to the scene; on=NODE attaches the next model to a node of this one
//   over=blur,scope  effects on the whole picture: see kOver
//   size=1280x720  fov=50  turn=NODE,heading  wait=SECONDS  quality=0 (low) … 2 (high)
// With each screenshot it prints the number of triangles and draw calls, and the time; with list=N also the meshes that
// have the most triangles.
#include "base/Files.h"
#include "base/Split.h"
#include "battle/arena/Register.h"
#include "core/setting/GameQuality.h"
#include "core/util/GameShader.h"
#include "engine/assets/store.h"
#include "engine/components.h"
#include "engine/engine.h"
#include "engine/image.h"
#include "engine/log.h"
#include "engine/render/build_list.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "engine/scene.h"
#include "engine/terrain.h"
#include "engine/workers.h"
#include "engine_gl/display.h"
#include "lobby/Register.h"
#include "scene/GameActor.h"
#include "scene/Register.h"
#include "scene/SceneSubsystem.h"
#include "scene/camera/CameraView.h"
#include "social/Register.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <map>
#include <stdexcept>

namespace {

using namespace engine;

// Copies the parts, so the result stays valid after `text` is gone.
std::vector<std::string> Split(std::string_view text, char separator) {
  std::vector<std::string> parts;
  ForEachPart(text, {&separator, 1}, [&parts](std::string_view part) { parts.emplace_back(part); });
  return parts;
}

std::shared_ptr<const Texture> Load(const std::string& picture) { return assets::Load<Texture>(picture); }
// Lays a picture over the screen. The full alpha is set for masks as well as for blood, since both
// go through the same pass settings.
void Cover(PostSettings& post, const char* name, const char* picture) {
  post.screen = true;
  post.inputs.Set(name, Load(picture));
  post.inputs.Set("_BloodAlpha", 1.f);
}
// The components of `strength` belong to different stages of breakage: `crack` uses x, `cracks` y
// and `shattered` z.
void Break(PostSettings& post, Vec4 strength) {
  post.glass = true;
  post.inputs.Set("_BrokenTex", Load("Shaders/Fx/BattleEffect_BrokenGlass"));
  post.inputs.Set("_BrokenValue", strength);
}

// Reads the first three words and ignores the others, so that Put can have a heading after them.
// Since stof accepts a plus sign, +3 is read as 3, and the ground's height at that x and z is then
// added: 15 where the ground is at 12. In a scene without terrain the plus changes nothing.
Vec3 Place(std::span<const std::string> words) {
  if (words.size() < 3) throw std::runtime_error("a place is x,y,z");
  Vec3 place{std::stof(words[0]), std::stof(words[1]), std::stof(words[2])};
  const Ref<Terrain> ground = Terrain::Active();
  if (words[1].starts_with('+') && ground) place.y += ground->Height(place);
  return place;
}

// Effects on the whole picture, by their names in `over`.
const std::map<std::string, void (*)(PostSettings&)> kOver{
    {"grading", [](PostSettings& post) { post.grading = true; }},
    {"bloom", [](PostSettings& post) { post.bloom = 0.5f; }},
    {"blur", [](PostSettings& post) { post.blur = 1; }},
    {"grey", [](PostSettings& post) { post.grey = true; }},
    {"frame", [](PostSettings& post) { Cover(post, "_ScreenMaskTex", "GUI/Battle/ScreenMask_t"); }},
    {"scope", [](PostSettings& post) { Cover(post, "_ScreenMaskTex", "GUI/Battle/CameraZoom_c"); }},
    {"blood", [](PostSettings& post) { Cover(post, "_BloodTex", "GUI/Battle/BloodEffect_c"); }},
    {"wounded", [](PostSettings& post) { Cover(post, "_BloodTex", "GUI/Battle/LowHpEffect_c"); }},
    {"crack", [](PostSettings& post) { Break(post, {128, 0, 0, 0}); }},
    {"cracks", [](PostSettings& post) { Break(post, {0, 128, 0, 0}); }},
    {"shattered", [](PostSettings& post) { Break(post, {0, 0, 128, 0}); }},
    {"night",
     [](PostSettings& post) {
       post.nightVision = true;
       post.inputs.Set("_VignetteTex", Load("Shaders/Fx/NightVision_Vignette"));
       post.inputs.Set("_ScanLineTex", Load("Shaders/Fx/NightVision_ScanLine"));
       post.inputs.Set("_NoiseTex", Load("Shaders/Fx/NightVision_Noise"));
     }},
};

// One loaded scene and the settings for the next pictures. The options change this state in the
// order of the command line, and `shot` uses what has been set so far. Eye, target, field of view,
// effects and size stay for later shots, so a second shot needs only the options that differ.
class Studio {
public:
  // The components are registered and the target scene is set before loading starts. The
  // constructor returns when the scene is loaded, or throws, so the other methods can rely on a
  // scene.
  explicit Studio(const std::string& scene) {
    RegisterEngineComponents();
    RegisterScene();
    RegisterLobby();
    RegisterSocial();
    RegisterVehicles();
    SceneSubsystem::SetTargetLoadingScene(scene);
    GameShaderHelper::SwithShaderKeyword(true, "WATER_FADE_ENABLED");
    Module<Workers>().waits = true;
    const auto start = std::chrono::steady_clock::now();
    // A null result means that the scene is unknown. Otherwise loading goes on while the engine
    // steps, so the loop below has to keep stepping it until the state changes.
    const auto load = LoadScene(scene, LoadMode::Single);
    if (!load) throw std::runtime_error("there is no scene " + scene);
    while (load->Current() == SceneLoad::State::Loading) engine_.Step(0.033);
    if (load->Current() == SceneLoad::State::Failed) throw std::runtime_error("the scene can't be loaded");
    std::printf("%s loaded in %.0f ms\n", scene.c_str(), Since(start));
  }

  // Carries out one option at once, except that `on` and `over` only store names for a later `put`
  // or `shot`. A new `over` replaces the whole list. `turn` needs an earlier `put`, and sets the
  // node's heading instead of adding to it. `wait` runs the scene in steps of 0.033 s: one second
  // takes 31 steps, since after 30 of them t is still 0.99.
  void Do(const std::string& name, const std::string& value) {
    const auto words = Split(value, ',');
    if (name == "eye")
      eye_ = Place(words);
    else if (name == "look")
      target_ = Place(words);
    else if (name == "fov")
      fov_ = std::stof(value);
    else if (name == "size")
      Resize(value);
    else if (name == "put")
      Put(value);
    else if (name == "on")
      on_ = value;
    else if (name == "turn")
      FindInTree(*last_, words.at(0))->SetLocalRotation(FromEuler({0, std::stof(words.at(1)), 0}));
    else if (name == "wait")
      for (float t = 0; t < std::stof(value); t += 0.033f) engine_.Step(0.033);
    else if (name == "quality")
      GameSetting::SetQuality(EQuality(std::stoi(value)));
    else if (name == "list")
      listed_ = std::stoul(value);
    else if (name == "over")
      over_ = words;
    else if (name == "shot")
      Shoot(value);
    else
      throw std::runtime_error("unknown: " + name);
  }

private:
  static double Since(std::chrono::steady_clock::time_point start) {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
  }

  // The display was made for the old size. Dropping it lets the next shot make one of the new
  // size.
  void Resize(const std::string& value) {
    const auto words = Split(value, 'x');
    Module<Screen>() = {std::stoi(words.at(0)), std::stoi(words.at(1))};
    display_.reset();
  }

  // Adds a model in one of two ways. After `on` it becomes a child of that node in the last
  // free-standing model, and no place is read. Otherwise it stands in the scene by itself and
  // becomes the model that `on` and `turn` refer to. So `on` needs an earlier `put` of its own
  // kind.
  void Put(const std::string& value) {
    const auto parts = Split(value, '@');
    const auto model = assets::Load<NodeTemplate>(parts.at(0));
    if (!model) throw std::runtime_error("there is no template " + parts.at(0));
    if (!on_.empty()) {
      const Ref<Node> holder = FindInTree(*last_, on_);
      if (!holder) throw std::runtime_error("there is no node " + on_);
      Clone(*model->Root(), holder);
      // `on` holds for one model. `last_` stays as it was, so more parts can be attached to the
      // same vehicle.
      on_.clear();
      return;
    }
    const auto words = Split(parts.at(1), ',');
    last_ = Clone(*model->Root());
    const Vec3 place = Place(words);
    const Ref<Terrain> ground = Terrain::Active();
    const bool onGround = ground && words.at(1).starts_with('+');
    // A model with a height relative to the ground leans with the slope; one with a fixed height
    // stands upright.
    const Quat slope = onGround ? FromToRotation(kUp, ground->Normal(place)) : Quat{};
    // The heading is the right factor, so the model first turns about the vertical and then leans
    // with the ground. The other order would turn it about the world's vertical after leaning, and
    // it would no longer lie on the slope.
    last_->SetLocalPose(place, slope * AngleAxis(words.size() > 3 ? std::stof(words[3]) : 0, kUp));
  }

  // Places the camera, lets the scene settle, draws the same frame repeatedly to measure it, and
  // then saves the picture and prints the statistics.
  void Shoot(const std::string& file) {
    const Ref<Camera> camera = GameActor::GetCachedCamera();  // the first call sets the game's own field of view
    camera->Node().SetLocalPose(eye_, LookRotation(target_ - eye_));
    camera->fov = fov_;
    // Starts from the defaults, so that effects of an earlier shot don't remain. An unknown name
    // in `over` is noticed here, where `at` throws.
    camera->post = {};
    for (const std::string& effect : over_) kOver.at(effect)(camera->post);
    // The scenery's level of detail depends on the object that the game's camera follows, normally a vehicle in front
    // of it.
    constexpr float kAhead = 10;
    // With the eye at 200,5,180 and the target at 200,5,220 this is 200,5,190, whatever the
    // distance to the target is.
    CameraView::Ins().CameraTargetPosition = eye_ + Normalize(target_ - eye_) * kAhead;
    // About one second of game time, so that whatever follows the camera over several frames can
    // catch up before the frame is taken.
    for (int i = 0; i < 30; ++i) engine_.Step(0.033);
    const Screen& screen = Module<Screen>();
    if (!display_) display_ = Display::Headless(screen.width, screen.height);
    const FrameList& frame = CurrentFrame();
    // This first drawing isn't timed, so work that is done just once for a new frame or display
    // doesn't distort the measurement.
    display_->Draw(frame);
    display_->ReadBack();
    constexpr int kTimes = 5;
    double best = 1e9;
    // This clock counts the processor time of the program, while Since measures elapsed time. With
    // several busy threads the first can be the greater.
    const std::clock_t work = std::clock();
    for (int i = 0; i < kTimes; ++i) {
      const auto start = std::chrono::steady_clock::now();
      display_->Draw(frame);
      display_->ReadBack();
      // The shortest time is kept, as other programs can only make a drawing slower.
      best = std::min(best, Since(start));
    }
    const std::clock_t worked = std::clock() - work;
    const auto picture = display_->ReadBack();
    if (!GameUtil::SaveByteToFile(file, file.ends_with(".jpg") ? EncodeJpeg(*picture) : EncodePng(*picture)))
      throw std::runtime_error("can't write " + file);
    std::size_t triangles = 0, draws = 0;
    std::map<std::string, std::size_t> meshes;
    for (const View& view : frame.views)
      for (const DrawItem& item : std::span(frame.items).subspan(view.firstItem, view.itemCount)) {
        // Three indices make a triangle. A mesh part with 3600 indices and 4 instances counts as
        // 4800 triangles, and an instance count of 0 counts as one. Items without a mesh have
        // their own index count and share one entry in the list. A mesh that appears in several
        // views is counted in each.
        const std::size_t one = (item.mesh ? item.mesh->parts[item.part].count : item.indexCount) / 3;
        meshes[item.mesh ? item.mesh->name : "lines and particles"] += one * std::max(item.instanceCount, 1u);
        triangles += one * std::max(item.instanceCount, 1u);
        ++draws;
      }
    // The average for one drawing, unlike `best`: 500 ms of processor time in total is printed as
    // 100 ms.
    const double all = double(worked) * 1000 / CLOCKS_PER_SEC / kTimes;
    std::printf("%s: %zu triangles, %zu draws, %.1f ms (%.0f ms of all processors)\n", file.c_str(), triangles, draws,
                best, all);
    // The count comes first in the pairs, so that sorting them in descending order puts the
    // heaviest mesh at the top.
    std::vector<std::pair<std::size_t, std::string>> heaviest;
    for (const auto& [name, count] : meshes) heaviest.emplace_back(count, name);
    std::ranges::sort(heaviest, std::greater());
    // The list may ask for more meshes than there are, and `first` must not go past the end.
    // Without `list` the number is 0 and nothing is printed.
    for (const auto& [count, name] : std::span(heaviest).first(std::min(listed_, heaviest.size())))
      std::printf("  %7zu %s\n", count, name.c_str());
  }

  // Declared first, so the engine exists before the other members and is destroyed after the
  // display and the references to nodes.
  Engine engine_;
  std::unique_ptr<Display> display_;
  Vec3 eye_{0, 10, -10}, target_;
  float fov_ = 50;
  std::size_t listed_ = 0;
  // The last model that was put into the scene without `on`.
  Ref<Node> last_;
  std::string on_;
  std::vector<std::string> over_;
};

}  // namespace

// Errors from the options and from loading end up in the handler below, which prints them and
// returns 1. Pictures that were saved before the error remain.
int main(int count, char** arguments) try {
  if (count < 3) throw std::runtime_error("usage: sceneshot SCENE eye=x,y,z look=x,y,z shot=FILE …");
  Studio studio(arguments[1]);
  for (int i = 2; i < count; ++i) {
    const std::string argument = arguments[i];
    // The first equals sign separates name and value, so a file name may contain others.
    const std::size_t equals = argument.find('=');
    if (equals == argument.npos) throw std::runtime_error("name=value expected: " + argument);
    studio.Do(argument.substr(0, equals), argument.substr(equals + 1));
  }
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "sceneshot: %s\n", error.what());
  return 1;
}
