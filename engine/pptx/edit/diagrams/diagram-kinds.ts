// The operations on diagrams.
import { record } from '#core/checks/list-checks.ts';
import {
  oneOf,
  orNull,
  requireNumber,
  requirePositive,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { toEmu } from '#pptx/edit/batch/operation.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import { deckLanguage } from '#pptx/edit/presentation/language.ts';
import { insertFrame } from '#pptx/edit/shapes/insert/insert-frame.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { type DiagramItem, outlineItems } from '#smartart/data/outline.ts';
import { type DiagramEdit, diagramEdit } from '#smartart/edit/diagram-edit.ts';
import { newDiagram } from '#smartart/edit/new-diagram.ts';
import { diagramLayouts, layoutNamed, layoutNames } from '#smartart/gallery/layouts.ts';
import { tr } from '#types/tr.ts';
import { convertDiagram } from './convert-diagram.ts';
import { diagramFrame } from './diagram-frame.ts';
import { diagramOfText } from './diagram-of-text.ts';
import { editDiagram } from './slide-diagram.ts';

/**
 * In the unit that the operation names. Left and top may be any number, also below zero, while the
 * checks ask for a width and height above zero.
 */
interface FrameBox {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/**
 * Each entry pairs the checks of an operation's fields with the step that carries it out. The
 * steps take the slide's part from the operation and leave the work on markup to the modules
 * beside this one.
 */
export const diagramKinds = {
  'smartart.insert': kind<{
    readonly frameId?: string | null;
    readonly box: FrameBox;
    readonly layoutId: string;
    readonly items?: readonly DiagramItem[] | null;
    /** An empty placeholder that the diagram takes the place of. */
    readonly placeholderShapeId?: string | null;
  }>({
    fields: {
      frameId: stringOrNull,
      box: record({
        left: requireNumber,
        top: requireNumber,
        width: requirePositive,
        height: requirePositive,
      }),
      layoutId: oneOf(...diagramLayouts.map(({ id }) => id)),
      items: orNull(outlineItems),
      placeholderShapeId: stringOrNull,
    },
    // The id that the caller asked for, which may be null or undefined when none was given.
    creates: ({ frameId }) => [frameId],
    step: () => tr('Insert SmartArt'),
    // The parts of the diagram come first, because the frame holds the graphic that names them.
    // The frame is then built in the callback, once its id, its name and the placeholder are
    // settled.
    run(scope, operation) {
      const { frameId: asked, box, layoutId, items, unit, placeholderShapeId } = operation;
      const slide = scope.partOf(operation);
      const emu = (length: number) => toEmu(length, unit);
      // Worked out once for two uses: the layout is made for this size and the frame gets the same
      // one, so that the drawing fills its frame. A width of 600 points becomes 7,620,000 EMU.
      const [cx, cy] = [emu(box.width), emu(box.height)];
      const surroundings = { frame: { width: cx, height: cy }, language: deckLanguage(scope.builder) };
      // Part names carry a leading slash in the deck, which `slice` takes off for the diagram
      // code: “/ppt/slides/slide1.xml” goes in as “ppt/slides/slide1.xml”.
      const graphic = changeDeckParts(scope.parts, parts =>
        newDiagram(parts, slide.slice(1), { layoutId, items }, surroundings),
      );
      // The id that was asked for, the word for a usual name, and the placeholder that the frame
      // may fill.
      const place = { asked, usualName: 'Diagram', placeholderShapeId };
      insertFrame(scope, slide, place, (id, name, placeholder) =>
        diagramFrame({ id, name, placeholder, box: { x: emu(box.left), y: emu(box.top), cx, cy } }, graphic),
      );
    },
    help: `Adds a diagram (SmartArt). \`layoutId\` is ${layoutNamed('')} with one of these behind it: ${layoutNames.join(', ')}. Items at a deeper level belong to the one above, and type “asst” makes an assistant in a chart.`,
    example: {
      frameId: 'team',
      box: { left: 60, top: 120, width: 600, height: 340 },
      layoutId: 'urn:kestro:diagrams:chart',
      items: [
        { level: 0, text: 'Director' },
        { level: 1, text: 'Sales' },
        { level: 1, text: 'Production' },
      ],
    },
  }),
  'smartart.edit': kind<{ readonly shapeId: string; readonly edit: DiagramEdit }>({
    fields: { shapeId: requireString, edit: diagramEdit },
    step: () => tr('Edit SmartArt'),
    // The frame on the slide is found by `shapeId`; the edit has passed `diagramEdit` by then.
    run: (scope, operation) => editDiagram(scope, scope.partOf(operation), operation.shapeId, operation.edit),
    help: 'Changes a diagram: `edit` is { do: "items", items } for all its texts, or { do: "layout" | "style" | "colors", id }.',
    example: {
      shapeId: 'team',
      edit: {
        do: 'items',
        items: [
          { level: 0, text: 'Director' },
          { level: 1, text: 'Service' },
        ],
      },
    },
  }),
  'smartart.convert': kind<{ readonly shapeId: string; readonly to: 'shapes' | 'text' }>({
    fields: { shapeId: requireString, to: oneOf('shapes', 'text') },
    // The name of the step follows the target, so that the two conversions can be told apart.
    step: ({ to }) => (to === 'text' ? tr('Convert to Text') : tr('Convert to Shapes')),
    run: (scope, operation) =>
      convertDiagram(scope, scope.partOf(operation), operation.shapeId, operation.to),
    help: 'Puts plain shapes or a list of its texts in the place of a diagram.',
  }),
  'smartart.fromText': kind<{ readonly shapeId: string; readonly layoutId: string }>({
    fields: { shapeId: requireString, layoutId: requireString },
    step: () => tr('Convert to SmartArt'),
    // The two ids are taken out first; what is left of the operation is enough to find its slide.
    run: (scope, { shapeId, layoutId, ...operation }) =>
      diagramOfText(scope, scope.partOf(operation), shapeId, layoutId),
    help: 'Puts a diagram in the place of a text; its paragraphs become the items. `layoutId` as for a new diagram.',
    example: { shapeId: '2', layoutId: 'urn:kestro:diagrams:process' },
  }),
};
