#pragma once

#include <memory>

namespace Norvale::NetFramework {

class CSock;

// Base of everything that the reactor calls: for sockets, timers, messages and its own close.
//
// A handler belongs to one thread pool from its construction on, and is found there by its id.
// Calls come from all threads of the pool, at the same time too, but never twice at once for one
// socket. After Close() the reactor lets go of the handler; when the last call has returned,
// handle_close runs, once and last, and usually deletes the handler. Remove all sockets before.
class CNetHandler {
  public:
    CNetHandler();  // in the public pool
    explicit CNetHandler(int pool);
    virtual ~CNetHandler();
    CNetHandler(const CNetHandler&) = delete;
    CNetHandler& operator=(const CNetHandler&) = delete;

    // The result is the socket's time-out for the next wait in milliseconds; 0 keeps the present
    // one, less than 0 cancels it. The socket stays registered in any case.
    virtual int handle_input(int fd);
    virtual int handle_output(int fd);
    virtual int handle_exception(int fd);

    // Nothing happened within the socket's time-out, which is not armed again. The result is
    // ignored.
    virtual int handle_input_timeout(int fd);
    virtual int handle_output_timeout(int fd);
    virtual int handle_exception_timeout(int fd);  // never called by the reactor

    // The result is the timer's next interval in microseconds; 0 keeps the present one, less than
    // 0 ends the timer.
    virtual long handle_timeout(long timerId);

    virtual int handle_close(CNetHandler* self);
    virtual int handle_message(long from, unsigned message, long param);

    // Asks for the close; RegisterSock and SetTimer fail from now on. False when the handler's pool
    // does not run, so that handle_close will not come.
    virtual bool Close();

    // Watches a socket for more of SockMask's events (Event.h), or takes it over from another
    // handler. Time-out in microseconds, 0 for none. 0, or -1.
    int RegisterSock(CSock& sock, unsigned mask, int timeout);
    int UnregisterSock(CSock& sock, unsigned mask);
    int RemoveSock(CSock& sock);  // before the descriptor is closed

    long SetTimer(long interval);  // microseconds; the timer's id, or -1
    void DestroyTimer(long timerId);

    // Post a message to a handler (without `to`, to the default receiver): it runs as the
    // receiver's handle_message on its pool, or with NotifyIO on the file threads.
    void Notify(unsigned message, long param);
    void Notify(long to, unsigned message, long param);
    void NotifyIO(unsigned message, long param);
    void NotifyIO(long to, unsigned message, long param);
    void SetDefaultRcer(long id);
    long GetID() const;

    // Recycled blocks (CTsMemory); the Ts forms without a lock on the pool's threads.
    void* Malloc(unsigned size);
    void Free(void* block);
    void* TsMalloc(unsigned size);
    void TsFree(void* block);

    // For the reactor itself. The last DecRef may delete the handler.
    void AddRef();
    void DecRef();
    void AddSock();
    void DecSock();

  private:
    struct Record;
    bool addRefIfOpen();

    std::unique_ptr<Record> m_record;
};

}  // namespace Norvale::NetFramework
