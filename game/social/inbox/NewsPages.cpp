/*
 * Lists the news that InboxManager holds and shows one of them in full. The creation time is the
 * key throughout: a row hands it to the window, and NewsDetails::Setup finds the entry by it, so
 * no row keeps a pointer into a list that may change. The list reads the manager's news each time
 * it fills, while the details keep a copy of their own. A long text scrolls by itself until the
 * player moves it.
 */
#include "game/social/inbox/NewsPages.h"

#include "game/backend/DownloadManager.h"
#include "game/core/text/Dates.h"
#include "game/core/text/TextTools.h"
#include "game/core/text/Translations.h"
#include "game/social/inbox/InboxWindow.h"
#include "game/social/messaging/InboxManager.h"
#include "game/ui/menus/Contact.h"
#include "game/ui/widgets/RowColors.h"
#include "platform/base/Calendar.h"
#include "platform/base/Unicode.h"
#include "platform/device/Device.h"
#include "platform/scene/Time.h"

static const Register<NewsPage> registerPage;
static const Register<NewsItem> registerItem;
static const Register<NewsDetails> registerDetails;

static std::string DateOf(const IMNews& news) { return DateText(Calendar::ReadStamp(news.createTime)); }

// ---- The list ----

void NewsPage::Describe(Description<NewsPage>& page) {
    page.Fields<&NewsPage::betterList, &NewsPage::empty, &NewsPage::loading>();
    page.Messages<&NewsPage::UpdateItems, &NewsPage::Update>();
}

void NewsPage::OnEnable() {
    InboxManager::OnReceiveIMNews.ListenWhileRunning(*this, &NewsPage::Update);
    Update();
}

void NewsPage::Update() {
    const auto& news = InboxManager::instance->latestNews;
    const bool areComing = InboxManager::instance->IsBeingTold();
    // Unlike in the lists of friends, this is seen even above entries that are already there.
    loading->SetActive(areComing);
    empty->SetActive(news.empty() && !areComing);
    betterList->DoFilling(int(news.size()));
}

void NewsPage::UpdateItems(int) {
    const auto& news = InboxManager::instance->latestNews;
    betterList->FillRows([&](Object& row, int entry) { row.Get<NewsItem>()->Setup(news[std::size_t(entry)]); },
                         [&](int entry) { return news[std::size_t(entry)].createTime; });
}

void NewsItem::Describe(Description<NewsItem>& row) {
    row.Fields<&NewsItem::icon, &NewsItem::unreadBg, &NewsItem::subject, &NewsItem::time, &NewsItem::ground>();
    row.Messages<&NewsItem::OnPress, &NewsItem::OnClick>();
}

void NewsItem::Setup(const IMNews& news) {
    shown = news.createTime;
    subject->text = news.header;
    time->text = DateOf(news);
    unreadBg->SetActive(!news.read);
    // The details page may not exist yet, so that is asked first. The row of the item it shows
    // gets the colours of an open one.
    const RowColors colors(NewsDetails::Instance && NewsDetails::Instance->IsShown(shown));
    ground->color = colors.ground;
    subject->color = colors.text;
    time->color = colors.faint;
    // The exchange stores the new address and returns the old one. If they are equal, the row
    // keeps its picture. Otherwise the newspaper replaces it at once, so that another item's
    // picture doesn't stay during the download.
    if (std::exchange(iconAddress, news.icon) == news.icon) return;
    icon->SetFile("icons/newspaper");
    DownloadManager::Show(iconAddress, *this, icon);
}

void NewsItem::OnPress(bool down) {
    // If the list fills again before the release, the click still opens the item that was pressed.
    if (down) pressed = shown;
}

void NewsItem::OnClick() { InboxUIHandler::instance->OpenNews(pressed); }

// ---- One of them ----

void NewsDetails::Describe(Description<NewsDetails>& page) {
    using D = NewsDetails;
    page.Fields<&D::image, &D::subject, &D::details, &D::time, &D::linkLabel, &D::button, &D::viewCamera,
                &D::scrollTextLength>();
    page.Messages<&D::OnView>();
}

/// Its lines begin where its own language begins them.
static void Write(UILabel& label, const std::string& text) {
    label.text = text;
    label.pivot = UTILES::BeginsAtOtherSide(text) ? UIPivot::TopRight : UIPivot::TopLeft;
}

void NewsDetails::Setup(const std::string& createTime) {
    const auto& all = InboxManager::instance->latestNews;
    const auto found = std::ranges::find(all, createTime, &IMNews::createTime);
    // An item that has left the list meanwhile changes nothing on the page.
    if (found == all.end()) return;
    news = *found;
    Write(*subject, news.header);
    Write(*details, news.detail);
    time->text = DateOf(news);
    button->SetActive(Device::IsAddress(news.link));
    linkLabel->text = news.linkLabel.empty() ? Translations::Get("Read more") : news.linkLabel;
    // Hidden first, so that the previous item's picture isn't seen beside this text while the new
    // one is on its way.
    image->object.SetActive(false);
    DownloadManager::Show(news.image, *this, image);
    // A movement left over from the previous item would make OnFrame end the scrolling at once, so
    // the view comes to rest before it returns to the beginning.
    viewCamera->StayHere();
    viewCamera->object.SetLocalPosition({});
    // Counted in UTF-16 units, where some characters, such as most emoji, take two. A text of
    // exactly scrollTextLength units stays still, one more makes it scroll.
    scrollsByItself = ToUtf16(news.detail).size() > scrollTextLength;
    opened = Time::RealNow();
}

/// Until the player takes over.
void NewsDetails::OnFrame() {
    constexpr float speed = 14; // screen units a second
    constexpr double pause = 5; // seconds to read the beginning
    // This comes before the test of the pause, so that a drag during the first seconds counts too.
    // Only the next Setup can switch the scrolling on again.
    if (viewCamera->IsMoving()) scrollsByItself = false;
    if (!scrollsByItself || Time::RealNow() < opened + pause) return;
    Object& view = viewCamera->object;
    // Real time keeps the pace the same at any frame rate: a frame of 0.02 seconds moves the view
    // by 0.28 units.
    view.SetLocalPosition(view.LocalPosition() - Vector3(0, speed * Time::RealDelta(), 0));
}

void NewsDetails::OnView() { OpenOutside(news.link); }
