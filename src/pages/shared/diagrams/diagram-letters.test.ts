/*
 * Lets letter commands act on a desk whose host only records the edits it is given, and compares
 * that record in one go at the end. What an edit is about follows from the item chosen just before
 * it, so the order of steps decides the expected list.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ShownItem } from '#objects/diagrams/shown-items.ts';
import type { DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import { DiagramDesk } from './diagram-desk.ts';
import type { DiagramHost } from './diagram-host.ts';
import { diagramLetters } from './diagram-letters.ts';

test('the tools for letters are about the chosen shape of a diagram, or about all of them', async () => {
  const edits: DiagramEdit[] = [];
  const shape = (item: string, fontSize: number, bold: boolean) =>
    ({ item, shape: `of ${item}`, text: { value: item }, letters: { fontSize, bold } }) as ShownItem;
  let selected: string | undefined = 'diagram';
  const host = {
    readOnly: false,
    diagram: () => selected,
    facts: () => ({ items: ['One', 'Two', 'below'].map((id, at) => ({ id, level: at === 2 ? 1 : 0 })) }),
    shown: () => [shape('One', 20, false), shape('Two', 12, true)],
    async edit(_: string, __: string, edit: DiagramEdit) {
      edits.push(edit);
    },
  } as unknown as DiagramHost;
  const desk = new DiagramDesk(host, () => {});
  const letters = () => diagramLetters(desk)!;
  // Two shapes are meant and their sizes, 20 and 12, differ, so no size is told and the edit below
  // names no shape.
  assert.equal(letters().font.size, undefined);
  await letters().change('Bold', { bold: true });
  desk.choose('Two');
  assert.deepEqual([letters().font.size, letters().font.bold], [12, true]);
  // Each call of `letters()` asks anew, because a source keeps the shape it was made for.
  await letters().resize(1);
  // A line within a shape means that shape.
  desk.choose('below');
  await letters().resize(-1);
  assert.deepEqual(edits, [
    { do: 'letters', look: { bold: true } },
    { do: 'letters', shape: 'of Two', grows: 1 },
    { do: 'letters', shape: 'of Two', grows: -1 },
  ]);
  selected = undefined;
  assert.equal(diagramLetters(desk), undefined);
});
