#include "cfgclient/mainwindow/MainDialog.h"
#include "platform/windows/Paths.h"
#include "platform/windows/ShellOpen.h"

bool QMainDialog::RunBatchCommand(QString folder, QString program, QString parameters, bool pause) {
    const std::string place = QStringToStdString(folder) + "\\";
    const std::string batch = place + "tmp.bat";
    const QString text = program + " " + parameters + "\r\n" + (pause ? "pause" : "");
    if (!windows::writeFileWhole(batch, QStringToStdString(text))) return false;
    auto process = windows::shellOpen({.file = batch, .folder = place});
    if (process) process->wait();
    remove(windows::localPath(batch).c_str());
    return process.has_value();
}
