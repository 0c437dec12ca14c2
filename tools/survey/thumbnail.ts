// The first page of a document beside the thumbnail that its file brings along.
import { unzipSync } from 'fflate';
import sharp from 'sharp';
import { renderScene } from '#main/canvas/render-scene.ts';
import type { Scene } from '#types/scene.ts';
import { similarity } from './similarity.ts';

const thumbnailName = /^docProps\/thumbnail\.(?:jpe?g|png)$/i;

export interface ComparedThumbnail {
  readonly picture: Uint8Array;
  readonly thumbnail: Uint8Array;
  /** From 0 to 1. */
  readonly alike: number;
}

/** Nothing for a file without a thumbnail or without pages. */
export async function compareThumbnail(
  bytes: Uint8Array,
  firstPage: () => Promise<Scene | undefined>,
): Promise<ComparedThumbnail | undefined> {
  const [thumbnail] = Object.values(unzipSync(bytes, { filter: entry => thumbnailName.test(entry.name) }));
  const scene = thumbnail && (await firstPage());
  if (!scene) return undefined;
  // As large as the thumbnail: thin lines are as wide there as any program draws them in so small a picture.
  const { width } = await sharp(thumbnail).metadata();
  const picture = await renderScene(scene, width / scene.width, '#ffffff');
  return { picture, thumbnail, alike: await similarity(picture, thumbnail) };
}
