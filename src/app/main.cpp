#include "engine/RegisterEngine.h"

int main() {
    Engine::RegisterEngine();
    return 0;
}
