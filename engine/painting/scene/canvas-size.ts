// How many pixels a scene takes at a scale. Every host asks here before it makes a canvas.

const mostPixels = 40_000_000;

/** Whole pixels; throws when the scene has no size or would need more memory than a picture may take. */
export function canvasDimensions(
  scene: { readonly width: number; readonly height: number },
  scale = 1,
): { width: number; height: number } {
  const numbers = [scene.width, scene.height, scale];
  if (!numbers.every(value => Number.isFinite(value) && value > 0)) {
    throw new Error('Invalid scene dimensions or render scale');
  }
  const width = Math.round(scene.width * scale);
  const height = Math.round(scene.height * scale);
  if (width < 1 || height < 1 || width * height > mostPixels) {
    throw new Error('Canvas size outside render budget');
  }
  return { width, height };
}
