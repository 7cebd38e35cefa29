// The loading screen, and the fonts for all languages.
#pragma once

#include "engine/scene/behaviour.h"
#include "engine/text/label.h"
#include "engine/ui/controls.h"

#include <string>
#include <string_view>

struct GameInit : engine::Behaviour {
  static inline engine::Ref<GameInit> Inst;
  static inline bool Inited = false; // the lobby can start
  static inline bool Failed = false; // startup failed in a run without a window, where the player can't tap Retry

  engine::Node LoadingRoot, HeroRoot; // the loading screen, and the hero on it
  engine::Ref<engine::Image> Lamps;   // lit one by one as loading proceeds
  engine::Ref<engine::Label> Text;    // message below the loading progress
  engine::Node Problem;               // shown when the tables can't be read
  engine::Ref<engine::Label> ProblemText;
  engine::Ref<engine::Button> BtnRetry; // reads the tables again
  FIELDS(GameInit, LoadingRoot, HeroRoot, Lamps, Text, Problem, ProblemText, BtnRetry)

  static void SetLoadingProgress(float cur, float target); // the bar moves from `cur` toward `target`; 0 to 1
  static void SetTips(std::string_view text);              // shows a message on the loading screen
  static void HideBg(bool hide); // hides or shows the loading screen; a restarted lobby shows it again
  static void Fadeout();         // fades the loading screen out; call it when the next scene is ready

  static void CacheFonts(); // finds the font of each language
  // Returns the font of a language, or the default font if it has none of its own.
  static const engine::Font* GetFontByLanguage(std::string_view branch);

  void created() override;
  void update(float dt) override;

  engine::Task<> AskForRetry(std::string problem); // shows the problem and waits until the player taps the button

private:
  float curProgress_ = 0, targetProgress_ = 0;
};
