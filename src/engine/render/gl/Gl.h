#pragma once
#include <GLES3/gl3.h>

#include <cstdint>
#include <utility>
#include <vector>

// Functions and classes that the sources of this folder share.
namespace Engine {
class Material;
class Texture;
}  // namespace Engine
namespace Engine::Gl {

// Returns how often the device has been opened, or 0 while it is closed. OpenGL objects of earlier generations no longer exist.
int DeviceGeneration();

// Stores the OpenGL objects of all meshes, textures or shapes. Each mesh, texture or shape keeps the id of its item. An id contains the
// device's generation, so ids from before the device was closed are not found.
template <class T> class Table {
public:
    // Returns null if the id is 0 or from an earlier generation.
    T* Find(std::uint32_t id) {
        const std::size_t index = id & IndexMask;
        const bool isCurrent = id != 0 && (id >> IndexBits) == GenerationBits();
        return isCurrent && index < _items.size() ? &_items[index] : nullptr;
    }
    std::uint32_t Add(T item) {
        std::size_t index = _items.size();
        if (_freeIndices.empty()) {
            _items.push_back(std::move(item));
        } else {
            index = _freeIndices.back();
            _freeIndices.pop_back();
            _items[index] = std::move(item);
        }
        return GenerationBits() << IndexBits | static_cast<std::uint32_t>(index);
    }
    void Remove(std::uint32_t id) {
        const std::size_t index = id & IndexMask;
        _items[index] = T();
        _freeIndices.push_back(index);
    }

private:
    static constexpr int IndexBits = 20;
    static constexpr std::uint32_t IndexMask = (1u << IndexBits) - 1;
    static std::uint32_t GenerationBits() { return static_cast<std::uint32_t>(DeviceGeneration()) & 0xFFF; }

    std::vector<T> _items;
    std::vector<std::size_t> _freeIndices;
};

// Called before the device closes. Each function resets the OpenGL objects of one source file.
void FreeTextures();
void FreeDrawingObjects();
void FreeBackdrop();
void FreeScreenAntiAliasing();  // also called when the size of the picture changes

// Texture units. Units from 0 on are used for the textures of materials.
inline constexpr int UploadUnit = 15;  // for creating and changing textures; no shader reads this unit
inline constexpr int ShadowUnit = 14;
inline constexpr int BackdropUnit = 13;
inline constexpr int AntiAliasingUnit = 12;

void BindTexture(int unit, GLuint textureId);
void BindAndActivateTexture(int unit, GLuint textureId);  // functions like glTexParameteri() then change this texture
void DeleteTexture(GLuint textureId);
GLuint WhiteTexture();

// These functions fill the viewport of the framebuffer that is bound.
void FillWithTexture(const Texture& texture);
void FillWithMaterial(const Material& material);

// Copies the picture in the bound framebuffer to the texture that shaders can read as "uniform sampler2D Backdrop".
void CopyBackdrop();

// Anti-aliasing for a camera that draws to the screen. Between these two calls, the camera draws to another framebuffer.
// FinishScreenAntiAliasing() then copies the picture to the screen and smooths its edges.
void BeginScreenAntiAliasing(GLsizei width, GLsizei height);
void FinishScreenAntiAliasing();

}  // namespace Engine::Gl
