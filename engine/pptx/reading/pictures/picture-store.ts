// The pictures of one parse: each part is turned into text, or put into the media table, once.
import { readImageHeaderFields } from '#painting/pictures/picture-headers.ts';
import type { PictureSize } from '#painting/pictures/picture-size.ts';
import { pictureTileImageSize } from '#painting/pictures/picture-tiles.ts';
import type { MediaEntry } from '#pptx/deck-model/deck.ts';
import type { DeckPackage } from '#pptx/reading/package/deck-package.ts';
import { holdsPart, peekPart } from '#pptx/stored/package/lazy-part-map.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';

/** A picture as records carry it. */
export interface ReadPicture {
  /** Base64, or the key in the media table. */
  readonly imageData: string;
  readonly imageContentType: string;
}

const typesByExtension: Readonly<Record<string, string>> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  jpe: 'image/jpeg',
  jfif: 'image/jpeg',
  gif: 'image/gif',
  bmp: 'image/bmp',
  dib: 'image/bmp',
  tif: 'image/tiff',
  tiff: 'image/tiff',
  svg: 'image/svg+xml',
  emf: 'image/x-emf',
  wmf: 'image/x-wmf',
  emz: 'image/x-emz',
  wmz: 'image/x-wmz',
  webp: 'image/webp',
  wdp: 'image/vnd.ms-photo',
  jxr: 'image/vnd.ms-photo',
  heic: 'image/heic',
  ico: 'image/x-icon',
  pct: 'image/x-pict',
  pict: 'image/x-pict',
};

const typeAliases: Readonly<Record<string, string>> = {
  'image/jpg': 'image/jpeg',
  'image/pjpeg': 'image/jpeg',
  'image/x-png': 'image/png',
  'image/emf': 'image/x-emf',
  'image/wmf': 'image/x-wmf',
  'image/tif': 'image/tiff',
};

/** The key of a part's picture: the same in every parse, so that pages keep what they have drawn. */
export function mediaKeyOf(path: string): string {
  return `kestro-media:${path}`;
}

/** The part that a media key names; nothing for other texts, such as base64. */
export function mediaPartOf(key: string): string | undefined {
  return key.startsWith('kestro-media:/') ? key.slice('kestro-media:'.length) : undefined;
}

/** Gives the pictures of a package as text or, with `table`, as keys of a table that holds their bytes. */
export class PictureStore {
  readonly #package: DeckPackage;
  readonly #table: Map<string, MediaEntry> | undefined;
  readonly #read = new Map<string, ReadPicture | undefined>();

  constructor(source: DeckPackage, keepBytes: boolean) {
    this.#package = source;
    this.#table = keepBytes ? new Map() : undefined;
  }

  /** The picture that a relationship of a part names; nothing when there is none in the package. */
  embedded(part: string, relationshipId: string | undefined): ReadPicture | undefined {
    const link = this.#package.link(part, relationshipId);
    return link === undefined || link.external ? undefined : this.at(link.target);
  }

  /** The picture of a part. */
  at(path: string): ReadPicture | undefined {
    if (!this.#read.has(path)) this.#read.set(path, this.#take(path));
    return this.#read.get(path);
  }

  #take(path: string): ReadPicture | undefined {
    if (this.#table === undefined) {
      const picture = this.stored(path);
      return picture && { imageData: base64(picture.bytes), imageContentType: picture.mime };
    }
    const { parts } = this.#package;
    const mime = this.#type(path);
    if (mime === undefined || !holdsPart(parts, path)) return undefined;
    const key = mediaKeyOf(path);
    this.#table.set(key, mediaEntry(parts, path, mime));
    return { imageData: key, imageContentType: mime };
  }

  /** Puts the pictures of a record that was read earlier into the table, as if it were read now. */
  meet(record: unknown): void {
    if (this.#table === undefined) return;
    if (typeof record === 'string') {
      const path = mediaPartOf(record);
      if (path !== undefined) this.at(path);
    } else if (typeof record === 'object' && record !== null) {
      for (const value of Object.values(record)) this.meet(value);
    }
  }

  /** The size of an embedded picture as it is shown, in pixels of 1/96 inch. */
  shownSize(part: string, relationshipId: string | undefined): PictureSize | undefined {
    const link = this.#package.link(part, relationshipId);
    const picture = link === undefined || link.external ? undefined : this.stored(link.target);
    const { imagePixelSize, imageDpi } = picture ? readImageHeaderFields(picture.bytes) : {};
    return imagePixelSize && pictureTileImageSize(imagePixelSize, imageDpi);
  }

  /** The bytes of a part that holds a picture, and their type. */
  stored(path: string): MediaEntry | undefined {
    const bytes = peekPart(this.#package.parts, path);
    const mime = this.#type(path);
    return bytes === undefined || bytes.length === 0 || mime === undefined ? undefined : { bytes, mime };
  }

  #type(path: string): string | undefined {
    const declared = this.#package.contentType(path)?.toLowerCase();
    if (declared?.startsWith('image/')) return typeAliases[declared] ?? declared;
    return typesByExtension[path.slice(path.lastIndexOf('.') + 1).toLowerCase()];
  }

  /** The bytes of the pictures met so far, by key; nothing when they are kept as text. */
  media(): Readonly<Record<string, MediaEntry>> | undefined {
    return this.#table && Object.fromEntries(this.#table);
  }
}

/** Whoever draws elsewhere asks for one picture at a time: the bytes are read when somebody wants them. */
function mediaEntry(parts: PartMap, path: string, mime: string): MediaEntry {
  let held: WeakRef<Uint8Array> | undefined;
  return {
    mime,
    get bytes() {
      const bytes = held?.deref() ?? peekPart(parts, path) ?? new Uint8Array();
      held = new WeakRef(bytes);
      return bytes;
    },
  };
}

const chunk = 0x8000;

/** Bytes as base64, without a string of the whole length in between. */
function base64(bytes: Uint8Array): string {
  let text = '';
  // Whole groups of three bytes, so that the pieces join without padding.
  const step = chunk - (chunk % 3);
  for (let at = 0; at < bytes.length; at += step) {
    text += btoa(String.fromCharCode(...bytes.subarray(at, at + step)));
  }
  return text;
}
