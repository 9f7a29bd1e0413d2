// The OpenGL calls themselves, for those who draw into the 3D view.
#pragma once

#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>
