// One cell as the file stores it.
import { rangeText } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { type RawElement, rawChild, rawElement } from '#xlsx/raw-xml/element.ts';
import type { FileTables } from '#xlsx/save/tables/file-tables.ts';
import { textElement } from '#xlsx/save/tables/text-item.ts';

/**
 * `stored` is the element that stood in the cell's place: what the model doesn't hold of it stays. `prefix` is that of
 * the sheet's elements.
 */
export function writtenCell(
  cell: Cell,
  prefix: string,
  tables: FileTables,
  stored: RawElement | undefined,
): RawElement {
  const { address, value, valueType, formula, dataTable, array, spilled, valueMetadata } = cell;
  const format = tables.formats.index(cell.styleIndex);
  const hasFormula = formula !== undefined || dataTable !== undefined;
  // Error values may be strings as well, but they keep their type "e" and are written as they are.
  const isText = typeof value === 'string' && valueType !== 'e';
  // Only text that was put into the cell itself goes to the shared texts. The result of a formula,
  // or text spilled from another cell, is stored in the cell as "str".
  const isShared = isText && !hasFormula && !spilled;
  // Numbers and empty cells go without a type.
  const type = isShared ? 's' : isText ? 'str' : valueType === 'n' || value === null ? undefined : valueType;
  const attrs = {
    r: address,
    s: format || undefined,
    t: type,
    cm: array?.dynamic ? tables.dynamicMark.index() : undefined,
    vm: valueMetadata,
  };
  // The formula comes before the value. An uncached cell gets no value element, even if the model
  // holds a value.
  return rawElement(`${prefix}c`, attrs, [
    ...(hasFormula ? [writtenFormula(cell, prefix, rawChild(stored, 'f'))] : []),
    ...(value === null || cell.uncached ? [] : [writtenValue(cell, prefix, tables, isShared)]),
  ]);
}

function writtenValue(
  { value, valueType, sharedString, richText }: Cell,
  prefix: string,
  tables: FileTables,
  isShared: boolean,
): RawElement {
  const name = `${prefix}v`;
  if (typeof value === 'boolean') return rawElement(name, {}, [value ? '1' : '0']);
  if (typeof value !== 'string' || valueType === 'e') return rawElement(name, {}, [String(value)]);
  if (!isShared) return textElement(name, value);
  // A cell that already names a shared text keeps that index; the table is asked only for text
  // without one.
  return rawElement(name, {}, [String(sharedString ?? tables.strings.index(value, richText))]);
}

function writtenFormula(cell: Cell, prefix: string, stored: RawElement | undefined): RawElement {
  const { formula = '', array, dataTable } = cell;
  if (dataTable) {
    const { range, firstInput, secondInput, twoInputs, rowInput } = dataTable;
    // The stored attributes come first, so those set below win and the ones that the model doesn't
    // know survive.
    const attrs = {
      ...Object.fromEntries(stored?.attrs ?? []),
      t: 'dataTable',
      ref: rangeText(range),
      dt2D: twoInputs ? '1' : '0',
      dtr: rowInput ? '1' : '0',
      r1: firstInput ?? stored?.attrs.get('r1'),
      r2: secondInput ?? stored?.attrs.get('r2'),
    };
    return rawElement(`${prefix}f`, attrs);
  }
  const attrs = array ? { t: 'array', ref: rangeText(array.range) } : {};
  // Of the stored formula only `ca` is kept. A stored type "shared" is dropped on purpose, since
  // the full formula text is now written in the cell.
  return rawElement(`${prefix}f`, { ...attrs, ca: stored?.attrs.get('ca') }, [formula]);
}
