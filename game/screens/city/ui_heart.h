// One heart of a hero's health.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIHeart : UIObject {
  // If both flags are set, `isEmpty` wins and the heart is just black.
  static std::shared_ptr<UIHeart> Create(Node parent, bool isEmpty = false, bool isExtra = false);

  void Bind() override { m_image = findImage(""); }
  void OnAwake(bool isEmpty, bool isExtra);

private:
  Ref<UIImage> m_image;
};
