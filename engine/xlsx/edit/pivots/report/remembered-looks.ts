// The looks that a report's definition remembers by fields and items: those of cells come back with them, however long
// these were closed, filtered out or away, and other programs find them there at their next refresh.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { contentKey } from '#core/lossless/content-key.ts';
import { create, elementMaker, keepChildren } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { attr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { mergePatch } from '#xlsx/edit/cells/looks/style-patch.ts';
import { addDifferential } from '#xlsx/edit/data/formats/differential-formats.ts';
import { changeElement, readChange } from '#xlsx/edit/data/formats/look-changes.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { Position } from '#xlsx/model/address.ts';
import type { StylePatch } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type AreaTest, areaTest, totalNames } from '#xlsx/pivots/data/areas.ts';
import { itemAt, type PivotLayout } from '#xlsx/pivots/data/layouts.ts';
import { valuesReference } from '#xlsx/pivots/model/definition.ts';
import { definitionOf } from '#xlsx/pivots/reports.ts';
import { usualPalette } from '#xlsx/read/styles/colors.ts';
import { entriesOf } from '#xlsx/read/styles/styles.ts';
import { type NamedArea, type NamedItem, nameAreas } from './name-areas.ts';

/**
 * An area that touches one row. Its index is its place in #areas, from which the keys of #joined
 * are made.
 */
interface RowArea {
  readonly index: number;
  readonly reaches: (column: number) => boolean;
  readonly patch: StylePatch;
}

/**
 * Tests cells against the areas stored in a definition. These are read once, when it is made, so a
 * changed definition needs a new one. An area is tested by row first and then by column; the areas
 * of the last row and the joined patches are kept between calls.
 */
export class RememberedLooks {
  /**
   * In the order of the definition, in which at() merges them.
   */
  readonly #areas: readonly { readonly test: AreaTest; readonly patch: StylePatch }[];
  readonly #joined = new Map<string, StylePatch>();
  /** What there is in the row that was asked about last. */
  #row: { readonly at: number; readonly areas: readonly RowArea[] } = { at: 0, areas: [] };

  /** Of a report as it is laid out in that version. */
  constructor(book: Workbook, layout: PivotLayout) {
    const formats = children(child(book.package.xml(layout.part), 'formats'), 'format');
    const changes = formats.length > 0 ? storedChanges(book) : () => undefined;
    // A format without an action counts as formatting. Those with another action, or whose area or
    // dxfId leads to nothing, are left out, so isEmpty speaks of usable ones alone.
    this.#areas = formats.flatMap(format => {
      const area = child(format, 'pivotArea');
      const test = attr(format, 'action', 'formatting') === 'formatting' && area && areaTest(layout, area);
      const patch = changes(numberAttr(format, 'dxfId', -1));
      return test && patch ? [{ test, patch }] : [];
    });
  }

  get isEmpty(): boolean {
    return this.#areas.length === 0;
  }

  /** The same record for all cells that lie in the same areas; nothing for one that lies in none. */
  at(row: number, column: number): StylePatch | undefined {
    // Ask for cells row by row: only the last row is kept, and each change of row runs the tests
    // of all areas again.
    if (this.#row.at !== row) {
      const areas = this.#areas.flatMap(({ test, patch }, index) => {
        const reaches = test(row);
        return reaches ? [{ index, reaches, patch }] : [];
      });
      this.#row = { at: row, areas };
    }
    const found = this.#row.areas.filter(({ reaches }) => reaches(column));
    if (found.length === 0) return undefined;
    // Areas 0 and 3 give the key '0,3'. Cells with the same key get the very same object, so
    // callers mustn't change it.
    const key = found.map(({ index }) => index).join();
    let patch = this.#joined.get(key);
    if (!patch) {
      patch = found.reduce<StylePatch>((joined, each) => mergePatch(joined, each.patch), {});
      this.#joined.set(key, patch);
    }
    return patch;
  }
}

/**
 * Looks up differential formats by dxfId. An index outside the list, such as the -1 for a missing
 * one, gives undefined, and so does each index in a book without styles.
 */
function storedChanges(book: Workbook): (index: number) => StylePatch | undefined {
  const source = book.package;
  const styles = source.related(book.part, 'styles');
  const entries: readonly XmlNode[] = styles ? entriesOf(child(source.xml(styles), 'dxfs'), 'dxf') : [];
  const colors = { theme: book.theme, palette: usualPalette };
  return index => entries[index] && readChange(entries[index], colors);
}

export interface ChangedLook extends Position {
  readonly patch: StylePatch;
}

