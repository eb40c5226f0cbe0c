#pragma once

#include "shapes/prop_mesh.h"

// Rotating parts of mills and fairground rides; they turn about the z axis.
PropMesh MillSails();
PropMesh FairWheel();
