#include "game/combat/presentation/res_pool.h"

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/draw/effects.h"
#include "engine/scene/motion.h"
#include "engine/scene/template.h"
#include "game/combat/presentation/fight.h"
#include "game/shell/battle_tables.h"
#include "game/shell/data_transfer.h"

#include <unordered_map>

namespace Combat {
namespace {

constexpr int kBulletsOfHero = 200, kFencesOfKind = 40;
constexpr int kFences[] = {501, 502}; // rows of "Monster"
constexpr int kGlyph = int(EResourceId::DefaultNumber);

struct Stock {
  Node pattern;
  bool exists = false;
  std::vector<Node> waiting;
  std::size_t most = 0;
};
std::unordered_map<int, Stock> stocks; // by resource

Node patternOf(int resourceId) {
  const ResourceDeploy* row = ResourceDeploy::GetDeploy(resourceId);
  if (row) return Templates::pattern(row->LoadPath());
  log(Log::Error, compose("There is no row {0} in \"Resource\"", resourceId));
  return {};
}

Stock& stockOf(int resourceId) {
  const auto [place, isNew] = stocks.try_emplace(resourceId);
  Stock& stock = place->second;
  // A template that was changed meanwhile is read again.
  if (isNew || (stock.exists && !stock.pattern)) stock.pattern = patternOf(resourceId);
  stock.exists = static_cast<bool>(stock.pattern);
  return stock;
}

void keepReady(int resourceId, int count) {
  if (resourceId <= 0 || count <= 0) return;
  Stock& stock = stockOf(resourceId);
  if (stock.most > 0) return; // what came first counts
  stock.most = static_cast<std::size_t>(count);
  for (int i = 0; i < count && stock.pattern; ++i) {
    stock.waiting.push_back(stock.pattern.clone(world));
    stock.waiting.back().setActive(false);
  }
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
  for (const int fence : kFences)
    if (const MonsterDeploy* row = MonsterDeploy::GetDeploy(fence)) keepReady(row->ResId, kFencesOfKind);
}

Node ResPool::take(int resourceId) {
  Stock& stock = stockOf(resourceId);
  if (stock.waiting.empty()) return resourceId == kGlyph ? Node{} : stock.pattern.clone(world);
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
}

} // namespace Combat
