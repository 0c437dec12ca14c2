// What an element looks like with all that it takes from its tag, its rules and the elements around it.
import { colorOf, shownOn } from './colors.ts';
import { numericCss, type StyleMap } from './declarations.ts';
import type { HtmlElement } from './html-tree.ts';
import { type CssRule, mergedStyle } from './rules.ts';
import { cssLineHeightPx } from './text-metrics.ts';

/** How characters look. */
export interface TextLook {
  /** Nothing where only a kind of face is named. */
  readonly family: string | undefined;
  readonly sizePx: number;
  readonly bold: boolean;
  readonly italic: boolean;
  /** `#RRGGBB`, with `|alpha=` where something shines through; nothing where nobody chose one. */
  readonly color: string | undefined;
  readonly underline: boolean;
  readonly strike: boolean;
  readonly letterSpacingPx: number;
  readonly highlight: string | undefined;
  /** Percent of the size; positive is raised. */
  readonly baseline: number;
  readonly href: string | undefined;
}

export interface ComputedStyle {
  readonly css: StyleMap;
  readonly look: TextLook;
  /** Nothing for the face's own. */
  readonly lineHeightPx: number | undefined;
  /** `#RRGGBB`: the color on which its content stands. */
  readonly ground: string;
}

const handedDown = [
  ...['font-family', 'line-height', 'text-align', 'text-transform', 'white-space', 'list-style'],
  ...['list-style-type', 'visibility'],
];

const heading = (size: string, margin: string): StyleMap => ({
  'font-size': size,
  'font-weight': 'bold',
  'margin-top': margin,
  'margin-bottom': margin,
});
const list: StyleMap = { 'margin-top': '1em', 'margin-bottom': '1em', 'padding-left': '40px' };
const paragraph: StyleMap = { 'margin-top': '1em', 'margin-bottom': '1em' };

/** What browsers take for granted of each tag. */
const tagStyles: Readonly<Record<string, StyleMap>> = {
  h1: heading('2em', '0.67em'),
  h2: heading('1.5em', '0.83em'),
  h3: heading('1.17em', '1em'),
  h4: heading('1em', '1.33em'),
  h5: heading('0.83em', '1.67em'),
  h6: heading('0.67em', '2.33em'),
  p: paragraph,
  ul: list,
  ol: list,
  blockquote: { ...paragraph, 'margin-left': '40px', 'margin-right': '40px' },
  figure: { ...paragraph, 'margin-left': '40px', 'margin-right': '40px' },
  strong: { 'font-weight': 'bold' },
  b: { 'font-weight': 'bold' },
  th: { 'font-weight': 'bold', 'text-align': 'center', padding: '1px' },
  td: { padding: '1px' },
  em: { 'font-style': 'italic' },
  i: { 'font-style': 'italic' },
  u: { 'text-decoration': 'underline' },
  a: { 'text-decoration': 'underline', color: '#0000EE' },
  s: { 'text-decoration': 'line-through' },
  del: { 'text-decoration': 'line-through' },
  small: { 'font-size': '0.83em' },
  sub: { 'font-size': '0.83em', 'vertical-align': 'sub' },
  sup: { 'font-size': '0.83em', 'vertical-align': 'super' },
  code: { 'font-family': 'Courier New' },
  mark: { 'background-color': '#FFFF00' },
};

/** The look of a page before anybody says anything. */
export const pageStyle: ComputedStyle = {
  css: {},
  look: {
    family: undefined,
    sizePx: 16,
    bold: false,
    italic: false,
    color: undefined,
    underline: false,
    strike: false,
    letterSpacingPx: 0,
    highlight: undefined,
    baseline: 0,
    href: undefined,
  },
  lineHeightPx: undefined,
  ground: '#FFFFFF',
};

const backgroundOf = (css: StyleMap) => css['background-color'] ?? css.background;

/** Of an element that runs along with the text around it: it has no shape that could be filled, so its letters are marked. */
export function inlineStyle(
  element: HtmlElement,
  around: ComputedStyle,
  rules: readonly CssRule[],
): ComputedStyle {
  const style = computeStyle(element, around, rules);
  const isMarked = colorOf(backgroundOf(style.css)) !== undefined;
  const highlight = isMarked ? style.ground : around.look.highlight;
  return { ...style, look: { ...style.look, highlight } };
}

