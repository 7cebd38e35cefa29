// The animations that all windows share. Their tasks end with the last step; what a closed window waits for never does.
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

  // ---- a panel pops up, or away. A speed of 0.5 takes twice as long.
  static void DoScaleOpen(Node win, float speed = 1) { DoScaleOpenRect(win, speed); }
  static Task DoScaleOpenRect(Node rect, float speed = 1);
  static engine::Task<bool> DoScaleOpenWait(Node win, float speed = 1); // false when there is nothing to open
  static Task DoScaleCloseRect(Node rect, float speed = 1);

  // ---- moves. They end where the panel stood before: whoever ends one early puts it back there.
  static Task doMove(Node win, engine::vec3 targetPos, float duration, EAniFade fade, engine::Ease ease);
  static Task doDownMove(float initY, Node win);
  static Task doRightToLeft(float startX, Node win);

  // ---- stamps, pulses, cards
  static Task doBtnScale(Node btn);
  static Task doStamp(Node obj);
  static Task doStampBack(Node obj);
  static Task doSelectIcon(Node obj);
  static Task doFlipCardX(Node cover, Node card);
  static Task doFlipCardShop(Node cover, Node card);

  // One of the templates in UI/Effect, which is swept up when it is over.
  static Node PlayEffect(std::string_view effect, Node slot);

  // Lists fill one item after another:
  //   for (const ItemStruct& item : items)
  //     if (co_await UIAniHelper::WaitListItemAni(UIRewardIcon::Create(m_grid, item), m_grid)) co_return;
  // True when the list has closed meanwhile or the filling was called off; the item is gone then, too. A list that is
  // filled anew calls off the last filling first, or both go on.
  static engine::Task<bool> WaitListItemAni(std::shared_ptr<UIObject> icon, engine::Ref<UIElement> grid,
                                            EAniList ani = EAniList::Scale, int waitTime = 20,
                                            engine::CancelToken token = engine::CancelToken::never());

  // Copies of an item's icon fly to where the main city shows it.
  static void PlayItemFly(const ItemStruct& itemData, std::optional<engine::vec3> forceEndPos = {});
};
