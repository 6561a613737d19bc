#pragma once
#include <GLES3/gl3.h>

#include <cstdint>
#include <utility>
#include <vector>

// Shared by the sources of this folder, the only ones that know OpenGL.
namespace Engine {
class Material;
class Texture;
}  // namespace Engine
namespace Engine::Gl {

// How often the device has been opened, or 0 while it is closed. OpenGL objects from an earlier opening no longer exist.
int DeviceGeneration();

// Stores the OpenGL objects of meshes, textures or shapes by an id, which the mesh, texture or shape keeps. Ids from an earlier opening of
// the device are not found.
template <class T> class Table {
public:
    T* Find(std::uint32_t id) {
        const std::size_t index = id & IndexMask;
        return id != 0 && (id >> IndexBits) == GenerationBits() && index < _items.size() ? &_items[index] : nullptr;
    }
    std::uint32_t Add(T item) {
        std::size_t index = _items.size();
        if (_free.empty()) {
            _items.push_back(std::move(item));
        } else {
            index = _free.back();
            _free.pop_back();
            _items[index] = std::move(item);
        }
        return GenerationBits() << IndexBits | static_cast<std::uint32_t>(index);
    }
    void Remove(std::uint32_t id) {
        const std::size_t index = id & IndexMask;
        _items[index] = T();
        _free.push_back(index);
    }
    void Clear() {
        _items.clear();
        _free.clear();
    }

private:
    static constexpr int IndexBits = 20;
    static constexpr std::uint32_t IndexMask = (1u << IndexBits) - 1;
    static std::uint32_t GenerationBits() { return static_cast<std::uint32_t>(DeviceGeneration()) & 0xFFF; }

    std::vector<T> _items;
    std::vector<std::size_t> _free;
};

// Called before the device closes. Each of them drops the OpenGL objects of one source file.
void FreeTextures();
void FreeDrawingObjects();
void FreeBackdrop();
void FreeScreenAntiAliasing();

inline constexpr int UploadUnit = 15;  // only for uploads; no shader reads it
inline constexpr int ShadowUnit = 14;
inline constexpr int BackdropUnit = 13;
inline constexpr int AntiAliasingUnit = 12;
void BindTexture(int unit, GLuint name);
void DeleteTexture(GLuint name);
GLuint WhiteTexture();
void FillWithTexture(const Texture& texture);     // fills the whole bound framebuffer
void FillWithMaterial(const Material& material);  // fills the whole bound framebuffer
void CopyBackdrop();                              // copies the bound framebuffer for shaders with "uniform sampler2D Behind"

// Anti-aliasing for cameras that draw to the screen. They draw to another framebuffer between these two calls; FinishScreenAntiAliasing()
// copies it to the screen and smooths the edges. In software rendering, this is much faster than multisampling.
void BeginScreenAntiAliasing(GLsizei width, GLsizei height);
void FinishScreenAntiAliasing();

}  // namespace Engine::Gl
