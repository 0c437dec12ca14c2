// Saves the selected drawings of a page as a picture of their own.

import { savePicture } from '#pages/output/pictures/pages-as-pictures.ts';
import { partPicture } from '#pages/output/pictures/part-picture.ts';
import { tellSaved } from '#pages/output/tell-saved.ts';
import { decodePicture } from '#pages/shared/pictures/decode-picture.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { loadSceneImages } from '#painting/painter/image-sources.ts';
import { boundsOf, unionOf } from '#shapes/place/frames.ts';
import { tr } from '#types/tr.ts';
import { itemsOf } from './object-places.ts';

/**
 * The selected objects become a part of their laid-out page, the images in that part are loaded,
 * and the resulting picture goes to the saving both as canvas and as scene. Without a selection
 * nothing is saved or told.
 */
export async function saveObjects(view: WordRooms): Promise<void> {
  const { pages } = view.pages;
  const { page, all } = view.objects;
  if (all.length === 0) return;
  const laid = pages.page(page);
  const part = pages.partOf(
    page,
    all.flatMap(object => itemsOf(laid, object)),
  );
  const createCanvas = (width: number, height: number) => new OffscreenCanvas(width, height);
  const images = await loadSceneImages(part, { decode: decodePicture, createCanvas });
  // The frame is the union of all objects' bounds, so the gap between two of them belongs to the
  // picture: bounds from 10 to 30 and from 50 to 80 give 10 to 80.
  const picture = partPicture(part, images, unionOf(all.map(({ frame }) => boundsOf(frame))));
  const saving = savePicture(view.docId, tr('Picture'), {
    canvas: async () => picture.canvas,
    scene: async () => picture.scene,
  });
  await tellSaved(view.host, saving);
}
