// Pictures that documents give as texts.
import { fromBase64 } from '#core/bytes/base64.ts';

/** The picture of a data URI; nothing for another address. */
export function dataBlob(uri: string): Blob | undefined {
  const [, type, data] = /^data:([^;,]*);base64,(.*)$/s.exec(uri) ?? [];
  if (data === undefined) return undefined;
  // Drawings and metafiles are told apart by a type of our own.
  const known = type?.endsWith('+svg') ? 'image/svg+xml' : type;
  return new Blob([fromBase64(data) as Uint8Array<ArrayBuffer>], { type: known });
}
