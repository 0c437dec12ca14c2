/*
 * Runs a real ChartEditor against small stub hosts and checks which element it takes as meant
 * after selections, changed data, clicks, typing and pulls. The stubs are cast through `unknown`,
 * so a required method that one lacks fails when it is called, not when types are checked. The
 * editor compares facts by identity: handing back the same object tells it that the chart hasn't
 * changed. Clicks and the search for an element's place finish in promises, so the tests that use
 * them wait for `setImmediate` before they look at the outcome.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setImmediate } from 'node:timers/promises';
import { ChartEditor } from './chart-editor.ts';
import type { ChartHost } from './chart-host.ts';

test('whoever comes back to a chart means all of it, not the title that was chosen before', () => {
  const elements = ['chart', 'title'].map(name => ({ kind: name, name, now: {} }));
  let selected = [{ id: 'sales' }];
  const editor = new ChartEditor({
    objects: { selected: () => selected, changed: () => undefined },
    facts: () => (selected.length > 0 ? { elements, points: [], series: [] } : undefined),
    places: async () => undefined,
  } as unknown as ChartHost);
  const meant = () => editor.element?.name;
  editor.choose('title');
  assert.equal(meant(), 'title');
  selected = [];
  // This read is part of the scenario, not just a check: asking for the element while nothing is
  // selected makes the editor drop its choice. Without it the same id would come back unnoticed
  // and the title would still be meant.
  assert.equal(meant(), undefined);
  selected = [{ id: 'sales' }];
  assert.equal(meant(), 'chart');
});

test('a chosen bar or series isn’t taken for another one when some come or go', () => {
  const elements = ['chart', 'series:0', 'series:1'].map(name => ({ kind: name, name, now: {} }));
  const withCounts = (...counts: readonly number[]) => ({
    elements: elements.slice(0, counts.length + 1),
    points: [],
    series: counts.map((count, at) => ({ name: `series:${at}`, count })),
  });
  let facts = withCounts(4, 4, 4);
  const editor = new ChartEditor({
    objects: { selected: () => [{ id: 'sales' }], changed: () => undefined },
    facts: () => facts,
    places: async () => undefined,
  } as unknown as ChartHost);
  editor.choose('series:1/point:2');
  // Counts are compared with the 4, 4, 4 noted at the choice. With 5, 5, 5 the number of series
  // still fits, so just the point is dropped; with 4, 4 a series is gone and the choice falls back
  // to the chart, though `series:1` is still among the elements.
  const meant = [
    [4, 4, 4],
    [5, 5, 5],
    [4, 4],
  ].map(counts => {
    facts = withCounts(...counts);
    return editor.element?.name;
  });
  assert.deepEqual(meant, ['series:1/point:2', 'series:1', 'chart']);
});

test('a double click on a bar opens the looks of its series, another one those of the bar', async () => {
  const elements = ['chart', 'series:0'].map(name => ({ kind: name, name, now: {} }));
  const opened: (string | undefined)[] = [];
  const [width, height] = [100, 100];
  const editor: ChartEditor = new ChartEditor({
    objects: { selected: () => [{ id: 'sales' }], changed: () => undefined },
    // `facts` is declared further down, which works because the constructor asks the host for
    // nothing; the first click comes after the declaration.
    facts: () => facts,
    places: async () => ({
      width,
      height,
      places: [{ element: 'series:0/point:1', box: { x: 0, y: 0, width, height } }],
    }),
    openFormat: () => opened.push(editor.element?.name),
  } as unknown as ChartHost);
  const facts = { elements, points: [], series: [{ name: 'series:0', count: 2 }] };
  for (let time = 0; time < 2; time++) {
    // In the first round the clicks choose the series, then its point, and opening steps back to
    // the series. In the second they start from the series, so the second click finds the point
    // already chosen and opening stays there.
    for (let click = 0; click < 2; click++) editor.inner.pick({ x: 0.5, y: 0.5 });
    editor.inner.open?.();
    await setImmediate();
  }
  assert.deepEqual(opened, ['series:0', 'series:0/point:1']);
});

test('what is typed right after a double click on a title is its text', async () => {
  // The empty `format` is needed: the ground below a title's letters is read from `format.fill` of
  // the title and the chart.
  const elements = ['chart', 'title'].map(name => ({ kind: name, name, now: {}, format: {} }));
  const facts = { elements, points: [], series: [] };
  const box = { x: 0, y: 0, width: 100, height: 20 };
  const editor = new ChartEditor({
    objects: { selected: () => [{ id: 'sales' }], changed: () => undefined },
    facts: () => facts,
    places: async () => ({ width: 100, height: 100, places: [{ element: 'title', box }] }),
  } as unknown as ChartHost);
  const typed: unknown[] = [];
  // Stands in for the text field: it takes text once the title's place is known, and until then
  // its refusal makes the editor keep what is typed.
  editor.inner.type = text => {
    if (typed.length === 0 && editor.inner.chosen()?.text) typed.push(text);
    return typed.length > 0;
  };
  for (let click = 0; click < 2; click++) editor.inner.pick({ x: 0.5, y: 0.1 });
  editor.inner.open?.();
  assert.deepEqual([editor.type('A'), editor.type('g'), typed], [true, true, []]);
  await setImmediate();
  assert.deepEqual(typed, ['Ag']);
});

test('the handles of a shape that can go no further come back to it', async () => {
  const shape = { kind: 'drawing', name: 'drawing:0', now: {} };
  const facts = { elements: [{ kind: 'chart', name: 'chart', now: {} }, shape], points: [], series: [] };
  const box = { x: 50, y: 50, width: 50, height: 50 };
  const editor = new ChartEditor({
    objects: { selected: () => [{ id: 'sales' }], changed: () => undefined },
    facts: () => facts,
    places: async () => ({ width: 100, height: 100, places: [{ element: shape.name, box }] }),
    edit: () => undefined,
  } as unknown as ChartHost);
  const shown: unknown[] = [];
  editor.choose(shape.name);
  // The first call finds no place yet and starts the search for it; a pull before that has settled
  // would be ignored.
  editor.inner.chosen();
  await setImmediate();
  // Set after the search has settled, as that refreshes too and would add a second entry.
  editor.inner.refresh = () => shown.push(editor.inner.chosen()?.box);
  editor.inner.place?.({ x: 0.9, y: 0.9, width: 0.5, height: 0.5 });
  assert.deepEqual(shown, [{ x: 0.5, y: 0.5, width: 0.5, height: 0.5 }]);
});
