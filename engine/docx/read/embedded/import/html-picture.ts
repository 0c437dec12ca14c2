// The pictures of a page, which hold their bytes themselves or name a part of the archive around the page.
import { fromBase64 } from '#core/bytes/base64.ts';
import { decodeHtmlEntities } from '#core/xml/html-entities.ts';
import type { NewPicture } from '#docx/model/new-content.ts';
import { readImagePixelSize } from '#painting/pictures/picture-headers.ts';

export type StoredPicture = Pick<NewPicture, 'bytes' | 'type'>;
/**
 * Finds the bytes for an address that a page names; undefined when it has none.
 */
export type StoredPictures = (address: string) => StoredPicture | undefined;

/**
 * CSS counts 96 pixels to the inch, and an inch has 72 points.
 */
const pointsPerPixel = 0.75;

/** Nothing for one that lies elsewhere or can't be read. */
export function htmlPicture(attributes: string, stored: StoredPictures): NewPicture | undefined {
  const address = attributeOf(attributes, 'src');
  const picture = address.startsWith('data:') ? dataPicture(address) : stored(address);
  const own = picture && readImagePixelSize(picture.bytes);
  const [width, height] = [sizeOf(attributes, 'width'), sizeOf(attributes, 'height')];
  // A picture whose own size can't be read counts as square.
  const aspect = own && own.height > 0 ? own.width / own.height : 1;
  // A single given side sets the other by the aspect: a picture of 400 by 200 pixels with
  // width="100" becomes 100 by 50, or 75 by 37.5 points. With neither given, its own size holds.
  const across = width ?? (height === undefined ? own?.width : height * aspect);
  const down = height ?? (width === undefined ? own?.height : width / aspect);
  // A side that is missing or 0 leaves nothing to draw, and `htmlBlocks` then lists the picture as
  // dropped.
  if (!picture || !across || !down) return undefined;
  const altText = attributeOf(attributes, 'alt');
  return {
    ...picture,
    width: across * pointsPerPixel,
    height: down * pointsPerPixel,
    ...(altText && { altText }),
  };
}

function attributeOf(attributes: string, name: string): string {
  // The name must follow a space or the beginning, so `data-src` isn't taken for `src`. The value
  // may stand in either kind of quotes or bare.
  const [, double, single, bare] =
    new RegExp(`(?:^|\\s)${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)'|([^\\s"'>]+))`, 'i').exec(attributes) ?? [];
  return decodeHtmlEntities(double ?? single ?? bare ?? '').trim();
}

/** In pixels; a share of the window means nothing on paper. */
function sizeOf(attributes: string, name: string): number | undefined {
  // The inline style goes before the attribute. `max-width` doesn't match as `width`, and a
  // percentage doesn't match at all.
  const said = new RegExp(`(?:^|[;\\s])${name}\\s*:\\s*([\\d.]+)(px|pt|in|cm|mm)`, 'i').exec(
    attributeOf(attributes, 'style'),
  );
  const pixels = { px: 1, pt: 4 / 3, in: 96, cm: 96 / 2.54, mm: 96 / 25.4 };
  // Zero and unreadable numbers become undefined, so that the other side or the picture itself
  // decides.
  if (said) return Number(said[1]) * pixels[said[2]!.toLowerCase() as keyof typeof pixels] || undefined;
  const plain = attributeOf(attributes, name);
  return /^[\d.]+(?:px)?$/i.test(plain) ? Number.parseFloat(plain) || undefined : undefined;
}

function dataPicture(address: string): StoredPicture | undefined {
  // Takes only images in base64; parameters between the type and `;base64` are passed over.
  const [, type, content] = /^data:(image\/[\w.+-]+)[^,]*;base64,(.*)$/is.exec(address) ?? [];
  try {
    return type && content ? { type: type.toLowerCase(), bytes: fromBase64(content) } : undefined;
  } catch {
    return undefined;
  }
}
