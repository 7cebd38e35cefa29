// Test buttons for developers, toggled with F3: items and missions in the city, skills and monsters in a battle. Not
// part of builds for players.
#pragma once

#include "game/ui/model/ui_object.h"

enum class ECreatureType : int;
struct SceneFight;

struct UIGm : UIObject {
  static void Show();
  static void Close();
  static void Toggle();

  void Bind() override;
  void OnAwake();

private:
  Ref<UIButton> AddBtn(std::string_view text, const engine::Handler<>& action);
  void AddFightButtons();
  void AddCityButtons();

  void BanLevelUp(bool on);
  void AddSkills(const std::vector<int>& skills, bool toAllHeroes) const;
  void AddMonster(ECreatureType type) const;
  void AddItem() const;

  std::shared_ptr<SceneFight> m_fight; // null in the city
  Node m_btn, m_grid;                  // template and parent of the buttons
  Ref<UIInputField> m_idInput, m_countInput;
  Ref<UIButton> m_btnLevelUp; // switches level-ups on or off
  static inline std::weak_ptr<UIGm> _inst;
};
