#include <benchmark/benchmark.h>
#include <unistd.h>

#include <QApplication>
#include <QTranslator>

#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/shell/StartUp.h"
#include "tests/support/Client.h"
#include "tests/support/OffscreenWarnings.h"

// How long the user waits for the client's windows. Offscreen, so no time of a display.
namespace {

void prepare() {
    static int argc = 1;
    static char name[] = "client";
    static char* argv[] = {name, nullptr};
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    [[maybe_unused]] static const bool quiet = (hushOffscreenWarnings(), true);
    // Never deleted: it would have to go before other statics of Qt.
    [[maybe_unused]] static const auto* application = new QApplication(argc, argv);
    static const bool ready = chdir(GetModulePath().c_str()) == 0;
    if (ready) setLook();
}

void StartToLoginDialog(benchmark::State& state) {
    prepare();
    for (auto _ : state) {
        LoadTranslators(translationFolder(0));
        QLoginDialog login;
        login.show();
        QCoreApplication::processEvents();
        state.PauseTiming();
        qDeleteAll(qApp->findChildren<QTranslator*>());
        state.ResumeTiming();
    }
}
BENCHMARK(StartToLoginDialog)->Unit(benchmark::kMillisecond)->UseRealTime();

void BuildMainWindow(benchmark::State& state) {
    prepare();
    for (auto _ : state) {
        auto window = std::make_unique<QMainDialog>();
        window->show();
        QCoreApplication::processEvents();
        state.PauseTiming();
        window.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(BuildMainWindow)->Unit(benchmark::kMillisecond)->UseRealTime();

// With the download of all files from an agent on this machine.
void LoginToMainWindow(benchmark::State& state) {
    prepare();
    FakeAgent agent({"--all-addresses"});
    for (auto _ : state) {
        QLoginDialog login;
        whenOpen<QLoginDialog>([&](QLoginDialog& dialog) {
            dialog.findChild<QLineEdit*>("m_lineEditPort")->setText(QString::number(agent.port()));
            click(dialog, "pushButton_Login");
        });
        if (login.exec() != 1) state.SkipWithError("the login failed");
        QMainDialog window;
        window.show();
        QCoreApplication::processEvents();
    }
}
BENCHMARK(LoginToMainWindow)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);

}  // namespace
