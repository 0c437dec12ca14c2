// How letters and paragraphs of old presentations look: exceptions that state some properties, each by a bit of a mask.
import type { ColorText } from '#drawing/model/paint.ts';
import { stretch, tried, u8, u16 } from '#legacy/shared/bytes.ts';
import { type AddedBullet, firstNumbered } from './numbering.ts';
import type { PptRecord } from './records.ts';
import { StatedProperties } from './stated-properties.ts';
import { emuOf } from './units.ts';

export interface TextLooks {
  /** Names of typefaces by their numbers. */
  readonly fonts: readonly string[];
  /** Of texts that name none. */
  readonly language?: string;
}

export interface CharacterLook {
  readonly language?: string;
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly underline?: boolean;
  readonly shadow?: boolean;
  readonly font?: string;
  /** Of characters that only symbol fonts have. */
  readonly symbolFont?: string;
  /** In points. */
  readonly size?: number;
  readonly color?: ColorText;
  /** How far letters stand above the line, in percent of their size. */
  readonly baseline?: number;
}

/** A share of the text's size, or a size of its own. */
export type BulletSize = { readonly percent: number } | { readonly points: number };

/** A share of the line, or a length. */
export type Spacing = { readonly percent: number } | { readonly points: number };

/** Null means that it looks like its text, whatever the level above says. */
export interface BulletLook extends AddedBullet {
  readonly on?: boolean;
  readonly char?: string;
  readonly font?: string | null;
  readonly color?: ColorText | null;
  readonly size?: BulletSize | null;
}

export interface TabStop {
  readonly position: number;
  readonly align: 'l' | 'ctr' | 'r' | 'dec';
}

/** Lengths are English metric units, counted from the left edge of the text. */
export interface ParagraphLook {
  readonly align?: 'l' | 'ctr' | 'r' | 'just' | 'dist' | 'thaiDist' | 'justLow';
  readonly marginLeft?: number;
  readonly firstLine?: number;
  readonly defaultTab?: number;
  readonly bullet?: BulletLook;
  readonly lineSpacing?: Spacing;
  readonly spaceBefore?: Spacing;
  readonly spaceAfter?: Spacing;
  readonly tabs?: readonly TabStop[];
  readonly isRightToLeft?: boolean;
}

export interface LevelLook {
  readonly para: ParagraphLook;
  readonly char: CharacterLook;
}

interface LookAt<Look> {
  readonly look: Look;
  /** Where it ends. */
  readonly end: number;
}

/** The eight colors of a scheme, by the slots of themes that take their place. */
export const schemeSlots = ['bg1', 'tx1', 'bg2', 'tx2', 'accent1', 'accent2', 'hlink', 'folHlink'] as const;

const exactColor = 0xfe;

/** A color of text: exact, or a place in the scheme. */
export function textColor(data: Uint8Array, at: number): ColorText | undefined {
  const index = u8(data, at + 3);
  const slot = schemeSlots[index];
  if (slot) return `theme:${slot}`;
  if (index !== exactColor) return undefined;
  return `#${Buffer.from(stretch(data, at, 3))
    .toString('hex')
    .toUpperCase()}`;
}

/** Leaves out what isn't stated. */
const stated = <Look extends object>(look: { readonly [Key in keyof Look]: Look[Key] | undefined }): Look =>
  Object.fromEntries(Object.entries(look).filter(([, value]) => value !== undefined)) as Look;

const largest = 4000;

/** `group` is the number by which further properties name these letters. */
export function readCf(
  data: Uint8Array,
  start: number,
  { fonts }: TextLooks,
): LookAt<CharacterLook> & { readonly group: number } {
  const stored = new StatedProperties(data, start);
  const style = stored.switches(0xffff);
  const font = stored.word(16);
  for (const bit of [21, 22]) stored.word(bit);
  const symbolFont = stored.word(23);
  const size = stored.word(17);
  const color = stored.value(18, 4, textColor);
  const position = stored.word(19);
  const baseline = position === undefined ? 0 : (position << 16) >> 16;
  if (stored.has(20)) stored.at += 4;
  for (const bit of [24, 25]) stored.word(bit);
  if (stored.has(26)) stored.at += 4;
  const look = stated<CharacterLook>({
    bold: style.isOn(0),
    italic: style.isOn(1),
    underline: style.isOn(2),
    shadow: style.isOn(4),
    font: font === undefined ? undefined : fonts[font],
    symbolFont: symbolFont === undefined ? undefined : fonts[symbolFont],
    size: size !== undefined && size >= 1 && size <= largest ? size : undefined,
    color,
    baseline: baseline || undefined,
  });
  return { look, end: stored.at, group: (style.stored >>> 10) & 15 };
}

