#include "cfgclient/backend/documents/DataLogin.h"

namespace zunp_client {
namespace {

constexpr const char* kRoot = "LoginInfo";
using Login = QDataLogin;
constexpr XmlRow kLogin[] = {
    {Login::kUserName, "UserName", 32},           {Login::kPassword, "PWD", 128},
    {Login::kServerIP, "ServerIP", 256, 0, ""},   {Login::kPort, "Port", kInteger},
    {Login::kFirstLogin, "FirstLogin", 4, 0, ""},
};

}  // namespace

QDataLogin::QDataLogin() : XmlDocument(kRoot, kLogin) {}

void QDataLogin::createRoot() {
    if (!m_dom.child(kRoot)) m_dom.append_child(kRoot);
}

int QDataLogin::Load(const char* path, int length, int* status) {
    kbl::DMutexGuard guard(m_lock);
    int result = XmlDocument::Load(path, length, status);
    if (result != kNoElement) return result;
    createRoot();
    readFields();
    return kDone;
}

int QDataLogin::Save() {
    kbl::DMutexGuard guard(m_lock);
    createRoot();
    field(kPassword).refuse();
    m_dom.child(kRoot).child("PWD").remove_children();
    return XmlDocument::Save();
}

int QDataLogin::SetValue(int id, const std::string& value) {
    return XmlDocument::SetValue(id, id == kPassword ? "" : value);
}

void QDataLogin::SetFirstLogin(bool first) {
    kbl::DMutexGuard guard(m_lock);
    field(kFirstLogin).set(first ? "1" : "0");
}

bool QDataLogin::IsFirstLogin() {
    kbl::DMutexGuard guard(m_lock);
    return field(kFirstLogin).text() != "0";
}

}  // namespace zunp_client
