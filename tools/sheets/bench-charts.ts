// How long an entry takes until the charts that show it are laid out, beside laying out only these.
import { SheetDrawings } from '#pages/sheet/worker/painting/sheet-drawings.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { report, time } from './measure.ts';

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

export function shownCharts(): void {
  const few = chartedSheet(inView);
  const { measure, decode } = few.options;
  const floor = time(() => new SheetDrawings(measure, decode, () => {}).of(few.look(), false), 31);
  const session = chartedSheet(charts);
  session.drawings.of(session.look(), false);
  let value = 0;
  const entry = time(() => {
    setInput(session.editor, 1, 1, 5, String(++value));
    session.drawings.of(session.look(), false);
  }, 31);
  report(`an entry that ${inView} of ${charts} charts show`, entry, floor, 'their layout');
}
