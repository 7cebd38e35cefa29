// A card that offers a skill or a series of skills. It is face down until DoFlip.
#pragma once

#include "game/ui/model/ui_object.h"

#include <vector>

struct SceneFight;
struct SkillSelectDeploy;
struct UISkillSelectIcon;
struct UISkillTree;

struct UISkillSelectLabel : UIObject { // a card in a window for choosing skills
  using Fight = std::shared_ptr<SceneFight>;

  static std::shared_ptr<UISkillSelectLabel> Create(Node parent, const Fight& fight, int skillId, int chrId,
                                                    engine::Handler<> onClick);
  // `isAd` only changes the button; `onClick` must show the ad.
  static std::shared_ptr<UISkillSelectLabel> CreateFullMode(Node parent, const std::vector<int>& skillList,
                                                            engine::Handler<> onClick, bool isAd = false);
  Task<> DoFlip(); // turns the card face up

  struct Args {
    std::vector<int> skills; // one skill, or a series
    bool fullMode = false, isAd = false;
    std::vector<int> learned; // skills that the hero has
    engine::Handler<> onClick;
  };
  void Bind() override;
  void OnAwake(const Args& args);

private:
  void ShowTree();
  void RefreshTypeIcons();

  Args m_args;
  const SkillSelectDeploy* m_dp = nullptr; // the skill shown on the card
  Ref<UIElement> m_root, m_cover;          // front and back of the card
  Ref<UIButton> m_btnOk, m_btnAd;
  Ref<UIText> m_name, m_desc;
  Ref<UIImage> m_border, m_bg;
  Node m_typeGrid;
  std::shared_ptr<UISkillSelectIcon> m_icon;
  std::shared_ptr<UISkillTree> m_tree;
};
