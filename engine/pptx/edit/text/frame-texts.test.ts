/*
 * Checks that texts outside the slide's own markup can be listed and written anew without harm to
 * what surrounds them. The first two tests send whole decks through the editor and read the result
 * back, so they cover storing as well. The last two work on small trees in memory and look at the
 * order of the texts and the markup after a write. In all of them a text is addressed by its place
 * in the list alone, so a changed order would put words in the wrong spot.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { chartTexts } from '#charts/edit/chart-texts.ts';
import { first } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseElement, parseLossless } from '#core/lossless/parse.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { diagramTexts } from '#smartart/data/diagram-texts.ts';
import '#test-support/documents/chart-workbooks.ts';
import { slideFile } from '#test-support/office-file.ts';

/**
 * Applies the operations as one batch and gives the new file. The fixed time keeps the stamp
 * independent of the clock.
 */
const edited = async (file: Uint8Array, ...operations: readonly DeckOperation[]) =>
  (await applyPptxEdits(file, operations as never, { stamp: { at: new Date(0) } })).bytes;

// Duplicating first and translating afterwards shows whether the two slides share a chart: if they
// did, the German names would turn up on both.
test('a translated chart leaves the chart of a copied slide as it is', async () => {
  const data = [
    [null, 'North', 'South'],
    ['One & two', 1, 2],
    ['Three', 3, 4],
  ];
  const chart = { form: 'column', left: 0, top: 0, width: 400, height: 300, data } as const;
  const file = await edited(slideFile(['']), { type: 'chart.insert', slideIndex: 0, frameId: 'new', chart }, {
    type: 'deck.duplicateSlide',
    slideIndex: 0,
  } as unknown as DeckOperation);
  // The id is read from the stored slide, because the later edit finds the chart by it in a new
  // batch.
  const [frame] = parsePptx(file, {}).slides[0]!.shapes;
  // The order is first series, its categories, next series. The null stands for “Three”, which
  // therefore stays English in the expected result.
  const texts = ['Norden', 'Eins & zwei', null, 'Süden'];
  const after = await edited(file, { type: 'frame.texts', slideIndex: 0, frameId: String(frame!.id), texts });
  const told = parsePptx(after, {}).slides.map(({ shapes }) => {
    const { series } = shapes[0]!.chartData!.chart!.groups[0]!;
    return [series.map(({ name }) => name), series[1]!.categories];
  });
  // The translated slide comes first, then the copy with its old names.
  assert.deepEqual(told, [
    [
      ['Norden', 'Süden'],
      ['Eins & zwei', 'Three'],
    ],
    [
      ['North', 'South'],
      ['One & two', 'Three'],
    ],
  ]);
});

// Names are written before a number changes in the same batch. If the data edit started from the
// old names, “North” would come back.
test('edited data of a translated chart keep its names', async () => {
  const data = [
    [null, 'North'],
    ['One', 1],
    ['Two', 2],
  ];
  const chart = { form: 'column', left: 0, top: 0, width: 400, height: 300, data } as const;
  const frameId = '2';
  const at = { slideIndex: 0, frameId };
  const after = await edited(
    slideFile(['']),
    { type: 'chart.insert', ...at, chart },
    { type: 'frame.texts', ...at, texts: ['Norden', 'Eins', 'Zwei'] },
    { type: 'chart.data', ...at, change: { number: { series: 0, point: 1, by: 3, step: 1 } } },
  );
  const { series } = parsePptx(after, {}).slides[0]!.shapes[0]!.chartData!.chart!.groups[0]!;
  const { name, categories, values } = series[0]!;
  // Point 1 of series 0 goes from 2 to 5, as one step of 3 is added; the other value stays 1.
  assert.deepEqual([name, categories, values], ['Norden', ['Eins', 'Zwei'], [1, 5]]);
});

// Both series point to the same data by its id, so “Jan” is listed once, after the first series
// that uses it, and not again after “B”.
test('series of a newer chart share the names of their categories', () => {
  const series = (name: string) =>
    `<cx:series><cx:tx><cx:txData><cx:v>${name}</cx:v></cx:txData></cx:tx><cx:dataId val="0"/></cx:series>`;
  const root = first(
    parseLossless(
      `<cx:chartSpace><cx:chartData><cx:data id="0"><cx:strDim type="cat"><cx:lvl><cx:pt idx="0">Jan</cx:pt></cx:lvl></cx:strDim></cx:data></cx:chartData><cx:chart><cx:title><a:t>Sales</a:t></cx:title><cx:plotArea>${series('A')}${series('B')}</cx:plotArea></cx:chart></cx:chartSpace>`,
    ),
  )!;
  const texts = chartTexts(root);
  assert.deepEqual(
    texts.map(({ text }) => text),
    ['Sales', 'A', 'Jan', 'B'],
  );
  // Place 2 is the category. The angle brackets must come out escaped, or the new name would break
  // the markup.
  texts[2]!.write('Januar <1>');
  assert.match(serialize(root), /<cx:pt idx="0">Januar &lt;1&gt;<\/cx:pt>/);
});

// The second point is a transition between shapes. It holds the same paragraph but must not count
// as a text, hence no others are expected.
test('a diagram says the same in its data and in its drawing', () => {
  const paragraph = '<a:p><a:r><a:rPr b="1"/><a:t>Fi</a:t></a:r><a:r><a:t>rst</a:t></a:r></a:p>';
  const data = first(
    parseLossless(
      `<dgm:dataModel><dgm:pt modelId="1"><dgm:t>${paragraph}</dgm:t></dgm:pt><dgm:pt modelId="2" type="sibTrans"><dgm:t>${paragraph}</dgm:t></dgm:pt></dgm:dataModel>`,
    ),
  )!;
  const drawing = parseElement(`<dsp:drawing><dsp:txBody>${paragraph}</dsp:txBody></dsp:drawing>`);
  // “Fi” and “rst” are two runs of one paragraph and are read as one text.
  const [text, ...others] = diagramTexts(data, drawing);
  assert.deepEqual([text?.text, others.length], ['First', 0]);
  text!.write('Erstens');
  // One write has to reach both trees. The new text stands in the first run, which keeps its bold
  // look.
  for (const tree of [data, drawing]) assert.match(serialize(tree), /<a:rPr b="1"\/><a:t>Erstens<\/a:t>/);
});
