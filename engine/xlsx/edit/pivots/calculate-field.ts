// New fields that are calculated from the sums of others, and filters that keep the largest items.
import { tr } from '#types/tr.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { tokenize } from '#xlsx/formula/language/tokenize.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { calculatedValue } from '#xlsx/pivots/layout/calculated-fields.ts';
import type { TopFilter } from '#xlsx/pivots/model/filters.ts';
import {
  elementChildren,
  ensureChild,
  keepChildren,
  rawChild,
  rawElement,
  sameNamespace,
  setRawChild,
} from '#xlsx/raw-xml/element.ts';
import { escapedText } from '#xlsx/raw-xml/xstring.ts';
import { arrangementOf, arrangeReport } from './arrange.ts';
import { fieldNamed } from './change-items.ts';
import { assertEditable } from './limits.ts';
import { allReports, cacheOf, definitionOf, evaluatorOf } from './reports.ts';
import { PivotTableError } from './source-columns.ts';
import { formerReport, pivotOrder, writeReport } from './write-report.ts';

/** Blanks before operators go, and those at the start move behind the first operand: so other programs write it. */
export function storedFieldFormula(formula: string): string {
  // Just one leading equals sign goes. Blanks that stood behind it remain and become `lead`.
  const text = formula.trim().replace(/^=/, '');
  const lead = /^ */.exec(text)![0];
  const tokens = tokenize(text.slice(lead.length));
  const operands = ['name', 'ref', 'number', 'string', 'boolean'];
  // If the formula has no operand, this is -1, no token matches it and the leading blanks are
  // lost.
  const first = tokens.findIndex(({ type }) => operands.includes(type));
  // For “=Sales * 2” the blank before the operator goes and the one behind it stays, giving
  // “Sales* 2”. For “= Sales - Cost” the leading blank moves behind Sales while the one before the
  // minus is dropped, giving “Sales - Cost”.
  return tokens
    .map(({ text: written }, at) => {
      const isDropped = written.trim() === '' && /^[-+*/^&=<>]/.test(tokens[at + 1]?.text ?? '');
      return (isDropped ? '' : written) + (at === first ? lead : '');
    })
    .join('');
}

/** The report shows the new field among its values. Call it within a step. */
export function addCalculatedField(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  name: string,
  formula: string,
): void {
  assertEditable(editor.book, part);
  const cachePart = editor.book.package.related(part, 'pivotCacheDefinition')!;
  const { fields } = cacheOf(editor.book, cachePart);
  // Checked against all fields of the cache, calculated ones included, and without regard to case,
  // because formulas and reports find fields by these names.
  if (name.trim() === '' || fields.some(each => each.name.toLowerCase() === name.toLowerCase())) {
    throw new PivotTableError(tr('PivotTable field name already exists.'));
  }
  const stored = storedFieldFormula(formula);
  const made = { name, formula: stored, items: [], numberFormat: 0, isStored: false, group: undefined };
  // A trial before anything is changed: the field is put behind the others and calculated with 1
  // standing in for each sum asked for. If nothing comes out, the formula is refused and the
  // workbook stays as it was.
  const tried = calculatedValue([...fields, made], fields.length, () => 1, evaluatorOf(editor.book));
  if (tried === undefined) {
    throw new PivotTableError(
      tr('The formula can use the names of this PivotTable’s fields, numbers and functions.'),
    );
  }
  // Taken while cache and report still have the same fields. The new value is added to this
  // arrangement at the end.
  const arrangement = arrangementOf(definitionOf(editor.book, part), cacheOf(editor.book, cachePart));
  // The field goes to the end of the list, so the numbers by which reports refer to existing
  // fields stay valid. It is marked as not coming from the source and has no items.
  editPart(editor, cachePart, root => {
    const list = rawChild(root, 'cacheFields')!;
    const attributes = { name: escapedText(name), numFmtId: 0, formula: stored, databaseField: 0 };
    list.children.push(rawElement(sameNamespace(root, 'cacheField'), attributes));
    list.attrs.set('count', String(elementChildren(list).length));
    return true;
  });
  // A report's fields match those of the cache by position, so each report on this cache needs an
  // entry, even if it doesn't show the field. The attributes keep it from being dragged to rows,
  // columns or page filters.
  for (const each of allReports(editor.book).filter(({ cache }) => cache === cachePart)) {
    editPart(editor, each.part, root => {
      const list = rawChild(root, 'pivotFields')!;
      const attributes = { dragToRow: 0, dragToCol: 0, dragToPage: 0, showAll: 0, defaultSubtotal: 0 };
      list.children.push(rawElement(sameNamespace(root, 'pivotField'), attributes));
      list.attrs.set('count', String(elementChildren(list).length));
      return true;
    });
  }
  // Other reports on the cache merely know the field; this one also shows it.
  arrangeReport(editor, ref, part, { ...arrangement, values: [...arrangement.values, { field: name }] });
}

/** Only the largest or smallest items of a field stay; without a filter, all of them. Call it within a step. */
export function filterTop(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  name: string,
  filter: (Omit<TopFilter, 'field' | 'value'> & { readonly by: string }) | undefined,
): void {
  assertEditable(editor.book, part);
  const at = fieldNamed(editor, part, name);
  const { values } = definitionOf(editor.book, part);
  // Without a filter this is -1 as well, which is why the check below asks for the filter first.
  const value = values.findIndex(each => each.name.toLowerCase() === filter?.by.toLowerCase());
  if (filter && value < 0)
    throw new PivotTableError(tr('The PivotTable has no field “{name}”.', { name: filter.by }));
  // Has to be taken before the edit, since writeReport needs to know the report as it was.
  const before = formerReport(editor.book, editor.sheet(ref), part);
  editPart(editor, part, root => {
    const made = (local: string, attrs = {}, children: Parameters<typeof rawElement>[2] = []) =>
      rawElement(sameNamespace(root, local), attrs, children);
    const list = ensureChild(root, 'filters', pivotOrder);
    // Whatever filter the field had goes first, so setting one replaces it and passing none
    // removes it. Filters of other fields stay. Attributes are text, hence the comparison with
    // String(at).
    keepChildren(list, ({ attrs }) => attrs.get('fld') !== String(at));
    if (filter) {
      const { kind, amount, isTop } = filter;
      // `top` is true by default in the format, so it is written just for the smallest items, as
      // 0.
      const top = made('top10', {
        top: isTop ? undefined : 0,
        percent: kind === 'percent' ? 1 : undefined,
        val: amount,
        filterVal: amount,
      });
      const asked = made('autoFilter', { ref: 'A1' }, [made('filterColumn', { colId: 0 }, [top])]);
      // One more than the largest id in the list: 1 and 4 give 5, and an empty list gives 1.
      // Counting the filters instead could repeat an id after one was removed.
      const id = Math.max(0, ...elementChildren(list).map(({ attrs }) => Number(attrs.get('id') ?? 0))) + 1;
      // The measure is the position of the value field within the report, not the number of a
      // cache field.
      list.children.push(
        made('filter', { fld: at, type: kind, evalOrder: -1, id, iMeasureFld: value }, [asked]),
      );
    }
    const { length } = elementChildren(list);
    // The last filter takes its container with it, so no empty list is left behind.
    if (length === 0) setRawChild(root, undefined, 'filters', pivotOrder);
    else list.attrs.set('count', String(length));
    return true;
  });
  writeReport(editor, ref, part, before);
}
