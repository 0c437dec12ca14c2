// The fields of a cache come in another order, or come and go: everything that names them by their number follows.
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { withoutFields } from '#xlsx/pivots/layout/calculated-fields.ts';
import { valuesReference } from '#xlsx/pivots/model/definition.ts';
import { allReports } from '#xlsx/pivots/reports.ts';
import {
  elementChildren,
  keepChildren,
  localName,
  type RawElement,
  rawChild,
  rawChildren,
  rawElement,
  sameNamespace,
  setChildren,
  settleList,
} from '#xlsx/raw-xml/element.ts';
import { escapedText } from '#xlsx/raw-xml/xstring.ts';
import { decodeXstring } from '#xlsx/read/cells/shared-strings.ts';

/** `order` names for each new place the field that stood elsewhere, or -1 for a new one, whose name is among `names`. */
export function mapFields(
  editor: WorkbookEditor,
  cache: string,
  order: readonly number[],
  names: readonly string[],
): void {
  const places = new Map(order.flatMap((before, now) => (before < 0 ? [] : [[before, now] as const])));
  editPart(editor, cache, root => {
    const list = rawChild(root, 'cacheFields')!;
    const fields = rawChildren(list, 'cacheField');
    const next = order.map(
      (before, now) =>
        fields[before] ??
        rawElement(sameNamespace(root, 'cacheField'), { name: escapedText(names[now] ?? ''), numFmtId: 0 }, [
          rawElement(sameNamespace(root, 'sharedItems')),
        ]),
    );
    for (const field of next) {
      const group = rawChild(field, 'fieldGroup');
      for (const name of ['base', 'par']) {
        const before = group?.attrs.get(name);
        if (before !== undefined) group!.attrs.set(name, String(places.get(Number(before)) ?? 0));
      }
    }
    const gone = fields.flatMap(({ attrs }, at) =>
      places.has(at) ? [] : [decodeXstring(attrs.get('name') ?? '')],
    );
    for (const { attrs } of gone.length > 0 ? next : []) {
      const formula = attrs.get('formula');
      if (formula !== undefined)
        attrs.set('formula', escapedText(withoutFields(decodeXstring(formula), gone)));
    }
    setChildren(list, next);
    list.attrs.set('count', String(next.length));
    const calculated = rawChild(root, 'calculatedItems');
    if (calculated) mapAreas(calculated, places);
    return true;
  });
  for (const { part, cache: own } of allReports(editor.book)) {
    if (own === cache) editPart(editor, part, root => mapReport(root, order, places));
  }
}

function mapReport(root: RawElement, order: readonly number[], places: ReadonlyMap<number, number>): boolean {
  const list = rawChild(root, 'pivotFields')!;
  const fields = rawChildren(list, 'pivotField');
  const next = order.map(
    before => fields[before] ?? rawElement(sameNamespace(root, 'pivotField'), { showAll: 0 }),
  );
  setChildren(list, next);
  list.attrs.set('count', String(next.length));
  for (const [name, attribute] of [
    ['rowFields', 'x'],
    ['colFields', 'x'],
    ['pageFields', 'fld'],
    ['dataFields', 'fld'],
    ['filters', 'fld'],
  ] as const) {
    const entries = rawChild(root, name);
    if (!entries) continue;
    keepChildren(entries, ({ attrs }) => {
      const before = Number(attrs.get(attribute) ?? 0);
      if (before < 0) return true;
      const now = places.get(before);
      if (now !== undefined) attrs.set(attribute, String(now));
      return now !== undefined;
    });
    settleList(root, name);
  }
  mapAreas(root, places);
  return true;
}

const naming = ['pivotArea', 'reference', 'calculatedItem'];

function mapAreas(element: RawElement, places: ReadonlyMap<number, number>): void {
  for (const child of elementChildren(element)) {
    const name = localName(child.name);
    const field = child.attrs.get('field');
    if (naming.includes(name) && field !== undefined && field !== String(valuesReference)) {
      const now = places.get(Number(field));
      if (now !== undefined) child.attrs.set('field', String(now));
    }
    mapAreas(child, places);
  }
}
