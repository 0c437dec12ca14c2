// Reads the color that stands inside an element of a file.
import { attr, attrIfAny, childElements, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { ColorText } from '#drawing/model/paint.ts';
import { encodedOf, parseHex, rgbOf, unit } from './color-spaces.ts';
import { cssColor, themeSlot, withTransforms } from './color-text.ts';
import { presetColor } from './preset-colors.ts';
import { type ColorTransform, isColorTransform } from './transforms.ts';

/** What the names of a color stand for where it is read. */
export interface ColorContext {
  /** From `bg1`, `tx1` … to the theme's slots, as the slide or its master maps them. */
  readonly colorMap?: Readonly<Record<string, string>>;
  /** The color that `phClr` stands for inside the theme's styles. */
  readonly placeholderColor?: ColorText;
}

const colorNames = new Set(['srgbClr', 'schemeClr', 'sysClr', 'prstClr', 'scrgbClr', 'hslClr']);

/** The color element below an element such as `solidFill`, or the element itself when it is one. */
function colorElementOf(parent: XmlNode | undefined): XmlNode | undefined {
  if (parent === undefined) return undefined;
  return colorNames.has(parent.name) ? parent : parent.children.find(each => colorNames.has(each.name));
}

/** The color below an element; nothing when there is none or it can't be told. */
export function readColor(parent: XmlNode | undefined, context: ColorContext = {}): ColorText | undefined {
  const element = colorElementOf(parent);
  const base = element && readBase(element, context);
  return base === undefined ? undefined : withTransforms(base, transformsOf(element!));
}

/** The slot by which the file names the color below an element, such as `tx1`; nothing for other colors. */
export function readSchemeName(parent: XmlNode | undefined): string | undefined {
  const element = colorElementOf(parent);
  return element?.name === 'schemeClr' ? attrIfAny(element, 'val') : undefined;
}

function transformsOf(element: XmlNode): ColorTransform[] {
  return childElements(element)
    .filter(each => isColorTransform(each.name))
    .map(each => {
      const value = percentage(each);
      return value === undefined ? { name: each.name } : { name: each.name, value };
    });
}

/** Newer files may write percentages with their sign; everything else counts in thousandths of one. */
function percentage(element: XmlNode): number | undefined {
  const text = attrIfAny(element, 'val');
  if (text?.endsWith('%')) return Number.parseFloat(text) * 1000;
  return numberAttr(element, 'val');
}

function readBase(element: XmlNode, context: ColorContext): ColorText | undefined {
  const value = attr(element, 'val');
  switch (element.name) {
    case 'srgbClr':
      return parseHex(value) && `#${value.toLowerCase()}`;
    case 'sysClr': {
      const last = attr(element, 'lastClr');
      if (parseHex(last)) return `#${last.toLowerCase()}`;
      return value === 'window' || value === 'btnHighlight' ? '#ffffff' : '#000000';
    }
    case 'schemeClr':
      if (value === 'phClr') return context.placeholderColor;
      return value === '' ? undefined : `theme:${themeSlot(context.colorMap?.[value] ?? value)}`;
    case 'prstClr':
      return presetColor(value)?.toLowerCase();
    case 'scrgbClr': {
      const channel = (name: string) => encodedOf(unit(fraction(attr(element, name))));
      return cssColor({ rgb: [channel('r'), channel('g'), channel('b')], alpha: 1 });
    }
    default: {
      const hue = numberAttr(element, 'hue', 0) / 60_000;
      const rgb = rgbOf([hue, unit(fraction(attr(element, 'sat'))), unit(fraction(attr(element, 'lum')))]);
      return cssColor({ rgb, alpha: 1 });
    }
  }
}

function fraction(text: string): number {
  const number = Number.parseFloat(text);
  if (!Number.isFinite(number)) return 0;
  return text.endsWith('%') ? number / 100 : number / 100_000;
}
