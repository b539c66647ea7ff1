#pragma once

#include "base/Callback.h"
#include "engine/node.h"
#include "engine/render/camera.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Small operations on objects of the scene. A missing object changes nothing and finds nothing.
namespace GameUtil {

// An empty object beside `original`, in the same place.
Ref<engine::Node> NewGameObject(std::string name, const engine::Node& original);

// Attaches a node at another's origin, without rotation. It keeps its size in the world, or gets the given place and
// size.
void AttachGameObject(Ref<engine::Node> parent, Ref<engine::Node> node);
void AttachGameObject(Ref<engine::Node> parent, Ref<engine::Node> node, engine::Vec3 position, engine::Vec3 scale);

// Searches see inactive nodes and the root itself, parents before children.
Ref<engine::Node> FindSubGameObject(Ref<engine::Node> root, std::string_view name);
// All of them. With `ignoreUpper` capital letters in the names count as small ones: write the part in small letters.
std::vector<Ref<engine::Node>> FindSubGameObjects(Ref<engine::Node> root, std::string_view part, bool ignoreUpper);

// Moves all nodes of a tree to a layer, but those on the excluded one. With two exceptions: active nodes only.
void SetLayer(Ref<engine::Node> root, int layer, int exclude = -1);
void SetLayer(Ref<engine::Node> root, int layer, int exclude, int exclude1);

// Drawing order in battles: `Renderer::sortingLayer`.
enum class ECANVAS_SORTING_LAYER : std::int32_t {
  DEFAULT,
  CANVAS_AREAN_LAYER_HUD,
  CANVAS_AREAN_LAYER_MAIN_UI,
  CANVAS_AREAN_LAYER_AIM,
  CANVAS_AREAN_LAYER_DIE,
  CANVAS_AREAN_LAYER_MINMAP,
  CANVAS_AREAN_LAYER_GUIDE,
  CANVAS_AREAN_LAYER_EFFECT,
  CANVAS_AREAN_LAYER_EFFECT1,
  Count
};
int GetSortingLayer(int index);  // DEFAULT when there is none of that number

// Places on the screen are in pixels from the bottom left.
bool TouchUI(engine::Vec2 screenPos);  // over something of a screen that can be touched
bool CheckScreenPosIsInViewort(Ref<engine::Camera> camera, engine::Vec2 screenPos);

// ---- Nothing in the game calls what follows.
Ref<engine::Node> FindSubGameObjectApproach(Ref<engine::Node> root, std::string_view part);  // whose name contains it
// Turns a node about its parent's vertical axis, and leaves its other two angles.
void SetTransformRot(Ref<engine::Node> node, float degrees);
void DestoryAnimtion(Ref<engine::Node> root);  // ends all animations in a tree, at once
engine::Vec2 GetScreenSize();                  // pixels
// A new effect of that name in a screen, at its parent's origin. There is no callback if it doesn't exist.
void LoadResourceParticleSystemInstanceAsyn(std::string name, Ref<engine::Node> parent,
                                            TFunctionCallback<Ref<engine::Node>> loaded = {});

}  // namespace GameUtil
