// Checks that all referenced templates, pictures and sounds exist, and that the node trees of monsters, heroes and guns
// have the nodes that the battle needs.
#include "engine/audio/audio.h"
#include "engine/base/resources.h"
#include "engine/base/text.h"
#include "engine/draw/atlas.h"
#include "engine/draw/effects.h"
#include "engine/draw/sprite.h"
#include "engine/scene/template.h"
#include "game/combat/presentation/monster_controller.h"
#include "game/combat/presentation/player_controller.h"
#include "game/meta/data/items_tables.h"
#include "game/shell/battle_tables.h"
#include "tools/check/literals.h"
#include "tools/check/meanings.h"
#include "tools/check/problems.h"
#include "tools/check/rules.h"

using namespace engine;

namespace check {

namespace {

constexpr float kMaxDeathTime = 2; // seconds; after that, the monster is removed without dropping its loot
// Particles that are alive at the same time, per node. More would cost frame time without looking better.
constexpr int kMaxParticles = 200;

bool hasPicture(std::string_view atlasName, std::string_view name) {
  const Atlas* pictures = findAtlas(atlasName);
  return pictures && pictures->find(name);
}

// Returns the node tree that displays objects with this resource; null if its template is missing.
Node viewOf(int resource) {
  const ResourceDeploy* row = ResourceDeploy::GetDeploy(resource);
  return row && Templates::exists(row->LoadPath()) ? Templates::prototype(row->LoadPath()) : Node();
}

void checkNodeNames(const MonsterDeploy& monster, Node node, const Combat::MonsterController& view) {
  const std::string name = toLowerAscii(node.name());
  const bool isPart = node == view.Shadow || (view.DieRoot && node == view.DieRoot->node);
  require(isPart || (name.find("die") == std::string::npos && name.find("shadow") == std::string::npos), monster,
          "ResId",
          formatText("the name of node {0} in its view marks it as death or shadow, but it is neither", node.name()));
  if (!isPart)
    for (Node child = node.firstChild(); child; child = child.next()) checkNodeNames(monster, child, view);
}

void checkDeath(const MonsterDeploy& monster, Node node) {
  const Ref<Sprite> sheet = node.findBelow<Sprite>(true);
  if (!sheet || !sheet->picture) return addProblem(monster, "ResId", "its death animation has no sprite sheet");
  const float frames = static_cast<float>(sheet->picture->columns * sheet->picture->rows);
  require(sheet->material.integer(Prop::IsLoop) == 0, monster, "ResId", "its death animation loops");
  require(frames < kMaxDeathTime * sheet->material.get(Prop::Fps), monster, "ResId",
          "its death animation has to be shorter than 2 s, or its drops are lost");
}

void checkViews() {
  for (const MonsterDeploy& monster : MonsterDeploy::GetTable()) {
    const Node node = viewOf(monster.ResId);
    if (!node) continue; // already reported as a missing template
    const Ref<Combat::MonsterController> view = node.get<Combat::MonsterController>();
    require(bool(view), monster, "ResId", "its view has no MonsterController");
    if (!view) continue;
    checkNodeNames(monster, node, *view);
    if (view->DieRoot) checkDeath(monster, view->DieRoot->node);
  }
  for (const CharacterDeploy& hero : CharacterDeploy::GetTable())
    if (const Node node = viewOf(hero.ResId))
      for (const char* part : {"Front/Idle", "Front/Run", "Back/Idle", "Back/Run", "Side/Idle", "Side/Run", "Front/Gun",
                               "Back/Gun", "Side/Gun_Left", "Side/Gun_Right", "Shadow"})
        require(bool(node.find(part)), hero, "ResId", formatText("its view has no {0}", part));
  for (const GunDeploy& gun : GunDeploy::GetTable())
    if (const Node node = viewOf(gun.ResId)) {
      const Ref<Combat::PlayerGun> view = node.get<Combat::PlayerGun>();
      require(view && view->Muzzle, gun, "ResId", "its view has no PlayerGun with a Muzzle");
    }
  // Windows show the large pictures of heroes and guns. A missing one is logged, which reports it.
  for (const ItemsDeploy& item : ItemsDeploy::GetTable()) {
    if (item.category == EItemCategory::Hero) findPicture(formatText("hero-{0}/large", item.id));
    if (item.category == EItemCategory::Gun) findPicture(formatText("gun-{0}/large", item.id));
  }
}

} // namespace

void checkAssets(const Sheets& sheets, const std::filesystem::path& sources) {
  eachMeaning(sheets, [&](std::string_view table, const Line& line, const Cell& cell, const CellMeaning& meaning) {
    if (cell.text.empty()) return;
    const auto requireAsset = [&](bool exists, std::string_view assetKind) {
      if (!exists) addProblem(table, line.key, cell.column, formatText("there is no {0} {1}", assetKind, cell.text));
    };
    const std::string path = "Auto/" + std::string(cell.text);
    if (meaning.kind == MeaningKind::Icon) {
      const bool pixels = table == ItemsDeploy::TableName && line.number("pixelAtlas") != 0;
      requireAsset(hasPicture(pixels ? "IconPixel" : "Icon", cell.text), "picture");
    }
    if (meaning.kind == MeaningKind::Template)
      requireAsset(Templates::exists(table == ResourceDeploy::TableName ? path : std::string(cell.text)), "template");
    if (meaning.kind == MeaningKind::Sound) requireAsset(bool(loadClip(path)), "sound");
  });
  for (const Literal& literal : literalsIn(sources)) {
    const std::string& text = literal.text;
    const bool isPath = text.starts_with("UI/") || text.starts_with("Default/");
    if (isPath && !text.ends_with('/') && text.find('{') == std::string::npos && !Templates::exists(text))
      problems.push_back(formatText("{0}: there is no template {1}", literal.location, text));
    if (literal.statement.ends_with("SetSprite(") && !hasPicture("Icon", text))
      problems.push_back(formatText("{0}: there is no picture {1}", literal.location, text));
  }
  // Loading a template also logs its errors, which the check reports. So this loop loads all templates, even those
  // without particles.
  for (const std::string& path : Templates::list())
    for (const Ref<Particles>& particles : Templates::prototype(path).findAll<Particles>())
      if (particles->max < 1 || particles->max > kMaxParticles)
        problems.push_back(formatText("{0}.xml: particles have a max of {1}, it has to be from 1 to {2}", path,
                                      particles->max, kMaxParticles));
  checkViews();
}

} // namespace check
