// Runs a checked batch of operations on a presentation, one after the other.
import { withGuidsFrom } from '#core/bytes/new-guid.ts';
import type { Strictness } from '#core/checks/edit-record.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { beforeOperation, keepLockedPaths } from '#pptx/edit/animations/locked-paths.ts';
import { readableRoot } from '#pptx/stored/markup/readable-parts.ts';
import { wellNested } from '#pptx/stored/markup/well-nested.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { pruneUnreferencedParts } from '#pptx/stored/unused-parts/prune.ts';
import { checkBatch, InvalidEdits } from './check-batch.ts';
import { EditScope } from './edit-scope.ts';
import type { PptxEditOperation } from './operation.ts';
import { type DeckOperation, kindOf } from './operation-kinds.ts';
import { inRunningOrder } from './plan-order.ts';

export interface BatchOptions extends Strictness {
  /** Leaves out operations that fail instead of failing; for copies that are kept against a crash. */
  readonly partial?: boolean;
  /** Hears of operations that left everything as it was, by their place in the batch. */
  readonly onIdle?: (place: number) => void;
}

/** A copy of a package: bytes are shared, and what was not read stays unread. */
export function copyParts(parts: PartMap): PartMap {
  return parts instanceof LazyPartMap ? new LazyPartMap(parts) : new Map(parts);
}

/**
 * Applies operations to the builder's parts in order, and tells what was left out. Fails with the messages of all
 * faults before anything is changed, or with the first operation that fails; then the parts are of no use any more.
 */
export function runBatch(
  builder: PptxBuilder,
  batch: readonly (DeckOperation | PptxEditOperation)[],
  { partial = false, isStrict = false, onIdle }: BatchOptions = {},
): string[] {
  const given = batch as readonly PptxEditOperation[];
  const errors = checkBatch(given, { isStrict });
  if (errors.length > 0 && !partial) throw new InvalidEdits(errors);
  const operations = inRunningOrder(given);
  const scope = new EditScope(builder, copyParts(builder.parts), operations);
  if (!partial) {
    for (const operation of operations) {
      const before = onIdle && copyParts(builder.parts);
      scope.begin();
      applyOperation(scope, operation);
      if (before && isSame(builder.parts, before)) onIdle(given.indexOf(operation));
    }
    return [];
  }
  return operations.flatMap(operation => {
    const before = copyParts(builder.parts);
    scope.begin();
    try {
      const faults = checkBatch([operation]);
      if (faults.length > 0) throw new InvalidEdits(faults);
      applyOperation(scope, operation);
      return [];
    } catch (error) {
      restore(builder.parts, before);
      return [`${operation?.type}: ${(error as Error).message}`];
    }
  });
}

function applyOperation(scope: EditScope, operation: PptxEditOperation): void {
  const run = () =>
    withGuidsFrom(operation.seed, () => kindOf(operation.type)!.run(scope, operation as never));
  const places = beforeOperation(scope, operation);
  try {
    run();
  } catch (error) {
    if (!mendEdited(scope, operation)) throw error;
    run();
  }
  keepLockedPaths(scope, places);
  // Step by step or all at once: later operations find the same parts.
  pruneUnreferencedParts(scope.parts);
}

/**
 * Gives a damaged slide the form that people saw when they edited it; tells whether it was one. Nobody could have changed
 * anything in it before.
 */
function mendEdited(scope: EditScope, { target, slideIndex }: PptxEditOperation): boolean {
  const part = target ? scope.part(target.partPath) : scope.builder.getSlidePartPaths()[slideIndex];
  const text = part && getPartXml(scope.parts, part);
  if (!text || readableRoot(text)) return false;
  setPartXml(scope.parts, part, wellNested(text));
  return true;
}

const isUnread = (parts: PartMap, name: string): boolean =>
  parts instanceof LazyPartMap && parts.has(name) && parts.isUnread(name);

/** Whether both hold the same parts. What was read of them since isn't compared. */
const isSame = (parts: PartMap, before: PartMap): boolean =>
  parts.size === before.size &&
  [...before.keys()].every(
    name =>
      parts.has(name) &&
      (isUnread(parts, name) ||
        (isUnread(before, name) && (parts as LazyPartMap).isUnchanged(name)) ||
        (!isUnread(before, name) && parts.get(name) === before.get(name))),
  );

/** Puts back what a failed operation changed; what nobody read stays unread. */
function restore(parts: PartMap, before: PartMap): void {
  for (const name of [...parts.keys()]) if (!before.has(name)) parts.delete(name);
  for (const name of before.keys())
    if (!isUnread(parts, name) && parts.get(name) !== before.get(name)) parts.set(name, before.get(name)!);
}
