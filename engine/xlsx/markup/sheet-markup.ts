// A worksheet's part as a tree without its rows: these stay bytes, whatever changes around them.
import {
  joinedBytes,
  type PartBytes,
  type Piece,
  rangeView,
  SplicedBytes,
} from '#core/bytes/spliced-bytes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { cellDataIn } from './cell-data.ts';

const decoder = new TextDecoder();
const encoder = new TextEncoder();
/** Stands in the tree where the rows go. */
const rowsMark = '<!--rows-->';
/** With the margins that a sheet has elsewhere when it says nothing. */
const emptySheet = encoder.encode(
  '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"><sheetData/><pageMargins left="0.7" right="0.7" top="0.75" bottom="0.75" header="0.3" footer="0.3"/></worksheet>',
);

export interface SheetMarkup {
  readonly root: LosslessNode;
  /** The content of `sheetData`. */
  readonly rows: Piece;
  /** The part with the tree as it is now and these rows. */
  written(rows: readonly Piece[]): PartBytes;
}

/** Without bytes it is the markup of an empty sheet. */
export function sheetMarkup(bytes: PartBytes = emptySheet): SheetMarkup {
  const { head, rows, tail } = splitAtRows(bytes);
  const tree = parseLossless(head + tail);
  return { root: first(tree)!, rows, written: pieces => written(tree, pieces) };
}

interface Split {
  readonly head: string;
  readonly rows: Piece;
  readonly tail: string;
}

function splitAtRows(bytes: PartBytes): Split {
  return splitAtPieces(bytes) ?? splitArray(joinedBytes(bytes));
}

/** A part that was written here is cut where its rows begin and end already: they needn't be joined to the rest. */
function splitAtPieces(bytes: PartBytes): Split | undefined {
  if (bytes instanceof Uint8Array || bytes.pieces.length !== 3) return undefined;
  const [first, rows, last] = bytes.pieces;
  const text = ({ source, start, end }: Piece) => decoder.decode(source.subarray(start, end));
  if (first.end - first.start + last.end - last.start > 2 ** 24) return undefined;
  const [head, tail] = [text(first), text(last)];
  const isCutThere =
    /<(?:[\w.-]+:)?sheetData(?:\s[^<>]*)?>$/.test(head) && /^<\/(?:[\w.-]+:)?sheetData/.test(tail);
  return isCutThere ? { head, rows, tail } : undefined;
}

function splitArray(bytes: Uint8Array): Split {
  const { from, to } = cellDataIn(bytes) ?? { from: bytes.length, to: bytes.length };
  return {
    head: decoder.decode(rangeView(bytes, 0, from)),
    rows: { source: bytes, start: from, end: to },
    tail: decoder.decode(rangeView(bytes, to, bytes.length)),
  };
}

function written(tree: LosslessNode, rows: readonly Piece[]): PartBytes {
  const data = ensureChild(first(tree)!, 'sheetData');
  const isEmpty = rows.every(({ start, end }) => start === end);
  data.children = isEmpty ? [] : [rowsMark];
  const [before, after = ''] = serialize(tree).split(rowsMark);
  data.children = [];
  const piece = (text: string): Piece => {
    const source = encoder.encode(text);
    return { source, start: 0, end: source.length };
  };
  return isEmpty ? encoder.encode(before) : new SplicedBytes([piece(before), ...rows, piece(after)]);
}
