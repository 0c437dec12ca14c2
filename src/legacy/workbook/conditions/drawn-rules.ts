// Rules that draw the values of cells: color scales, data bars and icons, which workbooks have had since 2007.
import { escapeXml } from '#core/xml/entities.ts';
import { f64, stretch, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import { attributes } from '#legacy/shared/markup.ts';
import { formulaNumber } from '#legacy/workbook/formula/constants.ts';
import { paletteColor } from '#legacy/workbook/write/colors.ts';

/** The text of a formula by its tokens. */
export type FormulaOf = (rgce: Uint8Array) => string;

export interface MarkupAt {
  readonly markup: string;
  /** Where it ends in the record. */
  readonly end: number;
}

/**
 * The place in the list is the type in the record. Types without a name here are written as `num`.
 */
const thresholds = ['num', 'num', 'min', 'max', 'percent', 'percentile', undefined, 'formula'];
/**
 * The types `min` and `max` of the list above. They have no number stored, as the cells themselves
 * give it.
 */
const low = 2;
const high = 3;

/** A threshold; `gte`, where there is one, tells whether values equal to it belong above. */
function readCfvo(
  data: Uint8Array,
  at: number,
  formula: FormulaOf,
  gte?: (end: number) => boolean,
): MarkupAt {
  const [type, length] = [u8(data, at), u16(data, at + 1)];
  let end = at + 3;
  let val: string | undefined;
  // A formula takes the place of the number. Behind the three bytes of type and length come either
  // `length` bytes of tokens, eight bytes of a number, or nothing for `min` and `max`.
  if (length > 0) {
    val = formula(stretch(data, end, length));
    end += length;
  } else if (type !== low && type !== high) {
    val = formulaNumber(f64(data, end));
    end += 8;
  }
  // The flag lies behind the value, whose length varies, so it can be asked for only once `end` is
  // final. True is the default of the new format, hence only 0 is written.
  const isBelow = gte !== undefined && !gte(end);
  const values = attributes({
    type: thresholds[type] ?? 'num',
    val: val === undefined ? undefined : escapeXml(val),
    gte: isBelow ? 0 : undefined,
  });
  return { markup: `<cfvo${values}/>`, end };
}

const byPalette = 1;
const exact = 2;
const byTheme = 3;

/**
 * Takes 16 bytes: four for the kind, four for the value and eight for the tint. A palette number
 * without a color falls through to the automatic color.
 */
function cfColor(data: Uint8Array, at: number, palette: readonly string[]): string {
  const [kind, value, tint] = [u32(data, at), u32(data, at + 4), f64(data, at + 8)];
  const own = Number.isFinite(tint) && tint !== 0 ? { tint: formulaNumber(tint) } : {};
  if (kind === byPalette) {
    const rgb = paletteColor(value & 0x7f, palette);
    if (rgb) return `<color${attributes({ rgb, ...own })}/>`;
  }
  if (kind === exact) {
    // The bytes 12 34 56 become FF123456, with FF for full opacity.
    const rgb = Buffer.from(stretch(data, at + 4, 3))
      .toString('hex')
      .toUpperCase();
    return `<color${attributes({ rgb: `FF${rgb}`, ...own })}/>`;
  }
  return kind === byTheme ? `<color${attributes({ theme: value, ...own })}/>` : '<color auto="1"/>';
}

export function colorScaleXml(
  data: Uint8Array,
  at: number,
  formula: FormulaOf,
  palette: readonly string[],
): string {
  // All thresholds come first and then all colors, in the record as in the markup, so two loops
  // are needed.
  const count = u8(data, at + 3);
  if (count !== 2 && count !== 3) throw new Error('colour scale: bad point count');
  let next = at + 6;
  let points = '';
  for (let point = 0; point < count; point++) {
    const { markup, end } = readCfvo(data, next, formula);
    points += markup;
    // Eight bytes between one threshold and the next are passed over.
    next = end + 8;
  }
  for (let point = 0; point < count; point++) {
    points += cfColor(data, next + 8, palette);
    // An entry is 8 bytes that are passed over and 16 of color.
    next += 24;
  }
  return `<colorScale>${points}</colorScale>`;
}

const shortestBar = 10;
const longestBar = 90;

export function dataBarXml(
  data: Uint8Array,
  at: number,
  formula: FormulaOf,
  palette: readonly string[],
): string {
  const [flags, least, most] = [u8(data, at + 3), data[at + 4] ?? shortestBar, data[at + 5] ?? longestBar];
  // The color fills the 16 bytes from 6 to 21, and the first threshold follows it. The second is
  // found only by the end of the first.
  const first = readCfvo(data, at + 22, formula);
  const last = readCfvo(data, first.end, formula);
  // Lengths of 10 and 90 are the defaults of the new format and are left out.
  const values = attributes({
    minLength: least === shortestBar ? undefined : least,
    maxLength: most === longestBar ? undefined : most,
    showValue: flags & 2 ? undefined : 0,
  });
  return `<dataBar${values}>${first.markup}${last.markup}${cfColor(data, at + 6, palette)}</dataBar>`;
}

const iconSets =
  '3Arrows 3ArrowsGray 3Flags 3TrafficLights1 3TrafficLights2 3Signs 3Symbols 3Symbols2 4Arrows 4ArrowsGray 4RedToBlack 4Rating 4TrafficLights 5Arrows 5ArrowsGray 5Rating 5Quarters'.split(
    ' ',
  );
const usualIcons = '3TrafficLights1';

export function iconSetXml(data: Uint8Array, at: number, formula: FormulaOf): string {
  const [count, flags] = [u8(data, at + 3), u8(data, at + 5)];
  const name = iconSets[u8(data, at + 4)];
  // The first character of a name is its number of icons, which must agree with the stored count,
  // because the loop below reads that many thresholds.
  if (name === undefined || Number(name[0]) !== count) throw new Error('icon set: unknown set');
  let next = at + 6;
  let states = '';
  for (let state = 0; state < count; state++) {
    const { markup, end } = readCfvo(data, next, formula, from => u8(data, from) !== 0);
    states += markup;
    // The byte of the `gte` flag and four more lie before the next threshold.
    next = end + 5;
  }
  // Here a set bit hides the values, while in data bars a set bit shows them.
  const values = attributes({
    iconSet: name === usualIcons ? undefined : name,
    showValue: flags & 1 ? 0 : undefined,
    reverse: (flags & 4) !== 0,
  });
  return `<iconSet${values}>${states}</iconSet>`;
}
