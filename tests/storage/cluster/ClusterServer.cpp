#include "tests/storage/cluster/ClusterServer.h"

#include <algorithm>

using namespace Norvale::ZELK;

namespace {

bool isHeartbeat(uint16_t cmd) {
    return cmd == 21018 || cmd == 1010 || cmd == 2005 || cmd == 6002;
}

}  // namespace

void ClusterServer::addHandler(uint16_t cmd, decltype(Handler::answer) answer,
                               decltype(Handler::makeRequest) makeRequest) {
    const Handler& handler = m_handlers[cmd] = {std::move(answer), std::move(makeRequest)};
    serve(cmd, handler);
}

// Requests may still be handled while the server ends, so they take it from here.
void ClusterServer::serve(uint16_t cmd, const Handler& handler) {
    StorageServer& server = *m_server;
    server.on(cmd, [this, &server, &handler](auto& request) { handle(server, request, handler); });
}

void ClusterServer::fail(uint16_t cmd, Fault fault, int times) {
    std::lock_guard lock(m_mutex);
    m_faults[cmd] = {fault, times};
}

void ClusterServer::behave() {
    std::lock_guard lock(m_mutex);
    m_faults.clear();
}

void ClusterServer::stop() {
    m_isRunning = false;
    m_server.reset();
}

void ClusterServer::start() {
    m_server = std::make_unique<StorageServer>(m_port.number);
    for (auto& [cmd, handler] : m_handlers) serve(cmd, handler);
    m_isRunning = true;
}

void ClusterServer::cut() {
    m_server->cutAll();
}

int ClusterServer::count(uint16_t cmd) const {
    std::lock_guard lock(m_mutex);
    return static_cast<int>(std::count(m_commands.begin(), m_commands.end(), cmd));
}

std::vector<uint16_t> ClusterServer::commands() const {
    std::lock_guard lock(m_mutex);
    std::vector<uint16_t> result;
    std::copy_if(m_commands.begin(), m_commands.end(), std::back_inserter(result),
                 [](uint16_t cmd) { return !isHeartbeat(cmd); });
    return result;
}

void ClusterServer::record() {
    std::lock_guard lock(m_mutex);
    m_records.emplace();
}

ClusterServer::Records ClusterServer::takeRecords() {
    std::lock_guard lock(m_mutex);
    return std::exchange(*m_records, {});
}

std::optional<Fault> ClusterServer::takeFault(uint16_t cmd) {
    auto found = m_faults.find(cmd);
    if (found == m_faults.end() || found->second.times == 0) return {};
    if (found->second.times > 0) --found->second.times;
    return found->second.fault;
}

void ClusterServer::handle(StorageServer& server, const StorageServer::Request& request,
                           const Handler& handler) {
    PacketPtr packet = handler.makeRequest();
    std::string header = StoragePacket{request.type, request.cmd, request.seq, ""}.bytes();
    auto length = static_cast<uint32_t>(request.body.size());
    memcpy(&header[8], &length, sizeof length);
    bool isGood = packet->append(header.data(), 16);
    if (isGood && length > 0) isGood = packet->append(request.body.data(), length);
    if (!isGood) return request.link->cut();

    std::optional<Fault> fault;
    PacketPtr response;
    {
        std::lock_guard lock(m_mutex);
        m_commands.push_back(request.cmd);
        if (m_records && !isHeartbeat(request.cmd))
            m_records->emplace_back(request.cmd, request.body);
        fault = takeFault(request.cmd);
        if (fault && fault->kind == Fault::kUnheard) return request.link->cut();
        bool isRefused = fault && fault->kind == Fault::kRefuse;
        response = handler.answer(packet, isRefused ? std::optional(fault->code) : std::nullopt);
    }
    if (!response) return;
    const char* data = response->getData();
    std::string_view bytes(data, response->getDataLen());
    if (!fault || fault->kind == Fault::kRefuse) return request.link->sendBytes(bytes);
    switch (fault->kind) {
        case Fault::kLate:
            server.answerLater(request, fault->delay, std::string(bytes.substr(16)));
            break;
        case Fault::kTwice:
            request.link->sendBytes(bytes);
            request.link->sendBytes(bytes);
            break;
        case Fault::kCut:
            request.link->cut();
            break;
        case Fault::kHalf:
            request.link->sendBytes(bytes.substr(0, bytes.size() / 2));
            request.link->cut();
            break;
        case Fault::kOtherClass:  // the heartbeat's answer, which every client knows
            request.link->send({0x20,
                                static_cast<uint16_t>(request.cmd > 20000  ? 21018
                                                      : request.cmd > 2000 ? 2005
                                                                           : 1010),
                                request.seq, ""});
            break;
        default:
            break;
    }
}
