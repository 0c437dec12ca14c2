// Writes the tree of a formula as text again.
import { numberToText } from '#formats/number-format/general-text.ts';
import { formatReference } from '#xlsx/formula/language/reference.ts';
import type { StructuredReference, TableItem } from '#xlsx/formula/language/structured.ts';
import type { FormulaNode } from '#xlsx/formula/parser/node.ts';
import type { Arr, Scalar } from '#xlsx/formula/values/arr.ts';
import { FormulaError } from '#xlsx/formula/values/errors.ts';

const mostElements = 30;

/** The stored form, but for long arrays, which are cut short. */
export function formulaText(node: FormulaNode): string {
  switch (node.k) {
    case 'num':
    case 'str':
    case 'bool':
    case 'err':
      return scalarText(node.v);
    case 'missing':
      return '';
    case 'array':
      return arrayText(node.v);
    case 'paren':
      return `(${formulaText(node.e)})`;
    case 'ref':
      return formatReference(node.ref);
    case 'name':
      return node.name;
    case 'struct':
      return (node.book ?? '') + structuredText(node.ref);
    case 'un':
      // Percent and spill signs follow their operand; other signs precede it.
      return '%#'.includes(node.op) ? operand(node.e) + node.op : node.op + operand(node.e);
    case 'bin':
      // No parentheses are added for precedence. They come from paren nodes alone, so whoever puts
      // a sum in the place of a factor must wrap it, or (1+2)*3 would read 1+2*3.
      return operand(node.a) + node.op + operand(node.b);
    case 'call':
      return `${node.name}(${node.args.map(formulaText).join(',')})`;
    case 'invoke':
      return `${formulaText(node.callee)}(${node.args.map(formulaText).join(',')})`;
  }
}

/** Operators take an empty cell for 0. */
const operand = (node: FormulaNode) => (node.k === 'missing' ? '0' : formulaText(node));

function scalarText(value: Scalar): string {
  if (value instanceof FormulaError) return value.code;
  if (typeof value === 'string') return `"${value.replaceAll('"', '""')}"`;
  if (typeof value === 'boolean') return value ? 'TRUE' : 'FALSE';
  // An empty element is written as 0, and so is an empty operand, whereas an empty argument stays
  // blank between its commas.
  return numberToText(value ?? 0);
}

function arrayText(array: Arr): string {
  // Whole rows are shown until about 30 elements are reached: 4 columns give ceil(30 / 4) = 8
  // rows, so up to 32 elements. With 100 columns, one row of 30 is left, followed by an ellipsis.
  const width = Math.min(array.cols, mostElements);
  const height = Math.min(array.rows, Math.ceil(mostElements / width));
  const rows = Array.from({ length: height }, (_, row) => {
    const shown = Array.from({ length: width }, (_, column) => scalarText(array.get(row, column)!));
    return [...shown, ...(width < array.cols ? ['…'] : [])].join(',');
  });
  return `{${[...rows, ...(height < array.rows ? ['…'] : [])].join(';')}}`;
}

const itemTexts: Readonly<Record<TableItem, string>> = {
  all: '[#All]',
  data: '[#Data]',
  headers: '[#Headers]',
  totals: '[#Totals]',
  thisRow: '[#This Row]',
};

function structuredText({ table, items, columns }: StructuredReference): string {
  // Brackets, #, ' and @ have a meaning in such references, so an apostrophe goes before each: a
  // column named No# becomes [No'#].
  const names = columns
    ?.filter(name => name !== undefined)
    .map(name => `[${name.replace(/[[\]#'@]/g, "'$&")}]`);
  const parts = [...items.map(item => itemTexts[item]), ...(names ? [names.join(':')] : [])];
  // A single item or column needs no outer brackets, as in T[Cost]. Two columns are one part,
  // joined by a colon, but do need them: T[[Cost]:[Price]]. Without items and columns the result
  // is T[].
  const isPlain = parts.length === 1 && names?.length !== 2;
  return table + (isPlain ? parts[0] : `[${parts.join(',')}]`);
}
