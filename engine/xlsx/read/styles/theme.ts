// Reads the colors and fonts of a workbook's theme.

import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, attrIfAny, child, childElements, type XmlNode } from '#core/xml/node.ts';
import { readThemeFamily } from '#drawing/theme/theme-family.ts';
import type { Theme } from '#xlsx/model/theme.ts';

/** What a workbook without a theme part follows. */
const usualTheme: Theme = {
  colors: [
    '#FFFFFF',
    '#000000',
    '#E7E6E6',
    '#44546A',
    '#4472C4',
    '#ED7D31',
    '#A5A5A5',
    '#FFC000',
    '#5B9BD5',
    '#70AD47',
    '#0563C1',
    '#954F72',
  ],
  majorFont: 'Calibri Light',
  minorFont: 'Calibri',
};

/**
 * Light comes before dark in each pair, and a color's place here is its index in `colors`.
 * `usualTheme.colors` has to keep the same order, because gaps are filled from it by index.
 */
const slots = ['lt1', 'dk1', 'lt2', 'dk2', 'accent1', 'accent2', 'accent3', 'accent4', 'accent5', 'accent6'];

/**
 * Gaps are filled one by one: a theme that lacks a single color or font keeps the rest of its own.
 */
export function readWorkbookTheme(source: OfficePackage, workbookPart: string): Theme {
  const part = source.related(workbookPart, 'theme');
  if (!part || !source.has(part)) return usualTheme;
  const elements = child(source.xml(part), 'themeElements');
  const family = readThemeFamily(source.xml(part));
  const scheme = child(elements, 'clrScheme');
  const fonts = child(elements, 'fontScheme');
  return {
    colors: [...slots, 'hlink', 'folHlink'].map(
      (slot, index) => schemeColor(child(scheme, slot)) ?? usualTheme.colors[index],
    ),
    majorFont: latinFont(child(fonts, 'majorFont')) || usualTheme.majorFont,
    minorFont: latinFont(child(fonts, 'minorFont')) || usualTheme.minorFont,
    colorSchemeName: attr(scheme, 'name'),
    ...(family && { family }),
  };
}

function schemeColor(slot: XmlNode | undefined): string | undefined {
  const color = childElements(slot)[0];
  // A system color has a name such as `windowText` in `val` and its RGB value in `lastClr`, which
  // is therefore asked first. Whatever isn't six hex digits gives undefined, and the caller takes
  // the usual color.
  const hex = attrIfAny(color, 'lastClr') ?? attr(color, 'val');
  return /^[0-9a-f]{6}$/i.test(hex) ? `#${hex.toUpperCase()}` : undefined;
}

/**
 * Empty where there is no typeface, which the caller's `||` relies on.
 */
function latinFont(font: XmlNode | undefined): string {
  return attr(child(font, 'latin'), 'typeface');
}
