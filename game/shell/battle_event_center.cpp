/*
 * Turns typed calls into battle events, each a command with numeric parameters. Requests for
 * battle data and changed settings go through SendInFight, while the other events are sent whether
 * or not a fight is running.
 */
#include "game/shell/battle_event_center.h"

#include "game/shell/ui_sound.h"
#include "game/shell/x_game_setting.h"

namespace {

// Event parameters are floats, which hold whole numbers exactly only up to 16777216.
float number(int value) { return static_cast<float>(value); }
float flag(bool value) { return value ? 1.0f : 0.0f; }

} // namespace

void BattleEventCenter::SendInFight(const EventData& event) {
  // Outside a fight the event is dropped, not kept for the next one.
  if (DataTransfer::InFight) Send(event);
}

void BattleEventCenter::AddSkill(int skillId, int chrId) {
  Send({EEventCommand::AddSkill, number(skillId), number(chrId)});
}
void BattleEventCenter::RemoveSkill(int skillId, int chrId) {
  Send({EEventCommand::RemoveSkill, number(skillId), number(chrId)});
}
void BattleEventCenter::SkillSelected(int rarity) {
  UISound::Play(EUISound::LearnSkill);
  Send({EEventCommand::OnSelectSkill, number(rarity)});
}
void BattleEventCenter::Revive(int addMaxHp) { Send({EEventCommand::Revive, number(addMaxHp)}); }
void BattleEventCenter::AddDropItem(int dropItemId, float distance) {
  Send({EEventCommand::AddDropItem, number(dropItemId), distance});
}

void BattleEventCenter::RequestMonsterList() { SendInFight({EEventCommand::RequestMonsters}); }
void BattleEventCenter::RequestRuntimeSkill() { SendInFight({EEventCommand::RequestSkillList}); }
void BattleEventCenter::RequestRuntimeBuffs() { SendInFight({EEventCommand::RequestBuffList}); }
void BattleEventCenter::ChangeSetting() {
  // The flags have no names in the event, so their order is part of its meaning. Each is sent as 1
  // or 0.
  SendInFight({EEventCommand::SettingChange, flag(XGameSetting::BanHurtNumber), flag(XGameSetting::EffectAlpha),
               flag(XGameSetting::LowQuality()), flag(XGameSetting::LowEffect)});
}

void BattleEventCenter::AddMonster(int monsterId, ECreatureType type, float hpFactor) {
  Send({EEventCommand::AddMonster, number(monsterId), number(static_cast<int>(type)), hpFactor});
}
