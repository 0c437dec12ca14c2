/*
 * Checks that the last entry reaches the chart however late the worker and the document answer.
 * Keys are pressed all at once into a real session, while the answers wait in a queue that the
 * test empties one by one. The chart is a stack of workbook bytes: `give` puts one on top, an undo
 * takes it off. In the end the top one must hold the expected cells, with nothing failed or
 * pending.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setImmediate as turn } from 'node:timers/promises';
import { PendingInput } from '#pages/shared/editor/pending-input.ts';
import type { ActionName } from '#pages/sheet/worker/actions/actions.ts';
import { runAction } from '#pages/sheet/worker/session/requests/run-action.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { ChartSteps } from './chart-steps.ts';

/** The cells A1 and A2 of a chart in a document, with a worker and a document that answer when the test lets them. */
function slowChart() {
  const first = sheetFile({
    Data: '<sheetData><row r="1"><c r="A1"><v>9</v></c></row><row r="2"><c r="A2"><v>1</v></c></row></sheetData>',
  });
  const chart = { sources: [], hidden: [], ownPoints: [], showsHidden: false, others: [] };
  const held = [first];
  const answers: (() => void)[] = [];
  // The work is done at once and only its answer is held back, so the cells can be ahead of what
  // `ChartSteps` has heard.
  const later = <Answer>(answer: Answer) =>
    new Promise<Answer>(resume => {
      answers.push(() => resume(answer));
    });
  const pending = new PendingInput();
  let session = openSession(first);
  const run = (action: ActionName, ...args: unknown[]) =>
    later(runAction(session, action, args as never) as never);
  const copy = () =>
    later({ bytes: saveWorkbook(session.book, session.opened), editGeneration: session.generation });
  const view = {
    client: { run },
    typing: { pending },
    state: () => ({ editGeneration: session.generation }),
    copy,
    save: async () => {
      // An entry that an undo holds back has to be in the copy, too.
      await pending.after(() => true);
      return copy();
    },
    reload: ({ bytes }: { readonly bytes: Uint8Array }) => {
      const before = session;
      session = openSession(bytes);
      session.takeWindow(before);
      session.followCells(before);
      return later(session.generation);
    },
  };
  const failures: unknown[] = [];
  const steps = new ChartSteps({ bytes: first, chart }, {
    view,
    data: {
      chart: () => 'chart',
      workbook: () => later({ bytes: held.at(-1)!, chart }),
      isNew: () => false,
      step: () => held.pop(),
    },
    chart: 'chart',
    give: (bytes: Uint8Array) => held.push(bytes),
    failed: (error: unknown) => failures.push(error),
  } as unknown as ConstructorParameters<typeof ChartSteps>[1]);
  const enter = (text: string) => {
    void run('enter', text, 'down');
    steps.changed();
  };
  return {
    // An entry goes straight in, unless an undo still has its turn: `pending` then keeps it until
    // that is over.
    press: (key: string) => {
      if (key === 'undo') steps.move('undo');
      else if (key === 'save') void steps.finish();
      else if (key === 'close') void steps.close();
      else if (!pending.holds(() => enter(key))) enter(key);
    },
    /** So many of those who wait, and who wait then. */
    answer: async (most: number) => {
      await turn();
      for (let count = 0; count < most && answers.length > 0; count++) {
        answers.shift()!();
        // Whoever queues up because of this answer is there before the next one is given.
        await turn();
      }
    },
    unsettled: () => [pending.settled, ...failures].filter(Boolean),
    cells: () => {
      const { cells } = parseXlsx(held.at(-1)!).sheets[0]!;
      return [1, 2].map(row => cells.valueAt(row, 1));
    },
  };
}

for (const keys of [
  '5 undo 6 save',
  '5 save undo 6',
  '5 undo save undo 6 save',
  '5 undo 7 undo save 6',
  '5 undo 6 close',
])
  test(`what is typed last reaches the chart, whichever answer comes late: ${keys}`, async context => {
    context.mock.timers.enable({ apis: ['setTimeout'] });
    for (let inTime = 0; inTime < 20; inTime++) {
      const { press, answer, unsettled, cells } = slowChart();
      for (const key of keys.split(' ')) press(key);
      await answer(inTime);
      // The time passes between the answers, so a limit set with `setTimeout` runs out while the
      // rest still wait.
      context.mock.timers.tick(600_000);
      await answer(Number.POSITIVE_INFINITY);
      // 5 goes into A1 and the cursor to A2; the undo brings back the 9 and the cursor, so 6 lands
      // in A1. Without waiting for the undo it would land in A2.
      assert.deepEqual([cells(), unsettled()], [[6, 1], []], `after ${inTime} answers`);
    }
  });
