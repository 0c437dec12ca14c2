// Stretches of text that look alike.

import { escapeText } from '#core/xml/entities.ts';
import { sanitizeXmlText } from '#pptx/stored/markup/text.ts';
import { elementXml, flag, named, names } from './element.ts';
import { pointsOf } from './lengths.ts';
import { colorXml, fillXml, type LineSpec, lineXml } from './paint.ts';

/** A link as the slide's markup names it. */
export interface HyperlinkSpec {
  readonly rid?: string;
  readonly action?: string;
  readonly tooltip?: string;
}

/**
 * `normalizeParagraphs` hands to runs whatever key isn't in `paragraphKeys`, so a new field here
 * needs a name that isn't in that list.
 */
export interface RunStyle {
  /** Points, as the spacing of characters. */
  readonly fontSize?: number;
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly underline?: boolean | string;
  /**
   * False and missing both write nothing; true is a single line.
   */
  readonly strike?: boolean | 'single' | 'double';
  readonly charSpacing?: number;
  readonly caps?: 'all' | 'small' | 'none';
  /** Percent of the text's height; positive is raised. */
  readonly baseline?: number;
  readonly lang?: string;
  readonly outline?: LineSpec;
  readonly color?: string;
  /** Percent. */
  readonly transparency?: number;
  readonly highlight?: string;
  /**
   * Written for Latin and for complex scripts; East Asian text takes `eaFontFace` alone.
   */
  readonly fontFace?: string;
  readonly eaFontFace?: string;
  readonly hyperlink?: HyperlinkSpec;
}

export interface Run extends RunStyle {
  readonly text: string;
}

const underlines = {
  ...names('sng', 'dbl', 'heavy', 'dotted', 'dash', 'wavy', 'words', 'none'),
  single: 'sng',
  double: 'dbl',
};
/**
 * False writes `none`, which can switch off an underline that the style brings. A missing value
 * never gets here, as `attributesOf` leaves the attribute out.
 */
const underlineVal = (value: boolean | string) =>
  typeof value === 'boolean' ? (value ? 'sng' : 'none') : named(underlines, value, 'underline');

/**
 * The value for `none` is undefined, and undefined attributes aren't written.
 */
const capitals = { all: 'all', small: 'small', none: undefined };
const strikes = { single: 'sngStrike', double: 'dblStrike' };

/** Text is from 1 to 4000 points high in every file. */
const ptToFontSize = (points: number) => Math.round(Math.min(4000, Math.max(1, pointsOf(points))) * 100);

/**
 * Sizes and spacing are written in hundredths of a point, the baseline in thousandths of a
 * percent: 18 points become 1800, a baseline of 30 becomes 30000. An empty style leaves just the
 * language.
 */
const attributesOf = (style: RunStyle) => ({
  lang: style.lang ?? 'en-US',
  sz: style.fontSize === undefined ? undefined : ptToFontSize(style.fontSize),
  b: flag(style.bold),
  i: flag(style.italic),
  u: style.underline === undefined ? undefined : underlineVal(style.underline),
  strike: style.strike
    ? named(strikes, style.strike === true ? 'single' : style.strike, 'line through text')
    : undefined,
  spc: style.charSpacing === undefined ? undefined : Math.round(pointsOf(style.charSpacing) * 100),
  cap: named(capitals, style.caps, 'capitals'),
  baseline: style.baseline === undefined ? undefined : Math.round(style.baseline * 1000),
});

/** How a run looks; as `a:endParaRPr` how text looks that is typed behind the last one. */
export function runPropsXml(style: RunStyle, tag = 'a:rPr'): string {
  const { outline, color, transparency, highlight, fontFace, eaFontFace, hyperlink } = style;
  const typeface = (name: string, face: string | undefined) =>
    face ? elementXml(name, { typeface: face }) : '';
  // The schema fixes the order of these children: line, fill, highlight, fonts, link. A new child
  // has to go in its place, or strict readers refuse the file.
  return elementXml(
    tag,
    attributesOf(style),
    lineXml(outline),
    color === undefined ? '' : fillXml({ type: 'solid', color, transparency }),
    highlight === undefined ? '' : elementXml('a:highlight', {}, colorXml(highlight)),
    typeface('a:latin', fontFace),
    typeface('a:ea', eaFontFace),
    typeface('a:cs', fontFace),
    hyperlink ? hyperlinkXml(hyperlink) : '',
  );
}

const relationships = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

/**
 * Declares the prefix `r` on the element itself, so the fragment is valid wherever it is put.
 */
export const hyperlinkXml = ({ rid = '', action, tooltip }: HyperlinkSpec): string =>
  elementXml('a:hlinkClick', { 'xmlns:r': relationships, 'r:id': rid, action, tooltip });

/** A run; line breaks within its text are breaks within its paragraph. */
export function runXml({ text, ...style }: Run): string {
  // Built once and used for the runs and the breaks between them, so an empty line is as high as
  // its neighbors.
  const properties = runPropsXml(style);
  // `\r\n` is tried first and so counts as one break. `a\n\nb` gives a run, two breaks and a run;
  // an empty text gives nothing at all.
  return text
    .split(/\r\n|[\r\n\v]/)
    .map(line =>
      line === '' ? '' : elementXml('a:r', {}, properties, `<a:t>${escapeText(sanitizeXmlText(line))}</a:t>`),
    )
    .join(elementXml('a:br', {}, properties));
}
