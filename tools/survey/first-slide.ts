// The first slide of a presentation beside the thumbnail that its file brings along.
import { unzipSync } from 'fflate';
import sharp from 'sharp';
import { renderScene } from '#main/canvas/render-scene.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckScenes } from '#render/slides/slide-scenes.ts';
import { similarity } from './similarity.ts';

const thumbnailName = /^docProps\/thumbnail\.jpe?g$/i;

export interface FirstSlide {
  readonly picture: Uint8Array;
  readonly thumbnail: Uint8Array;
  /** From 0 to 1. */
  readonly alike: number;
}

/** Nothing for a file without a thumbnail or without slides. */
export async function compareFirstSlide(
  bytes: Uint8Array,
  deck: DeckModel,
  scenes: DeckScenes,
): Promise<FirstSlide | undefined> {
  const [thumbnail] = Object.values(unzipSync(bytes, { filter: entry => thumbnailName.test(entry.name) }));
  if (!thumbnail || deck.slides.length === 0) return undefined;
  const scene = await scenes.slide(0);
  // As large as the thumbnail: thin lines are as wide there as any program draws them in so small a picture.
  const { width } = await sharp(thumbnail).metadata();
  const picture = await renderScene(scene, width / scene.width, '#ffffff');
  return { picture, thumbnail, alike: await similarity(picture, thumbnail) };
}
