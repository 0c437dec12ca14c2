// How letters look: a run's properties in Word documents, and those that drawings have for the same.
import { attribute, attributeEntries } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { escapeXml } from '#core/xml/entities.ts';

/** Properties of the same letters: those of the run itself come first, then what it takes from styles. */
export type Looks = readonly (LosslessNode | undefined)[];

/**
 * Read in both directions. Names that aren't listed, such as `accent1`, are the same on both sides
 * and pass through unchanged.
 */
const themeInks: readonly (readonly [word: string, drawing: string])[] = [
  ['text1', 'tx1'],
  ['background1', 'bg1'],
  ['text2', 'tx2'],
  ['background2', 'bg2'],
  ['dark1', 'dk1'],
  ['light1', 'lt1'],
  ['dark2', 'dk2'],
  ['light2', 'lt2'],
  ['hyperlink', 'hlink'],
  ['followedHyperlink', 'folHlink'],
];

/** In the order in which documents store them. */
const flags: readonly (readonly [word: string, drawing: string, value: string])[] = [
  ['b', 'b', '1'],
  ['i', 'i', '1'],
  ['caps', 'cap', 'all'],
  ['smallCaps', 'cap', 'small'],
  ['strike', 'strike', 'sngStrike'],
  ['dstrike', 'strike', 'dblStrike'],
];

/**
 * Read in both directions, but with different results for unlisted styles: on the way to Word the
 * underline is dropped, on the way to a drawing it becomes a single one.
 */
const underlines: readonly (readonly [word: string, drawing: string])[] = [
  ['single', 'sng'],
  ['words', 'words'],
  ['double', 'dbl'],
  ['thick', 'heavy'],
  ['dotted', 'dotted'],
  ['dash', 'dash'],
  ['wave', 'wavy'],
  ['wavyDouble', 'wavyDbl'],
];

/**
 * Only the fonts for Latin letters. Another typeface with a leading `+` yields no font at all in
 * `wordLetters`.
 */
const themeFonts: readonly (readonly [word: string, drawing: string])[] = [
  ['majorHAnsi', '+mj-lt'],
  ['minorHAnsi', '+mn-lt'],
];

/** Effects of drawings, as the newer properties of Word documents name them. */
const effects: readonly (readonly [word: string, drawing: string])[] = [
  ['glow', 'glow'],
  ['shadow', 'outerShdw'],
  ['reflection', 'reflection'],
];

/** The pens of Word's older highlighting. */
const pens: Readonly<Record<string, string>> = {
  yellow: 'FFFF00',
  green: '00FF00',
  cyan: '00FFFF',
  magenta: 'FF00FF',
  blue: '0000FF',
  red: 'FF0000',
  darkBlue: '000080',
  darkCyan: '008080',
  darkGreen: '008000',
  darkMagenta: '800080',
  darkRed: '800000',
  darkYellow: '808000',
  darkGray: '808080',
  lightGray: 'C0C0C0',
  black: '000000',
  white: 'FFFFFF',
};

/**
 * The first to state the attribute wins, whatever it says: `b="0"` on the run beats `b="1"` from a
 * style, because only undefined is passed over.
 */
const statedIn = (looks: Looks, name: string) =>
  looks.map(look => attribute(look, name)).find(value => value !== undefined);
/**
 * Takes the first match by the order of the looks, not by the order of names. A `noFill` of the
 * run therefore hides a `solidFill` of its style.
 */
const partOf = (looks: Looks, isWanted: (name: string) => boolean) =>
  looks.flatMap(look => elements(look).filter(each => isWanted(localName(each))))[0];
const named = (looks: Looks, name: string) => partOf(looks, each => each === name);

/** The content of a run's properties; `size` in hundredths of a point where the letters have none of their own. */
export function wordLetters(looks: Looks, size: number, isLink = false): string {
  const family = attribute(named(looks, 'latin'), 'typeface');
  const theme = themeFonts.find(([, drawing]) => drawing === family)?.[0];
  // Names with a leading `+` refer to the theme and must not be written as if a font were called
  // that.
  const font = family && !family.startsWith('+') ? escapeXml(family) : '';
  const fill = partOf(looks, name => /^(?:no|solid|grad)Fill$/.test(name));
  const baseline = Number(statedIn(looks, 'baseline')) || 0;
  // Hundredths of a point here, twentieths in Word, hence the division by 5 below: 100 becomes 20.
  // A missing value gives NaN, which `|| 0` turns into no spacing.
  const spacing = Number(statedIn(looks, 'spc')) || 0;
  const marked = attribute(first(named(looks, 'highlight'), 'srgbClr'), 'val');
  const line = underlines.find(([, drawing]) => drawing === statedIn(looks, 'u'))?.[0];
  // Links get the usual look of links, a single underline and the hyperlink color, in place of
  // their own underline and fill.
  const underline = isLink ? 'single' : line;
  // The order matters, as Word's schema fixes the sequence of these elements. Entries that are
  // false, empty or undefined are dropped at the end. Sizes go from hundredths of a point to half
  // points, so 1800 is written as 36.
  return [
    font && `<w:rFonts w:ascii="${font}" w:hAnsi="${font}"/>`,
    theme && `<w:rFonts w:asciiTheme="${theme}" w:hAnsiTheme="${theme}"/>`,
    ...flags.map(([word, drawing, value]) => {
      // Booleans may be stored as `true` or as `1`; both must match the table. An attribute has
      // one value, so at most one of `caps` and `smallCaps` is written, and likewise with the two
      // strikes.
      const stated = statedIn(looks, drawing)?.replace('true', '1');
      return stated === value && `<w:${word}/>`;
    }),
    isLink ? '<w:color w:val="0563C1" w:themeColor="hyperlink"/>' : wordColor(first(fill)),
    spacing !== 0 && `<w:spacing w:val="${Math.round(spacing / 5)}"/>`,
    `<w:sz w:val="${Math.round((Number(statedIn(looks, 'sz')) || size) / 50)}"/>`,
    underline && `<w:u w:val="${underline}"/>`,
    marked && `<w:shd w:val="clear" w:color="auto" w:fill="${marked}"/>`,
    baseline !== 0 && `<w:vertAlign w:val="${baseline > 0 ? 'superscript' : 'subscript'}"/>`,
    ...newerLetters(looks, isLink ? undefined : fill),
  ]
    .filter(Boolean)
    .join('');
}

