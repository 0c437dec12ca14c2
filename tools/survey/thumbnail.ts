// The first page of a document beside the thumbnail that its file brings along.
import { unzipSync } from 'fflate';
import sharp from 'sharp';
import { isCompoundFile } from '#core/compound-file/read.ts';
import { encodedOf } from '#drawing/colors/color-spaces.ts';
import { readPropertySets, SUMMARY } from '#legacy/shared/property-sets.ts';
import { Streams } from '#legacy/shared/streams.ts';
import { renderScene } from '#main/canvas/render-scene.ts';
import { metafileSvg } from '#painting/metafiles/convert.ts';
import type { Scene } from '#types/scene.ts';
import { repainted } from '#viewer/stage/repainted.ts';
import { similarity } from './similarity.ts';

const thumbnailName = /^docProps\/thumbnail\.(?:jpe?g|png)$/i;
const mainPartOfDeck = 'ppt/presentation.xml';
const thumbnailHead = 16;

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
  const { thumbnail, isDeck } = isCompoundFile(bytes) ? await olderThumbnail(bytes) : packedThumbnail(bytes);
  const scene = thumbnail && (await firstPage());
  if (!scene) return undefined;
  const { width, icc } = await sharp(thumbnail).metadata();
  const seen = icc && isDeck ? twiceLightened(scene) : scene;
  // As large as the thumbnail: thin lines are as wide there as any program draws them in so small a picture.
  const picture = await renderScene(seen, width / scene.width, '#ffffff');
  return { picture, thumbnail, alike: await similarity(picture, thumbnail) };
}

interface StoredThumbnail {
  readonly thumbnail: Uint8Array | undefined;
  readonly isDeck: boolean;
}

function packedThumbnail(bytes: Uint8Array): StoredThumbnail {
  const parts = unzipSync(bytes, {
    filter: ({ name }) => thumbnailName.test(name) || name === mainPartOfDeck,
  });
  const thumbnail = parts[Object.keys(parts).find(name => thumbnailName.test(name)) ?? ''];
  return { thumbnail, isDeck: mainPartOfDeck in parts };
}

/** Files of the 97-2003 formats keep a metafile among their properties, behind a head of its own. */
async function olderThumbnail(bytes: Uint8Array): Promise<StoredThumbnail> {
  const stream = new Streams(bytes).read('\x05SummaryInformation');
  const stored = readPropertySets(stream)[0]?.get(SUMMARY.thumbnail);
  const svg = stored instanceof Uint8Array ? metafileSvg(stored.subarray(thumbnailHead)) : undefined;
  return { thumbnail: svg ? await sharp(Buffer.from(svg)).png().toBuffer() : undefined, isDeck: false };
}

/**
 * The page in the colors of presentations' thumbnails that have a color profile. Their program takes a document's
 * colors for those of a screen with a gamma of 1.8, and changes them so twice on their way into the picture: a fill of
 * 79, 129, 189 is 114, 167, 211 there. Thumbnails of Word documents with the same profile have the right colors.
 */
function twiceLightened(scene: Scene): Scene {
  const lightened = (channel: number) => encodedOf(channel ** 1.8);
  const primitives = repainted(scene.primitives, ({ rgb: [red, green, blue], alpha }) => ({
    rgb: [lightened(lightened(red)), lightened(lightened(green)), lightened(lightened(blue))],
    alpha,
  }));
  return { ...scene, primitives };
}
