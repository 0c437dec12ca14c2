/*
 * Checks how indents are split into fields and put together again, by way of paragraphGroups and
 * changedParagraphs, without opening a dialog.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ParagraphStyle } from '#docx/model/paragraph.ts';
import { changedParagraphs, paragraphGroups } from './paragraph-fields.ts';

const style = (left: number, firstLine: number) =>
  ({ left, firstLine, right: 0, before: 0, after: 0, line: 240, lineRule: 'auto' }) as ParagraphStyle;

test('a hanging indent moves the lines below the first one, which stays where it is', () => {
  const fields = paragraphGroups(style(36, -18)).flatMap(group => group.fields);
  const shown = (id: string) => fields.find(field => field.id === id)!.value;
  assert.deepEqual([shown('left'), shown('special'), shown('by')], [18, 'hanging', 18]);
  // Each row has a paragraph, the changed fields and the look expected. In the last one, the edge
  // seen stays at 18, so a hang of 36 moves the stored indent to 54. The third leaves out
  // firstLine, as neither field for it changed.
  for (const [before, changed, after] of [
    [style(0, 0), { special: 'hanging', by: 36 }, { left: 36, firstLine: -36 }],
    [style(36, -36), { special: 'none', by: 0 }, { left: 0, firstLine: 0 }],
    [style(36, -18), { left: 0 }, { left: 18 }],
    [style(36, -18), { by: 36 }, { left: 54, firstLine: -36 }],
  ] as const)
    assert.deepEqual(changedParagraphs(before, changed), after);
});
