// The styles of slicers: those that every workbook knows, in the colors of its theme, and those that it brings along.
import { rememberedPairs } from '#core/lists/remembered.ts';
import {
  attr,
  child,
  childElements,
  children,
  descendants,
  numberAttr,
  type XmlNode,
} from '#core/xml/node.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { applyColorTint, usualPalette } from '#xlsx/read/styles/colors.ts';
import { readDifferential } from '#xlsx/read/styles/differential-formats.ts';

/**
 * Only the ink is required: the preset header, for example, has neither fill nor border.
 */
interface PartLook {
  readonly fill?: string;
  readonly border?: string;
  readonly ink: string;
  readonly bold?: boolean;
}

/**
 * `ItemPart` is drawn from this list, so a name added here also needs an entry in `storedParts`
 * and in the result of `presetLook`, or the types no longer fit.
 */
const itemParts = ['selected', 'selectedEmpty', 'unselected', 'unselectedEmpty'] as const;
export type ItemPart = (typeof itemParts)[number];

export interface SlicerLook extends Readonly<Record<ItemPart, PartLook>> {
  readonly frame: PartLook;
  readonly header: PartLook;
}

const usualStyle = 'SlicerStyleLight1';

/** A name that stands for no style looks as the usual one. */
export function slicerLook(book: Workbook, name: string): SlicerLook {
  const styles = book.package.related(book.part, 'styles');
  const root = styles && book.package.has(styles) ? book.package.xml(styles) : undefined;
  const list = root && descendants(child(root, 'extLst'), 'slicerStyles')[0];
  // An empty name counts as none: the default of the workbook's own list comes next, then the
  // usual style.
  const wanted = name || attr(list, 'defaultSlicerStyle') || usualStyle;
  const own = list && children(list, 'slicerStyle').find(each => attr(each, 'name') === wanted);
  // A style of the workbook wins over a preset of the same name. A name found in neither goes to
  // `presetLook` as well, which has its own fallback.
  return root && own ? ownLook(own, wanted, book, root) : presetLook(book, wanted);
}

/** The names that every workbook knows, from light to dark. */
export const presetSlicerStyles: readonly string[] = ['Light', 'Dark'].flatMap(kind =>
  [1, 2, 3, 4, 5, 6].map(number => `SlicerStyle${kind}${number}`),
);

/** All that a style needs of a workbook. */
export interface Colored {
  readonly theme: { readonly colors: readonly string[] };
}

/** Each number stands for an accent of the theme. */
export function presetLook({ theme }: Colored, name: string): SlicerLook {
  // A name that doesn't match leaves both defaults in force: "SlicerStyleDark3" gives Dark and 3,
  // but "SlicerStyleLight7" gives Light and 1.
  const [, kind = 'Light', number = '1'] = /^SlicerStyle(Light|Dark)([1-6])$/.exec(name) ?? [];
  // Number 1 reads index 4 of the theme's colors and number 6 reads index 9; the fixed blue steps
  // in where the theme has no such entry.
  const accent = theme.colors[3 + Number(number)] ?? '#5B9BD5';
  const [pale, paler, dark] = [0.6, 0.8, -0.25].map(tint => applyColorTint(accent, tint));
  const frame = { fill: '#FFFFFF', border: applyColorTint(accent, 0.4), ink: '#000000' };
  const grey = { fill: '#FFFFFF', border: '#CCCCCC', ink: '#595959' };
  const empty = { ...grey, border: '#E0E0E0', ink: '#A6A6A6' };
  // Dark and Light differ only in the selected and unselected items with data; the other four
  // looks are shared.
  const selected =
    kind === 'Dark'
      ? { fill: accent, border: dark, ink: '#FFFFFF' }
      : { fill: pale, border: applyColorTint(accent, 0.4), ink: '#000000' };
  return {
    frame,
    header: { ink: '#000000', bold: true },
    selected,
    selectedEmpty: { fill: paler, border: pale, ink: '#808080' },
    unselected: kind === 'Dark' ? { ...grey, fill: '#F2F2F2' } : grey,
    unselectedEmpty: empty,
  };
}

const storedParts: Readonly<Record<ItemPart, string>> = {
  selected: 'selectedItemWithData',
  selectedEmpty: 'selectedItemWithNoData',
  unselected: 'unselectedItemWithData',
  unselectedEmpty: 'unselectedItemWithNoData',
};

/** Frame and header stand in a table's style of the same name, items in one of their own. */
const ownLook = rememberedPairs((own: XmlNode, name: string, book: Workbook, root: XmlNode): SlicerLook => {
  // Parts that the style leaves out keep these looks, whatever its name.
  const usual = presetLook(book, usualStyle);
  const colors = { theme: book.theme, palette: usualPalette };
  // Slicer elements count into the formats inside `extLst`, table elements into those directly
  // below the root. Swapping the two lists would fetch unrelated formats.
  const ownFormats = childElements(descendants(child(root, 'extLst'), 'dxfs')[0]);
  const formats = childElements(child(root, 'dxfs'));
  const table = children(child(root, 'tableStyles'), 'tableStyle').find(each => attr(each, 'name') === name);
  const partLook = (dxf: XmlNode | undefined, base: PartLook): PartLook => {
    if (!dxf) return base;
    const { font, fill, borders } = readDifferential(dxf, colors);
    // A look has one border color, so the first side that is defined speaks for the whole border.
    const line = Object.values(borders ?? {}).find(each => each !== undefined);
    // Only what the format sets replaces the base. Bold is compared with undefined because a
    // stored false must still override the bold of the usual header.
    return {
      ...base,
      ...(fill?.kind === 'solid' && { fill: fill.color }),
      ...(line?.color && { border: line.color }),
      ...(font?.color && { ink: font.color }),
      ...(font?.bold !== undefined && { bold: font.bold }),
    };
  };
  const element = (parent: XmlNode | undefined, type: string, from: readonly XmlNode[]) => {
    const found = descendants(parent, parent === own ? 'slicerStyleElement' : 'tableStyleElement').find(
      each => attr(each, 'type') === type,
    );
    // A missing `dxfId` becomes -1, where an array holds nothing, so the part keeps its base.
    return found && from[numberAttr(found, 'dxfId', -1)];
  };
  const items = itemParts.map(part => [
    part,
    partLook(element(own, storedParts[part], ownFormats), usual[part]),
  ]);
  return {
    frame: partLook(element(table, 'wholeTable', formats), usual.frame),
    header: partLook(element(table, 'headerRow', formats), usual.header),
    ...(Object.fromEntries(items) as Readonly<Record<ItemPart, PartLook>>),
  };
});
