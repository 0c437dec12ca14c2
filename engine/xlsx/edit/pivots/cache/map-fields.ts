// The fields of a cache come in another order, or come and go: everything that names them by their number follows.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, keepChildren } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { settleList } from '#xlsx/markup/settle-list.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { withoutFields } from '#xlsx/pivots/layout/calculated-fields.ts';
import { valuesReference } from '#xlsx/pivots/model/definition.ts';
import { allReports } from '#xlsx/pivots/reports.ts';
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
    const list = first(root, 'cacheFields')!;
    const fields = elements(list, 'cacheField');
    const next = order.map(
      (before, now) =>
        fields[before] ??
        create(sameNamespace(root, 'cacheField'), { name: escapedText(names[now] ?? ''), numFmtId: 0 }, [
          create(sameNamespace(root, 'sharedItems')),
        ]),
    );
    for (const field of next) {
      const group = first(field, 'fieldGroup');
      for (const name of ['base', 'par']) {
        const before = attribute(group, name);
        if (before !== undefined) setAttribute(group!, name, places.get(Number(before)) ?? 0);
      }
    }
    const gone = fields.flatMap((each, at) =>
      places.has(at) ? [] : [decodeXstring(attribute(each, 'name') ?? '')],
    );
    for (const each of gone.length > 0 ? next : []) {
      const formula = attribute(each, 'formula');
      if (formula !== undefined)
        setAttribute(each, 'formula', escapedText(withoutFields(decodeXstring(formula), gone)));
    }
    list.children = next;
    setAttribute(list, 'count', next.length);
    const calculated = first(root, 'calculatedItems');
    if (calculated) mapAreas(calculated, places);
    return true;
  });
  for (const { part, cache: own } of allReports(editor.book)) {
    if (own === cache) editPart(editor, part, root => mapReport(root, order, places));
  }
}

function mapReport(
  root: LosslessNode,
  order: readonly number[],
  places: ReadonlyMap<number, number>,
): boolean {
  const list = first(root, 'pivotFields')!;
  const fields = elements(list, 'pivotField');
  const next = order.map(
    before => fields[before] ?? create(sameNamespace(root, 'pivotField'), { showAll: 0 }),
  );
  list.children = next;
  setAttribute(list, 'count', next.length);
  for (const [name, attributeName] of [
    ['rowFields', 'x'],
    ['colFields', 'x'],
    ['pageFields', 'fld'],
    ['dataFields', 'fld'],
    ['filters', 'fld'],
  ] as const) {
    const entries = first(root, name);
    if (!entries) continue;
    keepChildren(entries, each => {
      const before = Number(attribute(each, attributeName) ?? 0);
      if (before < 0) return true;
      const now = places.get(before);
      if (now !== undefined) setAttribute(each, attributeName, now);
      return now !== undefined;
    });
    settleList(root, name);
  }
  mapAreas(root, places);
  return true;
}

const naming = ['pivotArea', 'reference', 'calculatedItem'];

function mapAreas(element: LosslessNode, places: ReadonlyMap<number, number>): void {
  for (const child of elements(element)) {
    const name = localName(child);
    const field = attribute(child, 'field');
    if (naming.includes(name) && field !== undefined && field !== String(valuesReference)) {
      const now = places.get(Number(field));
      if (now !== undefined) setAttribute(child, 'field', now);
    }
    mapAreas(child, places);
  }
}
