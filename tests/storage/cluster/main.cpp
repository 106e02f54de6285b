#include <csignal>
#include <cstdio>
#include <cstdlib>

#include "tests/storage/cluster/Cluster.h"

// A storage cluster to try the client against: test_cluster [data nodes]. Ends with Ctrl-C.
int main(int argc, char** argv) {
    int count = argc > 1 ? atoi(argv[1]) : 6;
    if (count < 1) {
        fprintf(stderr, "usage: %s [data nodes]\n", argv[0]);
        return 2;
    }
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);

    Cluster cluster(count, {.piece = 65536, .object = 64 << 20, .containerObject = 512 << 20});
    printf("catalog 127.0.0.1:%u, location service 127.0.0.1:%u, user admin, password secret\n",
           cluster.catalog.port(), cluster.location.port());
    fflush(stdout);
    int signal;
    sigwait(&ends, &signal);
}
