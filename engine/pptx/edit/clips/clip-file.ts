// The file of a clip as a part of the presentation.
import { ensureContentTypeDefault } from '#pptx/stored/links/edit-content-types.ts';
import { nextRelatedPartPath } from '#pptx/stored/links/edit-relationships.ts';
import { identicalPart } from '#pptx/stored/media/identical-part.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';

export type ClipKind = 'audio' | 'video';

const extensionsByType: Readonly<Record<string, string>> = {
  mpeg: 'mp3',
  'x-m4a': 'm4a',
  quicktime: 'mov',
  'x-ms-wmv': 'wmv',
  'x-wav': 'wav',
};

/** By the file's name, else by its type. */
export function clipExtension(name: string, contentType: string): string {
  const own = /\.([a-z\d]+)$/i.exec(name)?.[1];
  if (own) return own.toLowerCase();
  const type = (/\/([^;]*)/.exec(contentType)?.[1] ?? '').trim().toLowerCase();
  return extensionsByType[type] ?? (/^[a-z\d]{1,16}$/.test(type) ? type : 'bin');
}

/** Stores a clip, or finds it when the presentation holds it already; answers its part. */
export function storeClip(parts: PartMap, bytes: Uint8Array, extension: string, contentType: string): string {
  const isClip = (name: string) => name.startsWith('/ppt/media/') && name.endsWith(`.${extension}`);
  const known = identicalPart(parts, bytes, isClip);
  if (known) return known;
  const part = nextRelatedPartPath(parts, `/ppt/media/media.${extension}`);
  parts.set(part, bytes);
  ensureContentTypeDefault(parts, extension, contentType);
  return part;
}
