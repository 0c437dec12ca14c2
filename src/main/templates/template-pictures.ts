// What a template looks like on its tile.
import { posix } from 'node:path';
import { strFromU8, unzipSync } from 'fflate';
import { parseLossless } from '#core/lossless/parse.ts';
import { linksIn } from '#core/package/stored-links.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import type { TemplateEntry } from '#shared/channels/documents/templates.ts';

export interface PackagePicture {
  readonly mime: 'image/jpeg' | 'image/png';
  readonly bytes: Uint8Array;
}

const thumbnailType = 'http://schemas.openxmlformats.org/package/2006/relationships/metadata/thumbnail';
const mimes = { jpg: 'image/jpeg', jpeg: 'image/jpeg', png: 'image/png' } as const;

/** The picture that a package brings of itself; nothing for one that browsers don't show, or that can't be read. */
export function packageThumbnail(bytes: Uint8Array): PackagePicture | null {
  try {
    const only = (wanted: string) => unzipSync(bytes, { filter: ({ name }) => name === wanted })[wanted];
    const links = only('_rels/.rels');
    const link =
      links && linksIn(parseLossless(strFromU8(links)), '').find(({ type }) => type === thumbnailType);
    if (!link || link.external) return null;
    const name = link.target;
    const extension = posix.extname(name).slice(1).toLowerCase();
    const mime = Object.hasOwn(mimes, extension) ? mimes[extension as keyof typeof mimes] : undefined;
    const picture = mime && only(name);
    return mime && picture?.length ? { mime, bytes: picture } : null;
  } catch {
    return null;
  }
}

/** Twice as wide as a tile: displays with fine points show it sharp. */
const tileWidth = 420;

/**
 * An address for an image: of a presentation its first slide, else what the package brings. Nothing for a template
 * that is locked or damaged or tells nothing of itself.
 */
export async function templatePicture(
  { path, kind }: TemplateEntry,
  firstSlide: (path: string) => Promise<string | null>,
): Promise<string | null> {
  const slide = kind === 'pptx' ? await firstSlide(path) : null;
  if (slide) return slide;
  try {
    const own = packageThumbnail(await readBytes(path));
    if (!own) return null;
    const { default: sharp } = await import('sharp');
    const tile = await sharp(own.bytes)
      .resize({ width: tileWidth, withoutEnlargement: true })
      .png()
      .toBuffer();
    return `data:image/png;base64,${tile.toString('base64')}`;
  } catch {
    return null;
  }
}
