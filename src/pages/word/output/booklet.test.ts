/*
 * Checks how a booklet orders its pages on the sheets and how large it draws them. Both tests
 * build a document of plain pages through `pagesOf`, each with its own number as its one text, and
 * read the finished sides back. The position of a text tells which half a page landed on, and its
 * font size tells how much the page was scaled.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Scene } from '#types/scene.ts';
import { booklet } from './booklet.ts';

/**
 * The text sits at x 10 on its page, which the first test relies on to find it again. Numbers
 * count from 1, while `index` counts from 0.
 */
const pagesOf = (count: number, width: number, height: number, isRightToLeft = false) => {
  const page = (index: number): Scene => ({
    width,
    height,
    diagnostics: [],
    primitives: [
      {
        kind: 'text',
        x: 10,
        y: 20,
        text: `${index + 1}`,
        font: { family: 'Arial', size: 10, color: '#000000' },
      },
    ],
  });
  return booklet({ count, page }, { width, height }, isRightToLeft);
};

test('sheets of a booklet carry its pages so that they follow each other once it is folded', async () => {
  // Six pages need eight places, so two stay empty, shown as '-'. The outer sheet has 8 and 1 in
  // front, 2 and 7 behind; with 7 and 8 missing, that reads '- 1' and '2 -'.
  const cases: [count: number, sides: string[], isRightToLeft?: true][] = [
    [1, ['- 1', '- -']],
    [4, ['4 1', '2 3']],
    [6, ['- 1', '2 -', '6 3', '4 5']],
    [4, ['1 4', '3 2'], true],
  ];
  for (const [count, expected, isRightToLeft] of cases) {
    const { count: sides, page } = pagesOf(count, 400, 600, isRightToLeft);
    const found = await Promise.all(
      Array.from({ length: sides }, async (_, side) => {
        // Sides are 800 wide for pages of 400, so a text at 10 is on the left half and one at 410
        // on the right.
        const { primitives } = await page(side);
        const texts = primitives.filter(each => each.kind === 'text');
        const at = (x: number) => texts.find(each => each.x === x)?.text ?? '-';
        return `${at(10)} ${at(410)}`;
      }),
    );
    assert.deepEqual(found, expected, `${count} pages`);
  }
});

test('small pages of a booklet keep their size, and others fit on the paper of the document', async () => {
  const size = async (width: number, height: number) => {
    const { primitives, ...sheet } = await pagesOf(4, width, height).page(0);
    const [text] = primitives.filter(each => each.kind === 'text');
    return [sheet.width, sheet.height, text!.font.size];
  };
  assert.deepEqual(await size(400, 600), [800, 600, 10]);
  // A sheet of 1000 by 600 gives each page 500 by 600. Height is the tighter limit: 600 / 1000 is
  // 0.6, so the font of 10 becomes 6.
  assert.deepEqual(await size(600, 1000), [1000, 600, 6]);
});
