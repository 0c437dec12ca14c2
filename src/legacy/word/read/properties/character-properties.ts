// How letters look: the changes of a list put into a record of what today's markup writes.

import { languageNumbered } from '#formats/locale/language-ids.ts';
import { tried, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import {
  type Border,
  border80,
  borderOf,
  colorOf,
  highlightOf,
  indexedColor,
  type Shading,
  shading80,
  shadingOf,
} from './looks.ts';
import { byteOf, longOf, type Sprm, signedOf, sprms, wordOf } from './sprms.ts';

/** Properties of letters; a missing one isn't stated. */
export interface Chp {
  /** The index of a character style. */
  rStyle?: number;
  ascii?: string;
  /** The index of the font of `ascii`. */
  font?: number;
  hAnsi?: string;
  eastAsia?: string;
  cs?: string;
  /** Which of the fonts letters take that all of them could show. */
  hint?: 'eastAsia' | 'cs';
  b?: boolean;
  i?: boolean;
  bCs?: boolean;
  iCs?: boolean;
  caps?: boolean;
  smallCaps?: boolean;
  strike?: boolean;
  dstrike?: boolean;
  outline?: boolean;
  shadow?: boolean;
  emboss?: boolean;
  imprint?: boolean;
  noProof?: boolean;
  vanish?: boolean;
  webHidden?: boolean;
  specVanish?: boolean;
  color?: string;
  /** Twips between letters. */
  spacing?: number;
  /** Percent of the letters' usual width. */
  w?: number;
  /** From which size on pairs are kerned, in half-points. */
  kern?: number;
  /** Half-points above the line. */
  position?: number;
  /** Half-points. */
  sz?: number;
  szCs?: number;
  highlight?: string;
  u?: string;
  uColor?: string;
  effect?: string;
  bdr?: Border;
  shd?: Shading;
  vertAlign?: string;
  rtl?: boolean;
  complexScript?: boolean;
  em?: string;
  lang?: string;
  langEastAsia?: string;
  langBidi?: string;
  /** A letter that stands for a picture, a note or another thing of its own. */
  isSpecial?: boolean;
  isObject?: boolean;
  /** The picture belongs to an object of another program. */
  isOle?: boolean;
  /** It stands for the data of a form field. */
  fData?: boolean;
  /** Where in the data stream its picture or form field lies. */
  picLocation?: number;
  /** A letter of a font of signs. */
  symbol?: { readonly font: string; readonly code: number };
  rmarkIns?: boolean;
  ibstIns?: number;
  dttmIns?: number;
  rmarkDel?: boolean;
  ibstDel?: number;
  dttmDel?: number;
  /** Who changed the formatting, and when. */
  propRMark?: { readonly ibst: number; readonly dttm: number };
}

/** Properties of which an operand may say "as the style has it" or "unlike the style". */
export const TOGGLES = [
  'b',
  'i',
  'bCs',
  'iCs',
  'caps',
  'smallCaps',
  'strike',
  'outline',
  'shadow',
  'emboss',
  'imprint',
  'vanish',
] as const;
type Toggle = (typeof TOGGLES)[number] | 'rtl' | 'complexScript';

/** What a list of changes is read with. */
export interface Reading {
  readonly fonts: readonly string[];
  /** What toggles refer to. */
  readonly base: Readonly<Chp>;
}

type Apply = (chp: Chp, sprm: Sprm, reading: Reading) => void;

const toggle =
  (name: Toggle): Apply =>
  (chp, sprm, { base }) => {
    const value = byteOf(sprm);
    const styled = base[name] === true;
    if (value === 0 || value === 1) chp[name] = value === 1;
    else if (value === 0x81) chp[name] = !styled;
    else if (value === 0x80) {
      if (base[name] === undefined) delete chp[name];
      else chp[name] = styled;
    }
  };

type Key<Value> = { [Name in keyof Chp]-?: Value extends Chp[Name] ? Name : never }[keyof Chp];

/** No style states these, so that "unlike the style" (0x81) is as good as on. */
const flag =
  (name: Exclude<Key<boolean>, undefined>): Apply =>
  (chp, sprm) => {
    const value = byteOf(sprm);
    (chp as Record<string, unknown>)[name] = value === 1 || value === 0x81;
  };

/** Sets a property to what the operand says, unless that is nothing. */
const value =
  <Name extends keyof Chp>(
    name: Name,
    read: (sprm: Sprm, reading: Reading) => Chp[Name] | undefined,
  ): Apply =>
  (chp, sprm, reading) => {
    const found = read(sprm, reading);
    if (found !== undefined) chp[name] = found;
  };

const table =
  <Name extends keyof Chp>(
    name: Name,
    values: Readonly<Record<number, Chp[Name]>>,
    usual: Chp[Name],
  ): Apply =>
  (chp, sprm) => {
    chp[name] = values[byteOf(sprm) ?? 0] ?? usual;
  };

const font = (sprm: Sprm, { fonts }: Reading) => fonts[wordOf(sprm) ?? -1];
const language = (sprm: Sprm) => languageNumbered(wordOf(sprm) ?? 0);

const underlines: Readonly<Record<number, string>> = {
  1: 'single',
  2: 'words',
  3: 'double',
  4: 'dotted',
  6: 'thick',
  7: 'dash',
  9: 'dotDash',
  10: 'dotDotDash',
  11: 'wave',
  20: 'dottedHeavy',
  23: 'dashedHeavy',
  25: 'dashDotHeavy',
  26: 'dashDotDotHeavy',
  27: 'wavyHeavy',
  39: 'dashLong',
  43: 'wavyDouble',
  55: 'dashLongHeavy',
};
const effects: Readonly<Record<number, string>> = {
  1: 'lights',
  2: 'blinkBackground',
  3: 'sparkle',
  4: 'antsBlack',
  5: 'antsRed',
  6: 'shimmer',
};

/** A change of formatting: whether it was tracked, by whom and when. */
const trackedFormat: Apply = (chp, { operand }) => {
  tried(() => {
    if (u8(operand, 0) === 1) chp.propRMark = { ibst: u16(operand, 1), dttm: u32(operand, 3) };
    else delete chp.propRMark;
  });
};

const changes: ReadonlyMap<number, Apply> = new Map<number, Apply>([
  [0x0800, flag('rmarkDel')],
  [0x0801, flag('rmarkIns')],
  [0x4804, value('ibstIns', wordOf)],
  [0x6805, value('dttmIns', longOf)],
  [0x4863, value('ibstDel', wordOf)],
  [0x6864, value('dttmDel', longOf)],
  [0xca57, trackedFormat],
  [0xca89, trackedFormat],
  [
    0x6a03,
    (chp, sprm) => {
      const at = longOf(sprm);
      if (at !== undefined) Object.assign(chp, { picLocation: at, isSpecial: true });
    },
  ],
  [0x0806, flag('fData')],
  [0x080a, flag('isOle')],
  [0x0855, flag('isSpecial')],
  [0x0856, flag('isObject')],
  [
    0x6a09,
    (chp, { operand }, { fonts }) => {
      tried(() => {
        chp.symbol = { font: fonts[u16(operand, 0)] ?? 'Symbol', code: u16(operand, 2) };
        chp.isSpecial = true;
      });
    },
  ],
  [0x2a0c, value('highlight', sprm => highlightOf(byteOf(sprm) ?? 0))],
  [0x0811, flag('webHidden')],
  [0x0818, flag('specVanish')],
  [0x4a30, value('rStyle', wordOf)],
  [0x2a34, table('em', { 1: 'dot', 2: 'comma', 3: 'circle', 4: 'underDot' }, 'none')],
  [0x0835, toggle('b')],
  [0x0836, toggle('i')],
  [0x0837, toggle('strike')],
  [0x0838, toggle('outline')],
  [0x0839, toggle('shadow')],
  [0x083a, toggle('smallCaps')],
  [0x083b, toggle('caps')],
  [0x083c, toggle('vanish')],
  [0x0854, toggle('imprint')],
  [0x0858, toggle('emboss')],
  [0x085c, toggle('bCs')],
  [0x085d, toggle('iCs')],
  [0x2a53, flag('dstrike')],
  [0x2a3e, table('u', underlines, 'none')],
  [0x6877, value('uColor', ({ operand }) => tried(() => colorOf(operand)))],
  [0x2859, table('effect', effects, 'none')],
  [0x8840, value('spacing', signedOf)],
  [0x2a42, value('color', sprm => indexedColor(byteOf(sprm) ?? 0))],
  [0x6870, value('color', ({ operand }) => tried(() => colorOf(operand)))],
  [0x4a43, value('sz', wordOf)],
  [0x4a61, value('szCs', wordOf)],
  [0x4845, value('position', signedOf)],
  [0x2a48, table('vertAlign', { 1: 'superscript', 2: 'subscript' }, 'baseline')],
  [0x484b, value('kern', wordOf)],
  [0x4852, value('w', wordOf)],
  [
    0x4a4f,
    (chp, sprm, { fonts }) => {
      const index = wordOf(sprm) ?? -1;
      if (fonts[index] !== undefined) Object.assign(chp, { ascii: fonts[index], font: index });
    },
  ],
  [0x4a50, value('eastAsia', font)],
  [0x4a51, value('hAnsi', font)],
  [0x4a5e, value('cs', font)],
  [
    0x286f,
    (chp, sprm) => {
      if (byteOf(sprm) === 1) chp.hint = 'eastAsia';
    },
  ],
  [0x6865, value('bdr', ({ operand }) => tried(() => border80(operand)))],
  [0xca72, value('bdr', ({ operand }) => tried(() => borderOf(operand)))],
  [0x4866, value('shd', ({ operand }) => tried(() => shading80(operand)))],
  [0xca71, value('shd', ({ operand }) => tried(() => shadingOf(operand)))],
  [0x085a, toggle('rtl')],
  [0x0882, toggle('complexScript')],
  [0x0875, flag('noProof')],
  [0x486d, value('lang', language)],
  [0x4873, value('lang', language)],
  [0x486e, value('langEastAsia', language)],
  [0x4874, value('langEastAsia', language)],
  [0x485f, value('langBidi', language)],
]);

/** Back to what the paragraph's style says; what isn't a look stays. */
const PLAIN = 0x2a33;
const notLooks = new Set<string>([
  'isSpecial',
  'isObject',
  'isOle',
  'fData',
  'picLocation',
  'symbol',
  'rmarkIns',
  'ibstIns',
  'dttmIns',
  'rmarkDel',
  'ibstDel',
  'dttmDel',
]);

/** Puts the changes of a list into the record, and gives it. */
export function applyChp(chp: Chp, grpprl: Uint8Array, base: Readonly<Chp>, fonts: readonly string[]): Chp {
  const reading: Reading = { base, fonts };
  for (const sprm of sprms(grpprl)) {
    if (sprm.opcode === PLAIN) {
      for (const name of Object.keys(chp)) if (!notLooks.has(name)) delete chp[name as keyof Chp];
    } else changes.get(sprm.opcode)?.(chp, sprm, reading);
  }
  return chp;
}
