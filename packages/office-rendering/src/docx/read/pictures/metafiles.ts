// Metafile pictures as SVG.
import { emf2svg } from '#painting/metafiles/emf.ts';
import { wmfToSvg } from '#painting/metafiles/wmf.ts';

/** The picture as SVG text; nothing when it can't be converted. */
export function metafileSvg(bytes: Uint8Array, kind: 'emf' | 'wmf'): string | undefined {
  return kind === 'emf' ? emf2svg(bytes) : wmfToSvg(bytes);
}
