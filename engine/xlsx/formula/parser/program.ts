// One tree for all cells whose formulas say the same seen from their place: =A1*2 in B1 is =A2*2 in B2.
import { cellAt, endsReference } from '#xlsx/formula/language/reference.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { UnsupportedFormula } from '#xlsx/formula/values/errors.ts';
import { columnNumber } from '#xlsx/model/address.ts';
import type { FormulaNode } from './node.ts';
import { parseNamed } from './parse.ts';

export interface Program {
  readonly expr: FormulaNode;
  /** The cell as seen from which the tree's relative references are written. */
  readonly row: number;
  readonly column: number;
}

const keptCharacters = 8_000_000;
const programs = new Map<string, Program | string>();
let characters = 0;

/**
 * The tree to calculate a formula at a cell. References in it are moved by the cell's distance from the program's own.
 * Throws `UnsupportedFormula` for text that is no formula.
 */
export function programOf(formula: string, row: number, column: number): Program {
  const key = relativeKey(formula, row, column);
  let found = programs.get(key);
  if (found === undefined) {
    found = compile(formula, row, column);
    if (characters + key.length > keptCharacters) {
      programs.clear();
      characters = 0;
    }
    characters += key.length;
    programs.set(key, found);
  }
  if (typeof found === 'string') throw new UnsupportedFormula(found);
  return found;
}

/** The tree, or the message that says why there is none. */
function compile(formula: string, row: number, column: number): Program | string {
  try {
    return { expr: parseNamed(formula), row, column };
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return error.message;
    throw error;
  }
}

const quote = 34;
const apostrophe = 39;
const dollar = 36;
const colon = 58;
const openBracket = 91;
const closeBracket = 93;

function isWordCode(code: number): boolean {
  const letter = code | 32;
  return (
    (letter >= 97 && letter <= 122) ||
    (code >= 48 && code <= 57) ||
    code > 127 ||
    code === 95 ||
    code === 46 ||
    code === 92 ||
    code === dollar ||
    code === 63
  );
}

/**
 * The formula with its references written as distances from the cell, so that two cells have one key exactly when their
 * formulas are copies of each other.
 */
export function relativeKey(formula: string, row: number, column: number): string {
  let key = '';
  let copied = 0;
  for (let at = 0; at < formula.length; ) {
    const code = formula.charCodeAt(at);
    if (code === quote || code === apostrophe) {
      const end = formula.indexOf(code === quote ? '"' : "'", at + 1);
      at = end < 0 ? formula.length : end + 1;
    } else if (code === openBracket) at = bracketsEnd(formula, at);
    else if (!isWordCode(code)) at++;
    else {
      const cell = cellAt(formula, at);
      const next = cell ? formula.charCodeAt(cell.end) : 0;
      if (cell && (endsReference(next) || next === colon)) {
        const { absRow, absColumn, row: r = 0, column: c = 0 } = cell.part;
        key += `${formula.slice(copied, at)}\u0001${absRow ? `$${r}` : r - row},${absColumn ? `$${c}` : c - column}`;
        at = copied = cell.end;
      } else {
        const start = at;
        while (at < formula.length && isWordCode(formula.charCodeAt(at))) at++;
        const atColon = formula.charCodeAt(at) === colon || formula.charCodeAt(start - 1) === colon;
        const line = atColon && at - start <= 8 && relativeLine(formula.slice(start, at), row, column);
        if (line) {
          key += formula.slice(copied, start) + line;
          copied = at;
        }
      }
    }
  }
  return key + formula.slice(copied);
}

/** One end of a whole row or column, such as those of A:C and $3:5; nothing for other words. */
function relativeLine(word: string, row: number, column: number): string | undefined {
  const [, fixed, letters, digits] = /^(\$?)(?:([a-z]{1,3})|(\d+))$/i.exec(word) ?? [];
  if (digits) return `\u0001r${fixed}${fixed ? digits : Number(digits) - row}`;
  const named = letters ? columnNumber(letters) : 0;
  return named > 0 ? `\u0001c${fixed}${fixed ? named : named - column}` : undefined;
}

function bracketsEnd(formula: string, from: number): number {
  let depth = 0;
  for (let at = from; at < formula.length; at++) {
    const code = formula.charCodeAt(at);
    if (code === apostrophe) at++;
    else if (code === openBracket) depth++;
    else if (code === closeBracket && --depth === 0) return at + 1;
  }
  return formula.length;
}
