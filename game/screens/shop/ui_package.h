// A parcel: who or what comes out of it, everything that is in it, how long it waits, what it costs.
#pragma once

#include "game/meta/data/player_data.h"
#include "game/ui/model/popup_window.h"

#include <vector>

struct UIRewardIcon;

struct UIPackageIcon : UIObject {
  std::shared_ptr<::PackageInfo> PackageInfo;

  static std::shared_ptr<UIPackageIcon> Create(Node parent, const std::shared_ptr<::PackageInfo>& info,
                                               engine::Handler<> onClick);
  void SetSelect(bool on) { m_selected->SetActive(on); }

  void Bind() override;
  void OnAwake(const std::shared_ptr<::PackageInfo>& info, const engine::Handler<>& onClick);

private:
  Ref<UIElement> m_selected;
};

struct UIPackage : PopupWindow {
  static void Show();
  // When no other popup is in the way; one for all parcels that come meanwhile.
  static void ShowInQueue(std::shared_ptr<PackageInfo> info);

  void Bind() override;
  void OnAwake() { Open(nullptr); }
  void OnAwake(const std::shared_ptr<PackageInfo>& info, const CompletionSource<>& back);
  void OnShown() override;
  void OnUpdate(float deltaTime) override;
  void OnDispose() override;

private:
  void Open(const std::shared_ptr<PackageInfo>& first);
  void SlideIn();
  void SelectRelative(int by);
  void Select(std::size_t index);
  void ShowHero(int heroItemId, bool isNew);
  void ShowGun(int gunItemId, bool isNew);
  void ShowBlock(std::string_view name);
  void RefreshTime();
  Task<> Buy();

  static inline std::weak_ptr<int> QueueFlag; // held by the popup that waits

  std::vector<std::shared_ptr<PackageInfo>> m_list;
  std::size_t m_index = 0;
  std::shared_ptr<PackageInfo> m_info;
  std::vector<std::shared_ptr<UIPackageIcon>> m_icons;
  std::vector<std::shared_ptr<UIRewardIcon>> m_rewards;
  Node m_model;
  engine::vec2 m_panelPosition{0}; // of the panel, between two slides
  Ref<UIText> m_time;
  Ref<UIButton> m_buy; // as long as there is time left
  float m_timer = 0;
  CompletionSource<> m_back;
};
