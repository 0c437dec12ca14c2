// How text may be made to look, as plain values: what records of edits and dialogs hold.

import { namedAs } from '#core/checks/file-names.ts';
import { listOf } from '#core/checks/list-checks.ts';
import {
  all,
  type Check,
  must,
  numberRange,
  oneOf,
  optional,
  requireBoolean,
  requireNumber,
  requirePositive,
  requireString,
  requireTrue,
} from '#core/checks/value-checks.ts';
import { namedColorPattern } from './named-color.ts';
import type { RunChange } from './run-change.ts';
import {
  allOf,
  bold,
  characterStyle,
  clearedLook,
  fontFamily,
  fontSize,
  highlight,
  italic,
  kerning,
  letterScale,
  letterSpacing,
  raised,
  runSwitch,
  textColor,
  textLanguage,
  underline,
  underlineColor,
  verticalAlign,
} from './run-changes.ts';
import {
  effectColor,
  effectLength,
  fadingLetters,
  letterForm,
  outlineDash,
  shadowDirection,
  stylisticSet,
  textEffect,
} from './text-effects.ts';

/** Missing fields leave text as it is. */
export interface TextLook {
  /** All that the text says of itself goes first. */
  readonly plain?: true;
  readonly family?: string;
  /** In points. */
  readonly size?: number;
  readonly bold?: boolean;
  readonly italic?: boolean;
  /** A kind of line such as `single`, or `none`. */
  readonly underline?: string;
  readonly underlineColor?: string;
  /** As `textColor` takes it. */
  readonly color?: string;
  /** A name such as `yellow`, or `none`. */
  readonly highlight?: string;
  readonly strike?: boolean;
  readonly doubleStrike?: boolean;
  readonly superscript?: boolean;
  readonly subscript?: boolean;
  readonly smallCaps?: boolean;
  readonly caps?: boolean;
  readonly hidden?: boolean;
  /** Effects in the colors of the theme. */
  readonly outline?: boolean;
  readonly shadow?: boolean;
  readonly glow?: boolean;
  readonly reflection?: boolean;
  /** These give letters the effect where they don't have it. Lengths in points, colors as `textColor` takes them. */
  readonly outlineColor?: string;
  readonly outlineWidth?: number;
  readonly outlineDash?: OutlineDash;
  readonly shadowColor?: string;
  readonly shadowBlur?: number;
  readonly shadowDistance?: number;
  /** In degrees: 0 to the right, 90 down. */
  readonly shadowDirection?: number;
  readonly glowColor?: string;
  readonly glowSize?: number;
  /** Two colors, from the top of the letters to their foot. */
  readonly fading?: readonly string[];
  /** What the font offers: how letters join, how digits look and stand, and other forms of letters by their number. */
  readonly ligatures?: (typeof ligatures)[number];
  readonly numberForm?: (typeof numberForms)[number];
  readonly numberSpacing?: (typeof numberSpacings)[number];
  readonly stylisticSet?: number;
  /** The width of letters, in percent. */
  readonly scale?: number;
  /** Points between letters. */
  readonly spacing?: number;
  /** Points by which text is raised. */
  readonly position?: number;
  readonly kerning?: boolean;
  /** The id of a character style; an empty one takes the text's away. */
  readonly characterStyle?: string;
  /** A tag such as "de-DE": in which language the text is checked. */
  readonly language?: string;
  /** Whether spelling is checked at all. */
  readonly proofed?: boolean;
}

export const outlineDashes = [
  'solid',
  'sysDot',
  'sysDash',
  'dash',
  'dashDot',
  'lgDash',
  'lgDashDot',
] as const;
type OutlineDash = (typeof outlineDashes)[number];
export const ligatures = ['none', 'standard', 'standardContextual', 'historicalDiscretional', 'all'] as const;
export const numberForms = ['default', 'lining', 'oldStyle'] as const;
export const numberSpacings = ['default', 'proportional', 'tabular'] as const;

const none = (value: string) => (value === 'none' || value === '' ? undefined : value);
const onOff = (name: string) => (on: boolean) => runSwitch(name, on);
const align = (value: 'superscript' | 'subscript') => (on: boolean) => verticalAlign(on ? value : undefined);