const alignments = ['l', 'ctr', 'r', 'just', 'dist', 'thaiDist', 'justLow'] as const;
const tabAlignments = ['l', 'ctr', 'r', 'dec'] as const;

/** Above zero it is a share of the line, below a length. */
function spacing(value: number | undefined): Spacing | undefined {
  if (value === undefined) return undefined;
  const signed = (value << 16) >> 16;
  return signed >= 0 ? { percent: signed } : { points: -signed / 8 };
}

/** A list of tab stops, with its count in front. */
export function readTabs(data: Uint8Array, at: number): LookAt<readonly TabStop[]> {
  const count = u16(data, at);
  const look = Array.from({ length: count }, (_, index): TabStop => {
    const place = at + 2 + index * 4;
    return { position: emuOf(u16(data, place)), align: tabAlignments[u16(data, place + 2)] ?? 'l' };
  });
  return { look, end: at + 2 + count * 4 };
}

function bulletSize(size: number | undefined): BulletSize | undefined {
  if (!size) return undefined;
  const signed = (size << 16) >> 16;
  return signed > 0 ? { percent: signed } : { points: -signed };
}

export function readPf(data: Uint8Array, start: number, { fonts }: TextLooks): LookAt<ParagraphLook> {
  const stored = new StatedProperties(data, start);
  const { isOn } = stored.switches(15);
  const char = stored.word(7);
  const font = stored.word(4);
  const size = stored.word(6);
  const color = stored.value(5, 4, textColor);
  const align = stored.word(11);
  const [line, before, after] = [stored.word(12), stored.word(13), stored.word(14)];
  const [marginLeft, firstLine, defaultTab] = [stored.word(8), stored.word(10), stored.word(15)];
  let tabs: readonly TabStop[] | undefined;
  if (stored.has(20)) {
    const found = readTabs(data, stored.at);
    tabs = found.look;
    stored.at = found.end;
  }
  stored.word(16);
  if (stored.has(17) || stored.has(18) || stored.has(19)) stored.at += 2;
  const direction = stored.word(21);
  const bullet = stated<BulletLook>({
    on: isOn(0),
    char: char ? String.fromCharCode(char) : undefined,
    font: isOn(1) === false ? null : font === undefined ? undefined : fonts[font],
    color: isOn(2) === false ? null : color,
    size: isOn(3) === false ? null : bulletSize(size),
  });
  const emu = (units: number | undefined) => (units === undefined ? undefined : emuOf((units << 16) >> 16));
  const look = stated<ParagraphLook>({
    align: align === undefined ? undefined : alignments[align],
    marginLeft: emu(marginLeft),
    firstLine: emu(firstLine),
    defaultTab: emu(defaultTab),
    bullet: Object.keys(bullet).length > 0 ? bullet : undefined,
    lineSpacing: spacing(line),
    spaceBefore: spacing(before),
    spaceAfter: spacing(after),
    tabs,
    isRightToLeft: direction === undefined ? undefined : direction === 1,
  });
  return { look, end: stored.at };
}

/** By levels from 0 to 4; one may be missing. */
export type MasterStyle = readonly (LevelLook | undefined)[];

const mostLevels = 5;

/** Nothing when any of its levels can't be read. */
export function readMasterStyle({ instance, data }: PptRecord, looks: TextLooks): MasterStyle | undefined {
  return tried(() => {
    const levels: (LevelLook | undefined)[] = [];
    const count = Math.min(u16(data, 0), mostLevels);
    let at = 2;
    for (let index = 0; index < count; index++) {
      let level = index;
      if (instance >= firstNumbered) {
        level = Math.min(u16(data, at), mostLevels - 1);
        at += 2;
      }
      const para = readPf(data, at, looks);
      const char = readCf(data, para.end, looks);
      at = char.end;
      if (at > data.length) break;
      levels[level] = { para: para.look, char: char.look };
    }
    return levels;
  });
}
