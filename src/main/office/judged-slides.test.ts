/*
 * Checks which faults judgedSlides reports for a deck, and that it is silent about slides already
 * present in earlier files. One crowded slide gathers the faults, and later cases change the deck
 * around it without touching its shapes. A second test covers the placeholder title of a chart.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { editDeck } from '#pptx/generate/edit-deck.ts';
import { slideFile } from '#test-support/office-file.ts';
import '#test-support/documents/chart-workbooks.ts';
import { judgedSlides } from './judged-slides.ts';

/**
 * Places a text box of 200 by 60 on the second slide unless `more` says otherwise. The places
 * passed in decide which shapes overlap, so moving one may add or remove faults.
 */
const box = (shapeId: string, left: number, top: number, textContent: string, more = {}) => ({
  type: 'shape.insert',
  slideIndex: 1,
  shapeId,
  shape: { shapeType: 'TEXT_BOX', left, top, width: 200, height: 60, textContent, fontSizePt: 18, ...more },
});

/**
 * The field stores “2” as its text, the number of the slide it sits on. It matters below, where
 * that slide moves to another place.
 */
const number =
  '<p:sp><p:nvSpPr><p:cNvPr id="70" name="Number"/><p:cNvSpPr txBox="1"/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="11000000" y="6000000"/><a:ext cx="600000" cy="500000"/></a:xfrm></p:spPr><p:txBody><a:bodyPr/><a:p><a:fld id="{0}" type="slidenum"><a:rPr/><a:t>2</a:t></a:fld></a:p></p:txBody></p:sp>';

test('a model hears of text that runs out, lies on other text or beside the slide, where it changed slides', async () => {
  const long = 'A sentence that goes on and on. '.repeat(12);
  // Most shapes carry one fault, while a, f and n show that ordinary text brings none. Box c
  // starts at 30, 130, inside b, which starts at 20, 120. Shape l is inserted after k at the same
  // place and so covers its text. Box i sets no text colour on a dark fill, and o has text and
  // highlight in the same colour.
  const crowded = await editDeck(
    slideFile(['', number]),
    [
      box('a', 20, 20, 'Fine'),
      box('b', 20, 120, long, { autoSize: 'NONE' }),
      box('c', 30, 130, 'On the other'),
      box('d', 900, 20, 'Half outside'),
      box('e', 300, 20, long, { autoSize: 'TEXT_TO_FIT_SHAPE' }),
      box('f', 300, 300, 'Two words', { autoSize: 'TEXT_TO_FIT_SHAPE' }),
      box('g', 300, 400, 'Tiny', { fontSizePt: 7 }),
      box('h', 520, 400, 'Negotiation', { width: 70 }),
      box('i', 620, 400, 'Dark', { fill: { type: 'solid', color: '#1F4E79' } }),
      {
        type: 'table.insert',
        slideIndex: 1,
        frameId: '90',
        table: { left: 20, top: 300, width: 120, height: 40, values: [['Responsible', 'A']] },
      },
      box('j', 620, 20, 'Costs **fall** again'),
      box('k', 20, 400, 'Under a bar'),
      {
        ...box('l', 20, 400, ''),
        shape: {
          shapeType: 'AUTO_SHAPE',
          left: 20,
          top: 400,
          width: 200,
          height: 40,
          fill: { type: 'solid', color: '#888888' },
        },
      },
      box('m', 300, 460, long, { wordWrap: false }),
      box('n', 20, 470, 'Label', {
        shapeType: 'AUTO_SHAPE',
        autoShapeType: 'roundRect',
        height: 21.6,
        fontSizePt: 14,
      }),
      box('o', 20, 210, 'Marked', {
        textLines: [
          { text: 'Marked', runs: [{ text: 'Marked', color: '#0B5FFF', highlightColor: '#0B5FFF' }] },
        ],
      }),
    ],
    'Test',
  );
  // Drops the first quoted text of each line, so that the patterns below need to cover just the
  // shape number and the fault.
  const told = judgedSlides(crowded).map(line => line.replace(/ "[^"]*"/, ''));
  const faults = [
    /^Look at these/,
    /^2 slide\(s\): 4 overflowing/,
    /^$/,
    /^Slide 2 \[FAULTY\]/,
    /shape \d+ holds \d+ % more text/,
    /shape \d+ reaches beyond the slide/,
    /shape \d+ holds \d+ % more text/,
    /shape \d+ has letters of 7 pt/,
    /shape \d+ breaks the word “Negotiation”/,
    /shape \d+ breaks the word “Responsible”: make its column/,
    /shape \d+ shows “\*\*” as it is/,
    /shape \d+ has text under shape \d+/,
    /shape \d+ has a line that leaves the slide/,
    /shapes \d+ and \d+ lie on each other/,
    /text of shape \d+ can’t be read/,
    /text of shape \d+ can’t be read/,
  ];
  // The count is checked first and prints all lines when it fails, so an additional report can't
  // go unnoticed. The loop then compares by index, which makes the order of the reports part of
  // the test.
  assert.equal(told.length, faults.length, told.join('\n'));
  for (const [index, fault] of faults.entries()) assert.match(told[index]!, fault);
  // The note goes to the first slide. The crowded one is the same as in the earlier file, so its
  // faults aren't told again.
  const notes = await editDeck(crowded, [{ type: 'slide.notes', slideIndex: 0, text: 'x' }], 'Test');
  assert.deepEqual(judgedSlides(notes, crowded), []);
  // Its number changes with its place.
  const insert = { type: 'deck.insertSlide', slideIndex: 0, insertIndex: 0, blank: true };
  // The blank slide pushes the crowded one from second to third place. That alone must not count
  // as a change.
  assert.deepEqual(judgedSlides(await editDeck(crowded, [insert], 'Test'), crowded), []);
  // A shorter copy, made beside other presentations.
  const shorter = { type: 'deck.deleteSlides', slideIndex: 0, deletedSlideIndexes: [0] };
  const copy = await editDeck(crowded, [shorter], 'Test');
  // Deleting the first slide leaves the crowded one. The direct predecessor doesn't have it, but
  // the third argument does, and that is enough to keep quiet about it.
  assert.deepEqual(judgedSlides(copy, slideFile(['']), crowded), []);
});

test('a model hears of a chart that shows the words that wait for a title', async () => {
  // Whatever `title` holds is spread over the chart, so an empty object makes a chart for which no
  // title was given.
  const told = async (title: object) => {
    const data = [
      ['', '2026', '2027'],
      ['North', 1, 2],
    ];
    const chart = { form: 'column', left: 60, top: 60, width: 500, height: 300, data, ...title };
    const insert = { type: 'chart.insert', slideIndex: 0, frameId: '9', chart };
    return judgedSlides(await editDeck(slideFile(['']), [insert], 'Test')).join('\n');
  };
  // The untitled chart is reported with the words it would show, and giving a title removes that
  // line.
  assert.match(await told({}), /shows “Chart Title” as its title/);
  assert.doesNotMatch(await told({ title: 'Sales' }), /as its title/);
});
