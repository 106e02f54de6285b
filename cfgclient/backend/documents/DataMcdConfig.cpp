#include "cfgclient/backend/documents/DataMcdConfig.h"

#include <unistd.h>

#include "cfgclient/backend/documents/ControllerModels.h"
#include "platform/windows/Paths.h"

namespace zunp_client {
namespace {

constexpr int kModelLists = 2;  // the power service has none

struct ModelList {
    const char* type;
    const std::span<const CDeviceModel>& table;
};
const ModelList kModels[kModelLists] = {
    {"ALARM", g_alarmHostModels},
    {"DOOR", g_doorControllerModels},
};

}  // namespace

int QDataMcdConfig::LoadAt(const char* path, int, int*, int index) {
    kbl::DMutexGuard guard(m_lock);
    m_path = path;
    if (access(windows::localPath(m_path).c_str(), F_OK) != 0) return kNoElement;
    if (windows::lastSeparator(m_path) == std::string::npos) return kNoFile;
    Service& service = m_services[index];
    service.path = m_path;
    if (!loadXml(m_path, service.dom)) return kNoFile;

    Node root = service.dom.child("MCDConfig");
    if (!root) return kNoElement;
    clearFields(service);
    loadField(root, "ServerId", service.serverId);
    loadField(root, "CMS", service.cms);
    loadField(root, "Addr", service.addr);
    loadModels(root, index);
    return kDone;
}

void QDataMcdConfig::loadModels(Node root, int index) {
    if (index >= kModelLists) return;
    for (Node sdk : root.children("SDK"))
        m_services[index].models[sdk.attribute("model").value()] = true;
}

void QDataMcdConfig::clearFields(Service& service) {
    for (Field* field : {&service.serverId, &service.cms, &service.addr}) field->beginLoad();
    service.models.clear();
    service.removed.reset();
}

void QDataMcdConfig::Forget() {
    kbl::DMutexGuard guard(m_lock);
    for (Service& service : m_services) {
        service.dom.reset();
        clearFields(service);
    }
}

// Writes the services whose files are there, whatever became of the others.
int QDataMcdConfig::Save() {
    kbl::DMutexGuard guard(m_lock);
    m_writeFailed = false;
    bool complete = true;
    for (int index = 0; index < kServices; ++index) complete &= saveService(index);
    return complete ? kDone : kNoElement;
}

bool QDataMcdConfig::saveService(int index) {
    Service& service = m_services[index];
    Node root = service.dom.child("MCDConfig");
    if (!root) return false;
    saveField(root, "ServerId", service.serverId);
    saveField(root, "CMS", service.cms);
    saveField(root, "Addr", service.addr);
    SetChildTextLen(root, "ProductLine", "PLXB", 4);
    if (index < kModelLists) saveModels(root, index);
    if (saveXml(service.path, service.dom)) return true;
    m_writeFailed = true;
    return false;
}

// Of the models that the pages offer: removes those no longer chosen and appends new ones. An
// element that stays keeps all that it has, and so do other models.
void QDataMcdConfig::saveModels(Node root, int index) {
    const auto& [type, table] = kModels[index];
    Service& service = m_services[index];
    Models added = service.models;
    for (Node sdk = root.child("SDK"); sdk;) {
        Node next = sdk.next_sibling("SDK");
        const std::string name = sdk.attribute("model").value();
        if (findModel(table, name) && !service.models.contains(name)) {
            service.removed.append_copy(sdk);
            root.remove_child(sdk);
        }
        added.erase(name);
        sdk = next;
    }
    for (const auto& [name, checked] : added) {
        const CDeviceModel* model = findModel(table, name);
        if (!model) continue;
        if (Node former = service.removed.find_child_by_attribute("model", name.c_str())) {
            root.append_copy(former);
            service.removed.remove_child(former);
            continue;
        }
        Node sdk = root.append_child("SDK");
        sdk.append_attribute("type").set_value(type);
        sdk.append_attribute("id").set_value(model->typeCodes);
        sdk.append_attribute("model").set_value(model->model);
        sdk.text().set(model->sdkName);
    }
}

int QDataMcdConfig::SetValueAt(int id, const std::string& value, int index) {
    kbl::DMutexGuard guard(m_lock);
    if (id == kServerId) m_services[index].serverId.set(value);
    for (Service& service : m_services) {
        if (id == kCMS) service.cms.set(value);
        const std::string& addr = service.addr.text();
        if (id == kHost && !addr.empty()) {
            const size_t port = addr.rfind(':');
            service.addr.set(value + (port == std::string::npos ? ":" : addr.substr(port)));
        }
    }
    return kDone;
}

int QDataMcdConfig::GetValueAt(int id, std::string& value, int index) {
    kbl::DMutexGuard guard(m_lock);
    if (id == kServerId) value = m_services[index].serverId.text();
    if (id == kCMS) value = m_services[index].cms.text();
    return kDone;
}

bool QDataMcdConfig::CanStoreAt(int index) {
    kbl::DMutexGuard guard(m_lock);
    return !m_services[index].dom.child("MCDConfig").empty();
}

int QDataMcdConfig::SetModelList(int which, const Models& models) {
    kbl::DMutexGuard guard(m_lock);
    if (which >= 0 && which < kModelLists) m_services[which].models = models;
    return kDone;
}

int QDataMcdConfig::GetModelList(int which, Models& models) {
    kbl::DMutexGuard guard(m_lock);
    models = which >= 0 && which < kModelLists ? m_services[which].models : Models();
    return kDone;
}

}  // namespace zunp_client
