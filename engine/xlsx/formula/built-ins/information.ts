// What is known of a cell beside its value: its formula, its look, its place, how its text is read aloud.
import { cellFormatInfo } from '#formats/number-format/cell-code.ts';
import { cutToUsed } from '#xlsx/formula/evaluate/areas.ts';
import { type BuiltIn, type Evaluation, Ref, type SheetArea } from '#xlsx/formula/evaluate/context.ts';
import { displayFormula } from '#xlsx/formula/language/stored-form.ts';
import { thisRowDisplayFormula } from '#xlsx/formula/language/table-references.ts';
import { Arr, type FormulaValue } from '#xlsx/formula/values/arr.ts';
import { toText } from '#xlsx/formula/values/coercion.ts';
import { ERR, FormulaError, UnsupportedFormula } from '#xlsx/formula/values/errors.ts';
import { columnName } from '#xlsx/model/address.ts';
import { longestText } from '#xlsx/model/cell.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { HorizontalAlignment } from '#xlsx/model/style.ts';

/**
 * Of a larger range only the top left cell is asked, as in FIELDVALUE and ISFORMULA.
 */
const FORMULATEXT: BuiltIn = (evaluation, [node]) => {
  const value = node && evaluation.eval(node);
  // An error in the argument is passed on as it is. Anything else that is no reference, a left-out
  // argument included, gives #N/A.
  if (!(value instanceof Ref)) return value instanceof FormulaError ? value : ERR.na;
  const [{ sheet, top, left }] = value.areas;
  const formula = evaluation.host.formula(sheet, top, left);
  // hidesFormula is optional: with a host that lacks it, every formula is shown.
  if (formula === undefined || evaluation.host.hidesFormula?.(sheet, top, left)) return ERR.na;
  return `=${thisRowDisplayFormula(displayFormula(formula), evaluation.host.tableAt(sheet, top, left)?.name)}`;
};

/** The price of a stock, the capital of a country: what cells with linked data keep. */
const FIELDVALUE: BuiltIn = (evaluation, [node, name]) => {
  const value = node && evaluation.eval(node);
  // The field's name is evaluated only after the first argument has proved to be a reference, so
  // an error there comes first.
  if (!name || !(value instanceof Ref)) return value instanceof FormulaError ? value : ERR.value;
  const [{ sheet, top, left }] = value.areas;
  const field = toText(evaluation.single(name));
  // A host without linkedField and a cell without that field end alike, in #VALUE!.
  return evaluation.host.linkedField?.(sheet, top, left, field) ?? ERR.value;
};

const ISFORMULA: BuiltIn = (evaluation, [node]) => {
  const value = node && evaluation.eval(node);
  if (!(value instanceof Ref)) return value instanceof FormulaError ? value : ERR.value;
  const [{ sheet, top, left }] = value.areas;
  // The test is for undefined and doesn't look at the formula's text or its result.
  return evaluation.host.formula(sheet, top, left) !== undefined;
};

/** The marks that stood before aligned texts in the spreadsheets of old. */
const alignmentMarks: Partial<Record<HorizontalAlignment, string>> = {
  left: "'",
  right: '"',
  center: '^',
  fill: '\\',
};

/**
 * Only cells whose value is text have a mark; numbers, logical values, errors and empty cells give
 * an empty text, however they are aligned.
 */
function prefix(evaluation: Evaluation, { sheet, top, left }: SheetArea): string {
  const { horizontal } = evaluation.host.look(sheet, top, left).style;
  if (typeof evaluation.host.value(sheet, top, left) !== 'string') return '';
  // Text with general alignment counts as left-aligned and gives an apostrophe. An alignment that
  // isn't in the table gives an empty text.
  return alignmentMarks[horizontal === 'general' ? 'left' : horizontal] ?? '';
}

/**
 * The sheet's name is put in front only when the cell is on another sheet than the formula.
 */
function address({ host, site }: Evaluation, { sheet, top, left }: SheetArea): string {
  const cell = `$${columnName(left)}$${top}`;
  return sheet === site.sheet ? cell : `${sheetPrefixText(host.sheetName(sheet))}!${cell}`;
}

/** The path with the file's name in brackets, and the sheet; nothing for a workbook without a file. */
function fileName({ host }: Evaluation, { sheet }: SheetArea): string {
  const { filePath, name } = host.placeOf(sheet);
  // Either kind of slash may end the folder. lastIndexOf gives -1 when there is none, so a bare
  // file name starts at 0. In /home/me/Year.xlsx the last slash is at 8 and the name starts at 9,
  // which gives /home/me/[Year.xlsx]Plan on the sheet Plan.
  const file = Math.max(filePath.lastIndexOf('/'), filePath.lastIndexOf('\\')) + 1;
  // An empty path is returned itself, which keeps a lone pair of brackets from showing.
  return filePath && `${filePath.slice(0, file)}[${filePath.slice(file)}]${name}`;
}

/**
 * The keys are in lower case because CELL lowers the word before it looks here. No answer reads
 * the bottom or right of its area, so a range is told of by its top left cell.
 */
