// Shows all widgets in all states, for developers who make windows. F2 opens it if the settings contain "platform": 1.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIBtnPage;

struct UIGallery : UIObject {
  static void Toggle(int page = 0);

  void Bind() override;
  void OnAwake(int page);

private:
  void ShowPage(int page);
  void ShowParts();
  void ShowTabs();
  void ShowItems();
  void ShowFigures();
  void ShowChips();
  void ShowManyIcons();

  std::vector<std::shared_ptr<UIBtnPage>> m_pages;
  static inline std::weak_ptr<UIGallery> inst;
};
