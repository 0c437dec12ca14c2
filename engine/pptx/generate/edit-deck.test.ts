// What models misspell: refused, with the names that there are.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PptxEditOperation } from '#pptx/edit/batch/operation.ts';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import '#test-support/documents/chart-workbooks.ts';
import { slideFile, withPart } from '#test-support/office-file.ts';
import { editDeck } from './edit-deck.ts';

/**
 * One text shape with the id 2 and the word Hello. The helpers below address it by that id, and
 * later tests search for that word, so a change to either breaks tests that don't show it here.
 */
const text =
  '<p:sp><p:nvSpPr><p:cNvPr id="2" name="Title"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p><a:r><a:t>Hello</a:t></a:r></a:p></p:txBody></p:sp>';

/**
 * The look is typed as a bare object so that misspelled fields get past the type checker and reach
 * the check at run time.
 */
const font = (look: object) => ({
  type: 'shape.text',
  shapeId: '2',
  runs: [{ text: 'x', font: look }],
});
const lines = (look: object) => ({
  type: 'shape.textLines',
  shapeId: '2',
  lines: [{ text: 'x', ...look }],
});
const update = (updates: object) => ({ type: 'shape.update', shapeId: '2', updates });
/**
 * Nests a look one level deeper, so that the cases show names being checked inside of an update's
 * own objects too. What bevel returns is such a look and has to go through here.
 */
const threeD = (look: object) => update({ threeD: look });
const bevel = (preset: string) => ({ bevelTop: { preset, widthPt: 3, heightPt: 3 } });
/**
 * Its frame id 9 is the one that chart.data addresses below; the two must agree, or those cases
 * would fail for want of a chart and not for their names.
 */
const chart = {
  type: 'chart.insert',
  frameId: '9',
  chart: { form: 'bar', name: 'C', left: 0, top: 0, width: 300, height: 200 },
};
const change = (changed: object) => ({ type: 'chart.data', frameId: '9', change: changed });
/**
 * Complete but for its shapeId, which the cases add: once an id that no shape has, once the
 * shape's name in the place of its id.
 */
const effect = {
  type: 'animation.add',
  ...{ presetClass: 'entr', presetId: 10, presetSubtype: 0, start: 'onClick', durationMs: 500 },
};
const transition = (kind: string, options = {}) => ({ type: 'slide.transition', effect: { kind, options } });

/**
 * Pairs of an operation and what its refusal must say. Most patterns ask for a name that would
 * have been right as well as for the wrong one: underline “single” has to be answered with “sng”.
 * A new case needs only one fault, since the refusal is matched as a whole.
 */
const cases: readonly (readonly [object, RegExp])[] = [
  [font({ colour: '#FF0000' }), /no field “colour”, only name, color/],
  [font({ underline: 'single' }), /underline .*sng/],
  [font({ themeColor: 'blue' }), /themeColor .*accent1/],
  [font({ color: 'theme:primary' }), /color .*accent1/],
  [font({ color: 'prst:reddish' }), /color .*red/],
  [{ ...font({}), runs: [{ text: 'x', paragraph: { bulletNumberingFormat: 'decimal' } }] }, /arabicPeriod/],
  [lines({ underlineStyle: 'single' }), /sng/],
  [lines({ bulletNumberingFormat: 'decimal' }), /arabicPeriod/],
  [update({ fill: { type: 'solid', colour: '#FF0000' } }), /no field “colour”/],
  [update({ fill: { type: 'solid' } }), /fill.*color/],
  [update({ fill: { type: 'solid', color: 'theme:primary' } }), /accent1/],
  [update({ fill: { type: 'gradient' } }), /fill.*two gradientStops/],
  [update({ fill: { type: 'picture' } }), /fill.*imageData/],
  [{ type: 'text.field', shapeId: '2', field: 'page' }, /field .*slidenum/],
  [update({ fill: { type: 'pattern', patternPreset: 'dots' } }), /patternPreset .*pct20/],
  [update({ outline: { width: 6 } }), /no field “width”, only .*widthPt/],
  [update({ autoShapeType: 'circle' }), /autoShapeType .*ellipse/],
  [update({ prstTxWarp: { preset: 'arch' } }), /preset .*textArchUp/],
  [threeD({ cameraPreset: 'front' }), /orthographicFront/],
  [threeD({ lightRig: 'sunny' }), /sunrise|sunset/],
  [threeD({ presetMaterial: 'gold' }), /metal/],
  [threeD(bevel('round')), /circle/],
  [{ ...effect, shapeId: '77' }, /no shape 77|77/],
  [{ ...effect, shapeId: 'Title' }, /Title/],
  [transition('Fade'), /kind .*fade/],
  [transition('push', { direction: 'left' }), /only dir/],
  [transition('push', { dir: 'left' }), /one of l, u, r, d/],
  [change({ title: 'Revenue' }), /no field “title”, only .*elements/],
  [change({ data: [['', 'a']] }), /no field “data”/],
  [change({ elements: { title: { txt: 'x' } } }), /no field “txt”, only .*text/],
];

