// Pictures that are drawn much smaller than they are. This canvas would skip most of their pixels, so thin lines
// would come out in pieces.
import { Canvas, type Image } from 'skia-canvas';
import { type SceneImages, sceneImageKey } from '#painting/painter/image-sources.ts';
import type { Scene } from '#types/scene.ts';
import { paintContext } from './skia.ts';

/** The pictures, those that are at least twice as large as needed halved until they aren't. */
export function reducedImages(
  images: SceneImages,
  { primitives }: Pick<Scene, 'primitives'>,
  scale: number,
): SceneImages {
  const needed = new Map<string, number>();
  for (const item of primitives) {
    if (item.kind !== 'image') continue;
    const key = sceneImageKey(item);
    const { width, height } = item.tile ?? item;
    needed.set(key, Math.max(needed.get(key) ?? 0, width * scale, height * scale));
  }
  return new Map(
    Array.from(images, ([key, picture]) => {
      const own = picture as unknown as Image;
      return [key, halved(own, needed.get(key) ?? 0) as unknown as CanvasImageSource];
    }),
  );
}

function halved(picture: Image | Canvas, least: number): Image | Canvas {
  const { width, height } = picture;
  if (!(least > 0) || Math.max(width, height) < 2 * least) return picture;
  const half = new Canvas(Math.max(1, Math.round(width / 2)), Math.max(1, Math.round(height / 2)), {
    gpu: false,
  });
  const context = paintContext(half);
  context.drawImage(picture as unknown as CanvasImageSource, 0, 0, half.width, half.height);
  return halved(half, least);
}
