/*
 * Checks when a change to a shape, a slide or a deck also has to fit text anew, and which
 * operations come of it. Each test builds bare shapes and a session whose measurements are fixed
 * or follow from a simple sum, so the expected scale or height can be worked out by hand. The
 * casts let shapes leave out fields, and those count: a missing `autoSize`, scale or width takes
 * the default in `fittedValues`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { fitsTexts, fittedShapes, withFittedText, writtenText } from './text-target.ts';

test('texts fit shapes that change their size, but for those of a diagram, which is drawn anew', () => {
  const text = { textContent: 'Go', autoSize: 'SHAPE_TO_FIT_TEXT', left: 0, top: 0, height: 50 };
  const slide = (width: number) =>
    ({
      index: 0,
      shapes: [
        { id: 1, shapeType: 'DIAGRAM', width },
        { ...text, id: 2, width, parentGroupId: 1 },
        { ...text, id: 3, width },
      ],
    }) as unknown as Slide;
  // Shape 3 is 50 high and measures 80, so it gets an update. Shape 2 measures the same but
  // belongs to the diagram, and shape 1 has no text.
  const view = { session: { text: () => ({ fittedHeight: 80 }) } } as unknown as SlidesView;
  const { operations } = fittedShapes(view, slide(100), slide(60));
  assert.deepEqual(
    operations.map(operation => 'shapeId' in operation && operation.shapeId),
    ['3'],
  );
});

test('shrunken text grows when columns or another direction give it room', () => {
  const shape = {
    ...{ id: 2, textContent: 'Go', autoSize: 'TEXT_TO_FIT_SHAPE', autoFitFontScale: 0.5 },
  } as unknown as SlideShape;
  const slide = { index: 0, shapes: [shape] } as unknown as Slide;
  // One column gives 0.5, which is the scale the shape already has, and two give 1, so only a
  // second column makes a difference.
  const fit = ({ textColumnCount: columns = 1 }: SlideShape) => ({
    fontScale: columns / 2,
    spacingReduction: 0,
  });
  const text = (_: Slide, each: SlideShape) => ({ fit: () => fit(each) });
  const view = { session: { text } } as unknown as SlidesView;
  assert.deepEqual(withFittedText(view, slide, shape, { textColumnCount: 2 }), {
    ...{ textColumnCount: 2, autoFitFontScale: 1, autoFitLineSpacingReduction: 0 },
  });
  // `textUpright` is not among the keys that decide the room, so the change comes back as it was.
  assert.deepEqual(withFittedText(view, slide, shape, { textUpright: true }), { textUpright: true });
});

test('another layout or theme fits the texts that shrink, and leaves slides that stayed the same', () => {
  const shape = (id: number, autoSize: string) => ({ id, textContent: 'Go', autoSize, width: 9, height: 9 });
  const slide = (index: number) =>
    ({ index, shapes: [shape(2, 'TEXT_TO_FIT_SHAPE'), shape(3, 'NONE')] }) as unknown as Slide;
  // `old` and `next` are equal but separate objects. Slides are compared by identity, so only
  // `same`, which is in both decks, is skipped.
  const [same, old, next] = [slide(0), slide(1), slide(1)];
  const deck = (...slides: Slide[]) => ({ slides }) as unknown as DeckModel;
  const text = () => ({ fit: () => ({ fontScale: 0.7, spacingReduction: 0 }) });
  const view = { session: { stageFor: () => ({ text }) } } as unknown as SlidesView;
  const updates = { autoFitFontScale: 0.7, autoFitLineSpacingReduction: 0 };
  assert.deepEqual(fitsTexts(view)(deck(same, old), deck(same, next)), [
    { type: 'shape.update', slideIndex: 1, shapeId: '2', updates },
  ]);
});

test('text of older slides that was too long before stays as it is, and shrinks where an edit takes its room', () => {
  const shape = (id: number) => ({ id, textContent: 'Go', isPlaceholder: true, placeholderType: 'BODY' });
  const slide = (room: number) => ({ partPath: 'a', index: 0, room, shapes: [shape(2), shape(3)] });
  const deck = (room: number) => ({ slides: [slide(room)] }) as unknown as DeckModel;
  // The id doubles as the room a text needs. With room 2, shape 2 fits at scale 1, but shape 3
  // gets 2/3 and so ran over already. With room 1, shape 2 drops to 1/2 and is shrunk.
  const text = (_: DeckModel, { room }: ReturnType<typeof slide>, { id }: SlideShape) => ({
    fit: () => ({ fontScale: Math.min(1, room / Number(id)), spacingReduction: 0 }),
  });
  const view = { session: { stageFor: () => ({ text }) } } as unknown as SlidesView;
  const shrunk = fitsTexts(view)(deck(2), deck(1)).map(
    operation => 'shapeId' in operation && operation.shapeId,
  );
  assert.deepEqual(shrunk, ['2']);
});

test('the box of an equation is measured with the size that its letters get', () => {
  const equation = '<m:oMath><m:r><a:rPr lang="en-US" sz="1800"/><m:t>x</m:t></m:r></m:oMath>';
  const lines = (fontSize: number) => [{ text: 'x', level: 0, runs: [{ text: 'x', equation, fontSize }] }];
  const shape = {
    ...{ id: 2, left: 0, top: 0, width: 50, height: 20, autoSize: 'SHAPE_TO_FIT_TEXT', textLines: lines(18) },
  } as unknown as SlideShape;
  const measured: string[] = [];
  const text = (_: Slide, { textLines }: SlideShape) => {
    measured.push(/sz="(\d+)"/.exec(textLines![0]!.runs[0]!.equation!)![1]!);
    return { fittedHeight: 30 };
  };
  const view = { session: { text } } as unknown as SlidesView;
  const slide = { index: 0, shapes: [shape] } as unknown as Slide;
  // Size 24 is written as 2400 in the equation before measuring, and the height grows from 20 to
  // the measured 30.
  const written = writtenText(view, slide, { shape }, lines(24));
  assert.deepEqual([measured, written.shape.height], [['2400'], 30]);
});
