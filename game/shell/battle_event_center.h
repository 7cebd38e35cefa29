// What the lobby tells the running battle. Each command packs its numbers as the battle reads them.
#pragma once

#include "game/shell/data_transfer.h"

struct BattleEventCenter {
  static void Pause() { Send({EEventCommand::Pause}); }
  static void UnPause() { Send({EEventCommand::Unpause}); }

  static void AddSkill(int skillId, int chrId);
  static void RemoveSkill(int skillId, int chrId);
  static void SkillSelected(int rarity); // with its sound
  static void UpgradeLevel(bool quiet = false) { Send({EEventCommand::UpgradeLevel, quiet ? 1.0f : 0.0f}); }
  static void Revive(int addMaxHp);
  static void ManualShield() { Send({EEventCommand::ManualShield}); }
  static void AddDropItem(int dropItemId, float distance);

  // ---- nothing outside a battle
  static void RequestMonsterList();
  static void RequestRuntimeSkill();
  static void RequestRuntimeBuffs();
  static void ChangeSetting(); // the battle takes the player's settings again

  static void AddMonster(int monsterId, ECreatureType type, float hpFactor); // for developers

private:
  static void Send(const EventData& event) { DataTransfer::ToBattleEvents.push_back(event); }
  static void SendInFight(const EventData& event);
};
