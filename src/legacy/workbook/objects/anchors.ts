// Where an object lies: cells under its corners, and how far into them it reaches.
import { u16 } from '#legacy/shared/bytes.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';

/** Row and column count from 0; offsets are English metric units. */
export interface Marker {
  readonly col: number;
  readonly colOff: number;
  readonly row: number;
  readonly rowOff: number;
}

export interface Anchor {
  readonly editAs: 'absolute' | 'oneCell' | 'twoCell';
  readonly from: Marker;
  readonly to: Marker;
}

/** In English metric units from the sheet's corner. */
export interface Frame {
  readonly x: number;
  readonly y: number;
  readonly cx: number;
  readonly cy: number;
}

/**
 * 914,400 units to the inch, divided by 96 pixels to the inch.
 */
export const emuPerPixel = 9525;

export function readAnchor(body: Uint8Array, { columns, rows }: SheetGeometry): Anchor {
  const flags = u16(body, 0);
  const marker = (at: number): Marker => {
    // Each marker is four words: column, share of its width, row, share of its height.
    const [col, row] = [u16(body, at), u16(body, at + 4)];
    // Shares of the cell, which grow with it.
    const across = Math.min(u16(body, at + 2), 1024) / 1024;
    // Capped at the whole cell, so that a corner never lies beyond the cell it names. Half of a
    // column 64 pixels wide is 32 pixels, or 304,800 units.
    const down = Math.min(u16(body, at + 6), 256) / 256;
    return {
      col,
      colOff: Math.round(columns.size(col + 1) * across * emuPerPixel),
      row,
      rowOff: Math.round(rows.size(row + 1) * down * emuPerPixel),
    };
  };
  // Bit 2 decides first: without it the object moves and grows with its cells. With it, bit 1
  // makes 3 absolute, while 2 alone is oneCell.
  const editAs = (flags & 2) === 0 ? 'twoCell' : flags & 1 ? 'absolute' : 'oneCell';
  return { editAs, from: marker(2), to: marker(10) };
}

export function anchorBox({ from, to }: Anchor, { columns, rows }: SheetGeometry): Frame {
  // The grid counts columns and rows from 1 and markers count from 0, hence the added one.
  const x = ({ col, colOff }: Marker) => columns.start(col + 1) * emuPerPixel + colOff;
  const y = ({ row, rowOff }: Marker) => rows.start(row + 1) * emuPerPixel + rowOff;
  // Corners in the wrong order give a size of 0, not a negative one.
  return { x: x(from), y: y(from), cx: Math.max(0, x(to) - x(from)), cy: Math.max(0, y(to) - y(from)) };
}

export function anchorMarkup({ editAs, from, to }: Anchor, content: string): string {
  const marker = (name: string, { col, colOff, row, rowOff }: Marker) =>
    `<xdr:${name}><xdr:col>${col}</xdr:col><xdr:colOff>${colOff}</xdr:colOff><xdr:row>${row}</xdr:row><xdr:rowOff>${rowOff}</xdr:rowOff></xdr:${name}>`;
  // twoCell is what the format assumes when the attribute is missing.
  const moves = editAs === 'twoCell' ? '' : ` editAs="${editAs}"`;
  return `<xdr:twoCellAnchor${moves}>${marker('from', from)}${marker('to', to)}${content}<xdr:clientData/></xdr:twoCellAnchor>`;
}
