// Pages and columns of a section: the changes of a list put into a record.
import { i16, tried, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import { type Border, border80, borderOf } from './looks.ts';
import { byteOf, longOf, type Sprm, signedOf, sprms, wordOf } from './sprms.ts';

const pageSides = ['top', 'left', 'bottom', 'right'] as const;

/** Lengths are in twips. */
export interface Section {
  /** How it begins: 0 in the same page, 1 in a new column, 2 on a new page, 3 on an even one, 4 on an odd one. */
  bkc: number;
  width: number;
  height: number;
  landscape: boolean;
  top: number;
  right: number;
  bottom: number;
  left: number;
  header: number;
  footer: number;
  gutter: number;
  columns: number;
  columnSpace: number;
  /** Of columns that differ: each one's width and the space behind it. */
  columnWidths: readonly { readonly width?: number; readonly space?: number }[];
  areColumnsEqual: boolean;
  hasLineBetween: boolean;
  titlePage: boolean;
  /** The code of the form in which page numbers are written. */
  pageFormat: number;
  pageRestart: boolean;
  pageStart: number;
  chapterLevel: number;
  chapterSeparator: number;
  vAlign: number;
  bidi: boolean;
  rtlGutter: boolean;
  textFlow: number;
  isUnprotected: boolean;
  /** Every how many lines one has a number; 0 for none. */
  lineNumbers: number;
  lineStart: number;
  lineDistance: number;
  lineRestart: number;
  /** The document grid: its kind, the distance of lines and what letters get more. */
  grid: number;
  gridLine: number;
  gridLetter: number;
  borders?: { readonly [Side in (typeof pageSides)[number]]?: Border };
  borderPlace: number;
  paperFirst: number;
  paperOther: number;
  noteFormats: NoteFormats;
  /** Which headers and footers it has, in files before 97. */
  headerKinds: number;
}

/** Codes as they are stored; missing ones are those of the document. */
export interface NoteFormats {
  footnotePlace?: number;
  footnoteRestart?: number;
  footnoteStart?: number;
  footnoteFormat?: number;
  /** 0 at the end of each section, 3 at that of the document. */
  endnotePlace?: number;
  endnoteRestart?: number;
  endnoteStart?: number;
  endnoteFormat?: number;
}

const usual = (): Section => ({
  bkc: 2,
  width: 12240,
  height: 15840,
  landscape: false,
  top: 1440,
  right: 1800,
  bottom: 1440,
  left: 1800,
  header: 720,
  footer: 720,
  gutter: 0,
  columns: 1,
  columnSpace: 720,
  columnWidths: [],
  areColumnsEqual: true,
  hasLineBetween: false,
  titlePage: false,
  pageFormat: 0,
  pageRestart: false,
  pageStart: 1,
  chapterLevel: 0,
  chapterSeparator: 0,
  vAlign: 0,
  bidi: false,
  rtlGutter: false,
  textFlow: 0,
  isUnprotected: false,
  lineNumbers: 0,
  lineStart: 0,
  lineDistance: 0,
  lineRestart: 0,
  grid: 0,
  gridLine: 0,
  gridLetter: 0,
  borderPlace: 0,
  paperFirst: 0,
  paperOther: 0,
  noteFormats: {},
  headerKinds: 0,
});

type Apply = (section: Section, sprm: Sprm) => void;
type Key<Value> = { [Name in keyof Section]-?: Value extends Section[Name] ? Name : never }[keyof Section];

const flag =
  (name: Key<boolean>): Apply =>
  (section, sprm) => {
    section[name] = byteOf(sprm) === 1;
  };

const number =
  (name: Key<number>, read: (sprm: Sprm) => number | undefined): Apply =>
  (section, sprm) => {
    section[name] = read(sprm) ?? section[name];
  };

const note =
  (name: keyof NoteFormats, read: (sprm: Sprm) => number | undefined): Apply =>
  (section, sprm) => {
    const found = read(sprm);
    if (found !== undefined) section.noteFormats = { ...section.noteFormats, [name]: found };
  };

const column =
  (name: 'width' | 'space'): Apply =>
  (section, { operand }) => {
    tried(() => {
      const at = u8(operand, 0);
      if (at > 44) return;
      const widths = Array.from({ length: Math.max(at + 1, section.columnWidths.length) }, (_, index) => ({
        ...section.columnWidths[index],
      }));
      widths[at] = { ...widths[at], [name]: u16(operand, 1) };
      section.columnWidths = widths;
    });
  };

const borderAt =
  (side: (typeof pageSides)[number], read: (data: Uint8Array) => Border): Apply =>
  (section, { operand }) => {
    const found = tried(() => read(operand));
    if (found && found.val !== 'nil') section.borders = { ...section.borders, [side]: found };
  };

const changes: ReadonlyMap<number, Apply> = new Map<number, Apply>([
  [0x3000, number('chapterSeparator', byteOf)],
  [0x3001, number('chapterLevel', byteOf)],
  [0xf203, column('width')],
  [0xf204, column('space')],
  [0x3005, flag('areColumnsEqual')],
  [0x3006, flag('isUnprotected')],
  [0x5007, number('paperFirst', wordOf)],
  [0x5008, number('paperOther', wordOf)],
  [0x3009, number('bkc', byteOf)],
  [0x300a, flag('titlePage')],
  [0x500b, number('columns', sprm => Math.min(45, (wordOf(sprm) ?? 0) + 1))],
  [0x900c, number('columnSpace', wordOf)],
  [0x300e, number('pageFormat', byteOf)],
  [0x3011, flag('pageRestart')],
  [0x3013, number('lineRestart', byteOf)],
  [0x3014, number('headerKinds', byteOf)],
  [0x5015, number('lineNumbers', wordOf)],
  [0x9016, number('lineDistance', wordOf)],
  [0xb017, number('header', wordOf)],
  [0xb018, number('footer', wordOf)],
  [0x3019, flag('hasLineBetween')],
  [0x301a, number('vAlign', byteOf)],
  [0x501b, number('lineStart', wordOf)],
  [0x501c, number('pageStart', wordOf)],
  [0x7044, number('pageStart', longOf)],
  [
    0x301d,
    (section, sprm) => {
      section.landscape = byteOf(sprm) === 2;
    },
  ],
  [0xb01f, number('width', wordOf)],
  [0xb020, number('height', wordOf)],
  [0xb021, number('left', wordOf)],
  [0xb022, number('right', wordOf)],
  // Negative when they keep their size whatever the headers need.
  [0x9023, number('top', signedOf)],
  [0x9024, number('bottom', signedOf)],
  [0xb025, number('gutter', wordOf)],
  [0x3228, flag('bidi')],
  [0x322a, flag('rtlGutter')],
  [0x702b, borderAt('top', border80)],
  [0x702c, borderAt('left', border80)],
  [0x702d, borderAt('bottom', border80)],
  [0x702e, borderAt('right', border80)],
  [0xd234, borderAt('top', borderOf)],
  [0xd235, borderAt('left', borderOf)],
  [0xd236, borderAt('bottom', borderOf)],
  [0xd237, borderAt('right', borderOf)],
  [0x522f, number('borderPlace', wordOf)],
  [0x7030, number('gridLetter', ({ operand }) => tried(() => u32(operand, 0) | 0))],
  [0x9031, number('gridLine', ({ operand }) => tried(() => i16(operand, 0)))],
  [0x5032, number('grid', wordOf)],
  [0x5033, number('textFlow', wordOf)],
  [0x303b, note('footnotePlace', byteOf)],
  [0x303c, note('footnoteRestart', byteOf)],
  [0x503f, note('footnoteStart', wordOf)],
  [0x5040, note('footnoteFormat', wordOf)],
  [0x303e, note('endnoteRestart', byteOf)],
  [0x5041, note('endnoteStart', wordOf)],
  [0x5042, note('endnoteFormat', wordOf)],
]);

/** A section with these changes; what they don't say is as it was when these files were made. */
export function sectionOf(grpprl: Uint8Array): Section {
  const section = usual();
  for (const sprm of sprms(grpprl)) changes.get(sprm.opcode)?.(section, sprm);
  return section;
}