/**
 * Gives only the base color. Changes to it, such as `lumMod`, are left to the `w14:textFill` of
 * `newerLetters`. Kinds other than `srgbClr` and `schemeClr` give nothing.
 */
function wordColor(color: LosslessNode | undefined): string {
  const value = attribute(color, 'val');
  if (!color || !value) return '';
  if (localName(color) === 'srgbClr') return `<w:color w:val="${value}"/>`;
  if (localName(color) !== 'schemeClr') return '';
  const theme = themeInks.find(([, drawing]) => drawing === value)?.[0] ?? value;
  return `<w:color w:val="auto" w:themeColor="${theme}"/>`;
}

/** What Word's older properties can't say: effects, outlines, and letters in more than a plain color. */
function newerLetters(looks: Looks, fill: LosslessNode | undefined): readonly string[] {
  const list = named(looks, 'effectLst');
  // Plain means a solid color without child elements, which `wordColor` can express by itself. A
  // color with an `alpha` or `lumMod` isn't plain, nor is a gradient or `noFill`.
  const isPlain = fill?.name.endsWith('solidFill') && elements(first(fill)).length === 0;
  const outline = named(looks, 'ln');
  const made = [
    ...effects.map(([word, drawing]) => {
      const effect = first(list, drawing);
      return effect && inNewer(effect, word);
    }),
    outline && !first(outline, 'noFill') ? inNewer(outline, 'textOutline') : undefined,
    fill && !isPlain ? create('w14:textFill', {}, [inNewer(fill)]) : undefined,
  ];
  // Effects come first, then outline, then fill, following the sequence of the newer properties;
  // absent ones are skipped.
  return made.flatMap(each => (each ? serialize(each) : []));
}

/** Word's newer properties store how much is seen through a color, drawings how much isn't. */
const opacity = (name: string, value: string) => (name === 'alpha' ? String(100_000 - Number(value)) : value);

/** The same properties under the names of the other side. */
const withPrefixes = (
  node: LosslessNode,
  element: string,
  key: string,
  name = localName(node),
): LosslessNode =>
  create(
    `${element}${name}`,
    Object.fromEntries(
      attributeEntries(node).map(([own, value]) => [
        `${key}${own.replace(/^.*:/, '')}`,
        opacity(localName(node), value),
      ]),
    ),
    elements(node).map(each => withPrefixes(each, element, key)),
  );

/**
 * The two directions differ in their attributes: Word's newer ones carry the prefix too, those of
 * drawings have none. An alpha of 40000 becomes 60000 either way, since the conversion is its own
 * inverse.
 */
const inNewer = (node: LosslessNode, name?: string) => withPrefixes(node, 'w14:', 'w14:', name);
const inDrawing = (node: LosslessNode, name?: string) => withPrefixes(node, 'a:', '', name);

/**
 * In Word an element without `val` switches the property on. One that says `0` or `none` is still
 * found first and so overrules a style that switches it on.
 */
const isOn = (looks: Looks, name: string) => {
  const found = named(looks, name);
  return found !== undefined && !['0', 'false', 'none', 'off'].includes(attribute(found, 'val') ?? '1');
};

