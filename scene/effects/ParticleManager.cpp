/*
 * Hands out effects from one pool of node copies per template. Spawn finds or creates the pool,
 * Get moves an idle instance to those in use, and Play clones, places and starts it, at once or
 * from OnLoaded when the template has arrived. Set takes it back, when a caller returns it or
 * Update finds it over, and counts up `use`, against which each handle is checked. Callbacks run
 * in the middle of this and may spawn or return effects, so the methods finish with an instance
 * before they call one.
 */
#include "scene/effects/ParticleManager.h"

#include "base/Enum.h"
#include "core/state/RunDatas.h"
#include "engine/assets/asset.h"
#include "engine/particles/system.h"
#include "engine/render/renderer.h"
#include "engine/ui/problems.h"
#include "resources/GamePathHelper.h"
#include "resources/ResourceSubsystem.h"
#include "scene/effects/ParticleSorting.h"

#include <algorithm>
#include <list>
#include <map>
#include <optional>
#include <string>
#include <vector>

using engine::Node;
using engine::Vec3;

namespace {

constexpr double kLifeTime = 2, kUiLifeTime = 5;  // seconds
constexpr std::string_view kFolder = "Particles/";

// The order of the fields matters: the Spawn that takes a parent fills them by position.
struct Request {
  ParticlePlayType loop = Play_Default;
  bool follows = false;  // follows the parent; otherwise it keeps its position
  Ref<Node> parent = {};
  Vec3 position = {}, rotation = {}, scale = engine::kOne;
  ParticleManager::Loaded loaded = {};
  std::optional<int> layer = {};  // sorting layer
};

class ParticleHolder;

}  // namespace

// An instance of an effect template, and its current use.
struct ParticleRecycle : Tracked {
  explicit ParticleRecycle(ParticleHolder& holder) : holder(holder) {}
  ParticleHolder& holder;
  Ref<Node> object;  // created when it first plays
  Request request;
  std::uint32_t use = 0;  // grows with each return, so that old handles don't reach the next effect
  bool shown = true, playing = false, sorted = false;
  double since = 0;  // when it was requested, then when it started
};

namespace {

// The pool of one effect template.
class ParticleHolder : public Tracked {
public:
  // The time depends on the name alone: "_ui_" anywhere in it gives 5 seconds, otherwise it is 2.
  explicit ParticleHolder(std::string_view name)
      : name_(name), lifeTime_(name.find("_ui_") == name.npos ? kLifeTime : kUiLifeTime) {}
  ParticleObjectRef Get(Request request);
  void Set(ParticleRecycle& instance);
  void Prepare();
  void Update(double now);
  void Clear();
  // The 1 is the template, counted even while it isn't loaded. Instances that have no object yet
  // count, too.
  std::size_t Count() const { return 1 + idle_.size() + inUse_.size(); }

private:
  void Load();
  void OnLoaded(std::shared_ptr<engine::NodeTemplate> loaded);
  void Make(ParticleRecycle& instance);
  void Play(ParticleRecycle& instance);

  const std::string name_;
  const double lifeTime_;                           // seconds, for effects that don't loop
  std::shared_ptr<engine::NodeTemplate> template_;  // null until it is loaded
  bool loading_ = false, prepares_ = false;
  // Handles and running methods keep the addresses of entries, so these must not move in memory,
  // as they would in a vector.
  std::list<ParticleRecycle> idle_, inUse_;  // splicing moves an instance without allocating
};

struct Pools : RunDatas<Pools> {
  std::map<std::string, ParticleHolder, std::less<>> holders;  // by name without the folder
  Ref<Node> root;  // parent of effects that follow no object, and of idle ones

