// Base class of the fight page: buttons that open other screens, the menu, and the player's level.
#pragma once

#include "game/meta/data/enums.h"
#include "game/screens/city/ui_main_city_tab.h"
#include "game/ui/model/refresh_trigger.h"

#include <memory>
#include <vector>

enum class EModule : int;
struct BtnModuleData;
struct IconHintAni;
struct ItemChangeData;
struct UIBtnModule;
struct UIBtnOther;

struct UIFightBase : UIMainCityTab {
  // Return the world position to which rewards fly: the button of a module, or the counter of a currency. If the page
  // doesn't have it, they log that and return (0, 0, 0).
  engine::vec3 GetModulePos(EModule module) const;
  engine::vec3 GetCurrencyPos(int itemId) const;

  void ShowExtraPanel(); // opens the menu with the buttons that have no place on the page
  void HideExtraPanel();

  bool NeedRedTip() override { return false; } // its buttons have red dots of their own
  void Bind() override;
  void OnUpdate(float deltaTime) override;

protected:
  void OnAwake();
  virtual void OnItemChange(const ItemChangeData& data);
  void RefreshDifficultIcon();

private:
  struct ModuleButton {
    const BtnModuleData* data = nullptr;
    std::shared_ptr<UIBtnModule> button; // null if the module has a menu button instead
    std::shared_ptr<UIBtnOther> menuButton;
  };
  void MakeButtons();
  void RefreshButtons();
  void RefreshExp();
  void MarkStale() { m_buttonsStale = true; }
  void OnClickChallenge();
  void OnFestivalEnd();

  std::vector<ModuleButton> m_moduleButtons;
  std::shared_ptr<UIBtnModule> m_midLeft, m_midRight;            // open the difficulty selection and the challenges
  Ref<UIElement> m_gridLeftBtn, m_gridRightBtn, m_midRightGuide; // m_midRightGuide: arrow that points to m_midRight
  Ref<UIButton> m_btnOther;                                      // opens the menu
  // m_btnOtherRed: red dot on m_btnOther; m_panelOtherRoot: the menu; m_panelOthers: its buttons
  Ref<UIElement> m_btnOtherRed, m_panelOtherRoot, m_panelOthers;
  Ref<IconHintAni> m_btnOtherHint;
  Ref<UISlider> m_lvSlider;
  Ref<UIText> m_lvText;
  engine::vec2 m_panelOtherPos{0}; // final position of the menu's buttons
  RefreshTrigger m_refreshTrigger;
  bool m_buttonsStale = false; // the buttons must be updated
};
