#pragma once

#include "core/app/ISubsystem.h"
#include "engine/scene.h"

#include <algorithm>
#include <array>
#include <memory>
#include <string>
#include <string_view>

// Switches from one scene to the next: features clean up, the loading scene replaces the old one, and its
// `AsynSceneLoading` loads the new one.
//
//   SceneSubsystem::AsyncSwitchScene(SceneSubsystem::LoginSceneName, {this, &Login::ShowLoadingScreen}, true);
//
// Local events of type `MsgType_Scene` report the progress; register for them before: Load, Progress, then Finished or
// Failded, with the scene's name.
class SceneSubsystem final : public ISubsystem {
public:
  // `LoadingSceneIn` is called once, when the loading scene is loaded. A new switch can begin at any time; it replaces
  // the running one.
  static void AsyncSwitchScene(std::string_view SceneName, VoidFunctionCallback LoadingSceneIn, bool EnableFadeOut);

  // Where the next switch leads. The lobby sets a battle's map before it enters the battle's stage.
  static const std::string& LoadSceneName();
  static void SetTargetLoadingScene(std::string_view SceneName);
  static void SetLodSceneDesc(std::string_view TextId);

  // The scenes that come with the program. Battle maps aren't among them: servers and tables name these.
  static constexpr std::array<std::string_view, 8> BuildInScenes{
      "LoadingScene",      "LoginScene",   "cheku_xin",         "Level02_fresh",
      "ReplaceDepotScene", "cheku_sulian", "cheku_wanshengjie", "cheku_shengdanjie"};
  static constexpr std::string_view LoadingSceneName = BuildInScenes[0], LoginSceneName = BuildInScenes[1],
                                    GuideSceneName = BuildInScenes[3], DepotReplaceTempSceneName = BuildInScenes[4];

  static int DEPOT_THEME_ID();
  static bool SetDeportThemeID(int id);  // false when it is that one already, or no lobby theme
  static std::size_t GetDeportThemeIndex(int id);
  // The lobby in the player's theme.
  static std::string_view DepotSceneName() { return BuildInScenes[GetDeportThemeIndex(DEPOT_THEME_ID())]; }

  // True until the new scene begins to load: work that belongs to an earlier switch must stop.
  static bool IsSwitching();

  void Init() override;
  void Update() override;

private:
  void DoAsyncSwitchScene();
  void LoadingLevelWasLoaded(engine::Scene& scene, engine::LoadMode mode);

  enum class Step { Idle, FadingOut, LoadingSceneComes, Unloading };
  Step step_ = Step::Idle;
  VoidFunctionCallback loadingSceneIn_;
  std::shared_ptr<const engine::SceneLoad> loadingScene_;
};