export function computeStyle(
  element: HtmlElement,
  around: ComputedStyle,
  rules: readonly CssRule[],
): ComputedStyle {
  const own = mergedStyle(element, rules);
  const css: StyleMap = {};
  for (const name of handedDown) if (around.css[name] !== undefined) css[name] = around.css[name];
  // A shorthand of the author's takes the place of all its sides.
  const usual = isInList(element) ? { 'padding-left': '40px' } : (tagStyles[element.tagName] ?? {});
  for (const [name, value] of Object.entries(usual))
    if (!Object.hasOwn(own, name.replace(/-(?:top|right|bottom|left)$/, ''))) css[name] = value;
  Object.assign(css, own);
  // Items in columns stand beside each other as in a grid.
  const columns = Number.parseInt(css['column-count'] ?? css.columns ?? '', 10);
  if (isList(element) && columns > 1 && css.display === undefined)
    Object.assign(css, { display: 'grid', 'grid-template-columns': `repeat(${columns},1fr)` });
  const look = lookOf(css, around.look, element);
  const lineHeight = css['line-height'];
  const isNormal = lineHeight === undefined || /^normal$/i.test(lineHeight.trim());
  return {
    css: withPixels(css, look.sizePx),
    look,
    lineHeightPx: isNormal ? undefined : cssLineHeightPx(lineHeight, look.sizePx),
    ground: shownOn(around.ground, backgroundOf(css)),
  };
}

const isList = ({ tagName }: HtmlElement) => tagName === 'ul' || tagName === 'ol';

const isInList = (element: HtmlElement) =>
  isList(element) && element.parent?.tagName === 'li' && element.parent.parent !== undefined;

/** The page's text without a tag of its own. */
export const anonymousStyle = (around: ComputedStyle): ComputedStyle => ({
  ...around,
  css: Object.fromEntries(handedDown.flatMap(name => (around.css[name] ? [[name, around.css[name]]] : []))),
});

function lookOf(css: StyleMap, around: TextLook, { tagName, attrs }: HtmlElement): TextLook {
  const sizePx = fontSizePx(css['font-size'], around.sizePx);
  const weight = css['font-weight'];
  const decoration = `${css['text-decoration'] ?? ''} ${css['text-decoration-line'] ?? ''}`;
  const spacing = css['letter-spacing'];
  const raised: Readonly<Record<string, number>> = { super: 30, sub: -25 };
  return {
    family: fontNameFromStyle(css) ?? around.family,
    sizePx,
    bold: weight === undefined ? around.bold : /bold/.test(weight) || Number.parseInt(weight, 10) >= 600,
    italic: css['font-style'] === undefined ? around.italic : /italic|oblique/.test(css['font-style']),
    color: colorOf(css.color) ?? around.color,
    underline: /none/.test(decoration) ? false : around.underline || /underline/.test(decoration),
    strike: around.strike || /line-through/.test(decoration),
    letterSpacingPx: spacing === undefined ? around.letterSpacingPx : lengthPx(spacing, sizePx),
    highlight: undefined,
    baseline: raised[css['vertical-align'] ?? ''] ?? around.baseline,
    href: (tagName === 'a' && attrs.href) || around.href,
  };
}

/** `em` counts in the size of the text itself. */
const lengthPx = (value: string, sizePx: number): number =>
  /[\d.]em\s*$/i.test(value) ? Number.parseFloat(value) * sizePx : numericCss(value);

function fontSizePx(value: string | undefined, around: number): number {
  if (value === undefined) return around;
  const number = Number.parseFloat(value);
  if (Number.isNaN(number)) return around;
  if (/%\s*$/.test(value)) return (number / 100) * around;
  return /[\d.]em\s*$/i.test(value) ? number * around : numericCss(value, around);
}

/** Lengths in `em` as pixels: whoever reads them needn't know the text's size. */
const withPixels = (css: StyleMap, sizePx: number): StyleMap =>
  Object.fromEntries(
    Object.entries(css).map(([name, value]) => [
      name,
      name === 'font-size' || name === 'line-height'
        ? value
        : value.replace(/(-?\d*\.?\d+)em\b/gi, (_, number: string) => `${Number(number) * sizePx}px`),
    ]),
  );

const kindsOfFaces =
  /^(?:sans-serif|serif|monospace|cursive|fantasy|system-ui|ui-[\w-]+|-apple-system|BlinkMacSystemFont|inherit|initial)$/i;

/** The first face that is named; kinds of faces are none that a presentation could ask for. */
const fontNameFromStyle = (css: StyleMap): string | undefined =>
  css['font-family']
    ?.split(',')
    .map(name => name.trim().replace(/^["']|["']$/g, ''))
    .find(name => name !== '' && !kindsOfFaces.test(name));
