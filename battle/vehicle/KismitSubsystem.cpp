/*
 * Loads node graphs and hands them out to vehicles, and drives the level's graph. `InstanceAIRoot`
 * keeps one template for each name and builds every vehicle's graph from it, so a file is read
 * once however many vehicles use it. `Update` runs only the level's graph, not those of the
 * vehicles.
 */
#include "battle/vehicle/KismitSubsystem.h"

#include "battle/vehicle/AIMainNode.h"
#include "battle/vehicle/Battlefield.h"
#include "core/app/GameManager.h"
#include "core/stage/StageSubsystem.h"
#include "engine/log.h"
#include "resources/FileExplaner.h"
#include "resources/ResourcesPathHelper.h"

namespace {

template <class Graph> std::unique_ptr<Graph> LoadGraph(const std::filesystem::path& downloads,
                                                        std::string_view resources, const std::string& name) {
  auto graph = std::make_unique<Graph>(FormatNodes(FileExplaner::LoadContent(downloads, resources, name)));
  // An empty graph is still returned and kept as a template, so later requests for that name
  // neither load nor warn again.
  if (graph->NodeObjects().empty()) engine::LogWarning("There is no node graph {0}{1}", resources, name);
  graph->FileName = name;
  graph->bEnabled = true;
  return graph;
}

}  // namespace

KismitSubsystem::KismitSubsystem() = default;
KismitSubsystem::~KismitSubsystem() = default;

std::unique_ptr<AIMainNode> KismitSubsystem::InstanceAIRoot(VehicleBase& ctrl, const std::string& aiName) {
  auto* kismit = GameManager::GetSubsystem<KismitSubsystem>();
  if (!kismit || aiName.empty()) return nullptr;
  auto found = kismit->mAINodesTemplates.find(aiName);
  // The graph is loaded before `emplace` runs, so if loading throws, no entry remains and the next
  // request tries again.
  if (found == kismit->mAINodesTemplates.end())
    found = kismit->mAINodesTemplates
                .emplace(aiName, LoadGraph<AIMainNode>(ResourcesPathHelper::GetAIPath(),
                                                       ResourcesPathHelper::AIResourcePath, aiName))
                .first;
  return std::make_unique<AIMainNode>(*found->second, ctrl);
}

void KismitSubsystem::BeginPlay() {
  if (mMainNode) mMainNode->BeginPlay();
}

void KismitSubsystem::EndLevel() {
  mMainNode.reset();
  IsEnableKismit = false;
}

void KismitSubsystem::Update() {
  const Battlefield* arena = Battlefield::Now();
  if (mMainNode && IsEnableKismit && arena && arena->IsGameReady() &&
      StageSubsystem::CurStateType() == StageType::StageType_Arena)
    mMainNode->UpdateOp();
}