  const Ref<Node>& Root() {
    if (!root) root = Node::New("_RT_ParticleManager_");
    return root;
  }
  // "Particles/hit" and "hit" lead to the same pool. References to a holder stay valid while
  // others are added, since a map doesn't move its entries.
  ParticleHolder& Holder(std::string_view name) {
    if (name.starts_with(kFolder)) name.remove_prefix(kFolder.size());
    const auto found = holders.find(name);
    return found != holders.end() ? found->second : holders.try_emplace(std::string(name), name).first->second;
  }
};

ParticleObjectRef ParticleHolder::Get(Request request) {
  // Reuses an effect that has ended, so that the pool doesn't grow beyond the number of simultaneous effects.
  if (idle_.empty()) Update(engine::Time().now);
  if (idle_.empty()) idle_.emplace_back(*this);
  inUse_.splice(inUse_.end(), idle_, idle_.begin());  // the one that was idle for longest
  ParticleRecycle& instance = inUse_.back();
  instance.request = std::move(request);
  instance.shown = true;
  instance.since = engine::Time().now;
  // Taken before Play, which returns the instance at once if its parent is gone. This handle is
  // then void; one made afterwards would refer to an idle instance.
  const ParticleObjectRef made(instance);
  if (template_)
    Play(instance);
  else
    Load();
  return made;
}

void ParticleHolder::Set(ParticleRecycle& instance) {
  // Later, it may only have waited for its template.
  const bool atOnce = instance.since == engine::Time().now;
  const bool ownerIsGone = instance.request.follows && !instance.request.parent;
  if (!instance.playing && atOnce && !ownerIsGone)
    engine::Module<engine::UiProblems>().Add("effect {0}: it was returned before it could play", name_);
  ++instance.use;
  instance.playing = false;
  // Drops a callback that is still waiting, too: an effect that is returned while its template
  // loads doesn't report anything.
  instance.request = {};
  // Under the common root, an idle object no longer depends on the parent that it followed.
  if (instance.object) {
    instance.object->SetActive(false);
    instance.object->SetParent(Pools::Ins().Root(), engine::Keep::Local);
  }
  // The instance must be in inUse_, since splicing the end iterator is undefined. A second return
  // through the same handle doesn't get here, because its number no longer matches.
  const auto place = std::ranges::find(inUse_, &instance, [](ParticleRecycle& one) { return &one; });
  idle_.splice(idle_.end(), inUse_, place);
}

void ParticleHolder::Prepare() {
  // OnLoaded reads this and calls Prepare again once the template is there.
  prepares_ = true;
  if (!template_) return Load();
  if (idle_.empty()) idle_.emplace_back(*this);
  // An idle instance has no object if it was returned while the template was still loading.
  if (!idle_.back().object) Make(idle_.back());
  idle_.back().object->SetActive(false);
}

void ParticleHolder::Load() {
  // Requests that come during the load just wait in inUse_. The flag is never reset: after a
  // success template_ makes another load needless, and after a failure the holder is erased.
  if (std::exchange(loading_, true)) return;
  // Holder has removed the folder from the start, so a name that still contains it, such as
  // "Mods/Particles/hit", is taken as a whole path.
  const std::string path = name_.find(kFolder) == name_.npos ? GamePathHelper::GetParticlesPath(name_) : name_;
  ResourceSubsystem::LoadResourceAsyn<engine::NodeTemplate>(path, {this, &ParticleHolder::OnLoaded});
}

void ParticleHolder::OnLoaded(std::shared_ptr<engine::NodeTemplate> loaded) {
  // Handles instead of a loop over inUse_, because the callbacks in Play may spawn or return
  // effects and so change that list.
  std::vector<ParticleObjectRef> waiting;
  for (ParticleRecycle& instance : inUse_) waiting.emplace_back(instance);
  if (loaded && loaded->Root()->GetBelow<engine::Renderer>(engine::Include::All)) {
    template_ = std::move(loaded);
    if (prepares_) Prepare();
    // An effect that the callback of an earlier one has returned is skipped, as its handle is void
    // by then.
    for (const ParticleObjectRef& effect : waiting)
      if (ParticleRecycle* instance = effect.Instance()) instance->holder.Play(*instance);
    return;
  }
  engine::Module<engine::UiProblems>().Add("effect {0}: {1}", name_,
                                           loaded ? "nothing in it can be seen" : "no such file");
  // Moved out before the holder is destroyed along with its instances, and called after that. A
  // callback may then request the same effect again, which makes a new holder.
  std::vector<ParticleManager::Loaded> callbacks;
  for (ParticleRecycle& instance : inUse_) callbacks.push_back(std::move(instance.request.loaded));
  // Destroys this object; the next request loads the effect again.
  Pools::Ins().holders.erase(Pools::Ins().holders.find(name_));
  for (const auto& callback : callbacks) callback({});
}

void ParticleHolder::Make(ParticleRecycle& instance) {
  instance.object = engine::Clone(*template_->Root(), Pools::Ins().Root());
}

void Sort(ParticleRecycle& instance) {
  // The flag comes last in the test, so that it is set only when there are both an object and a
  // layer.
  if (!instance.object || !instance.request.layer || std::exchange(instance.sorted, true)) return;
  std::vector<Ref<engine::Renderer>> renderers;
  instance.object->Collect(renderers, engine::Include::All);
  for (const auto& renderer : renderers) renderer->sortingLayer = GameUtil::GetSortingLayer(*instance.request.layer);
}

void ParticleHolder::Play(ParticleRecycle& instance) {
  const Request& request = instance.request;
  // Taken out first, since Set below clears the request. It also means that the callback runs only
  // once.
  const auto loaded = std::exchange(instance.request.loaded, {});
  if (request.follows && !request.parent) {
    Set(instance);
    return loaded({});
  }
  if (!instance.object) Make(instance);
  const Ref<Node> object = instance.object;
  object->SetParent(request.follows ? request.parent : Pools::Ins().Root(), engine::Keep::Local);
  object->SetLocalPose(request.position, engine::FromEuler(request.rotation));
  object->SetLocalScale(request.scale);
  // Applies what EnableParticle asked for while the template was loading.
  object->SetActive(instance.shown);
  engine::PlayParticles(*object, true);
  instance.playing = true;
  Sort(instance);
  // Starts the clock anew, so that the time spent on loading doesn't shorten the effect.
  instance.since = engine::Time().now;
  loaded(object);
}

// Fireworks and the smoke of a large explosion last longer than usual.
bool StillBurns(const Node& effect) {
  std::vector<Ref<engine::ParticleSystem>> systems;
  effect.Collect(systems);
  // Looping systems don't count: they don't stop by themselves and would hold the effect until the
  // longest time.
  return std::ranges::any_of(systems, [](const auto& system) { return !system->loop && system->Playing(); });
}

// Returns at most one effect to the pool per frame, which spreads the cost when many end together.
void ParticleHolder::Update(double now) {
  constexpr double kLongest = 6;  // s
  // With a life of 2 seconds, an effect of age 2.5 is over unless a burst still plays, and one of
  // age 6.1 is over in any case.
  const auto isOver = [&](const ParticleRecycle& one) {
    const double age = now - one.since;
    return one.request.loop == Play_NotLoop && age > lifeTime_ && (age > kLongest || !StillBurns(*one.object));
  };
  // An effect whose object was destroyed is returned even if it loops. That test must come before
  // isOver, which uses the object. Instances that wait for their template aren't playing and stay.
  const auto over = std::ranges::find_if(
      inUse_, [&](const ParticleRecycle& one) { return one.playing && (!one.object || isOver(one)); });
  if (over != inUse_.end()) Set(*over);
}

// Only those in use are destroyed one by one, as they may hang below other nodes. Idle objects are
// below the root and go with it.
void ParticleHolder::Clear() {
  for (const ParticleRecycle& instance : inUse_) engine::DestroyNow(instance.object);
}

}  // namespace

