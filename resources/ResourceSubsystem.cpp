/*
 * Answers requests for assets from a cache, by joining a load under way, or by starting a new one.
 * An asynchronous request passes from Request through the queue to StartWaiting and ends in
 * Finish, which fills the cache, calls everyone who asked and starts the next load. LoadNow uses
 * the same cache but skips the queue. The static methods look the subsystem up at each call, and
 * Init has to run before the first load because it creates the bundle manager.
 */
#include "resources/ResourceSubsystem.h"

#include "base/Format.h"
#include "base/Guard.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/util/AssetLoads.h"
#include "engine/http.h"
#include "engine/image.h"
#include "engine/log.h"
#include "engine/ui/fx.h"
#include "engine/ui/layout.h"
#include "resources/ABMaterialTextureDesc.h"
#include "resources/GamePathHelper.h"
#include "resources/cdn/InstalledResources.h"

namespace {

constexpr float kInputReturns = 6;  // seconds until input is enabled again

ResourceSubsystem* Find() { return GameManager::GetSubsystem<ResourceSubsystem>(); }

// The name of the layout file for a path like "GUI/GuiPrefab/DialogFrame"; empty if there is none.
std::string LayoutOf(const std::string& path) {
  // Without a "/" rfind gives npos, and npos + 1 wraps around to 0, so the whole path is the name.
  const std::string name = path.substr(path.rfind('/') + 1);
  return path.starts_with("GUI/") && engine::Module<engine::Layouts>().Exists(name) ? name : std::string();
}

// Creates UI effects that have no file of their own.
ResourceSubsystem::Asset StandIn(const std::string& path) {
  // Uses the pattern directly, since calling the Place with an empty name would give an empty text
  // instead of the folder.
  const std::string folder = Format(GamePathHelper::GetUIParticlesPath.pattern, "");
  const Ref<engine::Node> effect = path.starts_with(folder) ? engine::MakeEffect(path.substr(folder.size())) : nullptr;
  return effect ? std::make_shared<engine::NodeTemplate>(effect) : nullptr;
}

}  // namespace

void ResourceSubsystem::Init() {
  bundles_ = std::make_unique<AssetBundleManager>();
  engine::RegisterComponent<ABMaterialTextureDesc>();
  // Code that loads through AssetLoads thereby shares this cache and queue.
  AssetLoads::Ins().load = LoadNow;
  AssetLoads::Ins().request = Request;
  AssetLoads::Ins().exists = Exists;
  Services& services = Services::Ins();
  // Functions rather than values, so folder and version are looked up at each call.
  services.DownloadFolder = [] { return ResourcesPathHelper::GetCDNBundleCachePath().string(); };
  services.ResourceVersionNum = [] { return CDNHelper::ReadPublication().version; };
}

void ResourceSubsystem::Update() {
  inputReturns_ -= engine::Time().delta;
  // The call sets the countdown to 6 s again, so the event is repeated about every 6 s even if
  // nobody switched input off. Its listeners must cope with repeats.
  if (inputReturns_ <= 0) UpdateCanTriggerEvent();
}

// ---- ResourceSubsystem: loading

void ResourceSubsystem::Request(const std::string& path, const engine::AssetKind& kind, Done done) {
  ResourceSubsystem* all = Find();
  if (!all || path.empty()) return done(nullptr);
  // Paths that differ only in upper and lower case share one entry. The load itself keeps the
  // spelling of the first request.
  const std::string key = engine::LowerCase(path);
  if (const auto found = all->templates_.find(key); found != all->templates_.end()) {
    // The pointer is copied because the callback may clear the cache, which would otherwise
    // destroy the asset while it is in use.
    Guard("LoadResourceAsyn - " + path, [&, asset = found->second] { done(asset); });
    return;
  }
  const auto [load, isNew] = all->loads_.try_emplace(key);
  load->second.callbacks.push_back(std::move(done));
  // A later request for the same path only adds its callback. The kind of the first request
  // decides how it is loaded; Cast gives null to those who wanted another.
  if (!isNew) return;
  load->second.path = path;
  load->second.kind = &kind;
  load->second.source = all->bundles_->GetResourceAsyncType(path, kind);
  all->waiting_.push_back(key);
  all->StartWaiting();
}

void ResourceSubsystem::StartWaiting() {
  // Of 35 requests at once, 30 start and 5 wait until Finish frees a place.
  while (running_ < MAX_LOAD_COUNT && !waiting_.empty()) {
    const std::string key = std::move(waiting_.front());
    waiting_.pop_front();
    // Counted before the load starts, so that the number is right even if the load ends
    // immediately and Finish lowers it.
    ++running_;
    const Load& load = loads_.at(key);
    const Done finish{*this, [this, key](const Asset& asset) { Finish(key, asset); }};
    if (load.source == ResObj)
      engine::assets::Store().LoadAsync(*load.kind, load.path, finish);
    else
      bundles_->LoadAssetAysnc(load.path, *load.kind, load.source, finish);
  }
}

