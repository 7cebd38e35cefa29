/*
 * Queues the player's display settings for the running battle; outside a battle, nothing is sent.
 */
#include "game/meta/progression/battle_event_center.h"

#include "game/meta/data/setting.h"

void BattleEventCenter::ChangeSetting() {
  if (!DataTransfer::InFight) return;
  // The switches travel as 1 or 0 because the event's parameters are numbers.
  Send({.Command = EEventCommand::SettingChange,
        .Param1 = Setting::BanHurtNumber() ? 1.0f : 0.0f,
        .Param2 = Setting::EffectAlpha() ? 1.0f : 0.0f,
        .Param3 = Setting::LowQuality() ? 1.0f : 0.0f,
        .Param4 = Setting::LowEffect() ? 1.0f : 0.0f});
}
