#include "game/session/actions/SessionActions.h"

#include "game/session/GameSession.h"
#include "game/session/actions/GameSessionUtil.h"
#include "platform/ui/UILabel.h"

void SetTimeAction::Start(GameSession& session, bool /*forward*/) {
    session.gameTime = GameTime;
    if (session.timeLeftLabel) session.timeLeftLabel->text = GameSessionUtil::toTimeString(std::max(GameTime, 0.0f));
}
