// What presentations hand to each other over the clipboard: shapes or slides inside a small presentation of their own.
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { CellArea } from '#pptx/edit/tables/cell-area.ts';
import type { Box } from '#types/scene.ts';

export interface CopiedShape extends Pick<SlideShape, 'connectorStart' | 'connectorEnd'> {
  readonly id: number;
  /** A cut picture, table or diagram may leave an empty placeholder with its id behind. */
  readonly elementTag?: string;
  /** Where it stood, when it has that only from its layout: another slide may have none like it. */
  readonly place?: Pick<SlideShape, 'left' | 'top' | 'width' | 'height'>;
}

/** Where shapes stood together, and how large their slide was: another one may end before. */
export interface StoodOn {
  readonly frame: Box;
  readonly slide: { readonly width: number; readonly height: number };
}

export interface CopiedParts {
  readonly kind: 'shapes' | 'slides';
  /** The document that they come from. */
  readonly docId: string;
  /** The shapes, and the part of the slide that they stood on. */
  readonly shapes?: readonly CopiedShape[];
  readonly partPath?: string;
  readonly stoodOn?: StoodOn;
  /** Of the one table, only these cells. */
  readonly cells?: CellArea;
  /** How many slides the presentation holds. */
  readonly count: number;
}

/** The record's length in four bytes, the record, then the presentation's file. */
export function packCopied(copied: CopiedParts, file: Uint8Array): Uint8Array {
  const head = new TextEncoder().encode(JSON.stringify(copied));
  const packed = new Uint8Array(4 + head.length + file.length);
  new DataView(packed.buffer).setUint32(0, head.length);
  packed.set(head, 4);
  packed.set(file, 4 + head.length);
  return packed;
}

export interface PackedCopy {
  readonly copied: CopiedParts;
  readonly file: Uint8Array;
}

/** Nothing for bytes that another program put there under the same name. */
export function unpackCopied(packed: Uint8Array): PackedCopy | undefined {
  if (packed.length < 4) return undefined;
  const length = new DataView(packed.buffer, packed.byteOffset).getUint32(0);
  try {
    const copied = JSON.parse(new TextDecoder().decode(packed.subarray(4, 4 + length)));
    const isOwn = copied?.kind === 'shapes' || copied?.kind === 'slides';
    return isOwn ? { copied, file: packed.subarray(4 + length) } : undefined;
  } catch {
    return undefined;
  }
}

export const copiedShape = ({
  id,
  elementTag,
  left,
  top,
  width,
  height,
  positionInherited,
  connectorStart,
  connectorEnd,
}: SlideShape): CopiedShape => ({
  id,
  elementTag,
  ...(positionInherited && { place: { left, top, width, height } }),
  ...(connectorStart && { connectorStart }),
  ...(connectorEnd && { connectorEnd }),
});
