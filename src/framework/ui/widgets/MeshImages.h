#pragma once
#include "engine/ui/Image.h"

namespace Orvik::CustomUI::Gradients {

class SmoothGradient : public Engine::Image {  // an image whose colours are multiplied by a gradient between four corner colours
public:
    static void Describe(Engine::TypeBuilder<SmoothGradient>& type);
    Engine::Color TopLeftColor{0, 0, 0, 0}, TopRightColor{0, 0, 0, 0}, BottomLeftColor{0, 0, 0, 1}, BottomRightColor{0, 0, 0, 1};

protected:
    void OnPopulateMesh(Engine::VertexStream& vertices) override;
};

}  // namespace Orvik::CustomUI::Gradients

namespace Assets::Scripts::Orvik::CustomUI {

class ImageWithOverriddenUvs : public Engine::Image {  // maps its texture coordinates from 0..1 to the ranges below
public:
    static void Describe(Engine::TypeBuilder<ImageWithOverriddenUvs>& type);
    float TransformU(float u) const { return MinU + (MaxU - MinU) * u; }
    float TransformV(float v) const { return MinV + (MaxV - MinV) * v; }
    float MinU = 0, MaxU = 1, MinV = 0, MaxV = 1;

protected:
    void OnPopulateMesh(Engine::VertexStream& vertices) override;
};

}  // namespace Assets::Scripts::Orvik::CustomUI
