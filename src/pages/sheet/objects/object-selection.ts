// The pictures, shapes and charts of the sheet in front, and which of them are selected.

import type { TextStretch } from '#shapes/text/type-text.ts';
import { pointsPerPixel } from '#types/units.ts';
import { controlObjects } from '#xlsx/drawings/controls/control-objects.ts';
import { embeddedObjects } from '#xlsx/drawings/controls/embedded-objects.ts';
import { noteObjects } from '#xlsx/drawings/note-objects.ts';
import { objectList, type SheetObject } from '#xlsx/drawings/object-list.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { showsObjects } from '#xlsx/read/shown-objects.ts';

export class ObjectSelection {
  /** What is selected was just put in. */
  isNew = false;
  /** Somebody writes in the selected shape, and has selected this of its text. */
  writing: TextStretch | undefined;
  #selected: { readonly sheet: number; readonly ids: ReadonlySet<string> } | undefined;
  #known: { readonly inputs: readonly unknown[]; readonly list: readonly SheetObject[] } | undefined;

  /** Back to front, with boxes in points; `geometry` is that of a screen at 100 %. */
  list(book: Workbook, sheet: Sheet, geometry: SheetGeometry): readonly SheetObject[] {
    const inputs = [book.package, book.package.edition, sheet.id, geometry];
    const known = this.#known;
    if (known && inputs.every((input, at) => input === known.inputs[at])) return known.list;
    const places = { geometry, pointsPerUnit: pointsPerPixel };
    const shown = showsObjects(book)
      ? [
          ...objectList(book, sheet, places),
          ...embeddedObjects(book, sheet, places),
          ...controlObjects(book, sheet, places),
        ]
      : [];
    const list = [...shown, ...noteObjects(book, sheet, places)];
    this.#known = { inputs, list };
    return list;
  }

  /** The selected ones that are still there, single members of groups among them. */
  selected(book: Workbook, sheet: Sheet, geometry: SheetGeometry): readonly SheetObject[] {
    const chosen = this.#selected;
    if (!chosen || chosen.sheet !== sheet.id) return [];
    return withMembers(this.list(book, sheet, geometry)).filter(each => chosen.ids.has(each.id));
  }

  select({ id }: Sheet, ids: readonly string[]): void {
    this.isNew = false;
    this.writing = undefined;
    this.#selected = ids.length > 0 ? { sheet: id, ids: new Set(ids) } : undefined;
  }

  clear(): void {
    this.isNew = false;
    this.writing = undefined;
    this.#selected = undefined;
  }
}

/** Each group, then what it holds. */
export const withMembers = (objects: readonly SheetObject[]): readonly SheetObject[] =>
  objects.flatMap(object => (object.members ? [object, ...object.members] : [object]));
