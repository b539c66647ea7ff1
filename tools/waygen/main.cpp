// waygen MAPS ASSETS: measures where vehicles can drive on the maps whose sources are in MAPS, for the game's server,
// which loads no scenes. Writes Maps/NAME/Ways.txt in ASSETS.
#include "base/Files.h"
#include "battle/arena/Register.h"
#include "battle/movement/PathFinder.h"
#include "engine/components.h"
#include "engine/engine.h"
#include "engine/scene.h"
#include "engine/workers.h"
#include "lobby/Register.h"
#include "scene/EnvorimentSetter.h"
#include "scene/Register.h"
#include "scene/SceneSubsystem.h"
#include "social/Register.h"

#include <cstdio>
#include <stdexcept>

namespace {

// Loads a map and runs the engine until its scene can be measured. A scene that is not found or
// fails to load throws, which ends the whole run.
void LoadMap(engine::Engine& engine, const std::string& name) {
  SceneSubsystem::SetTargetLoadingScene(name);
  const auto load = engine::LoadScene(name, engine::LoadMode::Single);
  if (!load) throw std::runtime_error("there is no scene " + name);
  while (load->Current() == engine::SceneLoad::State::Loading) engine.Step(0.033);
  if (load->Current() == engine::SceneLoad::State::Failed) throw std::runtime_error(name + " can't be loaded");
  engine.Step(0.033);  // the scene's components start
  // Read only after the step above, once the components have started. Without a width there would
  // be nothing to measure.
  if (EnvorimentSetter::GetMapMax().x <= 0) throw std::runtime_error(name + " has no size");
}

}  // namespace

// The try covers the whole body, so an error in one map prints a message and returns 1; the maps
// after it are not measured.
int main(int count, char** arguments) try {
  if (count != 3) throw std::runtime_error("usage: waygen MAPS ASSETS");
  engine::Engine engine;
  engine::RegisterEngineComponents();
  RegisterScene();
  RegisterLobby();
  RegisterSocial();
  RegisterVehicles();
  engine::Module<engine::Workers>().waits = true;
  for (const auto& map : std::filesystem::directory_iterator(arguments[1])) {
    if (map.path().extension() != ".txt") continue;
    // The file's name without .txt is both the name of the scene and that of the output folder.
    const std::string name = map.path().stem();
    LoadMap(engine, name);
    // A new PathFinder is made for each map while that map is the loaded scene, so LoadMap has to
    // come first.
    if (!GameUtil::SaveStringToFile(std::filesystem::path(arguments[2]) / "Maps" / name / "Ways.txt",
                                    PathFinder().Write()))
      throw std::runtime_error("can't write the ways of " + name);
  }
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "waygen: %s\n", error.what());
  return 1;
}
