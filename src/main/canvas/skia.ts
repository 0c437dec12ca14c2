// The canvas that writes pictures and PDF files. Its fonts belong to the thread.
import { type Canvas, FontLibrary, loadImage } from 'skia-canvas';
import { setStandIns } from '#painting/fonts/display-families.ts';
import { loadSceneImages, type Picture, type SceneImages } from '#painting/painter/image-sources.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { broughtFontFiles, broughtStandIns } from '#render/fonts/brought-fonts.ts';
import type { Scene } from '#types/scene.ts';

let isReady = false;

/** Registers the brought families with this thread's canvas, once. */
export function readySkia(): void {
  if (isReady) return;
  isReady = true;
  const families: Record<string, string[]> = {};
  for (const { family, path } of broughtFontFiles()) (families[family] ??= []).push(path);
  FontLibrary.use(families);
  setStandIns(broughtStandIns());
}

export const paintContext = (canvas: Canvas): PaintContext =>
  canvas.getContext('2d') as unknown as PaintContext;

/** Decodes a scene's pictures for this canvas. */
export function skiaImages(scene: Pick<Scene, 'primitives'>): Promise<SceneImages> {
  return loadSceneImages(scene, async uri => (await loadImage(uri)) as unknown as Picture);
}
