// Checks a whole batch of operations before any of them runs.
import { checkFields, refuseOthers } from '#core/checks/list-checks.ts';
import {
  type Check,
  isRecord,
  oneOf,
  optional,
  requireNonNegativeInteger,
} from '#core/checks/value-checks.ts';
import { partPath } from '#pptx/edit/checks/part-path.ts';
import type { PptxEditOperation } from './operation.ts';
import { createdAliases, kindOf } from './operation-kinds.ts';

/** A batch was refused; the message has a line for each fault. */
export class InvalidEdits extends Error {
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

const head = {
  slideIndex: requireNonNegativeInteger,
  target: optional(target),
  unit: optional(oneOf('emu', 'pt', 'px')),
};

/** What is wrong with the operations, in their order; nothing for a sound batch. */
export function checkBatch(operations: readonly PptxEditOperation[]): string[] {
  const errors: string[] = [];
  const created = new Set<string>();
  for (const [index, operation] of operations.entries()) {
    const path = `operations[${index}]`;
    const kind = isRecord(operation) ? kindOf(operation.type) : undefined;
    if (kind === undefined) {
      errors.push(`${path}.type is no known kind of edit`);
      continue;
    }
    const before = errors.length;
    const fields = { ...head, ...kind.fields };
    checkFields(errors, operation, path, fields);
    refuseOthers(errors, operation, path, { ...fields, type: true });
    kind.check?.(errors, operation, path);
    kind.checkConnections?.(errors, operation as never, path, created);
    if (errors.length > before) continue;
    for (const id of createdAliases(operation)) created.add(id);
  }
  return errors;
}
