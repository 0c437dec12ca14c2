// High contrast on a dark ground: paper and cells stand in inverse there (`workbench/frame/contrast.css`), so that people
// who are dazzled by white can read them. Pictures are turned over beforehand, and look as they are.
import type { SceneImages } from '#painting/painter/image-sources.ts';

/** The same as in the style sheet; done twice, it changes nothing. */
const inverse = 'invert(1) hue-rotate(180deg)';
const query = '(forced-colors: active) and (prefers-color-scheme: dark)';

export const isPaperInverse = (): boolean => matchMedia(query).matches;

/** Answers the call that ends it. */
export function onPaperInverse(changed: () => void): () => void {
  const list = matchMedia(query);
  list.addEventListener('change', changed);
  return () => list.removeEventListener('change', changed);
}

export function turnedOver(picture: CanvasImageSource): OffscreenCanvas | undefined {
  const { width, height } = picture as { readonly width: unknown; readonly height: unknown };
  if (typeof width !== 'number' || typeof height !== 'number' || !width || !height) return undefined;
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  context.filter = inverse;
  context.drawImage(picture, 0, 0);
  return canvas;
}

export const turnedOverAll = (images: SceneImages): SceneImages =>
  new Map(Array.from(images, ([key, picture]) => [key, turnedOver(picture) ?? picture]));
