/*
 * Redraws a camera's picture as blocks, through a material made from the shader on first use and
 * then kept. Both effects give the shader the grid twice, as a count and as its reciprocal, the
 * size of a block as a share of the picture.
 */
#include "camera/effects/cameraEffect.h"
#include "platform/graphics/camera.h"

static void setBlockCount(material& m, const std::string& countName, const std::string& sizeName, vector2 count) {
    m.setVector(countName, {count.x, count.y, 0});
    m.setVector(sizeName, {1 / count.x, 1 / count.y, 0});
}

void pixelCameraEffect::renderEffect(ref<texture> source, ref<texture> destination, ref<camera> mainCamera) {
    if (!mainMaterial) mainMaterial = makeMaterial(mainShader);
    // Dividing by the aspect keeps blocks square: 128 across at 16:9 gives 72 down.
    setBlockCount(*mainMaterial, blockCountName, blockSizeName, {BlockCount, BlockCount / mainCamera->aspect()});
    if (useEffectColor) mainMaterial->setColor(colorName, effectColor);
    drawImage(source, destination, mainMaterial);
}

void solidCameraEffect::renderEffect(ref<texture> source, ref<texture> destination, ref<camera> mainCamera) {
    if (!mainTexture) return;
    if (!mainMaterial) mainMaterial = makeMaterial(mainShader);
    const float tileSize = static_cast<float>(mainTexture->height());  // as wide as high
    // One block per tile of pixels: 1920 by 1080 with tiles 16 high gives 120 by 67.5.
    setBlockCount(*mainMaterial, blockCountName, blockSizeName, mainCamera->pixelSize() / tileSize);
    mainMaterial->setColor(colorName, regularColor);
    mainMaterial->setTexture(sprTexName, mainTexture);
    if (useEffectColor) mainMaterial->setColor(tintColorName, effectColor);
    drawImage(source, destination, mainMaterial);
}
