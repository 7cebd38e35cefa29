/*
 * Builds the settings window from the stored values and wires each control straight to its setter,
 * so there is no confirm step. OnAwake also decides what to leave out, depending on the platform
 * and on whether a battle is running. The user id is filled in separately, because it can change
 * while the window is open.
 */
#include "game/screens/activities/ui_setting.h"

#include "engine/base/text.h"
#include "engine/device/device.h"
#include "game/meta/data/setting.h"
#include "game/screens/activities/ui_account.h"
#include "game/screens/activities/ui_language_select.h"
#include "game/screens/city/city_modules.h"
#include "game/services/cloud_sdk.h"
#include "game/services/firebase_tools.h"
#include "game/shell/lobby_manager.h"
#include "game/shell/remote_config.h"
#include "game/shell/x_platform.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_btn_switch.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

WINDOW(UISetting, "UI/Lobby/UISetting")
CITY_WINDOW(Setting, [] { UISetting::Show(); })

namespace {
const std::string kListPath = "Bg/Middle/List/";
}

void UISetting::Show(bool inFight) { G::UIManager->ShowWindow<UISetting>(UILayer::viewTop, inFight); }

void UISetting::OnAwake(bool inFight) {
  ShowSlider("Music", Setting::MusicVolume(), Setting::SetMusicVolume);
  ShowSlider("SFX", Setting::AudioVolume(), Setting::SetAudioVolume);
  ShowSwitch("Quality", Setting::LowQuality(), Setting::SetLowQuality);
  ShowSwitch("EffectLow", Setting::LowEffect(), Setting::SetLowEffect);
  ShowSwitch("Vibration", Setting::Vibration(), Setting::SetVibration);
  ShowSwitch("ScreenShake", Setting::CameraShake(), Setting::SetCameraShake);
  // The stored flag forbids the numbers while the switch allows them, so the value is inverted
  // both when read and when written. Both inversions must stay in step.
  ShowSwitch("DamageNumber", !Setting::BanHurtNumber(), [](bool on) { Setting::SetBanHurtNumber(!on); });
  ShowSwitch("EffectAlpha", Setting::EffectAlpha(), Setting::SetEffectAlpha);
  if (inFight) HideRow("EffectAlpha");
  if (!XPlatform::isMobile()) // these settings have no effect on desktops
    for (const char* row : {"Quality", "Vibration"}) HideRow(row);
  findButton(kListPath + "Language/BtnLang")->clicks.add([] { UILanguageSelect::Show(); });
  findButton("Bg/Btns/BtnPrivacy")->clicks.add([] { LobbyManager::DoOpenURL(URLS::PRIVACY()); });
  const Ref<UIButton> account = findButton("Bg/Btns/BtnAccount");
  // Changing the account is not offered during a battle, nor where FirebaseTools has no sign-in to
  // offer.
  account->SetActive(!inFight && FirebaseTools::IsOffered());
  account->clicks.add([this] { OpenAccount(); });
  findText("Bg/Version")->setText(formatText(G::R("版本:{0}"), device().info.appVersion));
  ShowUid();
}

// Hides a row and reduces the height of the window accordingly.
void UISetting::HideRow(const std::string& row) {
  const Node hidden = findRect(kListPath + row);
  hidden.setActive(false);
  // Call this once per row, as each call shrinks both panels again. Two hidden rows of height 80
  // make the window 160 shorter.
  for (const Node part : {findRect("Bg"), findRect("Bg/Middle")}) part.setSize(part.size() - vec2(0, hidden.height()));
}

void UISetting::ShowSlider(const std::string& row, float value, Handler<float> onChange) {
  const Ref<UISlider> slider = findSlider(kListPath + row + "/Slider");
  // The value is set before the handler is added, so filling in the stored volume cannot be taken
  // for a change by the player.
  slider->set(value);
  slider->changed.add(std::move(onChange));
}

void UISetting::ShowSwitch(const std::string& row, bool isOn, Handler<bool> onChange) {
  bindWidget<UIBtnSwitch>(kListPath + row + "/BtnSwitch")->Refresh(isOn, std::move(onChange));
}

// Opens the account window. Then updates the user id, because the player may have changed the account.
Task<> UISetting::OpenAccount() {
  co_await UIAccount::Show();
  // The player can leave the settings while the account window is open, and the labels are gone
  // then.
  if (!disposed) ShowUid();
}

// Shows the user id and a button to copy it. Guests have no user id.
void UISetting::ShowUid() {
  const bool linked = CloudSdk::IsCloudActive();
  for (const char* part : {"Bg/UidBg", "Bg/Uid", "Bg/BtnCopyUid"}) findObject(part)->SetActive(linked);
  if (!linked) return;
  findText("Bg/Uid")->setText(formatText(G::R("用户编号:{0}"), FirebaseTools::CurrentUid()));
  // Uses set instead of add, because ShowUid runs again after the account window. Added handlers
  // would pile up and repeat the copy and its tip.
  findButton("Bg/BtnCopyUid")->clicks.set([] {
    // Reads the id at the time of the click instead of storing the one displayed.
    device().setClipboard(FirebaseTools::CurrentUid());
    UITips::Show(G::R("复制成功"), 2, true);
  });
}
