/*
 * Makes characters dance to the music and walk by in an endless row. UICharacterList clones random
 * templates, gives each a UICharacter and spreads them around the middle; its update moves them
 * left and sends those at the left end back behind the row. UICharacter sets the speed of its
 * sheets once, then derives their frame from the music's position, or lets them loop by themselves
 * while no music plays.
 */
#include "game/ui/widgets/ui_character.h"

#include "engine/base/text.h"
#include "game/meta/progression/random_helper.h"
#include "game/shell/sound.h"

#include <algorithm>
#include <cmath>
#include <numeric>

using namespace engine;

SCRIPT(UICharacter)
SCRIPT(UICharacterList)

namespace {
constexpr float kSecondsPerBeat = 60.0f / 108; // the music has 108 beats per minute
constexpr int kCharacterCount = 11;            // number of characters to choose from
constexpr float kLeftEnd = -4;                 // x position at which a character moves back to the right end
} // namespace

void UICharacter::created() {
  sheets_ = node.findAll<Sprite>();
  // A whole sheet has to fit into one beat: 8 cells in 60/108 seconds make 14.4 frames per second.
  for (const Ref<Sprite>& sheet : sheets_)
    sheet->material.set(Prop::Fps,
                        sheet->material.get(Prop::Height) * sheet->material.get(Prop::Width) / kSecondsPerBeat);
  node.find("Shadow").setActive(false);
}

void UICharacter::update(float) {
  const float time = Sound::GetBgmTime();
  for (const Ref<Sprite>& sheet : sheets_) {
    Material& material = sheet->material;
    const bool withoutMusic = time <= 0;
    if (withoutMusic != (material.integer(Prop::IsLoop) != 0)) material.set(Prop::IsLoop, withoutMusic ? 1 : 0);
    // The frame comes from the music's time and not from added up frame times, so the dance can't
    // drift off the beat. One second into the music, 8 cells at 14.4 frames per second give 14.4
    // mod 8 = 6.4.
    if (!withoutMusic)
      material.set(Prop::Frame,
                   std::fmod(time * material.get(Prop::Fps), material.get(Prop::Height) * material.get(Prop::Width)));
  }
}

void UICharacterList::created() {
  std::vector<int> remaining(kCharacterCount);
  std::iota(remaining.begin(), remaining.end(), 1);
  for (int i = 0; i < std::min(Count, kCharacterCount); ++i) {
    const auto chosen = remaining.begin() + RandomHelper::RandomInt(0, static_cast<int>(remaining.size()));
    const Node character = cloneTemplate(formatText("Auto/Characters/player{0}", *chosen), node);
    // Removing the number keeps the picks distinct. It must stay until the path above is built,
    // which reads it through the iterator.
    remaining.erase(chosen);
    if (!character) continue;
    character.getOrAdd<UICharacter>();
    // For i = 0 to 4 the positions are 0, Split, -Split, 2 * Split and -2 * Split. A template that
    // fails to load leaves its place empty.
    const int steps = (i + 1) / 2; // alternately right and left of the middle
    character.setLocalPosition({Split * static_cast<float>(i % 2 ? steps : -steps), 0, 0});
    characters_.push_back(character);
  }
}

void UICharacterList::update(float dt) {
  for (const Node character : characters_) {
    const vec3 position = character.localPosition();
    // The row walks one unit per second.
    if (position.x - dt >= kLeftEnd) {
      character.setLocalPosition({position.x - dt, position.y, position.z});
      continue;
    }
    // The character rejoins one Split behind the rightmost one: if that stands at 2.4, it goes to
    // 3.6 with the default Split.
    float rightmostX = kLeftEnd;
    for (const Node other : characters_) rightmostX = std::max(rightmostX, other.localPosition().x);
    character.setLocalPosition({rightmostX + Split, 0, 0});
  }
}
