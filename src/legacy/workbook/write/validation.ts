// Rules for what may be entered into cells.
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import { stretch, tried, u16, u32 } from '#legacy/shared/bytes.ts';
import type { LeftOut } from '#legacy/shared/left-out.ts';
import { attributes } from '#legacy/shared/markup.ts';
import { type FormulaContext, relativeTo } from '#legacy/workbook/formula/context.ts';
import { formulaText } from '#legacy/workbook/formula/formula-text.ts';
import type { PartRecords } from '#legacy/workbook/read/sheet-records.ts';
import { joinedData } from '#legacy/workbook/records/biff-records.ts';
import { sheetRecord } from '#legacy/workbook/records/record-types.ts';
import { longText } from '#legacy/workbook/records/texts.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { validationOperators, validationTypes } from '#xlsx/validation/stored-rules.ts';
import { rangeList } from './ranges.ts';

/**
 * By the stored number. 0 is the usual style, which stops the entry, and isn't written.
 */
const alerts = [undefined, 'warning', 'information'];

/**
 * Rules are read one at a time: one that throws is noted in `leftOut` and dropped, so `count`
 * covers just those that are written.
 */
export function dataValidations(sheet: PartRecords, context: FormulaContext, leftOut: LeftOut): string {
  const elements = sheet.all(sheetRecord.validation).flatMap(
    record =>
      tried(
        () => validation(joinedData(record), context),
        () => leftOut.add('rules'),
      ) ?? [],
  );
  return elements.length > 0
    ? `<dataValidations count="${elements.length}">${elements.join('')}</dataValidations>`
    : '';
}

function validation(data: Uint8Array, context: FormulaContext): string {
  const flags = u32(data, 0);
  // Takes `count` bits from bit `from` on: with flags 0x100003, `bits(0, 4)` is 3 and `bits(20,
  // 4)` is 1.
  const bits = (from: number, count: number) => (flags >>> from) & ((1 << count) - 1);
  const texts: string[] = [];
  let at = 4;
  // Four texts follow one another, and the end of one is the only way to find the next. A single
  // zero character stands for an empty text.
  while (texts.length < 4) {
    const { text, end } = longText(data, at);
    texts.push(text === '\0' ? '' : text);
    at = end;
  }
  // A length, two bytes that are passed over, then the formula. `at` moves first and `stretch`
  // looks back: a length of 5 at 40 moves it to 49 and takes the bytes from 44. Both formulas must
  // be read before the ranges, which begin where they end.
  const formulas = [0, 1].map(() => {
    const length = u16(data, at);
    at += 4 + length;
    return stretch(data, at - length, length);
  });
  const ranges = rangeList(data, at);
  // Caught by `tried` in `dataValidations`, so the rule counts as left out.
  if (ranges.length === 0) throw new Error('A rule for entries names no cells');
  // References count from the first row and the first column of all cells.
  const places = ranges.map((_, index) => at + 2 + index * 8);
  // For the ranges C5:C9 and A7 the base is A5, a cell that belongs to neither.
  const base = relativeTo(
    Math.min(...places.map(place => u16(data, place))),
    Math.min(...places.map(place => u16(data, place + 4))),
  );
  // A list typed into the rule keeps its entries apart by zero characters, which become commas.
  const isList = bits(0, 4) === 3 && bits(7, 1) === 1;
  const [first, second] = formulas.map(rgce => {
    const text = rgce.length > 0 ? formulaText(rgce, new Uint8Array(), context, base) : '';
    return isList ? text.replaceAll('\0', ',') : text;
  });
  const [promptTitle, errorTitle, prompt, error] = texts.map(
    text => (text && escapeXml(escapedText(text))) || undefined,
  );
  // Type 0 looks up place -1 below and so gives no `type`. The operator `between` is the usual one
  // and is left out too.
  const operator = validationOperators[bits(20, 4)];
  const values = attributes({
    type: validationTypes[bits(0, 4) - 1],
    errorStyle: alerts[bits(4, 3)],
    operator: operator === 'between' ? undefined : operator,
    allowBlank: bits(8, 1) === 1,
    showDropDown: bits(9, 1) === 1,
    showInputMessage: bits(18, 1) === 1,
    showErrorMessage: bits(19, 1) === 1,
    errorTitle,
    error,
    promptTitle,
    prompt,
    sqref: ranges.join(' '),
  });
  const formula = (name: string, text: string | undefined) =>
    text ? `<${name}>${escapeText(escapedText(text))}</${name}>` : '';
  return `<dataValidation${values}>${formula('formula1', first)}${formula('formula2', second)}</dataValidation>`;
}
