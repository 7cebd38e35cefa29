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

constexpr int kBulletsOfHero = 200, kFencesOfKind = 40;
constexpr int kGlyph = int(EResourceId::DefaultNumber);
constexpr int kMadeAFrame = 150;

struct Stock {
  Node pattern;
  bool read = false, exists = false;
  std::vector<Node> waiting;
  std::size_t most = 0, unmade = 0; // of those kept ready
};
std::unordered_map<int, Stock> stocks; // by resource
std::vector<int> unmade;               // resources, the most urgent last

Node patternOf(int resourceId) {
  const ResourceDeploy* row = ResourceDeploy::GetDeploy(resourceId);
  if (row) return Templates::prototype(row->LoadPath());
  log(Log::Error, formatText("There is no row {0} in \"Resource\"", resourceId));
  return {};
}

Stock& stockOf(int resourceId) {
  Stock& stock = stocks[resourceId];
  // A template that was changed meanwhile is read again.
  if (!std::exchange(stock.read, true) || (stock.exists && !stock.pattern)) stock.pattern = patternOf(resourceId);
  stock.exists = static_cast<bool>(stock.pattern);
  return stock;
}

void keepReady(int resourceId, int count) {
  if (resourceId <= 0 || count <= 0) return;
  Stock& stock = stocks[resourceId];
  if (stock.most > 0) return; // what came first counts
  stock.most = stock.unmade = static_cast<std::size_t>(count);
  unmade.insert(unmade.begin(), resourceId);
}

// Whatever a battle changes about a view is as in its template again.
void renew(Node view, Node pattern) {
  view.setActive(pattern.active());
  view.setOpacity(pattern.opacity());
  view.setLocalPosition(pattern.localPosition());
  view.setLocalRotation(pattern.localRotation());
  view.setLocalScale(pattern.localScale());
  if (const Ref<Sprite> sprite = view.get<Sprite>()) sprite->copied(*pattern.get<Sprite>());
  if (const Ref<Trail> trail = view.get<Trail>()) trail->copied(*pattern.get<Trail>());
  if (const Ref<Particles> emitter = view.get<Particles>()) {
    emitter->copied(*pattern.get<Particles>());
    emitter->attached(); // with dice of its own
  }
  if (const Ref<MaterialController> sheet = view.get<MaterialController>()) sheet->Reset();
  for (Node part = view.firstChild(), from = pattern.firstChild(); part && from; part = part.next(), from = from.next())
    renew(part, from);
  if (const Ref<Motion> motion = view.get<Motion>()) motion->rewind();
}

} // namespace

void ResPool::InitPool() {
  DestroyAll();
  if (!Fight::Watched) return;
  keepReady(kGlyph, kMostGlyphs);
  if (Fight::IsLowEndDevice()) return;
  for (const ResourceDeploy& row : ResourceDeploy::GetTable()) keepReady(row.id, row.CacheCount);
  for (const HeroData& hero : DataTransfer::Params.Heroes) {
    const GunDeploy* gun = GunDeploy::GetDeploy(hero.GunId);
    const BulletDeploy* bullet = gun ? BulletDeploy::GetDeploy(gun->BulletId) : nullptr;
    if (bullet) keepReady(bullet->ResourceId, kBulletsOfHero);
  }
  for (const int fence : {kFenceMonster, kFenceMonster + 1})
    if (const MonsterDeploy* row = MonsterDeploy::GetDeploy(fence)) keepReady(row->ResId, kFencesOfKind);
}

void ResPool::Fill() {
  for (int made = 0; made < kMadeAFrame && !unmade.empty(); ++made) {
    Stock& stock = stockOf(unmade.back());
    if (stock.unmade > 0 && stock.pattern) {
      --stock.unmade;
      stock.waiting.push_back(stock.pattern.clone(world));
      stock.waiting.back().setActive(false);
    } else unmade.pop_back();
  }
}

Node ResPool::take(int resourceId) {
  Stock& stock = stockOf(resourceId);
  if (stock.waiting.empty()) {
    if (stock.unmade > 0) --stock.unmade;
    else if (resourceId == kGlyph) return {};
    return stock.pattern.clone(world);
  }
  const Node view = stock.waiting.back();
  stock.waiting.pop_back();
  renew(view, stock.pattern);
  if (const View script = view.get<HybridBridge>()) script->Renew();
  return view;
}

void ResPool::Recycle(View view) {
  if (!view) return;
  view->node.setActive(false); // even when it goes: that happens at the end of the frame
  Stock& stock = stockOf(view->ResId);
  if (stock.waiting.size() < stock.most) stock.waiting.push_back(view->node);
  else view->node.destroy();
}

void ResPool::DestroyAll() {
  for (auto& [resource, stock] : stocks)
    for (const Node view : stock.waiting) view.destroy();
  stocks.clear();
  unmade.clear();
}

} // namespace Combat
