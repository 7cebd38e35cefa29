// Fills the map around the hero with map pieces, and never removes them. Grid cells beyond the map's limits get walls.
#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/creature.h"
#include "game/combat/world/systems.h"
#include "game/shell/battle_tables.h"

#include <cmath>
#include <string>

namespace Combat {
namespace {

// Keeps a block of 11 by 11 grid cells around the hero filled. CreateMap copies the scene's limits
// and sorts its pieces by side; run then fills around cell (0, 0) once, and later around the hero
// whenever he enters another cell. Blocks overlap, so addPiece looks up each cell in
// GeneratedCells and creates only what is new.
constexpr int kFillRadius = 5; // grid cells on each side of the hero's cell

// Cells are centered on multiples of the size: with size 10, cell 0 reaches from -5 up to, but not
// including, 5. Rounding down instead of toward zero puts -5.1 into cell -1.
int cellAt(float coordinate, float size) { return toInt(std::floor((coordinate + size / 2) / size)); }

// A limit is the number of open rows or columns; below 1 there is none. HeightLimit 4 leaves rows
// -1 to 2 open, so -2 is Down and 3 is Up. Height is tested first, so corners belong to Down or
// Up.
EMapChunkSide sideOf(const MapProperties& map, int x, int y) {
  if (map.HeightLimit >= 1 && 2 * y <= -map.HeightLimit) return EMapChunkSide::Down;
  if (map.HeightLimit >= 1 && 2 * y > map.HeightLimit) return EMapChunkSide::Up;
  if (map.WidthLimit >= 1 && 2 * x <= -map.WidthLimit) return EMapChunkSide::Left;
  if (map.WidthLimit >= 1 && 2 * x > map.WidthLimit) return EMapChunkSide::Right;
  return EMapChunkSide::Center;
}

// Draws a piece with Prob as its weight; the weights need not add up to 1. With weights 1 and 3, a
// draw of 0.5 gives a remainder of 2, which the first piece lowers to 1 and the second to -2, so
// the second is chosen. Returns null if no piece has a weight above 0.
const MapPiece* pickPiece(Random& random, const std::vector<MapPiece>& pieces) {
  float sum = 0;
  for (const MapPiece& piece : pieces) sum += piece.Prob;
  float remaining = sum * random.unit();
  const MapPiece* chosen = nullptr;
  for (const MapPiece& piece : pieces) {
    // Without this, a piece of weight 0 could be chosen when the draw is exactly 0.
    if (piece.Prob <= 0) continue;
    chosen = &piece; // if rounding errors leave a remainder, the last piece is chosen
    remaining -= piece.Prob;
    if (remaining <= 0) break;
  }
  return chosen;
}

void addPiece(World& world, MapProperties& map, int x, int y) {
  // The casts to uint32_t keep the sign bits of a negative y out of the upper half, which holds x.
  const uint64_t key = uint64_t(uint32_t(x)) << 32 | uint32_t(y);
  if (map.GeneratedCells.contains(key)) return;
  const EMapChunkSide side = sideOf(map, x, y);
  const MapPiece* piece = pickPiece(*world.singleton<RandomSeeds>(), map.Pieces[int(side)]);
  // The cell is not recorded in this case, so a later fill that covers it tries again.
  if (!piece)
    return log(Log::Error, "The map of scene " + std::to_string(map.SceneId) + " has no piece for its side " +
                               std::string(enumName(side)));
  map.GeneratedCells.insert(key);

  const GlobalTemplates& templates = *world.singleton<GlobalTemplates>();
  const vec3 position(float(x) * map.ChunkSize, float(y) * map.ChunkSize, 100);
  const Entity chunk = world.initEnd.create(side == EMapChunkSide::Center ? templates.Empty : templates.MapSide);
  world.initEnd.put(chunk, EntityType{EEntityType::Map});
  world.initEnd.put(chunk, LocalTransform{position, map.ChunkSize});
  world.initEnd.put(
      chunk, HybridLinkTag{.Id = piece->Id, .Id2 = map.SceneId, .Type = HybridType::Map, .Scale = map.ChunkSize});
}

void addMissingPieces(World& world, MapProperties& map, int centerX, int centerY) {
  for (int x = centerX - kFillRadius; x <= centerX + kFillRadius; ++x)
    for (int y = centerY - kFillRadius; y <= centerY + kFillRadius; ++y) addPiece(world, map, x, y);
}

} // namespace

MapProperties MapGenerateSystem::CreateMap(const SceneDeploy& scene) {
  MapProperties map;
  map.SceneId = scene.id;
  map.ChunkSize = scene.MapChunkSize;
  map.WidthLimit = scene.WidthLimit;
  map.HeightLimit = scene.HeightLimit;
  for (const MapDeploy* piece : scene.GetMapResourceTableList()) {
    const auto side = std::size_t(piece->Side);
    // A negative side becomes a huge index in the conversion, so this one comparison covers both
    // ends.
    if (side < std::size(map.Pieces)) map.Pieces[side].push_back({piece->id, piece->Prob});
    else log(Log::Error, "Map piece " + std::to_string(piece->id) + " has an unknown side");
  }
  return map;
}

void MapGenerateSystem::run(World& world) {
  MapProperties& map = *world.singleton<MapProperties>();
  if (!std::exchange(map.Started, true)) return addMissingPieces(world, map, 0, 0);
  const LocalTransform* hero = world.get<LocalTransform>(LocalPlayer(world));
  // Written as a negation so that NaN is rejected too. It also stops a ChunkSize of 0 before
  // cellAt divides by it, and keeps the cell numbers well within the range of int.
  if (!hero || !(glm::length(hero->position) < 1e6f * map.ChunkSize)) return;
  const int x = cellAt(hero->position.x, map.ChunkSize), y = cellAt(hero->position.y, map.ChunkSize);
  if (x == map.CenterX && y == map.CenterY) return;
  map.CenterX = x;
  map.CenterY = y;
  addMissingPieces(world, map, x, y);
}

} // namespace Combat