// ---- ParticleObjectRef

ParticleObjectRef::ParticleObjectRef(ParticleRecycle& instance) : instance_(&instance), use_(instance.use) {}

ParticleRecycle* ParticleObjectRef::Instance() const {
  ParticleRecycle* instance = instance_.get();
  // A handle taken at use 3 is void as soon as Set has made it 4.
  return instance && instance->use == use_ ? instance : nullptr;
}

Ref<Node> ParticleObjectRef::ParticleGameObj() const {
  const ParticleRecycle* instance = Instance();
  return instance && instance->playing ? instance->object : nullptr;
}

void ParticleObjectRef::EnableParticle(bool Enable) const {
  ParticleRecycle* instance = Instance();
  // Without a change nothing happens, so a running effect doesn't start again. Before the effect
  // plays, only `shown` is stored.
  if (!instance || std::exchange(instance->shown, Enable) == Enable) return;
  const Ref<Node> object = ParticleGameObj();
  if (!object) return;
  object->SetActive(Enable);
  engine::PlayParticles(*object, Enable);
}

void ChangeRenderSortingLayer(const ParticleObjectRef& Particle, GameUtil::ECANVAS_SORTING_LAYER Layer) {
  ParticleRecycle* instance = Particle.Instance();
  if (!instance) return;
  instance->request.layer = Num(Layer);
  // Otherwise the layer waits in the request until Play sorts the object.
  if (instance->playing) Sort(*instance);
}

// ---- ParticleManager

ParticleObjectRef ParticleManager::Spawn(ParticlePlayType Loop, std::string_view ParticleTemplate, Vec3 Position,
                                         Vec3 Rotation, Loaded ResCallback) {
  if (!ParticleTemplate.empty())
    return Pools::Ins()
        .Holder(ParticleTemplate)
        .Get({.loop = Loop, .position = Position, .rotation = Rotation, .loaded = std::move(ResCallback)});
  ResCallback({});
  return {};
}

ParticleObjectRef ParticleManager::Spawn(ParticlePlayType Loop, std::string_view ParticleTemplate,
                                         const Ref<Node>& Root, Loaded ResCallback, Vec3 LocPos, Vec3 LocRot,
                                         Vec3 LocScale) {
  if (!ParticleTemplate.empty() && Root && Root->Active())
    return Pools::Ins()
        .Holder(ParticleTemplate)
        .Get({Loop, true, Root, LocPos, LocRot, LocScale, std::move(ResCallback)});
  ResCallback({});
  return {};
}

void ParticleManager::RecycleParticle(const ParticleObjectRef& Particle) {
  if (ParticleRecycle* instance = Particle.Instance()) instance->holder.Set(*instance);
}

void ParticleManager::Prespawn(std::string_view ParticleTemplate) {
  if (!ParticleTemplate.empty()) Pools::Ins().Holder(ParticleTemplate).Prepare();
}

std::size_t ParticleManager::ParticleCount() {
  std::size_t count = 0;
  for (const auto& [name, holder] : Pools::Ins().holders) count += holder.Count();
  return count;
}

void ParticleManager::UpdateParticleManager() {
  // The limit of one return holds for each pool by itself: with three pools, up to three effects
  // can end in a frame.
  for (auto& [name, holder] : Pools::Ins().holders) holder.Update(engine::Time().now);
}

void ParticleManager::DestoryParticleManager() {
  Pools& pools = Pools::Ins();
  // Must come before the map is cleared, since only the instances know which objects are in use.
  for (auto& [name, holder] : pools.holders) holder.Clear();
  pools.holders.clear();
  engine::DestroyNow(pools.root);
}
