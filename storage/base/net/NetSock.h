#pragma once

namespace Norvale::NetFramework {

class CNetHandler;
class CSock;
class CThreadPool;
struct SEvent;

// Connects sockets to handlers. A registered socket is one record in its pool's index, and is
// either idle or in flight:
//
//   idle       armed in the poll set. Whoever holds the index for writing and the record's lock
//              may free it.
//   in flight  from the moment the poll pass or the time-out thread has set `inFlight` (under the
//              record's lock) until a worker has run the callback. Only that worker arms the
//              socket again or frees the record. All others leave a note: no pending events when
//              nothing more may be delivered, kSockRemoving when the record shall go, `renewed`
//              when it was registered anew and the callback's result is of no interest.
//
// When the workers of a pool have ended, the pool's index frees all records, in flight or not.
struct CNetSock {
    static bool InitEnvironment();  // also makes a write to a closed connection fail, not kill
    static void UnInit();

    // For CNetHandler, which describes them.
    static int RegisterSock(CNetHandler* handler, CSock& sock, unsigned mask, int timeout);
    static int UnregisterSock(CNetHandler* handler, CSock& sock, unsigned mask);
    static int RemoveSock(CNetHandler* handler, CSock& sock);

    // On a worker: runs the callbacks of a socket in flight.
    static void handle_netevent(CThreadPool& pool, SEvent* socket);
};

}  // namespace Norvale::NetFramework
