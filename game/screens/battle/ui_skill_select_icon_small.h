// A skill in a skill tree. The ring colour shows the rarity; a tap shows the description.
#pragma once

#include "game/ui/model/ui_object.h"

// The screen that shows the tree. Decides how learned and excluded skills are marked.
enum class ESkillTreeStyle : int { Pause, Select, Lobby, Library, FullMode };

struct UISkillSelectIconSmall : UIObject {
  // `excluded`: can't be learned, because the hero has learned the other skill of the same step.
  static std::shared_ptr<UISkillSelectIconSmall> Create(Node parent, int skillId, bool learned, bool excluded,
                                                        ESkillTreeStyle style);
  void Select(bool selected); // highlights the skill that the player can choose now

  void Bind() override;
  void OnAwake(int skillId, bool learned, bool excluded, ESkillTreeStyle style);

private:
  ESkillTreeStyle m_style{};
  Ref<UIImage> m_frame, m_image;
  Ref<UIElement> m_select, m_learnedMark, m_excludedMark, m_mask; // highlight, marks and dark cover
};
