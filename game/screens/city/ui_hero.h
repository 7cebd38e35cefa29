// The page of the Night Shift: one hero stands in the light, the others wait below.
#pragma once

#include "game/screens/city/ui_main_city_tab.h"
#include "game/ui/model/list_fill.h"

struct ItemChangeData;
struct ItemsDeploy;
struct UIHeroValues;
struct UIWayToOwn;

struct UIHero : UIMainCityTab {
  bool NeedRedTip() override;
  void onSwitch(bool isOn, const std::any& param) override;
  void SelectHero(int heroItemId, bool bForce = false);

  void Bind() override;
  void OnAwake();
  void OnUpdate(float deltaTime) override;

private:
  void RefreshHeroList();
  void RefreshIconsReds();
  void RefreshUpgrades();
  void RefreshSkillIcons();
  void TellAttack() const;
  Task<> OnClickPurchase();
  void OnItemChange(const ItemChangeData& data);
  void OnHeroGrown(int heroItemId);

  int m_curSelectItemId = -1;
  bool m_asksReds = false; // at the next frame
  bool m_busy = false;
  std::vector<const ItemsDeploy*> m_heroes; // as they stand in the list
  ListFill m_list;
  Ref<UIElement> m_heroList;
  Ref<UIButton> m_btnStarUp, m_btnLevelUp;
  std::shared_ptr<UIHeroValues> m_values;
  std::shared_ptr<UIWayToOwn> m_wayToOwn;
  std::vector<std::shared_ptr<UIObject>> m_skillIcons;
};
