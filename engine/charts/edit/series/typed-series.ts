// The series of a chart as a person types them in Select Data, made ready for its part.

import { areasOf, piecesOf, unionText } from '#charts/data/area.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { typedValues } from '#charts/data/typed-values.ts';
import type { AnyChange } from '#charts/edit/element-change.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { ChartEditError } from '#charts/stored/refused.ts';
import { tr } from '#types/tr.ts';

export interface TypingHost {
  readonly cells: ReadCells;
  /** References that name none mean this sheet. */
  readonly sheet?: string;
  /** How a part names cells that are no plain area, such as those of a table; nothing where there are none. */
  readonly named?: (reference: string) => string | undefined;
  /** The file that has the cells, of which only those are known that the chart shows. */
  readonly file?: string;
}

const withSheet = (piece: string, sheet: string | undefined) =>
  sheet === undefined || piece.includes('!') ? piece : `'${sheet.replaceAll("'", "''")}'!${piece.trim()}`;

/** With its sheet and dollar signs. */
export function fullReference(text: string, { sheet, named }: Omit<TypingHost, 'cells'>): string {
  const typed = text.trim().replace(/^=/, '').trim();
  const areas = areasOf(
    piecesOf(typed)
      .map(piece => withSheet(piece, sheet))
      .join(),
  );
  return areas ? unionText(areas) : (named?.(typed) ?? typed);
}

/** Why a reference that gives no cells can't be taken. */
export const invalid = ({ file }: Pick<TypingHost, 'file'> = {}): ChartEditError =>
  file === undefined
    ? new ChartEditError(tr('The reference isn’t valid.'))
    : new ChartEditError(
        tr('This chart takes its numbers from “{file}”. Change them there, or break the link first.', {
          file,
        }),
      );

function reference(text: string, host: TypingHost): string {
  const full = fullReference(text, host);
  if (full === '' || !host.cells(full)) throw invalid(host);
  return `=${full}`;
}

/** A name may also be typed as a formula that gives it: ="Sales". */
function nameText(text: string, host: TypingHost): string {
  const typed = text.trim();
  const quoted = /^=\s*"((?:[^"]|"")*)"$/.exec(typed)?.[1];
  if (quoted !== undefined) return quoted.replaceAll('""', '"');
  if (/^=\s*\{/.test(typed)) {
    const [value, ...others] = typedValues(typed.slice(1));
    if (!value || others.length > 0) throw invalid();
    return value.text;
  }
  return typed.startsWith('=') ? reference(typed, host) : text;
}

/** Numbers may be typed in place of cells: ={1,2,3}. */
function valuesText(text: string, host: TypingHost): string {
  const typed = text.trim().replace(/^=\s*(?=\{)/, '');
  return typed.startsWith('=') ? reference(typed, host) : typed;
}

/** Amounts of error bars are typed as the values of a series are; the texts of labels stand in cells. */
export function typedAmounts(change: AnyChange, host: TypingHost): AnyChange {
  const take = (key: 'plus' | 'minus') => change[key] && { [key]: valuesText(change[key], host) };
  const { cellTexts } = change;
  return {
    ...change,
    ...take('plus'),
    ...take('minus'),
    ...(cellTexts && { cellTexts: reference(cellTexts, host) }),
  };
}

/** A title may show what a cell says: =A1. */
export function typedTitle(change: AnyChange, host: TypingHost): AnyChange {
  const { text } = change;
  return text?.trim().startsWith('=') ? { ...change, text: reference(text, host) } : change;
}

/** What the chart has already may lead anywhere; what is new has to name cells. */
export function typedSeries(
  sources: readonly SeriesSource[],
  stored: readonly SeriesSource[],
  host: TypingHost,
): readonly SeriesSource[] {
  const known = new Set<unknown>(stored.flatMap(source => Object.values(source)));
  const take = (text: string, read: (text: string, host: TypingHost) => string) =>
    known.has(text) ? text : read(text, host);
  return sources.map(source => ({
    ...source,
    values: take(source.values, valuesText),
    ...(source.name !== undefined && { name: take(source.name, nameText) }),
    ...(source.categories !== undefined && { categories: take(source.categories, valuesText) }),
    ...(source.sizes !== undefined && { sizes: take(source.sizes, valuesText) }),
  }));
}
