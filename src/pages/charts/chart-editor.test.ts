import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ChartEditor } from './chart-editor.ts';
import type { ChartHost } from './chart-host.ts';

test('whoever comes back to a chart means all of it, not the title that was chosen before', () => {
  const elements = ['chart', 'title'].map(name => ({ kind: name, name, now: {} }));
  let selected = [{ id: 'sales' }];
  const editor = new ChartEditor({
    objects: { selected: () => selected, changed: () => undefined },
    facts: () => (selected.length > 0 ? { elements, points: [] } : undefined),
    places: async () => undefined,
  } as unknown as ChartHost);
  const meant = () => editor.element?.name;
  editor.choose('title');
  assert.equal(meant(), 'title');
  selected = [];
  assert.equal(meant(), undefined);
  selected = [{ id: 'sales' }];
  assert.equal(meant(), 'chart');
});