// The loop hands the same file to every case; a refused edit gives back no file, so no case builds
// on another.
test('misspelled fields and names are refused, and those that there are are told', async () => {
  const file = slideFile([text]);
  for (const [operation, reason] of cases) {
    // Among the cases just the chart.data ones have a frameId. The file holds no chart, so these
    // run as two operations, chart.insert and then chart.data, and the second is the one to be
    // refused.
    const isOfChart = 'frameId' in operation;
    const operations = [...(isOfChart ? [chart] : []), operation].map(each => ({ slideIndex: 0, ...each }));
    // An operation that is wrongly taken gives “Saved”, which matches none of the patterns, so it
    // fails at the assertion below like a wrong message does.
    const refused = await editDeck(file, operations as unknown as PptxEditOperation[], 'Ann').then(
      () => 'Saved',
      (error: Error) => error.message,
    );
    // All cases share one test, so the operation is given as the message: without it nobody could
    // tell which one failed.
    assert.match(refused, reason, JSON.stringify(operation));
    // The small “no” counts: runOperations ends its refusal of placeholder keys with a capital “No
    // changes were saved.”, which this would not match.
    assert.match(refused, /no changes were saved/);
  }
});

test('a new slide shows its number where the others do', async () => {
  // A slide number as a placeholder whose text is a field. Slide and layout get the same type and
  // idx and differ in the name alone.
  const number = (name: string) =>
    `<p:sp><p:nvSpPr><p:cNvPr id="4" name="${name}"/><p:cNvSpPr/><p:nvPr><p:ph type="sldNum" idx="12"/></p:nvPr></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p><a:fld id="{0}" type="slidenum"><a:t>1</a:t></a:fld></a:p></p:txBody></p:sp>`;
  const part = 'ppt/slideLayouts/slideLayout1.xml';
  const plain = slideFile([text + number('a'), text]);
  const file = withPart(plain, part, xml => xml.replace('</p:spTree>', `${number('b')}</p:spTree>`));
  // Reads the text of the number field of each slide after the insertion; undefined stands for a
  // slide without one.
  const numbers = async (insertIndex: number) => {
    const insert = { type: 'deck.insertSlide', slideIndex: 0, insertIndex };
    const { slides } = parsePptx(await editDeck(file, [insert], 'Ann'));
    return slides.map(({ shapes }) => shapes.find(({ autoField }) => autoField === 'slidenum')?.textContent);
  };
  assert.deepEqual(await numbers(1), ['1', '‹#›', undefined]);
  assert.deepEqual(await numbers(2), ['1', undefined, undefined]);
});

test('only edits that mean one slide need its index', async () => {
  // Builds its file anew with each call, so the refused edit below starts from two slides again.
  const asked = (...operations: readonly object[]) =>
    editDeck(slideFile([text, text]), operations as readonly PptxEditOperation[], 'Ann');
  const insert = { type: 'deck.insertSlide', insertIndex: 2 };
  const replace = { type: 'deck.replaceText', find: 'Hello', replacement: 'Bye' };
  // None of the three has a slideIndex. Two slides become three, then lose the first; what was
  // second now comes first, and its Hello becomes Bye. Hence two slides, and Bye on the first.
  const file = await asked(insert, { type: 'deck.deleteSlides', deletedSlideIndexes: [0] }, replace);
  const { slides } = parsePptx(file);
  assert.deepEqual([slides.length, slides[0]!.shapes[0]!.textContent], [2, 'Bye']);
  await assert.rejects(asked({ type: 'deck.duplicateSlide' }), /slideIndex/);
});

test('an edit that changes nothing is told', async () => {
  const replace = (find: string) => ({ type: 'deck.replaceText', slideIndex: 0, find, replacement: 'Bye' });
  const notes: string[] = [];
  await editDeck(
    slideFile([text, text]),
    [replace('Helo'), replace('Hello'), replace('Hello')],
    'Ann',
    note => notes.push(note),
  );
  // “Helo” is nowhere in the file. The second operation finds Hello and so leaves no note; the
  // third looks for the same word after it is gone. The places count from 0 in the list as it was
  // given.
  assert.deepEqual(notes, [
    'operations[0] (deck.replaceText) changed nothing.',
    'operations[2] (deck.replaceText) changed nothing.',
  ]);
});

test('what a file had all along goes back into it, whatever it is called there', async () => {
  // Holds spellings that the first test sees refused, such as “single” and “dots”, and fields like
  // styleKeys that a file may bring along.
  const read = [
    lines({ underlineStyle: 'single', styleKeys: ['x'] }),
    update({
      fill: { type: 'pattern', patternPreset: 'dots', patternForeground: '#FF0000', themeFillIndex: 1 },
    }),
    transition('fromTomorrow', { twist: 'left' }),
  ].map(each => ({ slideIndex: 0, ...each })) as unknown as PptxEditOperation[];
  const stamp = { at: new Date(0), by: 'Ann' };
  // Passing means not throwing: without isStrict the list is taken as it is. The same list with
  // isStrict, which runOperations sets, must fail and name the field.
  await applyPptxEdits(slideFile([text]), read, { stamp });
  await assert.rejects(applyPptxEdits(slideFile([text]), read, { stamp, isStrict: true }), /“styleKeys”/);
});
