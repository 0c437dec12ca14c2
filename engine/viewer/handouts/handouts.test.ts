/*
 * Checks how slides, speaker notes, page corners and outlines are laid out on paper, by reading
 * the primitives of the scenes that come back rather than painting them. The tests share one
 * sheet, one slide and a measurer that needs no font, so line breaks and page counts come out the
 * same on every computer. Outline text as RTF is matched as a string instead.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideNotes } from '#pptx/deck-model/notes.ts';
import type { Primitive, Scene } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { handoutPage, handoutSizes } from './handout-pages.ts';
import { notesPages } from './notes-page.ts';
import { outlinePages } from './outline-pages.ts';
import { outlineRichText } from './outline-text.ts';
import { withCorners } from './page-corners.ts';

/**
 * Each code unit is half an em wide, whatever the letter. A notes paragraph of 20 times `word `
 * has 100 of them: 600 points at size 12, as wide as the paper, and 550 at size 11.
 */
const measure: TextMeasurer = {
  measure: (text, font) => text.length * font.size * 0.5,
  fontMetrics: font => ({ ascent: font.size * 0.8, descent: font.size * 0.2 }),
};
const paper = { width: 600, height: 800 };
/**
 * The red square is centered on the slide's bottom right corner and turned by 45 degrees, so its
 * tips reach about 71 units past the edges. That makes it show both a misplaced transform and a
 * missing clip.
 */
const slide: Scene = {
  width: 960,
  height: 540,
  diagnostics: [],
  primitives: [
    { kind: 'rect', x: 0, y: 0, width: 960, height: 540, fill: '#ffffff' },
    {
      kind: 'rect',
      x: -50,
      y: -50,
      width: 100,
      height: 100,
      fill: '#ff0000',
      transform: { x: 960, y: 540, rotation: 45 },
    },
  ],
};

test('slides stand side by side on a page, and nothing of one reaches another', () => {
  const lying = { width: paper.height, height: paper.width };
  for (const [count, page] of handoutSizes.flatMap(count => [
    [count, paper] as const,
    [count, lying] as const,
  ])) {
    const { primitives } = handoutPage(
      Array.from({ length: count }, () => slide),
      count,
      page,
    );
    // The frame around a placed slide is told by its line of 0.5. The slide's own rectangles have
    // no stroke, and the writing rules beside three slides are of kind `line`.
    const frames = primitives.filter(item => item.kind === 'rect' && item.strokeWidth === 0.5);
    assert.equal(frames.length, count);
    const boxes = frames.map(item => item as Primitive & { kind: 'rect' });
    for (const [index, box] of boxes.entries()) {
      assert.ok(box.x >= 0 && box.x + box.width <= page.width && box.y + box.height <= page.height);
      assert.ok(Math.abs(box.width / box.height - 960 / 540) < 1e-6, 'slides keep their form');
      // Looking right, below and left is enough, as later slides don't stand above earlier ones.
      const apart = boxes
        .slice(index + 1)
        .every(
          other =>
            other.x >= box.x + box.width || other.y >= box.y + box.height || other.x + other.width <= box.x,
        );
      assert.ok(apart);
      // One primitive of each slide has a transform, so the same index finds the square belonging
      // to this frame. Its origin (960, 540) must land on the frame's bottom right corner.
      const turned = primitives.filter(item => item.transform)[index]!;
      assert.deepEqual(
        [turned.transform!.x, turned.transform!.y].map(Math.round),
        [box.x + box.width, box.y + box.height].map(Math.round),
      );
      assert.ok(turned.clip && Math.abs(turned.clip.width - box.width) < 1e-6);
    }
  }
});

const textsOf = ({ primitives }: Scene) => primitives.flatMap(item => (item.kind === 'text' ? [item] : []));

