#include "platform/platform.h"

int main() {
    for (int i = 0; i < 10; ++i) world().oneFrame(0.02f);
}