const answers: Readonly<Record<string, (evaluation: Evaluation, place: SheetArea) => FormulaValue>> = {
  address,
  filename: fileName,
  row: (_, { top }) => top,
  col: (_, { left }) => left,
  // An empty cell answers 0, not an empty value.
  contents: ({ host }, { sheet, top, left }) => host.value(sheet, top, left) ?? 0,
  type: ({ host }, { sheet, top, left }) => {
    const value = host.value(sheet, top, left);
    // b is for an empty cell and l for text; v takes all the rest, logical values and errors
    // included.
    return value === null ? 'b' : typeof value === 'string' ? 'l' : 'v';
  },
  format: ({ host }, { sheet, top, left }) =>
    cellFormatInfo(host.look(sheet, top, left).style.numberFormat).code,
  color: ({ host }, { sheet, top, left }) =>
    cellFormatInfo(host.look(sheet, top, left).style.numberFormat).color ? 1 : 0,
  parentheses: ({ host }, { sheet, top, left }) =>
    cellFormatInfo(host.look(sheet, top, left).style.numberFormat).parentheses ? 1 : 0,
  prefix,
  protect: ({ host }, { sheet, top, left }) => (host.look(sheet, top, left).style.protection.locked ? 1 : 0),
  // The one answer that is an array: one row of two values, the width and then the look's
  // defaultWidth.
  width: ({ host }, { sheet, top, left }) => {
    const { width, defaultWidth } = host.look(sheet, top, left);
    return new Arr(1, 2, [width, defaultWidth]);
  },
};

/** Workbooks keep these words as they were typed, unlike the names of functions. */
const germanKinds: Readonly<Record<string, string>> = {
  adresse: 'address',
  breite: 'width',
  dateiname: 'filename',
  farbe: 'color',
  inhalt: 'contents',
  klammern: 'parentheses',
  präfix: 'prefix',
  schutz: 'protect',
  spalte: 'col',
  typ: 'type',
  zeile: 'row',
};

/**
 * The first argument is turned into a key of the answers, German words by way of their English
 * ones, and the answer is then calculated for the place that the second argument names.
 */
const CELL: BuiltIn = (evaluation, args) => {
  if (args.length < 1 || args.length > 2) return ERR.value;
  const written = toText(evaluation.single(args[0])).toLowerCase();
  const kind = germanKinds[written] ?? written;
  // Only the record's own keys count, so that a word which happens to name an inherited property
  // of objects isn't taken for a kind.
  const answer = Object.hasOwn(answers, kind) ? answers[kind] : undefined;
  if (!answer) return ERR.value;
  const { sheet, row, column } = evaluation.site;
  // Without a reference the question is about the cell of the formula itself, passed on as an area
  // of one cell.
  if (!args[1]) return answer(evaluation, { sheet, top: row, left: column, bottom: row, right: column });
  const value = evaluation.eval(args[1]);
  if (value instanceof FormulaError) return value;
  // Of several areas only the first is used. A value that is no reference gives #VALUE!.
  return value instanceof Ref ? answer(evaluation, value.areas[0]) : ERR.value;
};

/** What it tells of the computer that saved the workbook stays as it is. */
const INFO: BuiltIn = (evaluation, args) => {
  if (args.length !== 1) return ERR.value;
  const kind = toText(evaluation.single(args[0])).toLowerCase();
  if (kind === 'numfile') return evaluation.host.sheets().length;
  if (kind === 'origin') return '$A:$A$1';
  if (kind === 'recalc') return 'Automatic';
  // This is thrown, not returned, which keeps these known kinds apart from an unknown word: that
  // one has #VALUE! as its ordinary result.
  if (machineFacts.has(kind)) throw new UnsupportedFormula(`INFO of ${kind}`);
  return ERR.value;
};

/**
 * INFO reads this set only when it is called, so it may be declared below the function.
 */
const machineFacts: ReadonlySet<string> = new Set(['directory', 'osversion', 'release', 'system']);

/** How the texts of cells are read aloud. */
const PHONETIC: BuiltIn = (evaluation, args) => {
  if (args.length !== 1) return ERR.value;
  const value = evaluation.eval(args[0]);
  if (value instanceof FormulaError) return value;
  // A text that was calculated or typed is its own reading; other plain values have none.
  if (!(value instanceof Ref)) return typeof value === 'string' ? value : '';
  if (value.areas.length > 1) return ERR.na;
  // The loops below visit each cell, so whole columns such as A:A are first cut to the used part
  // of the sheet.
  const { sheet, top, left, bottom, right } = cutToUsed(value.areas[0], evaluation.host).area;
  let text = '';
  for (let row = top; row <= bottom; row++) {
    for (let column = left; column <= right; column++) text += evaluation.host.phonetic(sheet, row, column);
    // Checked after each row, the last one included, so a long range stops soon after its text has
    // grown past what a cell can hold.
    if (text.length > longestText) return ERR.value;
  }
  return text;
};

/**
 * With satisfies, each entry is checked to be a BuiltIn while the type still lists the exact
 * names.
 */
export const informationFunctions = {
  FORMULATEXT,
  FIELDVALUE,
  /** What "A2.Price" is stored as. */
  _FV: FIELDVALUE,
  ISFORMULA,
  CELL,
  INFO,
  PHONETIC,
} satisfies Readonly<Record<string, BuiltIn>>;
