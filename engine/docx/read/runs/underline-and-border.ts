// Underlines and borders of runs.
import { attr, attrIfAny, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { TextBorder } from '#docx/model/run.ts';
import { hexColor } from '#docx/read/markup.ts';
import type { WordTheme } from '#docx/read/styles/theme.ts';
import { wordThemeColor } from './theme-colors.ts';

const underlineStyles: ReadonlySet<string> = new Set([
  'single',
  'words',
  'double',
  'thick',
  'dotted',
  'dottedHeavy',
  'dash',
  'dashedHeavy',
  'dashLong',
  'dashLongHeavy',
  'dotDash',
  'dashDotHeavy',
  'dotDotDash',
  'dashDotDotHeavy',
  'wave',
  'wavyHeavy',
  'wavyDouble',
]);

export interface Underline {
  readonly underline: boolean;
  readonly underlineStyle: string | undefined;
  /** The text's own color when absent. */
  readonly underlineColor: string | undefined;
}

const isAuto = (value: string) => value.toLowerCase() === 'auto';

/** All three fields, so that they replace an inherited underline together. */
export function runUnderline(element: XmlNode, theme: WordTheme): Underline {
  const style = attr(element, 'val');
  if (style === 'none') return { underline: false, underlineStyle: undefined, underlineColor: undefined };
  const color = attrIfAny(element, 'color');
  return {
    underline: true,
    underlineStyle: underlineStyles.has(style) ? style : undefined,
    // The stored color is the one that Word resolved, so it goes before the theme's.
    underlineColor: color && !isAuto(color) ? hexColor(color, '#000000') : wordThemeColor(element, theme),
  };
}

export function runBorder(element: XmlNode | undefined): TextBorder | undefined {
  const style = attr(element, 'val', 'nil');
  if (style === 'nil' || style === 'none') return undefined;
  const color = attr(element, 'color', 'auto');
  return {
    color: isAuto(color) ? '#000000' : hexColor(color, '#000000'),
    width: numberAttr(element, 'sz', 4) / 8,
    style,
    space: numberAttr(element, 'space', 0),
  };
}
