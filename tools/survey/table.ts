// The survey's printed table: a line for each kind, then each document that did not go all the way.
import type { SurveyRow } from './row.ts';

/**
 * The columns overlap, so a line need not add up to its files: a document that opened and then ran
 * out of time while shown counts under both opened and timeout. The failed column looks at opening
 * alone; a failed show or save appears only in the list below the table.
 */
const columns: readonly (readonly [title: string, counts: (row: SurveyRow) => boolean])[] = [
  ['files', () => true],
  ['opened', row => row.open === 'opened'],
  ['refused', row => row.open === 'refused'],
  ['failed', row => row.open === 'failed'],
  ['timeout', row => row.open === 'timeout' || row.show === 'timeout'],
  ['shown', row => row.show === 'shown'],
  ['saved same', row => row.saved === 'same'],
  ['edit kept', row => row.edited === 'kept'],
  ['agent', row => row.agent === 'kept'],
];

export function table(rows: readonly SurveyRow[]): string {
  const kinds = [...new Set(rows.map(row => row.kind))].sort();
  const head = ['kind', ...columns.map(([title]) => title), 'ms (median)', 'peak MB'];
  const lines = kinds.map(kind => {
    const own = rows.filter(row => row.kind === kind);
    // A step without a time adds 0, so documents that were stopped early pull the median of their
    // kind down.
    const total = own.map(row => (row.ms.open ?? 0) + (row.ms.show ?? 0) + (row.ms.save ?? 0));
    const counts = columns.map(([, counts]) => String(own.filter(counts).length));
    const peak = Math.max(0, ...own.map(row => row.peakMb ?? 0));
    return [kind, ...counts, String(median(total)), String(peak)];
  });
  // Widths go by position, so the cells of each line must keep the order of the head.
  const widths = head.map((title, column) =>
    Math.max(title.length, ...lines.map(line => line[column]!.length)),
  );
  const format = (line: string[]) => line.map((cell, column) => cell.padStart(widths[column]!)).join('  ');
  return [
    format(head),
    ...lines.map(format),
    ...measures(rows),
    '',
    ...rows.filter(isTrouble).map(trouble),
  ].join('\n');
}

/**
 * Sorts the given array in place, so pass one whose order no longer matters. For an even count it
 * takes the upper of the middle two: 4, 1, 3, 2 gives 3. An empty list gives 0.
 */
function median(numbers: number[]): number {
  return numbers.sort((a, b) => a - b)[Math.floor(numbers.length / 2)] ?? 0;
}

/** Pairs are added up; single figures are shown by their median and their tenth from below. */
function measures(rows: readonly SurveyRow[]): string[] {
  const names = [...new Set(rows.flatMap(row => Object.keys(row.measures)))].sort();
  return names.map(name => {
    // Flattening drops rows without this measure, but it also splits pairs into loose numbers, so
    // this list serves single figures only.
    const found = rows.flatMap(row => row.measures[name] ?? []);
    const own = rows.filter(row => name in row.measures).map(row => row.measures[name]!);
    // The first row that has the measure decides how it is printed; single figures among pairs are
    // then passed over.
    if (Array.isArray(own[0])) {
      const [equal, compared] = own.reduce<[number, number]>(
        (sum, pair) => (Array.isArray(pair) ? [sum[0] + pair[0], sum[1] + pair[1]] : sum),
        [0, 0],
      );
      return `${name}: ${equal} of ${compared} equal`;
    }
    const sorted = found.toSorted((a, b) => a - b);
    // With 20 figures this is index 2, the third smallest; with fewer than ten it is the smallest.
    const tenth = sorted[Math.floor(sorted.length / 10)] ?? 0;
    return `${name}: median ${median(found).toFixed(3)}, nine in ten above ${tenth.toFixed(3)} (${found.length} files)`;
  });
}

/**
 * A missing show or save is trouble, whereas a missing edit or agent result only means that the
 * step gave none.
 */
const isTrouble = (row: SurveyRow) =>
  row.open !== 'opened' ||
  row.show !== 'shown' ||
  row.saved !== 'same' ||
  (row.edited !== undefined && row.edited !== 'kept') ||
  (row.agent !== undefined && row.agent !== 'kept');

/**
 * Steps without a result drop out, which leaves for example "a.xlsx: opened, shown, saved changed,
 * edit kept".
 */
function trouble(row: SurveyRow): string {
  const { open, show, saved, edited, agent } = row;
  const state = [
    open,
    show,
    saved && `saved ${saved}`,
    edited && `edit ${edited}`,
    agent && `agent ${agent}`,
  ];
  return `${row.file}: ${state.filter(Boolean).join(', ')}${row.message ? ` – ${row.message}` : ''}`;
}
