// The OpenGL calls themselves, for those who draw into the 3D view.
#pragma once

#include <GL/gl.h>
