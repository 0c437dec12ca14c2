// Metafile pictures of any kind as the SVG that scenes carry.
import { gunzipSync } from 'fflate';
import { embeddedPdf } from './embedded-pdf/find-pdf.ts';
import { pdfPageSvg } from './embedded-pdf/page-svg.ts';
import { emf2svg } from './emf.ts';
import { isWmf, wmfToSvg } from './wmf.ts';

/** The picture as SVG text, also of one that was compressed by itself; nothing when it can't be converted. */
export function metafileSvg(stored: Uint8Array): string | undefined {
  const bytes = isCompressed(stored) ? decompressed(stored) : stored;
  if (!bytes || isWmf(bytes)) return bytes && wmfToSvg(bytes);
  const pdf = embeddedPdf(bytes);
  return (pdf && pdfPageSvg(pdf)) ?? emf2svg(bytes);
}

const isCompressed = (bytes: Uint8Array) => bytes[0] === 0x1f && bytes[1] === 0x8b;

/** A few bytes may claim to hold any amount. */
const mostBytes = 256 * 1024 * 1024;

function decompressed(bytes: Uint8Array): Uint8Array | undefined {
  if (bytes.length < 18) return undefined;
  const size = new DataView(bytes.buffer, bytes.byteOffset).getUint32(bytes.length - 4, true);
  if (size > mostBytes) return undefined;
  try {
    return gunzipSync(bytes);
  } catch {
    return undefined;
  }
}
