#pragma once

#include <memory>

// Shared handles of what the device makes. The last one to let go frees it, also
// after the device has closed.
class Texture;
class VertexBuffer;
class IndexBuffer;
using TextureRef = std::shared_ptr<Texture>;
using VertexBufferRef = std::shared_ptr<VertexBuffer>;
using IndexBufferRef = std::shared_ptr<IndexBuffer>;
