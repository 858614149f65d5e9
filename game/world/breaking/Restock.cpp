/*
 * Fills a place with things from a template and keeps it in step with the log. In a drive, OnFrame
 * sends a StockAction when the bits of Whole differ from `told`; in a replay, ShowReplay breaks or
 * refills things to match `told`. Look refills a place that was visited and then left alone. The
 * bits follow the order in `breakable`, which Fill sets anew, so the things must come out of the
 * template in the same order each time.
 */
#include "game/world/breaking/Restock.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "game/session/actions/StockAction.h"
#include "game/session/replay/ReplayPlayer.h"
#include "platform/physics/AllGround.h"
#include "platform/physics/Collider.h"

static const Register<Restock> registerRestock;

constexpr std::size_t most = 32; // things that the log can tell of

void Restock::Describe(Description<Restock>& place) {
    place.Fields<&Restock::stock, &Restock::unseen, &Restock::patience, &Restock::inTrials>();
}

void Restock::OnStart() {
    const Vector3 above = object.Position() + Vector3::Up * 5;
    const auto ground = Physics::Raycast(above, -Vector3::Up, 20, {.layers = AllGround()});
    if (ground) object.SetPosition(ground->point);
    Fill();
    Playing::begins.Listen(*this, &Restock::BeginAnew);
    CallEvery(1, [this] { Look(); });
}

void Restock::BeginAnew() {
    // Cleared first, or Fill would take the old bits from it in a replay.
    told.reset();
    Fill();
}

void Restock::Fill(std::int32_t whole) {
    if (things) things->DestroyNow();
    if (inTrials || Playing::Now().isFreeMode) things = Object::Spawn(stock, &object);
    breakable.clear();
    if (things) std::ranges::copy(things->GetAllInChildren<Breakable>(), std::back_inserter(breakable));
    if (breakable.size() > most) throw std::runtime_error(stock + " has too many things that break");
    if (IsUpToLog()) whole = *told;
    // With 5, binary 101, the first and third stay and the second vanishes without a show; -1 has
    // every bit set and keeps them all.
    for (std::size_t i = 0; i < breakable.size(); ++i)
        if (breakable[i] && !(whole >> i & 1)) breakable[i]->Vanish();
    wasVisited = whole != -1; // what others have broken is replaced as well
    wentBack = false;
}

Restock* Restock::At(const Vector3& place) {
    constexpr float near = 0.5f; // metres
    const std::vector<Restock*> all = Object::FindAll<Restock>();
    const auto isThere = [&](const Restock* each) { return Distance(each->object.Position(), place) <= near; };
    const auto found = std::ranges::find_if(all, isThere);
    return found == all.end() ? nullptr : *found;
}

void Restock::Look() {
    const bool isNear = std::ranges::any_of(NetworkRigidbody::all, [this](const NetworkRigidbody* car) {
        return Distance(car->object.Position(), object.Position()) < unseen;
    });
    alone = isNear ? 0 : alone + 1;
    wasVisited |= isNear;
    // Looks are a second apart, so with a patience of 20 the 21st without a car refills it. Fill
    // clears `wasVisited` but not `alone`, so without that flag it would refill every second from
    // then on.
    const bool isForgotten = patience > 0 && wasVisited && alone > patience && !IsUpToLog();
    if (isForgotten || wentBack) Fill();
}

// ---- The log ----

bool Restock::IsUpToLog() const { return told && Playing::Now().IsReplay; }

bool Breakable::IsUpToLog() const {
    const Restock* const place = object.GetInParents<Restock>();
    return place && place->IsUpToLog();
}

std::int32_t Restock::Whole() const {
    std::int32_t whole = 0;
    for (std::size_t i = 0; i < breakable.size(); ++i)
        if (breakable[i] && breakable[i]->IsWhole()) whole |= 1 << i;
    return whole;
}

void Restock::OnFrame() {
    GameSession* const session = GameSession::instance.Get();
    if (!session || session->IsReplay) return ShowReplay();
    if (!session->IsGoingOn() || breakable.empty()) return;
    const std::int32_t whole = Whole();
    // An empty `told` equals no number, so the first state is sent even if nothing is broken.
    if (told == whole) return;
    auto action = std::make_shared<StockAction>();
    action->Place = object.Position();
    action->Whole = whole;
    session->Do(std::move(action));
}

/// One that has gone back plays on with all in its place again.
void Restock::ShowReplay() {
    const Playing& now = Playing::Now();
    const float before = std::exchange(clock, now.CurrentTime);
    wentBack |= clock < before;
    // Break can't mend, so what the log has whole but is broken here needs a Fill.
    const bool isWholeAgain = IsUpToLog() && (*told & ~Whole());
    if ((wentBack && now.speed >= 0) || isWholeAgain || ReplayPlayer::HasJumped(before)) return Fill();
    for (std::size_t i = 0; IsUpToLog() && i < breakable.size(); ++i)
        if (breakable[i] && breakable[i]->IsWhole() && IsGone(i)) breakable[i]->Break();
}