const color = must(
  value =>
    value === 'auto' || (typeof value === 'string' && /^(?:\w+:-?[\dA-F]*:)?#[\da-f]{6}$/i.test(value)),
  'must be a color such as #1F4E79, or auto',
);
const effectInk = must(value => namedColorPattern.test(String(value)), 'must be a color such as #1F4E79');
const marker = oneOf(
  ...'none black blue cyan green magenta red yellow white darkBlue darkCyan darkGreen'.split(' '),
  ...'darkMagenta darkRed darkYellow darkGray lightGray'.split(' '),
);

const isLanguageTag = (value: unknown) => typeof value === 'string' && /^[a-z]{2,3}(?:-\w+)*$/i.test(value);

/** What each value has to be, and what it writes; in the order in which they are written. */
const looks: {
  readonly [Name in keyof TextLook]-?: readonly [Check, (value: NonNullable<TextLook[Name]>) => RunChange];
} = {
  plain: [requireTrue, () => clearedLook],
  family: [requireString, fontFamily],
  size: [all(requirePositive, numberRange(1, 1638)), fontSize],
  bold: [requireBoolean, bold],
  italic: [requireBoolean, italic],
  underline: [all(requireString, namedAs('Underline')), kind => underline(none(kind))],
  underlineColor: [color, underlineColor],
  color: [color, textColor],
  highlight: [marker, name => highlight(none(name))],
  strike: [requireBoolean, onOff('strike')],
  doubleStrike: [requireBoolean, onOff('dstrike')],
  superscript: [requireBoolean, align('superscript')],
  subscript: [requireBoolean, align('subscript')],
  smallCaps: [requireBoolean, onOff('smallCaps')],
  caps: [requireBoolean, onOff('caps')],
  hidden: [requireBoolean, onOff('vanish')],
  outline: [requireBoolean, on => textEffect('textOutline', on)],
  shadow: [requireBoolean, on => textEffect('shadow', on)],
  glow: [requireBoolean, on => textEffect('glow', on)],
  reflection: [requireBoolean, on => textEffect('reflection', on)],
  outlineColor: [effectInk, value => effectColor('textOutline', value)],
  outlineWidth: [
    all(requirePositive, numberRange(0.25, 50)),
    value => effectLength('textOutline', 'w', value),
  ],
  outlineDash: [oneOf(...outlineDashes), outlineDash],
  shadowColor: [effectInk, value => effectColor('shadow', value)],
  shadowBlur: [numberRange(0, 100), value => effectLength('shadow', 'blurRad', value)],
  shadowDistance: [numberRange(0, 200), value => effectLength('shadow', 'dist', value)],
  shadowDirection: [numberRange(-360, 360), shadowDirection],
  glowColor: [effectInk, value => effectColor('glow', value)],
  glowSize: [all(requirePositive, numberRange(0, 150)), value => effectLength('glow', 'rad', value)],
  fading: [
    all(
      listOf(effectInk),
      must(value => Array.isArray(value) && value.length === 2, 'must be two colors'),
    ),
    ([from = '', to = '']) => fadingLetters(from, to),
  ],
  ligatures: [oneOf(...ligatures), value => letterForm('ligatures', value)],
  numberForm: [oneOf(...numberForms), value => letterForm('numForm', value)],
  numberSpacing: [oneOf(...numberSpacings), value => letterForm('numSpacing', value)],
  stylisticSet: [numberRange(0, 20), stylisticSet],
  scale: [requirePositive, letterScale],
  spacing: [requireNumber, letterSpacing],
  position: [requireNumber, raised],
  kerning: [requireBoolean, kerning],
  characterStyle: [requireString, id => characterStyle(none(id))],
  language: [must(isLanguageTag, 'must be a language tag'), textLanguage],
  proofed: [requireBoolean, isProofed => runSwitch('noProof', !isProofed)],
};

export const textLookChecks = Object.fromEntries(
  Object.entries(looks).map(([name, [check]]) => [name, optional(check)]),
) as Readonly<Record<keyof TextLook, Check>>;

/** Writes a look; other fields of the record are left alone. */
export function textLook(look: TextLook): RunChange {
  return allOf(
    ...Object.entries(looks).flatMap(([name, [, change]]) => {
      const value = look[name as keyof TextLook];
      return value === undefined ? [] : [change(value as never)];
    }),
  );
}
