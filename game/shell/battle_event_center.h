// Sends commands from the lobby to the running battle, with the parameters that EEventCommand describes.
#pragma once

#include "game/shell/data_transfer.h"

struct BattleEventCenter {
  static void Pause() { Send({EEventCommand::Pause}); }
  static void UnPause() { Send({EEventCommand::Unpause}); }

  static void AddSkill(int skillId, int chrId);
  static void RemoveSkill(int skillId, int chrId);
  static void SkillSelected(int rarity); // also plays a sound
  static void UpgradeLevel(bool quiet = false) { Send({EEventCommand::UpgradeLevel, quiet ? 1.0f : 0.0f}); }
  static void Revive(int addMaxHp);
  static void ManualShield() { Send({EEventCommand::ManualShield}); }
  static void AddDropItem(int dropItemId, float distance);

  // ---- commands that are ignored outside a battle
  static void RequestMonsterList();
  static void RequestRuntimeSkill();
  static void RequestRuntimeBuffs();
  static void ChangeSetting(); // sends the player's current settings

  static void AddMonster(int monsterId, ECreatureType type, float hpFactor); // for developers

private:
  static void Send(const EventData& event) { DataTransfer::ToBattleEvents.push_back(event); }
  static void SendInFight(const EventData& event);
};
