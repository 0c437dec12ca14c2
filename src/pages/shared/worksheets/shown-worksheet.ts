// What a document stores of a worksheet in it: the workbook, and the picture that shows its cells.

import type { RangeLabels } from '#core/linked-files/range-labels.ts';
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import { decodePicture } from '#pages/shared/pictures/decode-picture.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { loadSceneImages } from '#painting/painter/image-sources.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Scene } from '#types/scene.ts';

/** Dots for each pixel, so that the picture stays sharp when it fills a screen. */
const sharpness = 3;
const mostDots = 16_000_000;

export interface ShownWorksheet {
  readonly workbook: Uint8Array;
  /** A PNG. */
  readonly picture: Uint8Array;
  /** In pixels. */
  readonly width: number;
  readonly height: number;
}

interface LinkedWorksheet extends Omit<ShownWorksheet, 'workbook'> {
  /** What names the cells from now on: they may have moved. */
  readonly item: string | undefined;
  readonly labels: RangeLabels;
  /** Another cell may be meant. */
  readonly isDoubtful: boolean;
}

/** `before` is the workbook as the document had it until now. */
export async function shownWorksheet(bytes: Uint8Array, before?: Uint8Array): Promise<ShownWorksheet> {
  const { embeddedWorksheet } = await import('#xlsx/embedded/worksheet-picture.ts');
  const { workbook, scene } = embeddedWorksheet(bytes, {
    measure: pageMeasurer(),
    locale: region(),
    before,
  });
  const { width, height } = scene;
  return { workbook, picture: await pictureOf(scene), width, height };
}

/** The cells of a workbook that a link names, as a picture of them; nothing when they aren't there. */
export async function linkedWorksheet(
  bytes: Uint8Array,
  link: { readonly item: string | undefined; readonly labels: RangeLabels | undefined },
): Promise<LinkedWorksheet | undefined> {
  const { linkedPicture } = await import('#xlsx/embedded/worksheet-picture.ts');
  const found = linkedPicture(bytes, link, { measure: pageMeasurer(), locale: region() });
  if (!found) return undefined;
  const { scene, ...now } = found;
  return { ...now, picture: await pictureOf(scene), width: scene.width, height: scene.height };
}

async function pictureOf(scene: Scene): Promise<Uint8Array> {
  const scale = Math.min(sharpness, Math.sqrt(mostDots / (scene.width * scene.height)));
  const createCanvas = (width: number, height: number) => new OffscreenCanvas(width, height);
  const canvas = createCanvas(Math.ceil(scene.width * scale), Math.ceil(scene.height * scale));
  const images = await loadSceneImages(scene, { decode: decodePicture, createCanvas });
  paintScene(canvas.getContext('2d') as unknown as PaintContext, scene, scale, images);
  const picture = await canvas.convertToBlob({ type: 'image/png' });
  return new Uint8Array(await picture.arrayBuffer());
}
