/*
 * Builds slides of three shapes whose ids repeat, are missing or are not numbers, and checks which
 * ids parsing gives them. Each id is then handed to a delete edit, which must remove that one
 * shape and leave the other two in order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';

/**
 * Takes the id as a whole attribute, so that a case can leave it out or write it with spaces and
 * single quotes.
 */
const box = (id: string, name: string) =>
  `<p:sp><p:nvSpPr><p:cNvPr ${id} name="${name}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="952500" cy="952500"/></a:xfrm></p:spPr></p:sp>`;
const twice = (shape: string) =>
  `<mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006" xmlns:a14="http://schemas.microsoft.com/office/drawing/2010/main"><mc:Choice Requires="a14">${shape}</mc:Choice><mc:Fallback>${shape}</mc:Fallback></mc:AlternateContent>`;

test('an edit reaches the shape that is meant, also where a program gave several one id, or none', async () => {
  // New ids count on from the highest usable one: in the last case 7 and 3 stay, and "x" becomes
  // 8.
  const cases: [ids: [string, string, string], read: number[]][] = [
    [
      ['id="4"', 'id="4"', 'id="4"'],
      [4, 5, 6],
    ],
    // The slide itself has the first.
    [
      ['id="1"', '', "id = '9'"],
      [10, 11, 9],
    ],
    [
      ['id="7"', 'id="x"', 'id="3"'],
      [7, 8, 3],
    ],
  ];
  const names = ['A', 'B', 'C'];
  for (const [ids, read] of cases) {
    const shapes = ids.map((id, at) => box(id, names[at]!));
    const file = slideFile([shapes[0]! + twice(shapes[1]!) + shapes[2]!]);
    const shown = parsePptx(file).slides[0]!.shapes;
    assert.deepEqual(
      shown.map(({ id }) => id),
      read,
    );
    // Every removal starts from the unedited file. Names tell the shapes apart, as their stored
    // ids may be equal.
    for (const { id, name } of shown) {
      const removal = { type: 'shape.delete', slideIndex: 0, shapeId: String(id) } as const;
      const { bytes } = await applyPptxEdits(file, [removal], { stamp: { at: new Date(0), by: 'Ann' } });
      assert.deepEqual(
        parsePptx(bytes).slides[0]!.shapes.map(shape => shape.name),
        names.filter(each => each !== name),
      );
    }
  }
});
