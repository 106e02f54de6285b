#include <stdlib.h>

static const int isSet = setenv("BATCHRUN", BATCHRUN_PROGRAM, 1);
