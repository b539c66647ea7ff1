#pragma once

#include "base/Tracked.h"
#include "core/setting/GameQuality.h"
#include "engine/math/types.h"
#include "engine/node.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {
class Camera;
class Canvas;
class DirectionalLight;
}  // namespace engine

// How much detail a vehicle shows.
enum class EVehicleViewLOD : std::int32_t { ViewLOD_None, ViewLOD_0, ViewLOD_1, ViewLOD_2 };
using enum EVehicleViewLOD;

// Base of the vehicles, and common functions for the 3D world: its layers, its cameras, its objects by name,
// visibility, and the ground.
class GameActor : public Tracked {
public:
  virtual void Update(float /*DeltaTime*/) {}
  virtual void LateUpdate(float /*DeltaTime*/) {}
  virtual void OnApplicationPause() {}
  virtual void OnApplicationFocus(bool /*Focus*/) {}

  // ---- layers. A mask is `engine::Layers(GameActor::LAYER_BUNKER, GameActor::LAYER_BRIDGE)`.
  static constexpr int LAYER_DEFAULT = 0;
  static constexpr int LAYER_WATER = 4;
  static constexpr int LAYER_UI = 5;
  static constexpr int LAYER_BUNKER = 8;  // cover
  static constexpr int LAYER_DESTORY_WOOD = 9;
  static constexpr int LAYER_DESTORY_CONCRETE = 10;
  static constexpr int LAYER_FALL_DOWN_TREE = 11;
  static constexpr int LAYER_ACTOR = 12;        // vehicles
  static constexpr int LAYER_ACTOR_LOCAL = 13;  // the player's own
  static constexpr int LAYER_LOADING_CAMERA = 14;
  static constexpr int LAYER_TERRAIN = 15;
  static constexpr int LAYER_NO_MOVEABLE = 16;  // where driving is impossible
  static constexpr int LAYER_GRASS = 17;
  static constexpr int LAYER_HELICOPTER_MOVE = 18;
  static constexpr int LAYER_INVISIBLE = 19;  // no camera draws it, but shells hit it
  static constexpr int LAYER_BORDER = 20;
  static constexpr int LAYER_XUNZHANG = 21;       // medals
  static constexpr int LAYER_UGUI_PARTICLE = 22;  // particles among widgets
  static constexpr int LAYER_BRIDGE = 23;
  static constexpr int LAYER_BUNKER_BROKEN = 24;  // cover that breaks
  static constexpr int LAYER_FALL_DOWN_TREE_GRASS = 25;
  static constexpr int LAYER_TERRAIN_BUNKER = 26;
  static constexpr int LAYER_BUNKER_BROKEN_BUFF = 27;  // cover broken by a buff
  static constexpr int LAYER_BOX = 29;
  static constexpr int LAYER_PREVIEW = 30;  // only cameras that draw into a texture see it
  static constexpr int LAYER_JUMP = 31;     // ramps

  // ---- cameras and light: found and set up when they are asked for, and again after they have gone
  static constexpr float CAM_FOV = 50, CAM_KICKOFF_FOV = 7.5f, CAM_TOPVIEW_FOV = 15;  // degrees
  static constexpr float CAM_NEAR_CLIP = 0.25f, CAM_NEAR_KICKOFF_CLIP = 0.5f;         // metres
  static Ref<engine::Camera> GetCachedCamera();  // never empty: a scene without one gets one
  // Widgets need no camera of their own: these return their canvas.
  static Ref<engine::Canvas> GetCachedUICamera();         // of the screens
  static Ref<engine::Canvas> GetCachedLoadingUICamera();  // of loading screens; empty without a loading scene
  static Ref<engine::Canvas> GetUICameraByLayer(int Layer);
  static void UpdateCameraDepthFlag(EQuality Quality);  // after a scene has come in: water fades at its shores
  static void EnableGameCamera(bool Enable);  // in the lobby: a screen that covers everything saves its picture
  static bool IsOnDepotStage();
  static Ref<engine::DirectionalLight> GetMainDirectionLight();  // the brightest

  // ---- objects by name, below a root or the root itself, inactive ones too. Empty when there is none, or no root.
  static Ref<engine::Node> GetChildGameObject(const Ref<engine::Node>& Root, std::string_view Name);
  static Ref<engine::Node> GetGameObject(const Ref<engine::Node>& Root, std::string_view Name);  // children first
  template <class T> static Ref<T> GetComponet(const Ref<engine::Node>& Root, std::string_view Name);
  static std::string GetGameObjectHierarchyPath(const Ref<engine::Node>& Obj);  // "Level/Static/Gate"

  // ---- what is in sight
  static bool IsPointVisible(engine::Vec3 Position, bool CheckBunker);  // CheckBunker: and nothing hides it
  static float GetCameraDistance(engine::Vec3 Pos);                     // along the ground, from where the camera looks
  static float GetWatchFreeCameraDistance(engine::Vec3 Pos);            // from the camera itself
  static EVehicleViewLOD GetDistanceViewLOD(float Distance);
  static EVehicleViewLOD GetPointViewLOD(engine::Vec3 Pos) { return GetDistanceViewLOD(GetCameraDistance(Pos)); }

  // ---- factors that are meant for 30 frames a second, for as many as there are
  static float ScaleFactor(float Factor);

  // ---- the ground (GameActorGround.cpp). Battles compute with it: the results have the same bits on every machine.
  //
  // A point finds ground up to 5 m above it or anywhere below. Jump ramps and bridges count in levels that have them;
  // false means that nothing was found, and leaves the results unchanged.
  static void SetSceneColliders(bool HasBridge, bool HasJump);
  static bool SampleBunkerTerrain(engine::Vec3 WorldPos, engine::Vec3& Pos, engine::Vec3& Normal, bool SampleBunker,
                                  bool SampleJump);
  static bool SampleTerrainBunkerTerrain(engine::Vec3 WorldPos, engine::Vec3& Pos, engine::Vec3& Normal);
  // The higher one of these and the terrain.
  static bool SampleTerrainHeight(engine::Vec3 WorldPos, float& Height, float Offset, bool SampleBunker,
                                  bool SampleJump);
  static bool SampleTerrainPosAndNormal(engine::Vec3 WorldPos, engine::Vec3& Pos, engine::Vec3& Normal,
                                        bool SampleBunker);
  static bool SampleTerrainNormal(engine::Vec3 WorldPos, engine::Vec3& Normal, bool SampleBunker);
  // The terrain only ever raises `Height`.
  static bool SampleTerrainBunkerHeight(engine::Vec3 WorldPos, float& Height, float Offset);
  // For a position that another client reports: whether a bridge or ramp is on the way there, and its height.
  static bool SmpleTerrainBunkerHeightRevise(engine::Vec3 CurWorldPos, engine::Vec3 DestWorldPos, float& ReviseHeight);
};

template <class T> Ref<T> GameActor::GetComponet(const Ref<engine::Node>& Root, std::string_view Name) {
  if (!Root) return {};
  if (Root->name == Name)
    if (Ref<T> own = Root->Get<T>()) return own;
  for (engine::Node* child : Root->Children())
    if (Ref<T> found = GetComponet<T>(child, Name)) return found;
  return {};
}
