// A button of the fight page that opens another screen.
#pragma once

#include "game/ui/model/ui_object.h"

struct BtnModuleData;
struct IconHintAni;

struct UIBtnModule : UIObject {
  static std::shared_ptr<UIBtnModule> Show(Node parent, const BtnModuleData& data);
  void Init(const BtnModuleData& data); // for buttons bound to a part of a page; keeps a reference to `data`
  void Refresh();
  void SetIcon(std::string_view sprite);

  void Bind() override;
  void OnAwake() {}
  void OnAwake(const BtnModuleData& data) { Init(data); }
  void OnUpdate(float deltaTime) override;

private:
  void RefreshTimer();

  const BtnModuleData* m_args = nullptr; // describes the button
  Ref<UIButton> m_btn;
  Ref<UIImage> m_icon;
  Ref<UIText> m_text, m_time;
  Ref<UIElement> m_red, m_bg2; // red dot, and highlighted background
  Ref<IconHintAni> m_hintAni;
  float m_iconY = 0;       // y of the icon while no countdown is shown
  float m_updateTimer = 0; // seconds since the countdown was updated
};
