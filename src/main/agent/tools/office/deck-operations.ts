// The edits of presentations that a model is told of, each by an example that works.
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';

interface Told {
  readonly help: string;
  readonly example: DeckOperation;
}

/** One after the other, they work on two slides whose shape 2 holds text. */
export const toldOperations: readonly Told[] = [
  {
    help: 'Puts all slides in a new order',
    example: { type: 'deck.reorderSlides', slideIndex: 0, order: [1, 0] },
  },
  {
    help: 'Adds a slide; its placeholders get texts by their keys, null leaves one out',
    example: {
      type: 'deck.insertSlide',
      slideIndex: 0,
      insertIndex: 1,
      layoutIndex: 1,
      placeholderText: { title: 'Findings', obj: 'First point\nSecond point' },
    },
  },
  {
    help: 'Copies a slide',
    example: { type: 'deck.duplicateSlide', slideIndex: 0, insertIndex: 1 },
  },
  { help: 'Deletes slides', example: { type: 'deck.deleteSlides', slideIndex: 0, deletedSlideIndexes: [1] } },
  {
    help: 'Gives a slide another layout',
    example: { type: 'deck.changeLayout', slideIndex: 0, layoutIndex: 1 },
  },
  {
    help: 'Replaces the text of a shape and keeps its look; "\\n" begins a paragraph',
    example: {
      type: 'shape.text',
      slideIndex: 0,
      shapeId: '2',
      runs: [{ text: 'Sales ' }, { text: 'rose', font: { bold: true, color: '#C00000' } }],
    },
  },
  {
    help: 'Adds a text box, or with autoShapeType a shape; a shapeId that you choose names it in later operations',
    example: {
      type: 'shape.insert',
      slideIndex: 0,
      shapeId: 'note',
      shape: {
        left: 60,
        top: 400,
        width: 300,
        height: 40,
        shapeType: 'TEXT_BOX',
        textContent: 'Source: survey',
        fontSizePt: 14,
      },
    },
  },
  {
    help: 'Moves, sizes or formats a shape',
    example: {
      type: 'shape.update',
      slideIndex: 0,
      shapeId: '2',
      updates: { left: 60, top: 40, width: 600, height: 80, fill: { type: 'solid', color: '#DDEBF7' } },
    },
  },
  { help: 'Deletes a shape', example: { type: 'shape.delete', slideIndex: 0, shapeId: 'note' } },
  {
    help: 'Links a shape; null takes the link away',
    example: {
      type: 'shape.hyperlink',
      slideIndex: 0,
      shapeId: '2',
      scope: 'click',
      link: { kind: 'url', url: 'https://example.com' },
    },
  },
  {
    help: 'Adds a table',
    example: {
      type: 'table.insert',
      slideIndex: 0,
      frameId: 'sales',
      table: {
        left: 60,
        top: 150,
        width: 600,
        height: 120,
        firstRow: true,
        bandRow: true,
        values: [
          ['Quarter', 'Sales'],
          ['Q1', '12'],
        ],
      },
    },
  },
  {
    help: 'Replaces the texts of a table',
    example: {
      type: 'table.values',
      slideIndex: 0,
      frameId: 'sales',
      values: [
        ['Quarter', 'Sales'],
        ['Q2', '15'],
      ],
    },
  },
  {
    help: 'Adds a chart with data of its own; “form” is column, stackedColumn, bar, line, pie, doughnut, area, scatter …',
    example: {
      type: 'chart.insert',
      slideIndex: 0,
      frameId: 'growth',
      chart: {
        form: 'column',
        left: 60,
        top: 290,
        width: 400,
        height: 200,
        data: [
          ['', 'Sales'],
          ['Q1', 12],
          ['Q2', 15],
        ],
      },
    },
  },
  {
    help: 'Writes speaker notes',
    example: { type: 'slide.notes', slideIndex: 0, text: 'Thank the team.' },
  },
  { help: 'Hides a slide in the show', example: { type: 'slide.hidden', slideIndex: 0, hidden: true } },
  {
    help: 'Sets how a slide comes onto the screen (fade, push, wipe, split, cover …)',
    example: {
      type: 'slide.transition',
      slideIndex: 0,
      effect: { kind: 'fade', options: {} },
      durationMs: 700,
    },
  },
  {
    help: 'Has a shape fade in at a click of the show (presetId 1 appears, 2 flies in, 10 fades, 22 wipes)',
    example: {
      type: 'animation.add',
      slideIndex: 0,
      shapeId: '2',
      presetClass: 'entr',
      presetId: 10,
      presetSubtype: 0,
      start: 'onClick',
      durationMs: 500,
    },
  },
];

export const describedDeckOperations = (): readonly string[] => [
  'Lengths are in points. slideIndex counts from 0, as the deck stands before the operation. Shapes are named by their ids.',
  ...toldOperations.map(({ help, example }) => `${help}: ${JSON.stringify(example)}`),
];
