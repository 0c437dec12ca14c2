// How long an entry takes until the charts that show it are laid out, beside laying out only these.
import { SheetDrawings } from '#pages/sheet/worker/painting/sheet-drawings.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { median, report, time } from './measure.ts';

const [charts, inView] = [500, 12];
/** Each chart has so many rows for itself, half of them with its numbers. */
const rowsEach = 20;

/** So many charts one below the other; the first dozen show what stands in E1. */
function chartedSheet(count: number) {
  const cells = Array.from({ length: count * rowsEach }, (_, at) => {
    const isShown = at < inView * rowsEach;
    const value = isShown ? `<f>$E$1+${at % 7}</f>` : `<v>${at % 97}</v>`;
    const source = at === 0 ? '<c r="E1"><v>3</v></c>' : '';
    return `<row r="${at + 1}"><c r="A${at + 1}">${value}</c>${source}</row>`;
  });
  const session = openSession(sheetFile({ Data: `<sheetData>${cells.join('')}</sheetData>` }));
  for (let chart = 0; chart < count; chart++) {
    const first = chart * rowsEach + 1;
    runRecord(session.editor, {
      op: 'insert_chart',
      at: `A${first}:A${first + rowsEach / 2}`,
      form: 'column',
    });
  }
  return session;
}

/** Of the charts in view, as a painting asks for it. */
function layOut(drawings: SheetDrawings, session: SheetSession): void {
  const { drawn } = drawings.of(session.look(), false)!;
  if (drawn.slice(0, inView).some(({ primitives }) => primitives.length === 0)) throw new Error('No chart');
}

export function shownCharts(): void {
  const few = chartedSheet(inView);
  const session = chartedSheet(charts);
  const { measure, decode } = session.options;
  const [entries, layouts]: [number[], number[]] = [[], []];
  // By turns, so that both show the same numbers on an equally warm machine.
  for (let value = 1; value <= 61; value++) {
    setInput(few.editor, 1, 1, 5, String(value));
    layouts.push(time(() => layOut(new SheetDrawings(measure, decode, () => {}), few), 1));
    const enter = () => {
      setInput(session.editor, 1, 1, 5, String(value));
      layOut(session.drawings, session);
    };
    entries.push(time(enter, 1));
  }
  report(
    `an entry that ${inView} of ${charts} charts show`,
    median(entries),
    median(layouts),
    'their layout',
  );
}
