// How paragraphs may be set, as plain values: what records of edits and dialogs hold.

import { namedAs } from '#core/checks/file-names.ts';
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  all,
  type Check,
  must,
  named,
  oneOf,
  optional,
  orNull,
  requireBoolean,
  requireNonNegative,
  requireNumber,
  requirePositive,
  requireString,
  strictly,
} from '#core/checks/value-checks.ts';
import type { Alignment } from '#docx/model/new-content.ts';
import type { TabStop } from '#docx/model/paragraph.ts';
import { namedColorPattern } from './named-color.ts';
import {
  alignment,
  type EdgeLine,
  exactLines,
  indents,
  lineSpacing,
  type ParagraphChange,
  type ParagraphEdge,
  paragraphBorders,
  paragraphProperty,
  paragraphSwitch,
  spacing,
  tabStops,
} from './paragraph-changes.ts';

/** Missing fields leave paragraphs as they are; lengths are points. */
export interface ParagraphLook {
  readonly align?: Alignment;
  readonly left?: number;
  readonly right?: number;
  /** Negative ones hang. */
  readonly firstLine?: number;
  readonly before?: number;
  readonly after?: number;
  /** The height of lines, as a number of lines. */
  readonly lines?: number;
  readonly lineHeight?: { readonly points: number; readonly isExact: boolean };
  readonly contextualSpacing?: boolean;
  readonly keepNext?: boolean;
  readonly keepLines?: boolean;
  readonly pageBreakBefore?: boolean;
  readonly widowControl?: boolean;
  readonly suppressAutoHyphens?: boolean;
  readonly suppressLineNumbers?: boolean;
  /** Lines begin at the right; `align` "left" is there, too. */
  readonly rightToLeft?: boolean;
  /** `#rrggbb`, or `none`. */
  readonly shading?: string;
  readonly borders?: { readonly [edge in ParagraphEdge]?: EdgeLine | null };
  /** All stops that are wanted, and where the style has some that aren't. */
  readonly tabs?: { readonly stops: readonly TabStop[]; readonly inherited?: readonly number[] };
}

const onOff = (name: string): readonly [Check, (on: boolean) => ParagraphChange] => [
  requireBoolean,
  on => paragraphSwitch(name, on),
];
const fill = must(
  value => value === 'none' || (typeof value === 'string' && /^#[\da-f]{6}$/i.test(value)),
  'must be a color such as #FFF2CC, or none',
);
const color = all(
  requireString,
  strictly(
    must(
      value => value === 'auto' || namedColorPattern.test(String(value)),
      'must be a color such as #1F4E79, or auto',
    ),
  ),
);
/** A line beside paragraphs or around pages. */
export const drawnLine = record({
  style: all(requireString, namedAs('Border')),
  width: requirePositive,
  color,
});
const line = orNull(drawnLine);
const stop = record({
  position: requireNumber,
  alignment: all(requireString, named(['left', 'center', 'right', 'decimal', 'bar', 'num'])),
  leader: optional(all(requireString, named(['dot', 'hyphen', 'underscore', 'heavy', 'middleDot']))),
});

/** What each value has to be, and what it writes. */
const looks: {
  readonly [Name in keyof ParagraphLook]-?: readonly [
    Check,
    (value: NonNullable<ParagraphLook[Name]>) => ParagraphChange,
  ];
} = {
  align: [oneOf('left', 'center', 'right', 'both'), alignment],
  left: [requireNumber, left => indents({ left })],
  right: [requireNumber, right => indents({ right })],
  firstLine: [requireNumber, firstLine => indents({ firstLine })],
  before: [requireNonNegative, before => spacing({ before })],
  after: [requireNonNegative, after => spacing({ after })],
  lines: [requirePositive, lineSpacing],
  lineHeight: [
    record({ points: requirePositive, isExact: requireBoolean }),
    ({ points, isExact }) => exactLines(points, isExact),
  ],
  contextualSpacing: onOff('contextualSpacing'),
  keepNext: onOff('keepNext'),
  keepLines: onOff('keepLines'),
  pageBreakBefore: onOff('pageBreakBefore'),
  widowControl: onOff('widowControl'),
  suppressAutoHyphens: onOff('suppressAutoHyphens'),
  suppressLineNumbers: onOff('suppressLineNumbers'),
  rightToLeft: onOff('bidi'),
  shading: [
    fill,
    color =>
      paragraphProperty(
        'shd',
        color === 'none' ? null : { val: 'clear', color: 'auto', fill: color.slice(1).toUpperCase() },
      ),
  ],
  borders: [record({ top: line, left: line, bottom: line, right: line, between: line }), paragraphBorders],
  tabs: [
    record({ stops: listOf(stop), inherited: optional(listOf(requireNumber)) }),
    ({ stops, inherited = [] }) => tabStops(stops, inherited),
  ],
};

export const paragraphLookChecks = Object.fromEntries(
  Object.entries(looks).map(([name, [check]]) => [name, optional(check)]),
) as Readonly<Record<keyof ParagraphLook, Check>>;

/** Writes a look; other fields of the record are left alone. */
export const paragraphLook = (look: ParagraphLook): readonly ParagraphChange[] =>
  Object.entries(looks).flatMap(([name, [, change]]) => {
    const value = look[name as keyof ParagraphLook];
    return value === undefined ? [] : [change(value as never)];
  });
