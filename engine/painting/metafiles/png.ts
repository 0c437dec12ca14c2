// Writes PNG files.
import { zlibSync } from 'fflate';
import { toBase64 } from '#core/bytes/base64.ts';
import { crc32 } from '#core/bytes/codecs.ts';
import { joinArrays } from '#core/bytes/join-arrays.ts';
import { remembered } from '#core/lists/remembered.ts';
import { type PngRows, packedRows, plainRows } from './png-rows.ts';

export interface Raster {
  readonly width: number;
  readonly height: number;
  /** Four bytes a pixel, row by row from the top. */
  readonly rgba: Uint8Array;
}

function chunk(kind: string, data: Uint8Array): Uint8Array {
  const bytes = new Uint8Array(12 + data.length);
  const view = new DataView(bytes.buffer);
  view.setUint32(0, data.length);
  for (let at = 0; at < 4; at++) bytes[4 + at] = kind.charCodeAt(at);
  bytes.set(data, 8);
  view.setUint32(8 + data.length, crc32(bytes.subarray(4, 8 + data.length)));
  return bytes;
}

function file(
  { width, height }: Raster,
  { colorType, palette }: PngRows,
  compressed: Uint8Array,
): Uint8Array {
  const header = new Uint8Array(13);
  const view = new DataView(header.buffer);
  view.setUint32(0, width);
  view.setUint32(4, height);
  header.set([8, colorType], 8);
  const signature = Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a);
  return joinArrays([
    signature,
    chunk('IHDR', header),
    ...(palette ? [chunk('PLTE', palette)] : []),
    chunk('IDAT', compressed),
    chunk('IEND', new Uint8Array()),
  ]);
}

/** Written at once, for pictures that are only shown. */
export function encodePng(raster: Raster): Uint8Array {
  const rows = plainRows(raster);
  return file(raster, rows, zlibSync(rows.bytes));
}

/** Written as small as the pixels allow, for pictures that are kept. `compress` gives zlib data. */
export async function encodeSmallPng(
  raster: Raster,
  compress: (bytes: Uint8Array) => Promise<Uint8Array>,
): Promise<Uint8Array> {
  const rows = packedRows(raster);
  return file(raster, rows, await compress(rows.bytes));
}

/** The same pixels give the same text, made once. */
export const pngDataUri = (raster: Raster): string => uriOf(raster.rgba, raster);

const uriOf = remembered(
  (_pixels: Uint8Array, raster: Raster) => `data:image/png;base64,${toBase64(encodePng(raster))}`,
);
