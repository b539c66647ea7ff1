#include "lobby/showroom/SceneWall.h"

#include "scene/GameActor.h"
#include "ui/ObjectUtil.h"

void UICommonUtil::SetWallGameobjectActive(bool shown) {
  SetActive(GameActor::GetChildGameObject(engine::Find("GameLogic/3DUI Root"), "WallOffset"), shown);
}
