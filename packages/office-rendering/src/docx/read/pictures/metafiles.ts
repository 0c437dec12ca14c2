// Metafile pictures as SVG.

/** The picture as SVG text; nothing when it can't be converted. */
export function metafileSvg(_bytes: Uint8Array, _kind: 'emf' | 'wmf'): string | undefined {
  return undefined;
}
