// Which of its style's special formats a table shows.
import { attrIfAny, type XmlNode } from '#core/xml/node.ts';
import { isOff } from '#docx/read/markup.ts';

export interface TableLook {
  readonly firstRow: boolean;
  readonly lastRow: boolean;
  readonly firstColumn: boolean;
  readonly lastColumn: boolean;
  readonly noHBand: boolean;
  readonly noVBand: boolean;
}

const BITS: { readonly [flag in keyof TableLook]: number } = {
  firstRow: 0x20,
  lastRow: 0x40,
  firstColumn: 0x80,
  lastColumn: 0x100,
  noHBand: 0x200,
  noVBand: 0x400,
};

/** The options of a `tblLook`; without one the usual ones: first row, first column, no banded columns. */
export function tableLook(look: XmlNode | undefined): TableLook {
  const flags = Object.keys(BITS) as (keyof TableLook)[];
  const named = flags.some(flag => attrIfAny(look, flag));
  const bits = Number.parseInt(look === undefined ? '04A0' : (attrIfAny(look, 'val') ?? '0'), 16) || 0;
  const isSet = (flag: keyof TableLook) => {
    const value = attrIfAny(look, flag);
    return named ? Boolean(value) && !isOff(value) : (bits & BITS[flag]) !== 0;
  };
  return Object.fromEntries(flags.map(flag => [flag, isSet(flag)])) as unknown as TableLook;
}
