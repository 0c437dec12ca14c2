// How paragraphs look: the changes of a list put into a record of what today's markup writes.
import { i16, i32, tried, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import { type Border, border80, borderOf, type Shading, shading80, shadingOf } from './looks.ts';
import { byteOf, longOf, type Sprm, signedOf, sprms, wordOf } from './sprms.ts';
import { applyTap, type Tap } from './table-properties.ts';

export interface TabStop {
  /** Twips. */
  readonly pos: number;
  /** A kind of today's markup, or `clear` for a stop of the style that is taken away. */
  readonly val: string;
  readonly leader?: string;
}

export const sides = ['top', 'left', 'bottom', 'right', 'between', 'bar'] as const;

/** A place of its own on the page, which text flows around. Values as they are stored. */
export interface Frame {
  x?: number;
  y?: number;
  width?: number;
  height?: number;
  /** What `x` and `y` are measured from. */
  anchors?: number;
  wrap?: number;
  dropCap?: number;
  gapX?: number;
  gapY?: number;
  isLocked?: boolean;
}

/** Numbering that files before 97 keep with each paragraph. */
export interface OldNumbering {
  readonly anLevel?: number;
  readonly anld?: Uint8Array;
}

/** Properties of a paragraph; a missing one isn't stated. Lengths are in twips. */
export interface Pap extends OldNumbering {
  /** The index of its style. */
  istd: number;
  jc?: string;
  /** The alignment, or the indents, name the sides as one sees them, and not as the text runs. */
  isSeenJc?: boolean;
  areSeenIndents?: boolean;
  left?: number;
  right?: number;
  firstLine?: number;
  before?: number;
  after?: number;
  beforeAuto?: boolean;
  afterAuto?: boolean;
  /** Hundredths of a line. */
  beforeLines?: number;
  afterLines?: number;
  line?: { readonly value: number; readonly rule: 'auto' | 'atLeast' | 'exact' };
  keepNext?: boolean;
  keepLines?: boolean;
  pageBreakBefore?: boolean;
  widowControl?: boolean;
  suppressLineNumbers?: boolean;
  suppressAutoHyphens?: boolean;
  contextualSpacing?: boolean;
  mirrorIndents?: boolean;
  bidi?: boolean;
  kinsoku?: boolean;
  wordWrap?: boolean;
  overflowPunct?: boolean;
  topLinePunct?: boolean;
  autoSpaceDE?: boolean;
  autoSpaceDN?: boolean;
  adjustRightInd?: boolean;
  snapToGrid?: boolean;
  textAlignment?: string;
  outlineLvl?: number;
  ilvl?: number;
  /** The number of its list override; 0 for no list. */
  ilfo?: number;
  borders?: { [Side in (typeof sides)[number]]?: Border };
  shd?: Shading;
  tabs?: readonly TabStop[];
  frame?: Frame;
  inTable?: boolean;
  /** How many tables it lies in. */
  itap?: number;
  /** The mark ends a row of the outermost table, or of an inner one. */
  ttp?: boolean;
  innerTtp?: boolean;
  innerCell?: boolean;
  tap?: Tap;
  propRMark?: { readonly ibst: number; readonly dttm: number };
  anLevel?: number;
  anld?: Uint8Array;
}

type Apply = (pap: Pap, sprm: Sprm) => void;
type Key<Value> = { [Name in keyof Pap]-?: Value extends Pap[Name] ? Name : never }[keyof Pap];

const flag =
  (name: Key<boolean>): Apply =>
  (pap, sprm) => {
    pap[name] = byteOf(sprm) === 1;
  };

/** Sets a property to what the operand says, unless that is nothing. */
const value =
  <Name extends keyof Pap>(name: Name, read: (sprm: Sprm) => Pap[Name] | undefined): Apply =>
  (pap, sprm) => {
    const found = read(sprm);
    if (found !== undefined) pap[name] = found;
  };

const frame =
  <Name extends keyof Frame>(name: Name, read: (sprm: Sprm) => Frame[Name] | undefined): Apply =>
  (pap, sprm) => {
    const found = read(sprm);
    if (found !== undefined) pap.frame = { ...pap.frame, [name]: found };
  };

const borderAt =
  (side: (typeof sides)[number], read: (data: Uint8Array) => Border): Apply =>
  (pap, { operand }) => {
    const found = tried(() => read(operand));
    if (found) pap.borders = { ...pap.borders, [side]: found };
  };

const alignments = [
  'left',
  'center',
  'right',
  'both',
  'distribute',
  'mediumKashida',
  undefined,
  'highKashida',
];
const furtherAlignments: Readonly<Record<number, string>> = { 8: 'lowKashida', 9: 'thaiDistribute' };
const alignment = (sprm: Sprm) => {
  const number = byteOf(sprm) ?? 0;
  return alignments[number] ?? furtherAlignments[number] ?? 'left';
};

/** The older forms name the sides as one sees them. */
const seenIndent =
  (name: 'left' | 'right'): Apply =>
  (pap, sprm) => {
    pap[name] = signedOf(sprm) ?? 0;
    pap.areSeenIndents = true;
  };
const indent =
  (name: 'left' | 'right'): Apply =>
  (pap, sprm) => {
    pap[name] = signedOf(sprm) ?? 0;
    pap.areSeenIndents = false;
  };

const otherSides: Readonly<Record<string, string>> = { left: 'right', right: 'left' };

/** The paragraph with its sides as the text runs; `isBidi` when it runs from right to left. */
export function asTextRuns(pap: Pap, isBidi: boolean): Pap {
  const { isSeenJc, areSeenIndents, jc, left, right, ...others } = pap;
  const [start, end] = isBidi && areSeenIndents ? [right, left] : [left, right];
  const aligned = isBidi && isSeenJc && jc ? (otherSides[jc] ?? jc) : jc;
  return {
    ...others,
    ...(aligned !== undefined && { jc: aligned }),
    ...(start !== undefined && { left: start }),
    ...(end !== undefined && { right: end }),
  };
}

const lineSpacing: Apply = (pap, { operand }) => {
  const line = tried(() => ({ value: i16(operand, 0), isMultiple: u16(operand, 2) === 1 }));
  if (!line) return;
  const rule = line.isMultiple || line.value === 0 ? 'auto' : line.value < 0 ? 'exact' : 'atLeast';
  pap.line = { value: Math.abs(line.value) || 240, rule };
};

const trackedFormat: Apply = (pap, { operand }) => {
  tried(() => {
    if (u8(operand, 0) === 1) pap.propRMark = { ibst: u16(operand, 1), dttm: u32(operand, 3) };
    else delete pap.propRMark;
  });
};

const TAB_ALIGN = ['left', 'center', 'right', 'decimal', 'bar', undefined, 'num'];
const TAB_LEADER = [undefined, 'dot', 'hyphen', 'underscore', 'heavy', 'middleDot'];

/** Takes tab stops away and adds others; `withClose` tells whether each lost one comes with a distance, too. */
function applyTabs(pap: Pap, operand: Uint8Array, withClose: boolean): void {
  tried(() => {
    const stops = new Map((pap.tabs ?? []).map(stop => [stop.pos, stop]));
    const deleted = u8(operand, 0);
    for (let index = 0; index < deleted; index++) {
      const pos = i16(operand, 1 + index * 2);
      stops.set(pos, { pos, val: 'clear' });
    }
    const at = 1 + deleted * (withClose ? 4 : 2);
    const added = u8(operand, at);
    for (let index = 0; index < added; index++) {
      const pos = i16(operand, at + 1 + index * 2);
      const kind = u8(operand, at + 1 + added * 2 + index);
      const leader = TAB_LEADER[(kind >> 3) & 7];
      stops.set(pos, { pos, val: TAB_ALIGN[kind & 7] ?? 'left', ...(leader && { leader }) });
    }
    pap.tabs = [...stops.values()].sort((one, other) => one.pos - other.pos);
  });
}

const indentBy: Apply = (pap, sprm) => {
  pap.left = Math.max(0, (pap.left ?? 0) + (signedOf(sprm) ?? 0));
};
/** Styles number their headings up and down. */
const levelBy: Apply = (pap, sprm) => {
  const by = ((byteOf(sprm) ?? 0) << 24) >> 24;
  if (pap.istd >= 1 && pap.istd <= 9) pap.istd = Math.min(9, Math.max(1, pap.istd + by));
};

const changes: ReadonlyMap<number, Apply> = new Map<number, Apply>([
  [0x4600, value('istd', wordOf)],
  [0x2602, levelBy],
  [0x2403, (pap, sprm) => void Object.assign(pap, { jc: alignment(sprm), isSeenJc: true })],
  [0x2461, (pap, sprm) => void Object.assign(pap, { jc: alignment(sprm), isSeenJc: false })],
  [0x2405, flag('keepLines')],
  [0x2406, flag('keepNext')],
  [0x2407, flag('pageBreakBefore')],
  [0x260a, value('ilvl', byteOf)],
  [0x460b, value('ilfo', wordOf)],
  [0x240c, flag('suppressLineNumbers')],
  [0xc60d, (pap, { operand }) => applyTabs(pap, operand, false)],
  [0xc615, (pap, { operand }) => applyTabs(pap, operand, true)],
  [0x840e, seenIndent('right')],
  [0x845d, indent('right')],
  [0x840f, seenIndent('left')],
  [0x845e, indent('left')],
  [0x8411, value('firstLine', signedOf)],
  [0x8460, value('firstLine', signedOf)],
  [0x4610, indentBy],
  [0x465f, indentBy],
  [0x6412, lineSpacing],
  [0xa413, value('before', wordOf)],
  [0xa414, value('after', wordOf)],
  [0x245b, flag('beforeAuto')],
  [0x245c, flag('afterAuto')],
  [0x4458, value('beforeLines', signedOf)],
  [0x4459, value('afterLines', signedOf)],
  [0x246d, flag('contextualSpacing')],
  [0x2470, flag('mirrorIndents')],
  [0x242a, flag('suppressAutoHyphens')],
  [0x2431, flag('widowControl')],
  [0x2433, flag('kinsoku')],
  [0x2434, flag('wordWrap')],
  [0x2435, flag('overflowPunct')],
  [0x2436, flag('topLinePunct')],
  [0x2437, flag('autoSpaceDE')],
  [0x2438, flag('autoSpaceDN')],
  [0x2448, flag('adjustRightInd')],
  [0x2447, flag('snapToGrid')],
  [
    0x4439,
    value('textAlignment', sprm => ['top', 'center', 'baseline', 'bottom', 'auto'][wordOf(sprm) ?? 4]),
  ],
  [0x2640, value('outlineLvl', byteOf)],
  [0x2441, flag('bidi')],
  [0x6424, borderAt('top', border80)],
  [0x6425, borderAt('left', border80)],
  [0x6426, borderAt('bottom', border80)],
  [0x6427, borderAt('right', border80)],
  [0x6428, borderAt('between', border80)],
  [0x6629, borderAt('bar', border80)],
  [0xc64e, borderAt('top', borderOf)],
  [0xc64f, borderAt('left', borderOf)],
  [0xc650, borderAt('bottom', borderOf)],
  [0xc651, borderAt('right', borderOf)],
  [0xc652, borderAt('between', borderOf)],
  [0xc653, borderAt('bar', borderOf)],
  [0x442d, value('shd', ({ operand }) => tried(() => shading80(operand)))],
  [0xc64d, value('shd', ({ operand }) => tried(() => shadingOf(operand)))],
  [0x8418, frame('x', signedOf)],
  [0x8419, frame('y', signedOf)],
  [0x841a, frame('width', wordOf)],
  [0x442b, frame('height', wordOf)],
  [0x261b, frame('anchors', byteOf)],
  [0x2423, frame('wrap', byteOf)],
  [0x442c, frame('dropCap', wordOf)],
  [0x842f, frame('gapX', wordOf)],
  [0x842e, frame('gapY', wordOf)],
  [0x2430, frame('isLocked', sprm => byteOf(sprm) === 1)],
  [0x2416, flag('inTable')],
  [0x2417, flag('ttp')],
  [0x6649, value('itap', longOf)],
  [
    0x664a,
    (pap, { operand }) => {
      const by = tried(() => i32(operand, 0));
      if (by !== undefined) pap.itap = Math.max(0, (pap.itap ?? 0) + by);
    },
  ],
  [0x244b, flag('innerCell')],
  [0x244c, flag('innerTtp')],
  [0xc63f, trackedFormat],
  [0xc66f, trackedFormat],
  [0xc63e, value('anld', ({ operand }) => operand)],
  [0x240d, value('anLevel', byteOf)],
]);

/** Puts the changes of a list into the record, with those of the table's row that it may end, and gives it. */
export function applyPap(pap: Pap, grpprl: Uint8Array): Pap {
  for (const sprm of sprms(grpprl)) {
    const kind = (sprm.opcode >> 10) & 7;
    if (kind === 5) pap.tap = applyTap(pap.tap ?? {}, sprm);
    else changes.get(sprm.opcode)?.(pap, sprm);
  }
  return pap;
}
