#include "game/combat/presentation/res_pool.h"

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/draw/effects.h"
#include "engine/scene/motion.h"
#include "engine/scene/template.h"
#include "game/combat/monsters/spawn_points.h"
#include "game/combat/presentation/fight.h"
#include "game/shell/battle_tables.h"
#include "game/shell/data_transfer.h"

#include <unordered_map>

namespace Combat {
namespace {

// Numbers of views to create in advance: for the bullets of each hero, and for each kind of monster that forms the
// fence around a boss's arena.
constexpr int kBulletViewsPerHero = 200, kViewsPerFence = 40;
constexpr int kGlyphResourceId = int(EResourceId::DefaultNumber);
constexpr int kMaxCreatedPerFrame = 150;

struct ViewPool {
  Node prototype;
  bool loaded = false, hasTemplate = false;
  std::vector<Node> available;
  // `capacity` views are kept ready. `toCreate` of them still have to be created.
  std::size_t capacity = 0, toCreate = 0;
};
std::unordered_map<int, ViewPool> pools; // by row id of the table "Resource"
// Row ids of the table "Resource" whose views still have to be created, most urgent last.
std::vector<int> creationQueue;

Node prototypeOf(int resourceId) {
  const ResourceDeploy* row = ResourceDeploy::GetDeploy(resourceId);
  if (row) return Templates::prototype(row->LoadPath());
  log(Log::Error, formatText("There is no row {0} in \"Resource\"", resourceId));
  return {};
}

ViewPool& poolOf(int resourceId) {
  ViewPool& pool = pools[resourceId];
  // Loads the template at the first use, and again if its prototype has been destroyed because the file has changed.
  if (!std::exchange(pool.loaded, true) || (pool.hasTemplate && !pool.prototype))
    pool.prototype = prototypeOf(resourceId);
  pool.hasTemplate = static_cast<bool>(pool.prototype);
  return pool;
}

void reserveViews(int resourceId, int count) {
  if (resourceId <= 0 || count <= 0) return;
  ViewPool& pool = pools[resourceId];
  if (pool.capacity > 0) return; // only the first request for a resource counts
  pool.capacity = pool.toCreate = static_cast<std::size_t>(count);
  creationQueue.insert(creationQueue.begin(), resourceId);
}

// Resets everything that a battle can change about a view to the values of its template.
void resetToPrototype(Node view, Node prototype) {
  view.setActive(prototype.active());
  view.setOpacity(prototype.opacity());
  view.setLocalPosition(prototype.localPosition());
  view.setLocalRotation(prototype.localRotation());
  view.setLocalScale(prototype.localScale());
  if (const Ref<Sprite> sprite = view.get<Sprite>()) sprite->copied(*prototype.get<Sprite>());
  if (const Ref<Trail> trail = view.get<Trail>()) trail->copied(*prototype.get<Trail>());
  if (const Ref<Particles> emitter = view.get<Particles>()) {
    emitter->copied(*prototype.get<Particles>());
    emitter->attached(); // gives it a random seed of its own
  }
  if (const Ref<MaterialController> sheet = view.get<MaterialController>()) sheet->Reset();
  for (Node viewPart = view.firstChild(), prototypePart = prototype.firstChild(); viewPart && prototypePart;
       viewPart = viewPart.next(), prototypePart = prototypePart.next())
    resetToPrototype(viewPart, prototypePart);
  if (const Ref<Motion> motion = view.get<Motion>()) motion->rewind();
}

} // namespace

void ResPool::InitPool() {
  DestroyAll();
  if (!Fight::ShowAllViews) return;
  reserveViews(kGlyphResourceId, kMaxGlyphs);
  if (Fight::IsLowEndDevice()) return;
  for (const ResourceDeploy& row : ResourceDeploy::GetTable()) reserveViews(row.id, row.CacheCount);
  for (const HeroData& hero : DataTransfer::Params.Heroes) {
    const GunDeploy* gun = GunDeploy::GetDeploy(hero.GunId);
    const BulletDeploy* bullet = gun ? BulletDeploy::GetDeploy(gun->BulletId) : nullptr;
    if (bullet) reserveViews(bullet->ResourceId, kBulletViewsPerHero);
  }
  for (const int fence : {kFenceMonsterId, kFenceMonsterId + 1})
    if (const MonsterDeploy* row = MonsterDeploy::GetDeploy(fence)) reserveViews(row->ResId, kViewsPerFence);
}

void ResPool::Fill() {
  for (int created = 0; created < kMaxCreatedPerFrame && !creationQueue.empty(); ++created) {
    ViewPool& pool = poolOf(creationQueue.back());
    if (pool.toCreate > 0 && pool.prototype) {
      --pool.toCreate;
      pool.available.push_back(pool.prototype.clone(world));
      pool.available.back().setActive(false);
    } else creationQueue.pop_back();
  }
}

Node ResPool::takeView(int resourceId) {
  ViewPool& pool = poolOf(resourceId);
  if (pool.available.empty()) {
    if (pool.toCreate > 0) --pool.toCreate;
    else if (resourceId == kGlyphResourceId) return {};
    return pool.prototype.clone(world);
  }
  const Node view = pool.available.back();
  pool.available.pop_back();
  resetToPrototype(view, pool.prototype);
  if (const View script = view.get<HybridBridge>()) script->OnReuse();
  return view;
}

void ResPool::Recycle(View view) {
  if (!view) return;
  // hides the view immediately, because `destroy` only takes effect at the end of the frame
  view->node.setActive(false);
  ViewPool& pool = poolOf(view->ResId);
  if (pool.available.size() < pool.capacity) pool.available.push_back(view->node);
  else view->node.destroy();
}

void ResPool::DestroyAll() {
  for (auto& [resource, pool] : pools)
    for (const Node view : pool.available) view.destroy();
  pools.clear();
  creationQueue.clear();
}

} // namespace Combat
