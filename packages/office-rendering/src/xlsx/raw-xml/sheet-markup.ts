// A worksheet's part as a tree without its rows: these stay bytes, whatever changes around them.
import type { Piece } from '#core/bytes/spliced-bytes.ts';
import { cellDataIn } from '#xlsx/read/sheet-shell.ts';
import { type RawDocument, type RawElement, rawChild, sameNamespace, setRawChild } from './element.ts';
import { parseRawXml } from './parse.ts';
import { worksheetOrder } from './schema-order.ts';
import { serializeRawXml } from './write.ts';

const decoder = new TextDecoder();
const encoder = new TextEncoder();
/** Stands in the tree where the rows go. */
const rowsMark = '<!--rows-->';

export interface SheetMarkup {
  readonly root: RawElement;
  /** Where the content of `sheetData` lies in the part's bytes. */
  readonly from: number;
  readonly to: number;
  /** The part with the tree as it is now and these rows. */
  written(rows: readonly Piece[]): readonly Piece[];
}

export function sheetMarkup(bytes: Uint8Array): SheetMarkup {
  const { from, to } = cellDataIn(bytes) ?? { from: bytes.length, to: bytes.length };
  const document = parseRawXml(decoder.decode(bytes.subarray(0, from)) + decoder.decode(bytes.subarray(to)));
  return { root: document.root, from, to, written: rows => written(document, rows) };
}

function written(document: RawDocument, rows: readonly Piece[]): readonly Piece[] {
  const { root } = document;
  const data = rawChild(root, 'sheetData');
  const marked: RawElement = {
    name: data?.name ?? sameNamespace(root, 'sheetData'),
    attrs: data?.attrs ?? new Map(),
    children: rows.length > 0 ? [{ verbatim: rowsMark }] : [],
  };
  const copy = { ...root, children: [...root.children] };
  setRawChild(copy, marked, 'sheetData', worksheetOrder);
  const [before, after = ''] = serializeRawXml({ ...document, root: copy }).split(rowsMark);
  const piece = (text: string): Piece => {
    const source = encoder.encode(text);
    return { source, start: 0, end: source.length };
  };
  return [piece(before), ...rows, piece(after)];
}
