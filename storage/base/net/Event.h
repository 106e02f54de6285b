#pragma once

#include <cstdint>

#include "platform/infra/Mutex.h"

namespace Norvale::NetFramework {

class CNetHandler;
struct SEvent;

// What an index can hold: any record that begins with its key.
struct SIndex {
    long key = 0;
};

// A handler's entry in its pool's index; the key is the handler's id.
struct SObjIdx : SIndex {
    CNetHandler* handler = nullptr;
};

// A socket's place in the time-out list (CSockTimer).
struct STimer {
    int timeout;     // milliseconds, 0: none
    int64_t expiry;  // on the list's own clock, 0: disarmed
    bool listed;
    int pool;  // of the owner
    SEvent* owner;
    STimer* previous;
    STimer* next;
};

// Interest in a socket; the masks of RegisterSock and UnregisterSock.
enum SockMask : unsigned {
    kSockInput = 1,
    kSockOutput = 2,
    kSockException = 4,    // is always watched
    kSockRemoving = 0x20,  // removed while in flight
};

// What has happened to a socket and was not delivered yet.
enum SockPending : unsigned {
    kReadable = 1,
    kWritable = 4,
    kFailed = 8,
    kInputTimeout = 0x100,
    kOutputTimeout = 0x200,
    kTimeouts = kInputTimeout | kOutputTimeout,
};

// One registered socket. CNetSock tells who may do what with it.
struct SSockState {
    unsigned mask;     // SockMask
    unsigned pending;  // SockPending
    bool inFlight;     // in the queue, or with a worker
    bool renewed;      // registered anew while in flight
    bool replaced;     // removed, and out of the index already: the descriptor is another's
    uint32_t ticket;   // of its last arming in the poll set
    STimer timer;
};

struct STimerState {
    uint64_t expiry;    // monotonic microseconds
    uint64_t interval;  // microseconds
};

struct SMessage {
    long receiver;
    long param;
    unsigned number;
};

// Event codes besides these: 0 and above the descriptor of a socket, kLastTimerId and below the
// id of a handler's timer.
constexpr long kMessageCode = -50;
constexpr long kLastTimerId = -102;

// Whatever travels through a pool's queue. The code (the key) says what it is and with it which
// member of the union counts. Records are recycled, their locks with them (CReclaimPool).
struct SEvent : SIndex {
    Infra::CMutex lock;  // guards a registered socket
    long handler = 0;    // the owner's id; of a message, the sender's
    union {
        SSockState sock;
        STimerState timer;
        SMessage message;
    };
    SEvent* next = nullptr;

    SEvent() : sock{} {}
};

// Ids of handlers and timers carry the index of their pool in bits 8 to 15.
constexpr int poolOfId(long id) {
    return static_cast<int>((id >> 8) & 0xff);
}

}  // namespace Norvale::NetFramework
