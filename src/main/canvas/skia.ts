// The canvas that writes pictures and PDF files. Its fonts belong to the thread.
import { Canvas, FontLibrary, loadImage } from 'skia-canvas';
import { fontsChanged, setStandIns } from '#painting/fonts/display-families.ts';
import { loadSceneImages, type PictureHost, type SceneImages } from '#painting/painter/image-sources.ts';
import { ConvertedPictures } from '#painting/pictures/converted-pictures.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { broughtFontFiles, broughtStandIns } from '#render/fonts/brought-fonts.ts';
import { drawablePicture } from '#render/pictures/drawable-picture.ts';
import type { Scene } from '#types/scene.ts';
import { canvasSvgSource } from './svg-source.ts';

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

/** A file that the canvas can't read leaves its family to the next one in line. */
export function addFontFiles(family: string, files: readonly string[]): void {
  try {
    FontLibrary.use(family, files);
    fontsChanged();
  } catch (error) {
    console.warn(`[canvas] ${family} is drawn with another font: ${(error as Error).message}`);
  }
}

export const paintContext = (canvas: Canvas): PaintContext =>
  canvas.getContext('2d') as unknown as PaintContext;

const converted = new ConvertedPictures(bytes => drawablePicture({ bytes, mime: 'image/tiff' }));

const pictureHost: PictureHost = {
  decode: async uri =>
    (await loadImage(canvasSvgSource(await converted.decodable(uri)))) as unknown as HTMLImageElement,
  createCanvas: (width, height) => new Canvas(width, height, { gpu: false }) as unknown as HTMLCanvasElement,
};

/** Decodes a scene's pictures for this canvas. */
export const skiaImages = (scene: Pick<Scene, 'primitives'>): Promise<SceneImages> =>
  loadSceneImages(scene, pictureHost);

/** The longer side of what is drawn from an SVG file, in pixels. */
const drawnSize = 1600;

/** An SVG file as a PNG file. */
export async function drawnSvg(svg: Uint8Array): Promise<Uint8Array> {
  readySkia();
  const uri = `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`;
  const image = await loadImage(canvasSvgSource(uri));
  const scale = drawnSize / Math.max(image.width, image.height, 1);
  const [width, height] = [image.width, image.height].map(side => Math.max(1, Math.round(side * scale)));
  const canvas = new Canvas(width, height, { gpu: false });
  canvas.getContext('2d').drawImage(image, 0, 0, width!, height!);
  return canvas.toBuffer('png');
}
