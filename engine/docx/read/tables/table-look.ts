// Which of its style's special formats a table shows.
import { attrIfAny, type XmlNode } from '#core/xml/node.ts';
import { isOff } from '#docx/read/markup.ts';

export interface TableOptions {
  readonly firstRow: boolean;
  readonly lastRow: boolean;
  readonly firstColumn: boolean;
  readonly lastColumn: boolean;
  readonly noHBand: boolean;
  readonly noVBand: boolean;
}

/** Older programs write all of them as one number. */
export const tableOptionBits: { readonly [flag in keyof TableOptions]: number } = {
  firstRow: 0x20,
  lastRow: 0x40,
  firstColumn: 0x80,
  lastColumn: 0x100,
  noHBand: 0x200,
  noVBand: 0x400,
};

/** The options of a `tblLook`; without one the usual ones: first row, first column, no banded columns. */
export function tableLook(look: XmlNode | undefined): TableOptions {
  const flags = Object.keys(tableOptionBits) as (keyof TableOptions)[];
  const named = flags.some(flag => attrIfAny(look, flag));
  const bits = Number.parseInt(look === undefined ? '04A0' : (attrIfAny(look, 'val') ?? '0'), 16) || 0;
  const isSet = (flag: keyof TableOptions) => {
    const value = attrIfAny(look, flag);
    return named ? Boolean(value) && !isOff(value) : (bits & tableOptionBits[flag]) !== 0;
  };
  return Object.fromEntries(flags.map(flag => [flag, isSet(flag)])) as unknown as TableOptions;
}
