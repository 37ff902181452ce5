// What showing the game costs.
#include "benchmarks/interface_figures.h"

int main() {
    MeasureInterface();
}
