import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import { chartLetters } from './chart-letters.ts';

test('larger letters for a whole chart leave its title larger than the rest', () => {
  const element = (kind: string, fontSize: number) => ({ kind, name: kind, now: { font: { fontSize } } });
  const elements = [element('chart', 10), element('title', 18), element('legend', 12)];
  const edits: ChartEdit[] = [];
  const editor = {
    element: elements[0],
    facts: { elements },
    host: { edit: (_: string, edit: ChartEdit) => edits.push(edit) },
    colors: {},
  } as unknown as ChartEditor;
  const letters = chartLetters(editor)!;
  // Title at 18 and legend at 12 share no size, so none is reported; the chart's own 10 isn't
  // consulted.
  assert.equal(letters.font?.size, undefined);
  letters.resize(1);
  assert.deepEqual(edits, [
    { elements: { title: { font: { fontSize: 20 } }, legend: { font: { fontSize: 14 } } } },
  ]);
});