/** A run's properties in a drawing; `link` is the relationship that the letters lead to. */
export function drawingLetters(looks: Looks, halfPoints: number, link?: string): string {
  // Shallow copies, so the nodes passed in keep their newer children, which `newerOf` still has to
  // find in `looks`.
  const older = looks.map(look => look && { ...look, children: elements(look).filter(isOlder) });
  const stated = (name: string) => attribute(named(older, name), 'val');
  const size = Number(stated('sz')) || halfPoints;
  const spacing = Number(stated('spacing')) || 0;
  // Raised by 30 percent or lowered by 25. Any other `vertAlign` finds no entry, and the attribute
  // is left out.
  const baseline = { superscript: 30_000, subscript: -25_000 }[stated('vertAlign') ?? ''];
  const underline = isOn(older, 'u') ? (underlines.find(([word]) => word === stated('u'))?.[1] ?? 'sng') : '';
  // Two Word flags can share one drawing attribute, and the later entry of the map wins: with both
  // `strike` and `dstrike` on, the result is `dblStrike`.
  const flagged = new Map(
    flags.flatMap(([word, drawing, value]) => (isOn(older, word) ? [[drawing, value] as const] : [])),
  );
  // Half points become hundredths of a point, so 24 is written as 1200; spacing of 20 twentieths
  // becomes 100. Zero, empty and missing values are left out.
  const attributes = [
    ['sz', size * 50],
    ...['b', 'i'].map(name => [name, flagged.get(name)] as const),
    ['u', underline],
    ...['strike', 'cap'].map(name => [name, flagged.get(name)] as const),
    ['spc', spacing * 5],
    ['baseline', baseline],
  ].flatMap(([name, value]) => (value ? ` ${name}="${value}"` : []));
  const fill = first(newerOf(looks, 'textFill'));
  // The schema fixes this sequence as well: outline, fill, effects, highlight, font, link. A newer
  // fill takes precedence over the older color.
  const content = [
    newer(looks, 'textOutline', 'ln'),
    fill ? serialize(inDrawing(fill)) : drawingFill(named(older, 'color')),
    effectList(looks),
    highlight(older),
    drawingFont(named(older, 'rFonts')),
    link && `<a:hlinkClick r:id="${escapeXml(link)}"/>`,
  ].filter(Boolean);
  return `<a:rPr lang="en-US"${attributes.join('')}>${content.join('')}</a:rPr>`;
}

/** The newer properties have a prefix of their own, and some the name of an older one. */
const isOlder = ({ name }: LosslessNode) => !name.startsWith('w14:');
const newerOf = (looks: Looks, name: string) =>
  looks.flatMap(look => elements(look).filter(each => each.name === `w14:${name}`))[0];

function newer(looks: Looks, name: string, drawing: string): string {
  const found = newerOf(looks, name);
  return found ? serialize(inDrawing(found, drawing)) : '';
}

function effectList(looks: Looks): string {
  const all = effects.map(([word, drawing]) => newer(looks, word, drawing)).join('');
  // No empty list is written, because that would state that the letters have no effects.
  return all && `<a:effectLst>${all}</a:effectLst>`;
}

function drawingFill(color: LosslessNode | undefined): string {
  const theme = attribute(color, 'themeColor');
  const hex = attribute(color, 'val') ?? '';
  // A theme color takes precedence over the `val` beside it. Without one, `auto` fails the test
  // for six hex digits and gives no fill.
  if (!theme) return /^[\dA-F]{6}$/i.test(hex) ? `<a:solidFill><a:srgbClr val="${hex}"/></a:solidFill>` : '';
  const slot = themeInks.find(([word]) => word === theme)?.[1] ?? theme;
  return `<a:solidFill><a:schemeClr val="${slot}">${shadeOf(color)}</a:schemeClr></a:solidFill>`;
}

/** Word has a darker or lighter color of the theme as a part of 255. */
function shadeOf(color: LosslessNode | undefined): string {
  // The value is hexadecimal and rounded to a tenth of a percent: `BF` is 191 of 255, hence 74900.
  // A missing attribute gives NaN, which the checks below treat like 0.
  const part = (name: string) =>
    Math.round((Number.parseInt(attribute(color, name) ?? '', 16) / 255) * 1000) * 100;
  const [shade, tint] = [part('themeShade'), part('themeTint')];
  if (shade) return `<a:lumMod val="${shade}"/>`;
  // A tint of `99` is 153 of 255, or 60 percent: `lumMod` 60000 and `lumOff` 40000, which together
  // make 100 percent.
  return tint ? `<a:lumMod val="${tint}"/><a:lumOff val="${100_000 - tint}"/>` : '';
}

function highlight(looks: Looks): string {
  const marked = pens[attribute(named(looks, 'highlight'), 'val') ?? ''];
  // Where no known pen is named, the background of the letters serves instead; this is also where
  // `wordLetters` puts a highlight, so it survives the way back.
  const color = marked ?? attribute(named(looks, 'shd'), 'fill') ?? '';
  return /^[\dA-F]{6}$/i.test(color) ? `<a:highlight><a:srgbClr val="${color}"/></a:highlight>` : '';
}

/**
 * A listed theme font goes before the plain name; an unlisted one falls back to `ascii`. Fonts for
 * other scripts aren't read.
 */
function drawingFont(fonts: LosslessNode | undefined): string {
  const theme = themeFonts.find(([word]) => word === attribute(fonts, 'asciiTheme'))?.[1];
  const family = theme ?? attribute(fonts, 'ascii');
  return family ? `<a:latin typeface="${escapeXml(family)}"/>` : '';
}
