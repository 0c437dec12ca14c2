// Paints a scene to a PNG file without a page.
import { Canvas } from 'skia-canvas';
import { paintScene } from '#painting/painter/paint-scene.ts';
import { canvasDimensions } from '#painting/scene/canvas-size.ts';
import type { Scene } from '#types/scene.ts';
import { reducedImages } from './reduced-images.ts';
import { paintContext, readySkia, skiaImages } from './skia.ts';

/** The PNG file's bytes, with `scale` pixels for each scene unit, on white unless `background` is another color. */
export async function renderScene(scene: Scene, scale = 1, background?: string): Promise<Uint8Array> {
  readySkia();
  const { width, height } = canvasDimensions(scene, scale);
  const { textGamma, fontHinting } = scene;
  const canvas = new Canvas(width, height, { gpu: false, ...(textGamma !== undefined && { textGamma }) });
  const context = paintContext(canvas);
  if (fontHinting === false) Object.assign(context, { fontHinting });
  if (background) {
    context.fillStyle = background;
    context.fillRect(0, 0, width, height);
  }
  paintScene(context, scene, scale, reducedImages(await skiaImages(scene), scene, scale));
  return canvas.toBuffer('png');
}
