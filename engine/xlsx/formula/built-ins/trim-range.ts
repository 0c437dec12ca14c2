// TRIMRANGE: a range without its blank edges.
import { cutToUsed } from '#xlsx/formula/evaluate/areas.ts';
import { type BuiltIn, Lambda, Ref } from '#xlsx/formula/evaluate/context.ts';
import { Arr, asArray } from '#xlsx/formula/values/arr.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { argNum } from './moved-references.ts';

export const trimRange: BuiltIn = (evaluation, args) => {
  if (args.length < 1 || args.length > 3) return ERR.value;
  // Rows come first, then columns; an absent mode is 3, which cuts both ends.
  const modes = [argNum(evaluation, args, 1, 3), argNum(evaluation, args, 2, 3)];
  if (modes.some(mode => mode < 0 || mode > 3)) return ERR.value;
  const source = evaluation.eval(args[0]);
  if (source instanceof FormulaError) return source;
  if (source instanceof Lambda || (source instanceof Ref && source.areas.length !== 1)) return ERR.value;
  // With nothing to cut, the source goes back unread, so even a blank range passes here without
  // #CALC!.
  if (modes.every(mode => mode === 0)) return source;
  // The cut takes away the end alone, so positions counted from the area's top and left still fit
  // the sheet.
  const area = source instanceof Ref ? cutToUsed(source.areas[0], evaluation.host).area : undefined;
  const values = asArray(area ? evaluation.read(new Ref([area])) : evaluation.read(source));
  // Positions count row by row: with 4 columns, position 6 is row 1, column 2, both from 0. An
  // empty text isn't null and keeps its line.
  const filled = values.data.flatMap((value, at) => (value === null ? [] : [at]));
  if (filled.length === 0) return ERR.calc;
  const rows = edges(
    filled.map(at => Math.floor(at / values.cols)),
    values.rows - 1,
    modes[0],
  );
  const columns = edges(
    filled.map(at => at % values.cols),
    values.cols - 1,
    modes[1],
  );
  // A reference stays a reference, so functions that ask for its place still work. An end that
  // isn't trimmed comes from the whole range, as the area may already be shortened.
  if (source instanceof Ref && area) {
    const whole = source.areas[0];
    return new Ref([
      {
        sheet: area.sheet,
        top: area.top + rows.from,
        bottom: modes[0] & 2 ? area.top + rows.to : whole.bottom,
        left: area.left + columns.from,
        right: modes[1] & 2 ? area.left + columns.to : whole.right,
      },
    ]);
  }
  const kept = [];
  for (let row = rows.from; row <= rows.to; row++)
    kept.push(values.rowAt(row).slice(columns.from, columns.to + 1));
  return Arr.fromRows(kept) ?? ERR.calc;
};

/** The lines that stay: bit 1 of the mode cuts at the start, bit 2 at the end. */
function edges(lines: readonly number[], last: number, mode: number): { from: number; to: number } {
  const [low, high] = lines.reduce(([a, b], line) => [Math.min(a, line), Math.max(b, line)], [last, 0]);
  return { from: mode & 1 ? low : 0, to: mode & 2 ? high : last };
}
