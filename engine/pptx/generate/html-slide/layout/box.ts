// The boxes of a slide: what each element takes up, in pixels from the corner of the box around it.
import type { ComputedStyle, TextLook } from '#pptx/generate/css/computed-style.ts';
import { type BoxValues, boxValuesPx, numericCss, type StyleMap } from '#pptx/generate/css/declarations.ts';
import type { HtmlElement } from '#pptx/generate/css/html-tree.ts';

export interface TextPiece {
  readonly text: string;
  readonly look: TextLook;
}

/** The lines that an author ended, each with its pieces. */
export type TextLines = readonly (readonly TextPiece[])[];

export interface LaidOutInline {
  readonly lines: TextLines;
  /** How many lines there are once they are broken. */
  readonly lineCount: number;
  readonly widthPx: number;
  readonly heightPx: number;
  readonly lineHeightPx: number;
}

export interface Box {
  /** Nothing for text between elements. */
  readonly element: HtmlElement | undefined;
  readonly style: ComputedStyle;
  /** Of the whole box with its border. */
  left: number;
  top: number;
  readonly width: number;
  readonly height: number;
  /** Between its edge and what it holds. */
  readonly inset: BoxValues;
  readonly margin: BoxValues;
  readonly children: readonly Box[];
  readonly text?: LaidOutInline;
}

/** What the box around one gives it. */
export interface Room {
  readonly width: number;
  readonly height?: number | undefined;
  /** Sizes of the whole box that the box around it has settled. */
  readonly fixedWidth?: number | undefined;
  readonly fixedHeight?: number | undefined;
  /** Takes no more width than its content. */
  readonly shrinks?: boolean;
  /** Keeps the margins of what it holds within itself. */
  readonly isApart?: boolean;
}

export interface Sides {
  readonly padding: BoxValues;
  readonly border: BoxValues;
}

const sideNames = ['top', 'right', 'bottom', 'left'] as const;

/** How thick the line on a side is. */
export function borderWidth(css: StyleMap, side: (typeof sideNames)[number]): number {
  const own = css[`border-${side}-width`] ?? css[`border-${side}`];
  const said = own ?? css['border-width'] ?? css.border;
  const kind = own ?? css['border-style'] ?? css.border;
  if (said === undefined || /\bnone\b|^0$/.test(kind ?? '')) return 0;
  return Math.max(0, numericCss(/-?\d*\.?\d+(?:px|pt)?/.exec(said)?.[0]));
}

export const sidesOf = (css: StyleMap): Sides => ({
  padding: boxValuesPx(css, 'padding'),
  border: Object.fromEntries(sideNames.map(side => [side, borderWidth(css, side)])) as unknown as BoxValues,
});

/** A length, or a share of what is around; nothing where neither is said. */
export function lengthIn(value: string | undefined, whole: number | undefined): number | undefined {
  const text = value?.trim() ?? '';
  if (text === '' || /^(?:auto|none|normal|initial|fit-content|max-content|min-content)$/.test(text))
    return undefined;
  const calc = /^calc\((.*)\)$/.exec(text)?.[1];
  if (calc !== undefined) return sumIn(calc, whole);
  if (text.endsWith('%')) return whole === undefined ? undefined : (Number.parseFloat(text) / 100) * whole;
  const length = numericCss(text, Number.NaN);
  return Number.isNaN(length) ? undefined : length;
}

/** Sums and differences; a factor goes before or behind its length. */
function sumIn(text: string, whole: number | undefined): number | undefined {
  let sum = 0;
  for (const [, sign = '+', term] of text.matchAll(/(?:^|\s([+-])\s)\s*((?:(?!\s[+-]\s).)+)/g)) {
    const [length, ...factors] = term!.trim().split(/\s*([*/])\s*/);
    let value = lengthIn(length, whole);
    if (value === undefined) return undefined;
    for (let at = 0; at < factors.length; at += 2)
      value =
        factors[at] === '*' ? value * numericCss(factors[at + 1]) : value / numericCss(factors[at + 1], 1);
    sum += sign === '-' ? -value : value;
  }
  return sum;
}

export const isAbsolute = ({ css }: ComputedStyle): boolean =>
  /^(?:absolute|fixed)$/.test(css.position ?? '');

/** Whether absolute boxes within it count from its corner. */
export const isPositioned = ({ css }: ComputedStyle): boolean =>
  /^(?:absolute|fixed|relative|sticky)$/.test(css.position ?? '');
