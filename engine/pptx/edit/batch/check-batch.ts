// Checks a whole batch of operations before any of them runs.
import { noSuchKind, recordFaults, type Strictness } from '#core/checks/edit-record.ts';
import { checkFields } from '#core/checks/list-checks.ts';
import {
  type Check,
  isRecord,
  must,
  oneOf,
  optional,
  requireNonNegativeInteger,
} from '#core/checks/value-checks.ts';
import { partPath } from '#pptx/edit/checks/part-path.ts';
import type { PptxEditOperation } from './operation.ts';
import { createdAliases, kindOf, operationKinds } from './operation-kinds.ts';

/** A batch was refused; the message has a line for each fault. */
export class InvalidEdits extends Error {
  /**
   * Replaces the name 'Error' that would be inherited, so a caught refusal can be told apart by
   * its name too.
   */
  override name = 'InvalidEdits';
  readonly faults: readonly string[];

  constructor(faults: readonly string[]) {
    super(faults.join('\n'));
    this.faults = faults;
  }
}

const target: Check = (errors, value, path) => {
  if (!isRecord(value)) errors.push(`${path} must be an object`);
  else checkFields(errors, value, path, { kind: oneOf('master', 'layout'), partPath });
};

/**
 * Rules for the fields that every kind shares. Only slideIndex is required, and a seed must be 36
 * lower-case characters in the 8-4-4-4-12 form.
 */
const head = {
  slideIndex: requireNonNegativeInteger,
  target: optional(target),
  unit: optional(oneOf('emu', 'pt', 'px')),
  seed: optional(
    must(value => /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/.test(String(value)), 'must be a UUID'),
  ),
};

/** What is wrong with the operations, in their order; nothing for a sound batch. */
export function checkBatch(operations: readonly PptxEditOperation[], strictness: Strictness = {}): string[] {
  const errors: string[] = [];
  // Aliases of the operations passed so far. Connections are checked before an operation's own
  // aliases are added, so this set holds only those of earlier operations.
  const created = new Set<string>();
  for (const [index, operation] of operations.entries()) {
    const path = `operations[${index}]`;
    const kind = isRecord(operation) ? kindOf(operation.type) : undefined;
    if (kind === undefined) {
      // The optional chaining lets null or undefined in the list become a fault and not a thrown
      // error.
      errors.push(`${path}: ${noSuchKind(operationKinds, operation?.type, 'type')}`);
      continue;
    }
    // The kind's fields are spread last, so its rule wins over a shared one with the same name.
    const faults = recordFaults(operation, path, { ...head, ...kind.fields }, 'type', strictness);
    kind.check?.(faults, operation, path);
    kind.checkConnections?.(faults, operation as never, path, created);
    errors.push(...faults);
    // A faulty operation adds no aliases, but the loop goes on so that one pass reports the whole
    // batch.
    if (faults.length > 0) continue;
    for (const id of createdAliases(operation)) created.add(id);
  }
  return errors;
}
