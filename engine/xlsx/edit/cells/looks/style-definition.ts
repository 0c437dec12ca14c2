// What a named style of the stylesheet says of its cells, as a change of their format: colors and fonts go on following
// the theme.
import { attr, booleanAttr, child, childElements, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { CellStyleLink, ColorChoice, StylePatch } from '#xlsx/model/style.ts';
import { type ColorSource, readColor } from '#xlsx/read/styles/colors.ts';
import type { NamedStyle } from '#xlsx/read/styles/named-styles.ts';
import { stylePatchOf } from './style-patch.ts';

/**
 * A style that says anything of font, fill or borders sets all three. Of number format, alignment and protection only
 * what it includes is named.
 */
export function definedPatch({ name, builtinId, style, stored }: NamedStyle): StylePatch {
  const plain = stylePatchOf(style);
  const includes = partsOf(stored.format);
  const { horizontal, vertical, wrap, shrinkToFit, indent, textRotation, readingOrder, justifyLastLine } =
    plain;
  return {
    cellStyle: { name, ...(builtinId !== undefined && { builtinId }), defines: includes },
    ...((includes.font || includes.fill || includes.border) && themedLook(plain, stored)),
    ...(includes.numberFormat && {
      numberFormat: plain.numberFormat,
      ...(plain.numberFormatBuiltin !== undefined && { numberFormatBuiltin: plain.numberFormatBuiltin }),
    }),
    ...(includes.alignment && {
      horizontal,
      vertical,
      wrap,
      shrinkToFit,
      indent,
      textRotation,
      readingOrder,
      justifyLastLine,
    }),
    ...(includes.protection && { protection: plain.protection }),
  };
}

/** Font, fill and borders as they are stored. */
function themedLook(
  { font: ownFont, fill: _, pattern, gradient, borders = {} }: StylePatch,
  { font, fill, border, colors }: NamedStyle['stored'],
): StylePatch {
  const color = (node: XmlNode | undefined) => choiceOf(node, colors);
  const scheme = attr(child(font, 'scheme'), 'val');
  const solid = child(fill, 'patternFill');
  const painted = pattern ? { pattern } : gradient ? { gradient } : { fill: null };
  return {
    font: {
      ...ownFont,
      color: color(child(font, 'color')),
      ...((scheme === 'major' || scheme === 'minor') && { scheme }),
    },
    ...(attr(solid, 'patternType') === 'solid' ? { fill: color(child(solid, 'fgColor')) } : painted),
    borders: themedBorders(borders, border, color),
  };
}

function themedBorders(
  borders: NonNullable<StylePatch['borders']>,
  node: XmlNode | undefined,
  color: (node: XmlNode | undefined) => ColorChoice,
): StylePatch['borders'] {
  const sides = childElements(node).flatMap(side => {
    const name = { start: 'left', end: 'right' }[side.name] ?? side.name;
    const own = borders[name as 'left'];
    return own ? [[name, { line: own.line, color: color(child(side, 'color')) }]] : [];
  });
  return { ...borders, ...Object.fromEntries(sides) };
}

/** A style includes all that it doesn't leave out. */
function partsOf(format: XmlNode): Required<CellStyleLink['defines']> {
  const has = (name: string) => booleanAttr(format, `apply${name}`) ?? true;
  return {
    numberFormat: has('NumberFormat'),
    font: has('Font'),
    fill: has('Fill'),
    border: has('Border'),
    alignment: has('Alignment'),
    protection: has('Protection'),
  };
}

function choiceOf(node: XmlNode | undefined, colors: ColorSource): ColorChoice {
  const theme = numberAttr(node, 'theme');
  if (theme === undefined || colors.theme.colors[theme] === undefined)
    return readColor(node, colors) ?? 'automatic';
  const tint = numberAttr(node, 'tint', 0);
  return { theme, ...(tint !== 0 && { tint }) };
}
