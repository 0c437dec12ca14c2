// A step made again on what is selected now, as F4 does it.
import type { OperationHead } from './operation.ts';
import { type DeckOperation, kindOf } from './operation-kinds.ts';

/** What is selected. */
export interface RepeatTargets {
  readonly slides: readonly number[];
  /** On the slide in front. */
  readonly shapes: readonly string[];
  readonly front: number;
}

type Aimed = OperationHead & { readonly shapeId?: string };

/** Whether a step means the same on other shapes or slides: all of its operations have to. */
export const isRepeatable = (operations: readonly DeckOperation[]): boolean =>
  operations.length > 0 &&
  operations.every(operation => aimOf(operation) === aimOf(operations[0]!)) &&
  aimOf(operations[0]!) !== undefined;

/** Every target gets what the step did with its first one; nothing comes of it where nothing fitting is selected. */
export function repeatedStep(
  operations: readonly DeckOperation[],
  { slides, shapes, front }: RepeatTargets,
): readonly DeckOperation[] {
  const targetOf = (operation: Aimed) => `${operation.slideIndex} ${operation.shapeId}`;
  const first = targetOf(operations[0] as Aimed);
  const ofFirst = operations.filter(operation => targetOf(operation as Aimed) === first);
  if (aimOf(operations[0]!) === 'slides')
    return slides.flatMap(slideIndex => ofFirst.map(operation => ({ ...operation, slideIndex })));
  return shapes.flatMap(shapeId =>
    ofFirst.map(operation => ({ ...operation, slideIndex: front, shapeId }) as DeckOperation),
  );
}

const aimOf = (operation: DeckOperation) => kindOf(operation.type)?.repeats?.(operation as never);