/** Adds what cells of a layout have got. The definition may list its items anew since: `now` has its layout of now. */
export function rememberLooks(
  step: WorkbookStep,
  seen: { readonly book: Workbook; readonly layout: PivotLayout },
  looks: readonly ChangedLook[],
  now: PivotLayout = seen.layout,
): void {
  const { part } = seen.layout;
  // Cells with the same patch go together, so that one differential format serves them and their
  // areas can be joined. The key is a text: the same contents in another order of properties make
  // a group of their own.
  const alike = new Map<string, ChangedLook[]>();
  for (const look of looks) {
    const key = JSON.stringify(look.patch);
    const same = alike.get(key);
    if (same) same.push(look);
    else alike.set(key, [look]);
  }
  // The areas name places of seen.layout. For another layout these are looked up by name, and
  // areas that can't be found there fall away.
  const follow = now === seen.layout ? (area: NamedArea) => area : areaFollower(seen.layout, now);
  // Taken from seen.book, as the places in seen.layout belong to that version and not to what the
  // step has made of it since.
  const definition = definitionOf(seen.book, part);
  const added = [...alike.values()].flatMap(cells => {
    const areas = nameAreas(seen.layout, definition, cells).flatMap(area => follow(area) ?? []);
    const { patch } = cells[0]!;
    // The differential format is added only when an area is left to use it, so nothing unused gets
    // into the styles.
    return areas.length > 0
      ? [{ patch, areas, dxf: addDifferential(step, root => changeElement(root, patch)) }]
      : [];
  });
  if (added.length === 0) return;
  const changes = storedChanges(step.book);
  editPart(step, part, root => {
    const list = ensureChild(root, 'formats');
    for (const { patch, areas, dxf } of added) {
      const replaced = new Set(namesIn(patch));
      const entries = areas.map(area => areaElement(root, area));
      const texts = new Set(entries.map(contentKey));
      // A stored format goes when its area is the same and the new patch sets all that it did. One
      // for font.bold goes when font.bold and fill come; one for font.bold and font.italic stays,
      // as the italic would be lost. Without an area or a readable change it stays, too.
      keepChildren(list, format => {
        const area = first(format, 'pivotArea');
        if (!area || !texts.has(contentKey(area))) return true;
        const before = changes(Number(attribute(format, 'dxfId') ?? -1));
        return !before || namesIn(before).some(name => !replaced.has(name));
      });
      // Put behind those that stay: RememberedLooks merges in list order, so the new look is
      // joined after the older ones.
      for (const area of entries)
        list.children.push(create(sameNamespace(root, 'format'), { dxfId: dxf }, [area]));
    }
    // Counted last, after entries have gone and come.
    setAttribute(list, 'count', elements(list).length);
    return true;
  });
}

/** What a patch changes, such as "font.bold". */
const namesIn = (patch: StylePatch): readonly string[] =>
  Object.entries(patch).flatMap(([name, value]) => {
    // Named part by part, so that a new bold doesn't count as replacing a stored italic.
    if (name === 'font' || name === 'borders' || name === 'protection')
      return Object.keys(value as object).map(part => `${name}.${part}`);
    // Pattern and gradient share a name, so either one replaces the other.
    return name === 'pattern' || name === 'gradient' ? 'fill' : name;
  });

function areaElement(root: LosslessNode, { attributes, items }: NamedArea): LosslessNode {
  const made = elementMaker(root);
  // Taken before the sorting below, which may move it. This is the item that the area is about;
  // the others only lead to it and get selected 0.
  const last = items.at(-1);
  // Values come first, then fields by their numbers.
  const order = ({ field }: NamedItem) => (field === valuesReference ? -1 : field);
  const references = items
    .toSorted((one, other) => order(one) - order(other))
    .map(item => {
      const attrs = {
        field: item.field,
        count: item.places.length,
        selected: item === last ? undefined : 0,
        ...(item.total !== undefined && { [totalNames[item.total] ?? 'defaultSubtotal']: 1 }),
      };
      return made(
        'reference',
        attrs,
        item.places.map(v => made('x', { v })),
      );
    });
  const list = references.length > 0 ? [made('references', { count: references.length }, references)] : [];
  return made('pivotArea', { ...attributes, fieldPosition: 0 }, list);
}

/** Finds fields and items by their names in another layout of the report; an area goes with the last of its items. */
function areaFollower(before: PivotLayout, now: PivotLayout): (area: NamedArea) => NamedArea | undefined {
  const fieldName = ({ cacheFields }: PivotLayout, field: number) => attr(cacheFields[field], 'name');
  // Values are matched by these three attributes together. Where two values agree in all of them,
  // the first is found.
  const valueName = ({ valueFields }: PivotLayout, place: number) =>
    ['fld', 'subtotal', 'showDataAs'].map(name => attr(valueFields[place], name)).join();
  const itemName = (layout: PivotLayout, field: number, place: number) => {
    const { item } = itemAt(layout, field, place);
    return `${item?.name} ${attr(item, 'v')}`;
  };
  // Fields already looked up, by their number in the former layout.
  const known = new Map<number, { readonly field: number; readonly places: ReadonlyMap<string, number> }>();
  const lookUp = (field: number) => {
    let found = known.get(field);
    if (!found) {
      // Is -1 when the field is gone, and followed() then gives up the item.
      const at = now.cacheFields.findIndex((_, each) => fieldName(now, each) === fieldName(before, field));
      const count = children(child(now.fields[at], 'items'), 'item').length;
      const places = Array.from({ length: count }, (_, place) => [itemName(now, at, place), place] as const);
      // The last entry of a key wins in a Map, so the list is reversed to let the first win: with
      // names a, b, a at places 0, 1, 2, a leads to 0.
      known.set(field, (found = { field: at, places: new Map(places.toReversed()) }));
    }
    return found;
  };
  const followed = (item: NamedItem): NamedItem | undefined => {
    if (item.field === valuesReference) {
      // One value that is gone ends the whole item, while below, places of a field that are gone
      // just drop out as long as one is left.
      const places = item.places.map(place =>
        now.valueFields.findIndex((_, each) => valueName(now, each) === valueName(before, place)),
      );
      return places.includes(-1) ? undefined : { ...item, places };
    }
    const { field, places } = lookUp(item.field);
    const next = item.places.flatMap(place => places.get(itemName(before, item.field, place)) ?? []);
    return field < 0 || next.length === 0 ? undefined : { ...item, field, places: next };
  };
  return area => {
    const items = area.items.map(followed);
    // One item that can't be followed drops the area: without that item it would reach more cells
    // than it did.
    return items.includes(undefined) ? undefined : { ...area, items: items as readonly NamedItem[] };
  };
}
