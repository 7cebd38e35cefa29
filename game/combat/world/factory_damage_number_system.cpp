// Creates damage numbers: a moving entity with one child entity per glyph.
#include "engine/ecs/transform.h"
#include "game/combat/presentation/damage_number_helper.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/factory_helper.h"
#include "game/combat/world/systems.h"

namespace Combat {
namespace {

// Returns the glyphs of a damage number from right to left, as cells of the glyph sheet.
FrameList<int> glyphsOf(World& world, const DamageNumberCreateBuffer& request) {
  const NumberIndexCache& words = world.singleton<CacheProperties>()->NumberIndexCache;
  FrameList<int> glyphs;
  // Words are stored from left to right, so their letters are added from the last to the first to
  // fit the order of the list.
  const auto addWord = [&](const IntRandomArr& word) {
    const FrameList<int> letters = CacheHelper::RandomToNativeList(word);
    for (std::size_t i = letters.size(); i-- > 0;) glyphs.push(letters[i]);
  };
  // A miss shows only the word; the number, the marks and the melt flag are ignored.
  if (request.IsMiss) {
    addWord(words.Miss);
    return glyphs;
  }
  // Mark 1 becomes cell 10, mark 2 cell 11, and so on; 0 means no mark. The suffix is added first
  // because it stands at the right end.
  if (request.SuffixMark > 0) glyphs.push(request.SuffixMark + 9);
  // The glyphs are taken over in the order received, so GetIndexByNumber has to return the last
  // digit first: 3, 2, 1 for 123.
  for (const int glyph : DamageNumberHelper::GetIndexByNumber(request.Number)) glyphs.push(glyph);
  if (request.PrefixMark > 0) glyphs.push(request.PrefixMark + 9);
  // What is added last stands furthest left, so a melt hit reads: word, melt mark, prefix, number,
  // suffix.
  if (request.IsMelt) {
    glyphs.push(DamageNumberHelper::kMeltMark);
    addWord(words.Melt);
  }
  return glyphs;
}

} // namespace

void FactoryHelper::CreateDamageNumber(World& world, const DamageNumberCreateBuffer& request) {
  CommandBuffer& changes = world.initEnd;
  const GlobalTemplates& templates = *world.singleton<GlobalTemplates>();
  const Entity number = changes.create(templates.Empty);
  changes.put(number, EntityType{EEntityType::DamageNumber});
  changes.put(number, LocalTransform{request.Position + vec3(0, 0.5f, 0), 0.9f});
  // The target scale is added to the starting scale of 0.9: a request of 0.3 grows the number to
  // 1.2, and 0 keeps its size.
  changes.put(number,
              DamageNumberProperties{
                  .lifeTime = 0.8f, .flyDir = request.FlyDir, .flySpeed = 1.25f, .toScale = request.ToScale + 0.9f});

  FrameList<int> glyphs = glyphsOf(world, request);
  constexpr float kSize = 0.25f;
  float leftEdge = 0;
  // Moves the left edge back by half of the total width, so that the number is centred on its
  // parent. Two glyphs of width 1 take 0.25 each: the edge starts at -0.25, and the glyphs stand
  // at -0.125 and 0.125.
  for (const int cell : glyphs) leftEdge -= 0.5f * kSize * DamageNumberHelper::GetWidth(cell);
  // The list runs from right to left, so it is read from the end while leftEdge moves to the
  // right.
  for (std::size_t i = glyphs.size(); i-- > 0;) {
    const float width = kSize * DamageNumberHelper::GetWidth(glyphs[i]);
    const Entity glyph = changes.create(templates.Empty);
    changes.attach(glyph, number);
    changes.put(glyph, LocalTransform{{leftEdge + 0.5f * width, 0, 0}, kSize});
    leftEdge += width;
    changes.put(glyph, DamageNumberChildTag{});
    changes.put(glyph, HybridLinkTag{.Id = int(EResourceId::DefaultNumber),
                                     .Type = HybridType::DamageNumber,
                                     .Scale = 1,
                                     .Tile = glyphs[i],
                                     .Color = request.Color});
  }
}

// Plain hits get no number while kMaxPlain numbers are visible. No hit gets one while kMaxNumbers are visible.
void FactoryDamageNumberSystem::run(World& world) {
  constexpr int kMaxPlain = 30, kMaxNumbers = 150;
  List<DamageNumberCreateBuffer>& requests = *world.get<List<DamageNumberCreateBuffer>>(GlobalEntity(world));
  int visibleNumbers = 0;
  // The numbers are counted only if there is something to create, which saves the pass in quiet
  // frames.
  if (!requests.empty()) world.each<DamageNumberProperties>([&](DamageNumberProperties&) { ++visibleNumbers; });
  for (const DamageNumberCreateBuffer& request : requests) {
    const bool isPlain = request.Color == vec4(1);
    // The loop goes on instead of stopping, because a coloured number may still follow: with 30
    // visible, a white one is skipped but a coloured one is created. Skipped requests are lost
    // when the list is cleared.
    if (visibleNumbers >= (isPlain ? kMaxPlain : kMaxNumbers)) continue;
    FactoryHelper::CreateDamageNumber(world, request);
    // Numbers created in this loop must be counted by hand, since the count above was taken before
    // it.
    ++visibleNumbers;
  }
  requests.clear();
}

} // namespace Combat
