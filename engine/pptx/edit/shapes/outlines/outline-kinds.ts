// The operations on the outlines of shapes.
import { listOf, nonEmptyStringArray, record, uniqueStrings } from '#core/checks/list-checks.ts';
import {
  all,
  type Check,
  must,
  nullOr,
  oneOf,
  optional,
  requireBoolean,
  requireNumber,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { type MergeMode, mergeModes } from '#drawing/outlines/merge-outlines.ts';
import type { FreeformPath } from '#drawing/outlines/outline.ts';
import { type SketchStyle, sketchStyles } from '#drawing/sketch/sketch-outline.ts';
import { kind, onShapes } from '#pptx/edit/batch/operation-kind.ts';
import { shapeInsert } from '#pptx/edit/checks/shapes/shape-insert.ts';
import type { ShapeInsert } from '#pptx/edit/shapes/insert/shape-insert.ts';
import { tr } from '#types/tr.ts';
import { insertFreeform, reshape } from './freeform.ts';
import { mergeShapes } from './merge-shapes.ts';
import { sketchLine } from './sketch-line.ts';

const point = record({ x: requireNumber, y: requireNumber });
/**
 * One record serves both kinds of segment, so the control points that only a cubic uses have to be
 * optional.
 */
const path: Check = record({
  start: point,
  closed: requireBoolean,
  segments: listOf(
    record({ kind: oneOf('line', 'cubic'), to: point, c1: optional(point), c2: optional(point) }),
  ),
  fill: optional(oneOf('norm', 'none', 'lighten', 'lightenLess', 'darken', 'darkenLess')),
  unstroked: optional(requireBoolean),
});

/**
 * This counts entries only. Together with the check for unique strings it ensures two different
 * shapes, and the test for an array lets it report other values instead of throwing.
 */
const atLeastTwo = must(ids => Array.isArray(ids) && ids.length >= 2, 'must name two shapes or more');

/**
 * Each entry ties together the checks of an operation's fields, the ids it will create, the name
 * of its step and the function that carries it out.
 */
export const outlineKinds = {
  /** Draws a shape, or gives one another outline. Paths count in EMU of the slide. */
  'shape.freeform': kind<{
    readonly action: 'insert' | 'reshape';
    /**
     * On insert this is the id asked for the new shape and may be left out; on reshape it names
     * the shape to change.
     */
    readonly shapeId?: string | null;
    readonly paths: readonly FreeformPath[];
    /** How a new one looks. */
    readonly shape?: ShapeInsert;
  }>({
    fields: {
      action: oneOf('insert', 'reshape'),
      shapeId: stringOrNull,
      paths: all(
        listOf(path),
        must(paths => Array.isArray(paths) && paths.length > 0, 'must hold a path'),
      ),
      shape: optional(shapeInsert),
    },
    // The field check alone has to allow null, since inserting needs no id. Only here are action
    // and id seen together; an empty string is refused like null, and run relies on this when it
    // asserts the id.
    check(errors, operation, path) {
      const { action, shapeId } = operation as { action?: unknown; shapeId?: unknown };
      if (action === 'reshape' && !shapeId) errors.push(`${path}.shapeId must name the shape to change`);
    },
    // When inserting without an id, the list holds that null or undefined entry; a reshape creates
    // nothing.
    creates: ({ action, shapeId }) => (action === 'insert' ? [shapeId] : []),
    step: ({ action }) => (action === 'insert' ? tr('Insert Shape') : tr('Change Form')),
    run(scope, operation) {
      // The look falls back to an empty object, and a null id becomes undefined, which is what
      // insertFreeform takes for no wish. A reshape ignores the look.
      const { action, shapeId, paths, shape = {} } = operation;
      const part = scope.partOf(operation);
      if (action === 'insert') insertFreeform(scope, part, shapeId ?? undefined, paths, shape);
      else reshape(scope, part, shapeId!, paths);
    },
    // Somebody draws it.
    help: false,
  }),
  /** Null draws the line straight again. */
  'shape.sketch': kind<{ readonly shapeId: string; readonly style: SketchStyle | null }>({
    fields: { shapeId: requireString, style: nullOr(oneOf(...sketchStyles)) },
    repeats: onShapes,
    step: () => tr('Sketched'),
    // Null is passed on as it is: sketchLine first removes any sketch and then stops.
    run: (scope, operation) => sketchLine(scope, scope.partOf(operation), operation.shapeId, operation.style),
    help: 'Draws the line of a shape as if by hand; null draws it straight again.',
  }),
  /** Unites shapes, or cuts them by each other. The first one lends the results its look. */
  'shape.merge': kind<{
    /**
     * The order matters, because the first shape gives the results their look, groups and place.
     * All of the named shapes are deleted in the end.
     */
    readonly shapeIds: readonly string[];
    readonly mode: MergeMode;
    readonly resultIds?: readonly string[];
  }>({
    fields: {
      shapeIds: all(nonEmptyStringArray, uniqueStrings, atLeastTwo),
      mode: oneOf(...mergeModes),
      resultIds: optional(listOf(requireString)),
    },
    // Only ids that were asked for can be announced, as the number of pieces is known only once
    // the outlines are merged.
    creates: ({ resultIds = [] }) => resultIds,
    step: () => tr('Merge Shapes'),
    // The operation itself serves as the options, from which mergeShapes takes the mode and the
    // result ids.
    run: (scope, operation) => mergeShapes(scope, scope.partOf(operation), operation.shapeIds, operation),
    help: 'Unites shapes, or cuts them by each other. The first one lends the results its look.',
  }),
};
