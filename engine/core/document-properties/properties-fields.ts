// What an edit of a document's properties may hold, for the tables of edits of all engines.
import { listOf, record } from '#core/checks/list-checks.ts';
import { type Check, isRecord, optional, requireString } from '#core/checks/value-checks.ts';

const texts: Check = (errors, value, path) => {
  if (!isRecord(value)) errors.push(`${path} must be an object`);
  else for (const [key, text] of Object.entries(value)) requireString(errors, text, `${path}.${key}`);
};

const custom = record({
  set: optional(listOf(record({ name: requireString, kind: requireString, value: requireString }))),
  delete: optional(listOf(requireString)),
});

export const propertiesFields = {
  core: optional(texts),
  summary: optional(texts),
  custom: optional(custom),
};
