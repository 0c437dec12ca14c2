// Metafile pictures of any kind as the SVG that scenes carry.
import { emf2svg } from './emf.ts';
import { isWmf, wmfToSvg } from './wmf.ts';

/** The picture as SVG text; nothing when it can't be converted. */
export const metafileSvg = (bytes: Uint8Array): string | undefined =>
  isWmf(bytes) ? wmfToSvg(bytes) : emf2svg(bytes);
