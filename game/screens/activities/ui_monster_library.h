// Monster library: shows how often each monster was killed, and gives diamonds for enough kills.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/ui_object.h"

enum class EModule : int;
struct UIBtnPage;
struct UITabBottom;

struct UIMonsterLibIcon : UIObject {
  static std::shared_ptr<UIMonsterLibIcon> Create(Node parent, int monsterId);
  void Refresh();

  void Bind() override {}
  void OnAwake(int monsterId);

private:
  int m_monsterId = 0;
  bool m_locked = false;
  Node m_model;
};

struct UIMonsterLibrary : UIObject {
  static constexpr int PAGE_COUNT = 16; // monsters per page
  enum class ETab { None, Normal, Boss };
  static void Show();

  void Bind() override;
  void OnAwake();

private:
  void SwitchTo(ETab tab);
  void ShowPage(int page);
  void ClaimAll();
  void RefreshRedDot();
  void OnRefreshRedTip(EModule module);

  ETab m_curTab = ETab::None;
  int m_curPage = -1;
  Ref<UIElement> m_grid;
  std::shared_ptr<UITabBottom> m_tabNormal, m_tabBoss;
  std::vector<std::shared_ptr<UIBtnPage>> m_pageItems; // buttons to select a page
  std::vector<int> m_monsterIds;
  ListFill m_cards;
};
