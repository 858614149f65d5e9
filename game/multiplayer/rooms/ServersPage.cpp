#include "game/multiplayer/rooms/ServersPage.h"

#include "game/core/text/Translations.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/widgets/RowColors.h"

static const Register<ServersPage> registerServersPage;
static const Register<ServerRow> registerServerRow;

void ServersPage::Describe(Description<ServersPage>& page) {
    page.Fields<&ServersPage::list, &ServersPage::empty>();
    page.Messages<&ServersPage::UpdateItems>();
}

Routine ServersPage::Search() {
    empty->text = Translations::Get("Connecting");
    CallEvery(0.5f, [this] { Refresh(); });
    co_await NetworkLobby::Instance->FindServers();
    if (NetworkLobby::servers.empty()) empty->text = Translations::Get("No servers");
}

void ServersPage::Refresh() {
    list->DoFilling(int(NetworkLobby::servers.size()));
    if (!NetworkLobby::servers.empty()) empty->text.clear();
    list->SelectFirst();
}

void ServersPage::UpdateItems(int) {
    list->FillRows(
        [](Object& row, int entry) { row.Get<ServerRow>()->Show(NetworkLobby::servers[std::size_t(entry)]); });
}

void ServerRow::Describe(Description<ServerRow>& row) {
    row.Fields<&ServerRow::name, &ServerRow::ping, &ServerRow::ground>();
    row.Messages<&ServerRow::OnClick>();
}

void ServerRow::Show(const NetworkLobby::Region& newServer) {
    server = newServer;
    name->text = Translations::Get("Server") + " " + server.code.substr(std::string_view("srv").size());
    ping->text = server.ping == 0 ? "-" : Translations::Get(Text("_s", server.ping, "s_ _tmst_"));
    const RowColors colors(NetworkLobby::Instance->IsInUse(server));
    ground->color = colors.ground;
    name->color = ping->color = colors.text;
}

void ServerRow::OnClick() {
    if (server.ping == 0) return void(Dialogs::ShowProblemInConnectingServer());
    NetworkLobby::Instance->UseServer(server);
    GuiManager::Pop();
}
