import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ShownItem } from '#objects/diagrams/shown-items.ts';
import { DiagramDesk } from './diagram-desk.ts';
import type { DiagramHost } from './diagram-host.ts';

test('what is typed at a shape without text goes into no other text', () => {
  const shown = [
    { item: 'One', shape: 'heading', text: { value: 'One' } },
    { item: 'One', shape: 'details' },
  ];
  const host = {
    diagram: () => 'diagram',
    facts: () => ({ items: [{ id: 'One', level: 0 }] }),
    shown: () => shown as unknown as readonly ShownItem[],
  } as unknown as DiagramHost;
  const desk = new DiagramDesk(host, () => {});
  const takes = (shape: string, key: string) => {
    desk.choose('One', shape);
    return desk.key({ key } as KeyboardEvent);
  };
  // The letter is used up at the shape without text and passed on at the one with text. "F5" is
  // longer than one character, so it counts as no letter.
  assert.deepEqual(
    [takes('details', 'a'), takes('heading', 'a'), takes('details', 'F5')],
    [true, false, false],
  );
});
