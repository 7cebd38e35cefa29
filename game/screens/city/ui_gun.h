// The workshop: the chosen gun hangs in the light over the bench, the others lie below.
#pragma once

#include "game/screens/city/ui_main_city_tab.h"
#include "game/ui/model/list_fill.h"

struct ItemChangeData;
struct ItemsDeploy;
struct UIWayToOwn;

struct UIGun : UIMainCityTab {
  bool NeedRedTip() override;
  void onSwitch(bool isOn, const std::any& param) override;
  void SelectGun(int gunItemId, bool force = false);

  void Bind() override;
  void OnAwake();
  void OnUpdate(float deltaTime) override;

private:
  void RefreshList();
  void RefreshIconsReds();
  void PlayIconAni();
  Task<> OnClickPurchase();
  void OnItemChange(const ItemChangeData& data);
  void OnGunLevelUp(int gunItemId);

  int m_curGunItemId = -1;
  bool m_asksReds = false; // at the next frame
  bool m_busy = false;
  float m_iconPlace = 0;
  std::vector<const ItemsDeploy*> m_guns; // as they stand in the list
  ListFill m_list, m_attrs;
  Ref<UIElement> m_content, m_attrGrid;
  Ref<UIImage> m_icon;
  Ref<UIText> m_level;
  Ref<UIButton> m_btnLevelUp;
  std::shared_ptr<UIWayToOwn> m_wayToOwn;
};
