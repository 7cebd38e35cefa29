// Animations shared by all windows. Their tasks end with the animation. If the node is destroyed first, awaiting
// coroutines are cancelled.
#pragma once

#include "engine/async/task.h"
#include "engine/scene/tween.h"
#include "game/ui/model/ui_object.h"

#include <memory>
#include <optional>

struct ItemStruct;

enum class EAniList : int { Scale, Stamp };
enum class EAniFade : int { None, FadeIn, FadeOut };

struct UIAniHelper {
  using Node = engine::Node;
  using Task = engine::Task<>;

  // ---- opening and closing panels; a speed of 0.5 takes twice as long
  static void DoScaleOpen(Node win, float speed = 1) { DoScaleOpenRect(win, speed); }
  static Task DoScaleOpenRect(Node rect, float speed = 1);
  static engine::Task<bool> DoScaleOpenWait(Node win, float speed = 1); // false if `win` has no rectangle
  static Task DoScaleCloseRect(Node rect, float speed = 1);

  // ---- moves. doDownMove and doRightToLeft end where the panel was when they were called. If you stop one early, set
  // that position yourself.
  static Task doMove(Node win, engine::vec3 targetPos, float duration, EAniFade fade, engine::Ease ease);
  static Task doDownMove(float initY, Node win);     // moves in from the height `initY`
  static Task doRightToLeft(float startX, Node win); // moves in from the side, starting at `startX`

  // ---- stamps, pulses and cards
  static Task doBtnScale(Node btn);                  // appears by growing from nothing
  static Task doStamp(Node obj);                     // comes down like a stamp
  static Task doStampBack(Node obj);                 // like doStamp, with a rebound
  static Task doSelectIcon(Node obj);                // grows a little and shrinks again
  static Task doFlipCardX(Node cover, Node card);    // turns the cover over vertically and shows the card
  static Task doFlipCardShop(Node cover, Node card); // turns the cover over sideways and shows the card

  // Plays a template of UI/Effect and destroys it after 2.5 s.
  static Node PlayEffect(std::string_view effect, Node slot);

  // Animates a new list entry and waits until the next one is due:
  //
  //   for (const ItemStruct& item : items)
  //     if (co_await UIAniHelper::WaitListItemAni(UIRewardIcon::Create(m_grid->node, item), m_grid)) co_return;
  //
  // Returns true, and closes the entry, if the list has closed or `token` was cancelled. Cancel the previous fill
  // before you fill a list again, or both continue. ListFill does all this.
  static engine::Task<bool> WaitListItemAni(std::shared_ptr<UIObject> icon, engine::Ref<UIElement> grid,
                                            EAniList ani = EAniList::Scale, int waitTime = 20,
                                            engine::CancelToken token = engine::CancelToken::never());

  // Flies copies of an item's icon to its place in the main city, or to `forceEndPos`.
  static void PlayItemFly(const ItemStruct& itemData, std::optional<engine::vec3> forceEndPos = {});
};
