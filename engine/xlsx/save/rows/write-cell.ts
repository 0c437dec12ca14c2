// One cell as the file stores it.
import { attribute, attributeEntries } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { normalizeFunctionName } from '#xlsx/formula/language/function-names.ts';
import { tokenize } from '#xlsx/formula/language/tokenize.ts';
import { volatileFunctions } from '#xlsx/functions/registry.ts';
import { rangeText } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { RowTables } from '#xlsx/save/tables/file-tables.ts';
import { textElement } from '#xlsx/save/tables/text-item.ts';

/**
 * `formula` is the element of the cell's formula, if it has one; `prefix` is that of the sheet's elements, and `format` the
 * one that the cell names.
 */
export function writtenCell(
  cell: Cell,
  prefix: string,
  format: number | undefined,
  tables: RowTables,
  formula: LosslessNode | undefined,
): LosslessNode {
  const { address, value, valueType, array, spilled, valueMetadata } = cell;
  const isText = typeof value === 'string' && valueType !== 'e';
  const isShared = isText && !formula && !spilled;
  const type = isShared ? 's' : isText ? 'str' : valueType === 'n' || value === null ? undefined : valueType;
  const attrs = {
    r: address,
    s: format,
    t: type,
    cm: array?.dynamic ? tables.dynamicMark.index() : undefined,
    vm: valueMetadata,
  };
  return create(`${prefix}c`, attrs, [
    ...(formula ? [formula] : []),
    ...(value === null || cell.uncached ? [] : [writtenValue(cell, prefix, tables, isShared)]),
  ]);
}

/**
 * The markup of a cell that holds a number, a text or nothing, as most do: a sorted list writes a million of them.
 * Nothing for all other cells.
 */
export function plainCell(
  cell: Cell,
  prefix: string,
  format: number | undefined,
  tables: RowTables,
): string | undefined {
  const { address, value, valueType, sharedString, richText } = cell;
  const isText = valueType === 's' && typeof value === 'string';
  const isPlain = isText || value === null || (valueType === 'n' && typeof value === 'number');
  if (!isPlain || cell.formula !== undefined || cell.array || cell.dataTable || cell.spilled)
    return undefined;
  if (cell.valueMetadata !== undefined || cell.uncached) return undefined;
  const open = `<${prefix}c r="${address}"${format === undefined ? '' : ` s="${format}"`}`;
  if (value === null) return `${open}/>`;
  const content = isText ? (sharedString ?? tables.strings.index(value, richText)) : value;
  return `${open}${isText ? ' t="s"' : ''}><${prefix}v>${content}</${prefix}v></${prefix}c>`;
}

function writtenValue(
  { value, valueType, sharedString, richText }: Cell,
  prefix: string,
  tables: RowTables,
  isShared: boolean,
): LosslessNode {
  const name = `${prefix}v`;
  if (typeof value === 'boolean') return create(name, {}, [value ? '1' : '0']);
  // Its richer value tells what it is: older programs don't know this error.
  if (valueType === 'e' && value === '#SPILL!') return create(name, {}, ['#VALUE!']);
  if (typeof value !== 'string' || valueType === 'e') return create(name, {}, [escapeText(String(value))]);
  if (!isShared) return textElement(name, value);
  return create(name, {}, [escapeText(String(sharedString ?? tables.strings.index(value, richText)))]);
}

const calls = /([A-Z][A-Z.]*)\s*\(/gi;

/** Other programs calculate such formulas on opening only where a mark says so. */
export function isVolatile(formula: string): boolean {
  for (const [, name] of formula.matchAll(calls)) {
    if (volatileFunctions.has(name.toUpperCase())) {
      return tokenize(formula).some(
        ({ type, text }) => type === 'function' && volatileFunctions.has(normalizeFunctionName(text)),
      );
    }
  }
  return false;
}

/** What the model doesn't hold of the `stored` element stays. Nothing for a cell without a formula. */
export function writtenFormula(
  { formula, array, dataTable }: Cell,
  prefix: string,
  stored: LosslessNode | undefined,
): LosslessNode | undefined {
  if (dataTable) {
    const { range, firstInput, secondInput, twoInputs, rowInput } = dataTable;
    const attrs = {
      ...Object.fromEntries(attributeEntries(stored)),
      t: 'dataTable',
      ref: rangeText(range),
      dt2D: twoInputs ? '1' : '0',
      dtr: rowInput ? '1' : '0',
      r1: firstInput ?? attribute(stored, 'r1'),
      r2: secondInput ?? attribute(stored, 'r2'),
    };
    return create(`${prefix}f`, attrs);
  }
  if (formula === undefined) return undefined;
  const attrs = array ? { t: 'array', ref: rangeText(array.range) } : {};
  const ca = attribute(stored, 'ca') ?? (isVolatile(formula) ? '1' : undefined);
  return create(`${prefix}f`, { ...attrs, ca }, [escapeText(formula)]);
}
