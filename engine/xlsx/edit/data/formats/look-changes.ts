// Changes of a cell's whole look as formats of the stylesheet that name only what they change, there and back.
import { namesInOrder } from '#core/lossless/child-order.ts';
import { elementMaker } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { attr, attrIfAny, booleanAttr, child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { stylePatchOf } from '#xlsx/edit/cells/looks/style-patch.ts';
import type { CellStyle, ColorChoice, StylePatch } from '#xlsx/model/style.ts';
import { alignmentAttributes, colorElement, paintElement } from '#xlsx/package/look-markup.ts';
import { numberFormatId } from '#xlsx/package/number-format-id.ts';
import type { ColorSource } from '#xlsx/read/styles/colors.ts';
import { readDifferential } from '#xlsx/read/styles/differential-formats.ts';

/** What makes the one look of the other; nothing where they are alike. Arrows, apostrophes and boxes aren't looks. */
export function patchBetween(from: CellStyle, to: CellStyle): StylePatch | undefined {
  // Both sides go through `comparable`, so what it leaves out can't count as a difference.
  const [before, after] = [comparable(from), comparable(to)];
  // Font and borders are taken out to be compared entry by entry, and the three kinds of paint to
  // be decided on together.
  const { font, borders, fill, pattern, gradient, ...rest } = after;
  // The built-in id is dropped: a patch from here names a number format by its code alone, and a
  // difference in the id only is none.
  const { numberFormat, numberFormatBuiltin, ...plain } = changed(before, rest) ?? {};
  const ofFont = changed(before.font ?? {}, font ?? {});
  const ofBorders = changed(before.borders ?? {}, borders ?? {});
  // Paint is compared as a whole, in the styles themselves. If anything in it differs, the new
  // paint is given completely, as half a pattern would make no sense without the rest.
  const painted = JSON.stringify(from.fill) !== JSON.stringify(to.fill);
  const patch: StylePatch = {
    ...plain,
    ...(numberFormat !== undefined && { numberFormat }),
    ...(ofFont && { font: ofFont }),
    ...(ofBorders && { borders: ofBorders }),
    ...(painted && {
      ...(fill !== undefined && { fill }),
      ...(pattern && { pattern }),
      ...(gradient && { gradient }),
    }),
  };
  // Callers get `undefined` instead of an empty patch when the looks are alike.
  return Object.keys(patch).length > 0 ? patch : undefined;
}

function comparable(style: CellStyle): StylePatch {
  const { quotePrefix, checkbox, font, ...look } = stylePatchOf(style);
  // The theme's font is told by its name.
  const { scheme, ...letters } = font!;
  return { ...look, font: letters };
}

/** The entries of `after` that `before` has not. */
function changed<T extends object>(before: T, after: T): Partial<T> | undefined {
  // Only names in `after` are gone through, so something taken away shows only if `after` says so
  // with a value such as `null`. From `{ bold: true }` to `{ bold: false }` gives `{ bold: false
  // }`, but to `{}` gives nothing. Values are compared as JSON, where the order of keys matters.
  const entries = Object.entries(after).filter(
    ([name, value]) => JSON.stringify(value) !== JSON.stringify(before[name as keyof T]),
  );
  return entries.length > 0 ? (Object.fromEntries(entries) as Partial<T>) : undefined;
}

/** The stored format that makes this change. */
export function changeElement(root: LosslessNode, patch: StylePatch): LosslessNode {
  const made = elementMaker(root);
  const color = (name: string, choice: ColorChoice) => colorElement(made, name, choice);
  const { font, fill, pattern, gradient, borders, protection, numberFormat } = patch;
  // Three cases: `undefined` makes no element and leaves the cell's own, `true` makes one without
  // `val`, which means on, and `false` writes 0.
  const flag = (name: string, on: boolean | undefined) =>
    on === undefined ? undefined : made(name, { val: on ? undefined : 0 });
  // `null` is a change, too: it is written as the word for none, so that an underline is taken
  // away and not just left unnamed.
  const value = (name: string, given: string | number | null | undefined, none: string) =>
    given === undefined ? undefined : made(name, { val: given ?? none });
  const fontParts = font && [
    flag('b', font.bold),
    flag('i', font.italic),
    flag('strike', font.strike),
    value('u', font.underline, 'none'),
    value('vertAlign', font.verticalAlign, 'baseline'),
    value('sz', font.size, ''),
    font.color === undefined ? undefined : color('color', font.color),
    value('name', font.family, ''),
  ];
  // Used when `paintElement` gives nothing. A solid fill of a differential format has its color in
  // `bgColor`, unlike that of a cell. `null` and `'automatic'` both become the pattern "none",
  // which `fillChange` reads back as `null`.
  const plain = () => {
    if (fill && fill !== 'automatic')
      return made('patternFill', { patternType: 'solid' }, [color('bgColor', fill)]);
    const none = [made('fgColor', { indexed: 64 }), made('bgColor', { indexed: 65 })];
    return made('patternFill', { patternType: 'none' }, none);
  };
  // A side that isn't named is skipped, while `null` makes an empty element, which `readChange`
  // takes for a line removed.
  const sides = namesInOrder('border').flatMap(name => {
    const line = borders?.[name as 'left'];
    if (line === undefined) return [];
    return [line ? made(name, { style: line.line }, [line.color && color('color', line.color)]) : made(name)];
  });
  const alignment = alignmentAttributes(patch);
  const guard = protection && {
    locked: protection.locked === undefined ? undefined : Number(protection.locked),
    hidden: protection.hidden === undefined ? undefined : Number(protection.hidden),
  };
  // The format's schema fixes this order of children: font, number format, fill, alignment,
  // border, protection.
  return made('dxf', {}, [
    fontParts && made('font', {}, fontParts),
    numberFormat === undefined
      ? undefined
      : made('numFmt', { numFmtId: numberFormatId(root, numberFormat), formatCode: numberFormat }),
    fill !== undefined || pattern || gradient
      ? made('fill', {}, [paintElement(made, patch) ?? plain()])
      : undefined,
    alignment && made('alignment', alignment),
    sides.length > 0 ? made('border', {}, sides) : undefined,
    guard && made('protection', guard),
  ]);
}

/**
 * Stored orders count from 1, so 1 is `leftToRight` and 2 `rightToLeft`; 0 finds no entry and
 * becomes `null`.
 */
const readingOrders = ['leftToRight', 'rightToLeft'] as const;

/** The change that a stored format makes. */
export function readChange(node: XmlNode, colors: ColorSource): StylePatch {
  // Family, size and raised letters are read from the markup below, as are the cases where an
  // element is there only to take something away.
  const { font, fill, borders, numberFormat } = readDifferential(node, colors);
  const stored = child(node, 'font');
  const family = attr(child(stored, 'name'), 'val') || undefined;
  const size = numberAttr(child(stored, 'sz'), 'val');
  const raised = attrIfAny(child(stored, 'vertAlign'), 'val');
  // A color element that yields no color stands for the automatic one; without the element the
  // color stays as it is.
  const isPlain = child(stored, 'color') !== undefined && font?.color === undefined;
  const letters: StylePatch['font'] = {
    ...font,
    ...(font?.underline === false && { underline: null }),
    ...(isPlain && { color: 'automatic' }),
    ...(family && { family }),
    ...(size && { size }),
    ...(raised && { verticalAlign: raised === 'superscript' || raised === 'subscript' ? raised : null }),
  } as StylePatch['font'];
  const lines = child(node, 'border');
  // An element without a line gives `null`, a missing element no entry at all. The two must stay
  // apart, or a rule would clear borders it never mentions.
  const sides = (['left', 'right', 'top', 'bottom', 'diagonal'] as const).flatMap(side => {
    if (!child(lines, side)) return [];
    const line = borders?.[side];
    return [[side, line ? { line: line.line, ...(line.color && { color: line.color }) } : null] as const];
  });
  return {
    ...(Object.keys(letters!).length > 0 && { font: letters }),
    ...fillChange(child(node, 'fill'), fill),
    ...(sides.length > 0 && { borders: Object.fromEntries(sides) }),
    ...(numberFormat && { numberFormat }),
    ...alignmentChange(child(node, 'alignment')),
    ...protectionChange(child(node, 'protection')),
  };
}

function fillChange(
  node: XmlNode | undefined,
  fill: ReturnType<typeof readDifferential>['fill'],
): Pick<StylePatch, 'fill' | 'pattern'> {
  if (fill?.kind === 'solid') return { fill: fill.color };
  if (fill?.kind === 'pattern') {
    const { pattern, foreground, background } = fill;
    return { pattern: { pattern, ...(foreground && { foreground }), ...(background && { background }) } };
  }
  // "none" written out takes the fill away; anything else left here changes nothing.
  return attr(child(node, 'patternFill'), 'patternType') === 'none' ? { fill: null } : {};
}

function alignmentChange(node: XmlNode | undefined): StylePatch {
  if (!node) return {};
  const turn = numberAttr(node, 'textRotation');
  const order = numberAttr(node, 'readingOrder');
  // The names on the left follow the order of the list on the right.
  const [wrap, shrinkToFit, justifyLastLine] = ['wrapText', 'shrinkToFit', 'justifyLastLine'].map(name =>
    booleanAttr(node, name),
  );
  const [horizontal, vertical] = [attrIfAny(node, 'horizontal'), attrIfAny(node, 'vertical')];
  const indent = numberAttr(node, 'indent');
  // Turns above 90 are stored for text that runs downwards: 120 becomes -30, while 45 stays 45 and
  // 255 means stacked letters. Indent and turn are tested against `undefined`, as 0 is a change as
  // well.
  return {
    ...(horizontal && { horizontal: horizontal as CellStyle['horizontal'] }),
    ...(vertical && { vertical: vertical as CellStyle['vertical'] }),
    ...(indent !== undefined && { indent }),
    ...(turn !== undefined && { textRotation: turn === 255 ? 'stacked' : turn > 90 ? 90 - turn : turn }),
    ...(wrap !== undefined && { wrap }),
    ...(shrinkToFit !== undefined && { shrinkToFit }),
    ...(justifyLastLine !== undefined && { justifyLastLine }),
    ...(order !== undefined && { readingOrder: readingOrders[order - 1] ?? null }),
  };
}

function protectionChange(node: XmlNode | undefined): Pick<StylePatch, 'protection'> {
  const [locked, hidden] = [booleanAttr(node, 'locked'), booleanAttr(node, 'hidden')];
  // Either flag can be given alone, and the other then stays out of the patch.
  if (locked === undefined && hidden === undefined) return {};
  return { protection: { ...(locked !== undefined && { locked }), ...(hidden !== undefined && { hidden }) } };
}
