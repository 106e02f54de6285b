#pragma once

namespace Norvale::ZELK {

// Makes every response that the client can receive known to the packet parser. An answer of a
// class that isn't in the table is never seen by who waits for it.
void registerResponses();

}  // namespace Norvale::ZELK
