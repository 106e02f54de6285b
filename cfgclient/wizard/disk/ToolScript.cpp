#include "cfgclient/wizard/disk/ToolScript.h"

#include <QCoreApplication>
#include <QFile>

#include "cfgclient/shell/Common.h"
#include "cfgclient/shell/SystemUtil.h"
#include "cfgclient/shell/WaitDialog.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "platform/windows/Paths.h"

namespace {

// A secret one is made anew, as an old file might be open to others.
bool WriteScriptFile(const std::string& path, const std::string& text, bool secret) {
    if (!secret) return windows::writeFileWhole(path, text);
    QFile file(QCommon::StdStringToQString(windows::localPath(path)));
    file.remove();
    const auto size = static_cast<qint64>(text.size());
    return file.open(QIODevice::WriteOnly | QIODevice::NewOnly,
                     QFile::ReadOwner | QFile::WriteOwner) &&
           file.write(text.data(), size) == size && file.flush();
}

}  // namespace

std::string ToolScript::listFile() {
    return GetModulePath() + "\\Txvd_File";
}

void ToolScript::line(const QString& text) {
    m_text += QCommon::QStringToStdString(text) + "\r\n";
}

void ToolScript::call(const std::string& tool, std::initializer_list<std::string> values,
                      const std::string& rest) {
    m_text += tool;
    for (const std::string& value : values) m_text += " " + quoted(value);
    if (!rest.empty()) m_text += " " + rest;
    m_text += "\r\n";
}

void ToolScript::listDisks() {
    m_text += "TXVDTools.exe list >" + quoted(listFile()) + "\r\n";
}

void ToolScript::pause() {
    m_text += "pause";
}

// Between double quotes only "%" has a meaning, unless it is doubled.
std::string ToolScript::quoted(const std::string& value) {
    if (value.find_first_of("\"\r\n") != value.npos) m_refused = true;
    std::string result = "\"";
    for (char c : value) result += c == '%' ? "%%" : std::string(1, c);
    return result + "\"";
}

bool ToolScript::run(QWaitDialog& runner, const std::string& name, Run how) const {
    auto refuse = [](const QString& reason) {
        showWarning(QCoreApplication::translate("ToolScript", "Notice"), reason, "Yes");
        return false;
    };
    if (m_refused)
        return refuse(QCoreApplication::translate(
            "ToolScript",
            "A name or password holds a quotation mark or a line break, which the "
            "virtual-disk tool can't be given."));
    const std::string program = GetModulePath();
    const std::string path = program + "\\" + name;
    const bool secret = how == Run::WaitSecret;
    const bool written = WriteScriptFile(path, m_text, secret);
    if (written) {
        runner.AddScript(program.substr(windows::lastSeparator(program) + 1) + "\\" + name);
        runner.RunScripts(how != Run::Start);
    }
    if (secret) QFile::remove(QCommon::StdStringToQString(windows::localPath(path)));
    return written ||
           refuse(QCoreApplication::translate("ToolScript", "The file %1 can't be written.")
                      .arg(QCommon::StdStringToQString(path)));
}