test('long notes are set a little smaller, or go on on further pages with nothing left out', () => {
  const notes = (length: number): SlideNotes => ({
    partPath: '',
    text: Array.from({ length }, () => 'word '.repeat(20)).join('\n'),
  });
  const pagesOf = (of: SlideNotes) => notesPages(slide, of, paper, measure).map(page => textsOf(page(slide)));
  // Paragraphs, pages and font size: 12 paragraphs still fit one page by shrinking to 11, while
  // 100 go back to 12 and run over six pages.
  for (const [length, pages, size] of [
    [2, 1, 12],
    [12, 1, 11],
    [100, 6, 12],
  ] as const) {
    const texts = pagesOf(notes(length));
    assert.equal(texts.length, pages, `${length} lines`);
    assert.equal(texts[0]![0]!.font.size, size, `${length} lines`);
    // Splitting an empty text still gives one item, so a blank piece would spoil the count just as
    // a lost word would.
    const words = texts.flat().flatMap(({ text }) => text.trim().split(' '));
    assert.equal(words.length, length * 20);
    assert.ok(texts.every(page => page.every(({ y }) => y > 0 && y <= paper.height - 50)));
  }
  // The mark's end is exclusive: 4 to 7 covers `two`, and the space before it stays with the plain
  // piece.
  const marked = {
    partPath: '',
    text: 'one two',
    format: {
      marks: [{ start: 4, end: 7, bold: true }],
      bullets: [null],
      lineBreaks: [false],
      endMarks: [null],
    },
  } as const;
  assert.deepEqual(
    pagesOf(marked)[0]!.map(({ text, font }) => [text, font.bold]),
    [
      ['one ', undefined],
      ['two', true],
    ],
  );
});

test('dates and numbers in the corners of a page are those of the day and the page', () => {
  // The number and the date carry outdated texts that must give way to the page's 7 and today's
  // date; the footer has no text and must draw nothing.
  const fields = [
    { type: 'hdr', text: 'Board' },
    { type: 'sldNum', text: '‹#›', field: 'slidenum' },
    { type: 'dt', text: '1/1/1990', field: 'datetime1', lang: 'en-US' },
    { type: 'ftr' },
  ];
  const texts = textsOf(withCorners({ ...slide, primitives: [] }, fields, 7, measure));
  const today = new Intl.DateTimeFormat('en-US').format(new Date());
  assert.deepEqual(
    texts.map(({ text }) => text),
    ['Board', '7', today],
  );
  assert.ok(texts[0]!.x < texts[1]!.x && texts[0]!.y < texts[1]!.y && texts[0]!.y === texts[2]!.y);
});

test('an outline goes on on the next page, with all titles', () => {
  // The cast lets the deck hold just what the outline reads; if the outline comes to read more of
  // a slide, it has to be added here.
  const shapes = [{ placeholderType: 'TITLE', textLines: [{ text: 'Title', level: 0 }] }];
  const deck = {
    firstSlideNum: 5,
    slides: Array.from({ length: 60 }, (_, index) => ({ index, shapes })),
  } as unknown as DeckModel;
  const pages = outlinePages(deck, paper, measure);
  assert.ok(pages.length > 1);
  assert.equal(pages.flatMap(textsOf).filter(item => item.text === 'Title').length, 60);
  // Numbering starts from `firstSlideNum`, so the slide with index 0 shows 5.
  assert.equal(textsOf(pages[0]!)[0]!.text, '5');
  assert.equal(outlinePages({ ...deck, slides: [] }, paper, measure).length, 1);
});

test('an outline as rich text keeps levels, signs of its own and letters of every script', () => {
  const lines = [{ text: 'C:\\{x}\té漢😀', level: 9 }];
  const text = outlineRichText([{ number: 1, title: 'Plan', lines }]);
  assert.match(text, /\\s1\\outlinelevel0\S* Plan\\par/);
  assert.match(text, /\\outlinelevel8\S* C:\\\\\\\{x\\\}\\tab \\u233\?\\u28450\?\\u-10179\?\\u-8704\?\\par/);
});
