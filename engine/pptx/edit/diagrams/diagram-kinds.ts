// The operations on diagrams.
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  type Check,
  isRecord,
  oneOf,
  optionalString,
  orNull,
  requireNonNegativeInteger,
  requireNumber,
  requirePositive,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { create } from '#core/lossless/edit.ts';
import { toEmu } from '#pptx/edit/batch/operation.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import { insertFrame } from '#pptx/edit/shapes/insert/insert-frame.ts';
import type { DiagramItem } from '#smartart/create/diagram-items.ts';
import { diagramToShapes } from './diagram-to-shapes.ts';
import { changeDiagram, diagramLayout, type FrameBox, newDiagram } from './write-diagram.ts';

const item = record({
  level: requireNonNegativeInteger,
  text: stringOrNull,
  type: orNull(oneOf('node', 'asst')),
});

const items: Check = (errors, value, path) => {
  listOf(item)(errors, value, path);
  if (!Array.isArray(value)) return;
  if (value.length === 0) errors.push(`${path} must hold an item`);
  else if (isRecord(value[0]) && value[0].level !== 0) errors.push(`${path}[0].level must be 0`);
};

/** What a diagram shows until somebody says what it should. */
const prompts: readonly DiagramItem[] = [{ level: 0 }, { level: 0 }, { level: 0 }];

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
      layoutId: requireString,
      items: orNull(items),
      placeholderShapeId: stringOrNull,
    },
    creates: ({ frameId }) => [frameId],
    run(scope, operation) {
      const { frameId: asked, box, layoutId, items: given, unit, placeholderShapeId } = operation;
      const slide = scope.partOf(operation);
      const emu = (length: number) => toEmu(length, unit);
      const [width, height] = [emu(box.width), emu(box.height)];
      const graphic = newDiagram(scope, slide, diagramLayout(layoutId), given ?? prompts, { width, height });
      insertFrame(
        scope,
        slide,
        { asked, usualName: 'Diagram', placeholderShapeId },
        (id, name, placeholder) =>
          create('p:graphicFrame', {}, [
            create('p:nvGraphicFramePr', {}, [
              create('p:cNvPr', { id, name }),
              create(
                'p:cNvGraphicFramePr',
                {},
                placeholder ? [create('a:graphicFrameLocks', { noGrp: 1 })] : [],
              ),
              create('p:nvPr', {}, placeholder ? [placeholder] : []),
            ]),
            create('p:xfrm', {}, [
              create('a:off', { x: emu(box.left), y: emu(box.top) }),
              create('a:ext', { cx: width, cy: height }),
            ]),
            graphic,
          ]),
      );
    },
  }),
  'smartart.convert': kind<{ readonly shapeId: string; readonly to: 'shapes' }>({
    fields: { shapeId: requireString, to: oneOf('shapes') },
    run: (scope, operation) => diagramToShapes(scope, scope.partOf(operation), operation.shapeId),
  }),
  'smartart.items': kind<{
    readonly shapeId: string;
    readonly items: readonly DiagramItem[];
    readonly layoutId?: string;
  }>({
    fields: { shapeId: requireString, items, layoutId: optionalString },
    run: (scope, operation) =>
      changeDiagram(scope, scope.partOf(operation), operation.shapeId, operation.items, operation.layoutId),
  }),
};
