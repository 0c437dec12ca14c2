// Answers that carry font files to pages.
import type { SchemeAnswer } from '#shell/shell.ts';

/** Without these a page can't even read that there is no such font. */
const readableBy = (origin: string) => ({
  'Access-Control-Allow-Origin': origin,
  'Access-Control-Allow-Credentials': 'true',
  Vary: 'Origin',
});

/**
 * The answer that carries a font file to the page that asks from `origin`. The address changes with the file, so
 * pages may keep it.
 */
export const fontResponse = (bytes: Uint8Array, origin = '*'): SchemeAnswer => ({
  status: 200,
  headers: {
    'Content-Type': 'application/octet-stream',
    'Cache-Control': 'max-age=31536000, immutable',
    ...readableBy(origin),
  },
  body: bytes,
});

export const unavailable = (status: number, origin = '*'): SchemeAnswer => ({
  status,
  headers: readableBy(origin),
  body: 'Font unavailable',
});
