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

// Counts how often the device was opened; 0 while it is closed. What an earlier opening made is gone.
int Opening();

// What the device holds of meshes, textures and shapes, by a number that they keep. Numbers of a closed device find nothing.
template <class T> class Table {
public:
    T* Find(std::uint32_t number) {
        const std::size_t index = number & IndexMask;
        return number != 0 && (number >> IndexBits) == Era() && index < _items.size() ? &_items[index] : nullptr;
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
        return Era() << IndexBits | static_cast<std::uint32_t>(index);
    }
    void Remove(std::uint32_t number) {
        const std::size_t index = number & IndexMask;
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
    static std::uint32_t Era() { return static_cast<std::uint32_t>(Opening()) & 0xFFF; }

    std::vector<T> _items;
    std::vector<std::size_t> _free;
};

void ForgetTextures();  // the device is about to close: drops all numbers
void ForgetDrawing();
void ForgetPictureBehind();
void ForgetSoftEdges();

inline constexpr int UploadUnit = 15;  // no program reads it
inline constexpr int ShadowUnit = 14;
inline constexpr int BehindUnit = 13;
inline constexpr int SoftUnit = 12;
void BindTexture(int unit, GLuint name);
void DeleteTexture(GLuint name);
GLuint WhiteTexture();
void DrawPicture(const Texture& picture);  // over the whole of the bound frame
void DrawThrough(const Material& look);    // the same with a material of its own
void CopyPictureBehind();                  // what the bound frame shows now, for shaders with "uniform sampler2D Behind"

// Between the two a camera draws in a frame as large as the screen, then it shows there with soft edges. Looking over the finished picture
// once costs far less than several samples a pixel, where each of them is drawn by the processor.
void BeginSoftEdges(GLsizei width, GLsizei height);
void FinishSoftEdges();

}  // namespace Engine::Gl
