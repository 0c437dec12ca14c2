// Where the cells lie in the bytes of a worksheet.
import { MalformedXmlError } from '#core/xml/errors.ts';

const marker = new TextEncoder().encode('sheetData');

/** Where the content of `sheetData` begins and ends; nothing for a worksheet without that element. */
export function cellDataIn(bytes: Uint8Array): { readonly from: number; readonly to: number } | undefined {
  const first = tagAt(bytes, false);
  if (first < 0) return undefined;
  const startTag = bytes.indexOf(62, first);
  if (startTag < 0) throw new MalformedXmlError('<sheetData> never ends');
  if (bytes[startTag - 1] === 47) return { from: startTag + 1, to: startTag + 1 };
  const last = tagAt(bytes, true);
  if (last <= startTag) throw new MalformedXmlError('<sheetData> is never closed');
  return { from: startTag + 1, to: bytes.lastIndexOf(60, last) };
}

/** The first start tag, or the last end tag, of the cell data: the offset of its name; -1 when there is none. */
function tagAt(bytes: Uint8Array, last: boolean): number {
  const step = last ? -1 : 1;
  for (let at = last ? bytes.length - marker.length : 0; at >= 0 && at < bytes.length; at += step) {
    at = last ? bytes.lastIndexOf(marker[0], at) : bytes.indexOf(marker[0], at);
    if (at < 0) return -1;
    if (marker.every((code, index) => bytes[at + index] === code) && opensTag(bytes, at, last)) return at;
  }
  return -1;
}

function opensTag(bytes: Uint8Array, at: number, closing: boolean): boolean {
  const after = bytes[at + marker.length];
  if (after > 32 && after !== 62 && after !== 47) return false;
  let before = at - 1;
  if (bytes[before] === 58) while (bytes[before] !== 60 && bytes[before] !== 47 && before > at - 40) before--;
  return closing ? bytes[before] === 47 && bytes[before - 1] === 60 : bytes[before] === 60;
}