// The load is removed before its callbacks run, so that their own requests start new loads.
void ResourceSubsystem::Finish(const std::string& key, const Asset& loaded) {
  const auto load = loads_.extract(key);
  const Asset asset = loaded ? loaded : StandIn(load.mapped().path);
  // Lowered before the callbacks, so that a request made in one of them can use the free place at
  // once.
  --running_;
  // Keeps an entry that LoadNow may have added meanwhile. Null isn't stored, so a missing asset is
  // looked for again at the next request.
  if (asset) templates_.try_emplace(key, asset);
  for (const Done& done : load.mapped().callbacks)
    Guard("ResourceSubsystem.UpdateAsyncResourceLoading - " + load.mapped().path, [&] { done(asset); });
  StartWaiting();
}

ResourceSubsystem::Asset ResourceSubsystem::LoadNow(const std::string& path, const engine::AssetKind& kind) {
  ResourceSubsystem* all = Find();
  if (!all || path.empty()) return nullptr;
  // The cached asset may be of another kind than the one asked for; LoadResourceSync checks that
  // with Cast.
  if (Asset known = GetCachedObjectTemplate(path)) return known;
  Asset asset = all->bundles_->SyncLoadAssetBundle(path, kind);
  if (!asset) asset = engine::assets::Store().Load(kind, path);
  if (!asset) asset = StandIn(path);
  if (asset) all->templates_.try_emplace(engine::LowerCase(path), asset);
  return asset;
}

// Asks only the bundles and the store. Effects that StandIn would create don't count.
bool ResourceSubsystem::Exists(const std::string& path, const engine::AssetKind& kind) {
  const ResourceSubsystem* all = Find();
  return (all && all->bundles_->GetResourceAsyncType(path, kind) != ResObj) ||
         engine::assets::Store().Exists(kind, path);
}

void ResourceSubsystem::ReportOtherKind(const std::string& path) {
  engine::LogError("LoadResourceAsyn Load Failed - {0}: it was loaded as something else", path);
}

void ResourceSubsystem::LoadResourceInstanceAsyn(float DelayTime, const std::string& ResPath,
                                                 Callback<void(Ref<engine::Node>)> Done) {
  // DelayTime has no influence on layouts.
  if (const std::string layout = LayoutOf(ResPath); !layout.empty())
    return engine::MainThread::Post([Done, layout] {
      if (Done) Done(engine::Module<engine::Layouts>().Make(layout, {}));
    });
  // If the caller no longer exists, no object may be created: it would stay in the scene.
  const auto make = [Done](std::shared_ptr<engine::NodeTemplate> made) {
    // The template stays in the cache for others, so each caller gets a copy of its own.
    if (Done) Done(made ? engine::Clone(*made->Root()) : nullptr);
  };
  ResourceSubsystem* all = Find();
  auto* timers = GameManager::GetSubsystem<TimerSubsystem>();
  if (DelayTime < 0.001f || !all || !timers) return LoadResourceAsyn<engine::NodeTemplate>(ResPath, make);
  // The lower bound must not exceed the upper one: 0.5 gives a wait between 0.01 and 0.5 s, while
  // 0.005 gives exactly 0.005, which is raised to 0.01 below.
  const float wait = std::uniform_real_distribution(std::min(0.01f, DelayTime), DelayTime)(all->random_);
  // Shorter timers run at once, but callers rely on a later frame: they may still be under construction.
  timers->RegisteTime(std::max(double(wait), 0.01),
                      [ResPath, make] { LoadResourceAsyn<engine::NodeTemplate>(ResPath, make); });
}

void ResourceSubsystem::LoadSceneAsyn(const std::string& ResPath,
                                      Callback<void(const AssetBundleManager::Bundle&)> Done) {
  if (ResourceSubsystem* all = Find())
    all->bundles_->LoadSceneAysnc(ResPath, std::move(Done));
  else
    Done(nullptr);
}

void ResourceSubsystem::DownloadHttpImage(const std::string& path, Loaded<engine::Texture> Done) {
  // Goes past the cache and the queue: each call fetches the picture again, and an error gives
  // null.
  engine::SendHttp({.url = path}, [path, Done](const engine::HttpAnswer& answer) {
    Done(answer.error.empty() ? engine::ReadImage(AsBytes(answer.body), path) : nullptr);
  });
}

// ---- ResourceSubsystem: loaded assets

ResourceSubsystem::Asset ResourceSubsystem::GetCachedObjectTemplate(const std::string& ResPath) {
  const ResourceSubsystem* all = Find();
  if (!all) return nullptr;
  const auto found = all->templates_.find(engine::LowerCase(ResPath));
  return found == all->templates_.end() ? nullptr : found->second;
}

void ResourceSubsystem::ClearResourceFromCache(const std::string& ResPath) {
  ResourceSubsystem* all = Find();
  // Bundles and store are told only if the asset was in the cache. A load under way isn't stopped
  // and will add its asset afterwards.
  if (!all || !all->templates_.erase(engine::LowerCase(ResPath))) return;
  all->bundles_->ClearBundleAssetFromCache(ResPath);
  engine::assets::Unload(ResPath);
}

// Leaves loads_ and waiting_ alone, because Finish relies on finding the entry of each running
// load.
void ResourceSubsystem::ClearCachedResourceTemplate() {
  templates_.clear();
  bundles_->Clear();
}

// ---- ResourceSubsystem: input

void ResourceSubsystem::UpdateCanTriggerEvent(bool bTrigger) {
  ResourceSubsystem* all = Find();
  if (!all) return;
  all->inputReturns_ = kInputReturns;
  all->OnCanTriggerEvent(bTrigger);
}
