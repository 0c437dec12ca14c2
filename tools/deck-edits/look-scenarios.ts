// Edits of colors, defaults and fields, for `main.ts`.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { Scenario } from './scenarios.ts';

/** The first shape with a text that is no placeholder and stands in no diagram. */
function model({ slides }: DeckModel): { readonly at: { slideIndex: number; shapeId: string } } | undefined {
  // The model id is compared with undefined, not tested for truth, so that even an empty one marks
  // a shape as part of a diagram.
  const fits = (shape: SlideShape) =>
    shape.elementTag === 'p:sp' &&
    !shape.isPlaceholder &&
    shape.smartArtShapeModelId === undefined &&
    shape.textContent !== '';
  // Slides are searched in order and the first match ends the search. Operations name shapes by
  // strings, hence the conversion of the numeric id.
  for (const { index: slideIndex, shapes } of slides) {
    const shape = shapes.find(fits);
    if (shape) return { at: { slideIndex, shapeId: String(shape.id) } };
  }
  return undefined;
}

/**
 * Turns a list of operations for one place into the `edit` of a scenario. The shape is looked up
 * anew for each deck. Where none fits, the answer is undefined and the runner skips the deck, so
 * the scenarios below needn't check for that.
 */
const onModel =
  (operations: (at: { slideIndex: number; shapeId: string }) => readonly DeckOperation[]) =>
  (deck: DeckModel) => {
    const found = model(deck);
    return found && operations(found.at);
  };

/**
 * A scenario without `holds` is judged by what the runner checks for all: that the edit doesn't
 * throw, that no effect or player loses its shape, and, if a command was given, that it finds
 * nothing new in the package.
 */
export const lookScenarios: Readonly<Record<string, Scenario>> = {
  'a default shape set, and one inserted': {
    edit: onModel(at => [
      { type: 'shape.setDefault', ...at, kind: 'shape' },
      { type: 'shape.setDefault', ...at, kind: 'textBox' },
      {
        type: 'shape.insert',
        slideIndex: at.slideIndex,
        shape: { shapeType: 'AUTO_SHAPE', autoShapeType: 'ellipse', left: 5, top: 5, width: 90, height: 60 },
      },
    ]),
  },
  'a shape without colors, and a date': {
    edit: onModel(at => [
      { type: 'shape.bwMode', ...at, mode: 'grayWhite' },
      { type: 'text.field', ...at, field: 'datetime3', lang: 'de-DE' },
    ]),
  },
  'texts of charts and diagrams translated': {
    edit: ({ slides }) => {
      // Diagrams count only if they have a data part. Charts and diagrams share one list, since
      // the same operation serves both.
      const frames = slides.flatMap(({ index, shapes }) =>
        shapes
          .filter(({ chartData, diagram }) => chartData || diagram?.dataPart)
          .map(({ id }) => ({ slideIndex: index, frameId: String(id) })),
      );
      // Each frame gets the same three entries, however many texts it has. The "&" is there
      // because XML has to escape it.
      return frames.length === 0
        ? undefined
        : frames.map(place => ({ type: 'frame.texts', ...place, texts: ['Wort & mehr', null, 'Nächstes'] }));
    },
  },
  'a translation that is too long': {
    edit: onModel(at => [
      {
        type: 'shape.translationOverflow',
        ...at,
        counts: { originalCharCount: 4, translatedCharCount: 40 },
      },
    ]),
    // 40 is the translated count sent above; the two numbers have to change together.
    holds: ({ slides }) => slides.some(({ shapes }) => shapes.some(each => each.translatedLength === 40)),
  },
  'a shape turned in space': {
    edit: onModel(at => [
      {
        type: 'shape.update',
        ...at,
        updates: {
          name: 'Solid',
          threeD: {
            cameraPreset: 'isometricTopUp',
            extrusionHeightEmu: 127_000,
            extrusionColor: 'theme:accent2',
            bevelTop: { preset: 'angle', widthPt: 3, heightPt: 6 },
          },
        },
      },
    ]),
    // The shape's id isn't known here, so the same update names it 'Solid' and the search goes by
    // that name. Bevel and camera are both compared, so losing either one is reported.
    holds: ({ slides }) => {
      const solid = slides.flatMap(({ shapes }) => shapes).find(({ name }) => name === 'Solid')?.threeD;
      return solid?.bevelTop?.widthPt === 3 && solid.cameraPreset === 'isometricTopUp';
    },
  },
  'colors of the theme fixed': {
    // Each slide gets its own operation with the same two colors; the theme's other colors aren't
    // named.
    edit: ({ slides }) =>
      slides.length === 0
        ? undefined
        : slides.map(({ index }) => ({
            type: 'slide.fixColors',
            slideIndex: index,
            colors: { accent1: '#336699', dk1: '#202020' },
          })),
  },
  'slides recolored': {
    // Slides take turns: index 0 gets the theme's accent, 1 a fixed color, 2 the accent again.
    // From two slides on, both ways of naming a color are tried in one batch.
    edit: ({ slides }) =>
      slides.length === 0
        ? undefined
        : slides.map(({ index }) => ({
            type: 'slide.recolor',
            slideIndex: index,
            color: index % 2 ? '#336699' : 'theme:accent2',
          })),
  },
};
