// The loading screen, and the fonts of the languages.
#pragma once

#include "engine/scene/behaviour.h"
#include "engine/text/label.h"
#include "engine/ui/controls.h"

#include <string>
#include <string_view>

struct GameInit : engine::Behaviour {
  static inline engine::Ref<GameInit> Inst;
  static inline bool Inited = false; // the lobby may begin
  static inline bool Failed = false; // without a screen nobody can be asked for another try

  engine::Node LoadingRoot, HeroRoot;
  engine::Ref<engine::Image> Lamps; // one after the other is lit
  engine::Ref<engine::Label> Text;
  engine::Node Problem; // shown when the tables can't be read
  engine::Ref<engine::Label> ProblemText;
  engine::Ref<engine::Button> BtnRetry;
  FIELDS(GameInit, LoadingRoot, HeroRoot, Lamps, Text, Problem, ProblemText, BtnRetry)

  static void SetLoadingProgress(float cur, float target);
  static void SetTips(std::string_view text);
  static void HideBg(bool hide); // a lobby that begins anew shows the loading screen again
  static void Fadeout();         // the first real scene is up

  static void CacheFonts();
  // The fonts of a language; those of the others when it has none of its own.
  static const engine::Font* GetFontByLanguage(std::string_view branch);

  void created() override;
  void update(float dt) override;

  engine::Task<> AskForRetry(std::string problem); // until the player wants one

private:
  float curProgress_ = 0, targetProgress_ = 0;
};
