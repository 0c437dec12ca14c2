// The operations on how shapes lie over each other and together.
import { nonEmptyStringArray, record, uniqueStrings } from '#core/checks/list-checks.ts';
import {
  all,
  nullOr,
  oneOf,
  requireBoolean,
  requireNonNegative,
  requireNumber,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { kind, onShapes } from '#pptx/edit/batch/operation-kind.ts';
import type { GeometryChange } from '#pptx/edit/shapes/transform.ts';
import { tr } from '#types/tr.ts';
import { groupShapes, ungroupShapes } from './group.ts';
import { orderShapes, restackShape, type StackingMove } from './stacking.ts';
import { transferShape } from './transfer.ts';

/**
 * Neither an empty list nor one that names a shape twice passes. In `orderShapes`, a repeated id
 * would have two places, of which the later would win.
 */
const shapeIds = all(nonEmptyStringArray, uniqueStrings);

/**
 * Each entry checks the fields of its operation, names the step for the user and finds the part
 * with `scope.partOf`; the work itself is done by the functions of the neighbouring modules, which
 * get that part's path.
 */
export const arrangeKinds = {
  'shape.arrange': kind<{ readonly shapeId: string; readonly move: StackingMove }>({
    fields: { shapeId: requireString, move: oneOf('front', 'back', 'forward', 'backward') },
    repeats: onShapes,
    step: () => tr('Arrange'),
    run: (scope, operation) =>
      restackShape(scope, scope.partOf(operation), operation.shapeId, operation.move),
    help: 'Puts a shape before or behind others.',
  }),
  'slide.orderShapes': kind<{ /** Back to front. */ readonly order: readonly string[] }>({
    fields: { order: shapeIds },
    step: () => tr('Arrange'),
    run: (scope, operation) => orderShapes(scope, scope.partOf(operation), operation.order),
    help: 'Puts shapes into this order, from the back to the front.',
    example: { order: ['3', '2'] },
  }),
  'shape.group': kind<{ readonly shapeIds: readonly string[]; readonly groupId?: string | null }>({
    fields: { shapeIds, groupId: stringOrNull },
    // Only the id that the caller chose is told here; it may be null or left out, and then the
    // group gets a free id when it is made.
    creates: ({ groupId }) => [groupId],
    step: () => tr('Group'),
    run(scope, operation) {
      // The id that comes back isn't used: later operations reach the group by its `groupId`,
      // which `groupShapes` registers with the scope.
      groupShapes(scope, scope.partOf(operation), operation.shapeIds, operation.groupId);
    },
    help: 'Makes shapes a group; a groupId that you choose names it in later operations.',
    example: { shapeIds: ['2', '3'], groupId: 'both' },
  }),
  'shape.ungroup': kind<{ readonly shapeId: string }>({
    fields: { shapeId: requireString },
    step: () => tr('Ungroup'),
    run: (scope, operation) => ungroupShapes(scope, scope.partOf(operation), operation.shapeId),
    help: 'Takes a group apart.',
  }),
  /** Into another group, or out of all groups for null; the place counts on the slide. */
  'shape.transfer': kind<{
    readonly shapeId: string;
    readonly parentGroupId: string | null;
    /**
     * All seven values are needed, since numbers that counted in the old group mean something else
     * in the new one. Left and top may be negative, width and height may be zero but not less.
     */
    readonly geometry: Required<GeometryChange>;
  }>({
    fields: {
      shapeId: requireString,
      parentGroupId: nullOr(requireString),
      geometry: record({
        left: requireNumber,
        top: requireNumber,
        width: requireNonNegative,
        height: requireNonNegative,
        rotation: requireNumber,
        flipH: requireBoolean,
        flipV: requireBoolean,
      }),
    },
    step: () => tr('Move'),
    run(scope, operation) {
      // `unit` isn't among the fields above; it may be undefined and is handed on with the
      // geometry.
      const { shapeId, parentGroupId, geometry, unit } = operation;
      transferShape(scope, scope.partOf(operation), shapeId, parentGroupId, geometry, unit);
    },
    // Somebody drags a shape into a group.
    help: false,
  }),
};
