// The operations on ink.
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  all,
  must,
  numberRange,
  optional,
  requireBoolean,
  requireNumber,
  requireString,
} from '#core/checks/value-checks.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import { tr } from '#types/tr.ts';
import { type InkPoint, insertInk, type Pen } from './insert-ink.ts';

/**
 * Serves for the list of strokes and for each stroke. `insertInk` counts on it, as it takes the
 * first point of each stroke without asking. The `Array.isArray` makes a value that is no list
 * fail the check and not throw.
 */
const isFilled = must(list => Array.isArray(list) && list.length > 0, 'must not be empty');

export const inkKinds = {
  /** Draws with a pen. Points count in EMU of the slide. */
  'ink.insert': kind<{
    readonly shapeId?: string;
    readonly strokes: readonly (readonly InkPoint[])[];
    /**
     * The color must be `#` and six hex digits in either case, so `#c00000` passes while `#C00`
     * and `red` fail. `insertInk` parses it without a check of its own.
     */
    readonly pen: Pen;
  }>({
    fields: {
      shapeId: optional(requireString),
      strokes: all(
        listOf(
          all(
            listOf(record({ x: requireNumber, y: requireNumber, pressure: optional(numberRange(0, 1)) })),
            isFilled,
          ),
        ),
        isFilled,
      ),
      pen: record({
        color: all(
          requireString,
          must(color => /^#[0-9a-f]{6}$/i.test(String(color)), 'must be a color such as #C00000'),
        ),
        widthPt: requireNumber,
        highlights: optional(requireBoolean),
      }),
    },
    // Holds `undefined` where the operation names no id.
    creates: ({ shapeId }) => [shapeId],
    step: () => tr('Ink'),
    run: (scope, operation) =>
      insertInk(scope, scope.partOf(operation), operation.shapeId, operation.strokes, operation.pen),
    // Somebody draws it.
    help: false,
  }),
};
