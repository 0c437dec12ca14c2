// Edits of what is drawn on slides: outlines, pictures, groups with tables and charts.
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { hasOutline } from '#pptx/edit/shapes/outlines/shape-outline.ts';
import type { Scenario } from './scenarios.ts';

const corner = (x: number, y: number) => ({ kind: 'line', to: { x, y } }) as const;
/**
 * Two segments make three sides, because `closed` adds the one from 500,000, 900,000 back to the
 * start. The curve's first control point lies outside the corners, so the curve itself bulges past
 * them: at t = 0.3 its x is about 1,021,500, beyond the 900,000 where it begins.
 */
const triangle = {
  start: { x: 100_000, y: 100_000 },
  closed: true,
  segments: [
    corner(900_000, 100_000),
    {
      kind: 'cubic',
      c1: { x: 1_200_000, y: 400_000 },
      c2: { x: 900_000, y: 900_000 },
      to: { x: 500_000, y: 900_000 },
    } as const,
  ],
};

/**
 * The patterns have no `g` flag, so `test` keeps no position between shapes and one predicate can
 * serve a whole search.
 */
const isNamed = (name: RegExp) => (shape: SlideShape) => name.test(shape.name);

export const drawingScenarios: Readonly<Record<string, Scenario>> = {
  'outline drawn and reshaped': {
    edit: ({ slides }) => {
      if (slides.length === 0) return undefined;
      // The shape gets an id of our choosing, by which the second operation finds what the first
      // has just inserted.
      const one = { type: 'shape.freeform', slideIndex: 0, shapeId: 'drawn' } as const;
      // Reshaping hands over the whole path again, not just the difference: the triangle's
      // segments and one more corner, which makes four sides.
      return [
        { ...one, action: 'insert', paths: [triangle], shape: { name: 'Drawn & closed' } },
        {
          ...one,
          action: 'reshape',
          paths: [{ ...triangle, segments: [...triangle.segments, corner(50_000, 500_000)] }],
        },
      ];
    },
    // Slide 0 is sure to exist here, since the edit gives up on an empty deck and the runner then
    // never asks this.
    holds: after =>
      after.slides[0]!.shapes.find(isNamed(/^Drawn & closed$/))?.connectionGeometry?.kind === 'custom',
  },
  'lines sketched': {
    edit: ({ slides }) => {
      // The limit of three applies after the filter and to each slide by itself, so a deck of four
      // slides gives at most twelve places.
      const found = slides.flatMap(({ index, shapes }) =>
        shapes
          .filter(shape => hasOutline(shape) && shape.id < 1e9)
          .slice(0, 3)
          .map(({ id }) => ({ slideIndex: index, shapeId: String(id) })),
      );
      // `at` counts through the whole deck, not anew on each slide: places 0 to 4 get curved,
      // freehand, scribble, curved, freehand.
      return found.length === 0
        ? undefined
        : found.map((place, at) => ({
            type: 'shape.sketch',
            ...place,
            style: (['curved', 'freehand', 'scribble'] as const)[at % 3]!,
          }));
    },
    // The first place found gets 'curved', so this style is there to look for even if only one
    // shape was sketched.
    holds: ({ slides }) =>
      slides.some(({ shapes }) => shapes.some(({ lineSketch }) => lineSketch === 'curved')),
  },
  'shapes merged': {
    // Stops at the first slide with two suitable shapes, so at most one pair in the deck is
    // merged.
    edit: ({ slides }) => {
      for (const { shapes, index } of slides) {
        const free = shapes.filter(shape => hasOutline(shape) && !shape.isPlaceholder && shape.id < 1e9);
        const two = free.slice(0, 2).map(({ id }) => String(id));
        if (two.length === 2)
          return [
            { type: 'shape.merge', slideIndex: index, shapeIds: two, mode: 'union', resultIds: ['merged'] },
          ];
      }
      return undefined;
    },
    // Two shapes become one, so a slide of five has to come back with four, one of them named like
    // "Freeform 12". Slides are compared by position, which holds as long as the edit neither adds
    // nor moves any.
    holds: (after, before) =>
      after.slides.some(
        ({ shapes }, at) =>
          shapes.length < before.slides[at]!.shapes.length && shapes.some(isNamed(/^Freeform \d+$/)),
      ),
  },
  'pictures recolored': {
    edit: ({ slides }) => {
      const updates = {
        imageRecolor: 'dark:accent2',
        imageOpacity: 0.5,
        imageLuminance: { brightness: 0.2, contrast: 0 },
      };
      // All pictures of the deck share one `updates` object.
      const operations = slides.flatMap(({ shapes, index }) =>
        shapes
          .filter(({ elementTag, imageData, id }) => elementTag === 'p:pic' && imageData && id < 1e9)
          .map(
            ({ id }): DeckOperation => ({
              type: 'shape.update',
              slideIndex: index,
              shapeId: String(id),
              updates,
            }),
          ),
      );
      // Without pictures the runner skips the scenario, and `holds` isn't asked for a color that
      // nothing got.
      return operations.length > 0 ? operations : undefined;
    },
    holds: after =>
      after.slides.some(({ shapes }) =>
        shapes.some(shape => shape.imageRecolor === 'dark:accent2' && shape.imageOpacity === 0.5),
      ),
  },
  'drawings converted to shapes': {
    edit: ({ slides }) => {
      // Only the first drawing of the deck is converted.
      for (const { shapes, index } of slides) {
        const drawing = shapes.find(({ svgImageData, elementTag }) => svgImageData && elementTag === 'p:pic');
        if (drawing)
          return [{ type: 'picture.convertSvgToShape', slideIndex: index, shapeId: String(drawing.id) }];
      }
      return undefined;
    },
    // The drawing gives way to at least one shape, so the count may stay or grow but not fall.
    holds: (after, before) =>
      after.slides.some(
        ({ shapes }, at) => shapes.length >= before.slides[at]!.shapes.length && shapes.some(hasOutline),
      ),
  },
  'group with a table and a chart': {
    edit: ({ slides }) => {
      if (slides.length === 0) return undefined;
      // The children's places fit the group exactly: the shape ends at 210 + 200 = 410, the
      // group's width, and the chart at 110 + 100 = 210, its height.
      const place = { left: 0, top: 0, width: 200, height: 100 };
      const children = [
        {
          id: 'cells',
          table: {
            ...place,
            values: [
              ['a', 'b'],
              ['1', '2'],
            ],
          },
        },
        { chart: { ...place, top: 110, form: 'column' as const } },
        { shape: { ...place, left: 210, shapeType: 'AUTO_SHAPE' as const } },
      ];
      // The table's own id, 'cells', lets the second operation reach it inside the group. It sends
      // one value for a table of two by two, which lands in the first cell.
      return [
        {
          type: 'shape.insert',
          slideIndex: 0,
          shape: { left: 10, top: 10, width: 410, height: 210, children },
        },
        { type: 'table.values', slideIndex: 0, frameId: 'cells', values: [['changed']] },
      ];
    },
    holds: after => {
      // Only shapes that belong to a group count, so a table or chart that came back loose on the
      // slide doesn't pass.
      const members = after.slides[0]!.shapes.filter(({ parentGroupId }) => parentGroupId !== undefined);
      return (
        members.some(({ tableData }) => tableData?.rowData[0]?.cells[0]?.text === 'changed') &&
        members.some(({ chartData }) => chartData?.chart)
      );
    },
  },
};
