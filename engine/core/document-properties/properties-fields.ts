// What an edit of a document's properties may hold, for the tables of edits of all engines.
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  type Check,
  isRecord,
  optional,
  optionalString,
  requireString,
  strictly,
} from '#core/checks/value-checks.ts';
import { coreTexts } from './core-properties.ts';

/**
 * Builds a check for an object of texts in which just the given names may occur.
 */
const texts = (names: readonly string[]): Check => {
  const known = record(Object.fromEntries(names.map(name => [name, optionalString])));
  return (errors, value, path) => {
    // The loop sees the keys that are present and names each in its path: a bad company under
    // `summary` is reported at `summary.company`. A value that is no object still goes on to the
    // strict check.
    if (!isRecord(value)) errors.push(`${path} must be an object`);
    else for (const [key, text] of Object.entries(value)) requireString(errors, text, `${path}.${key}`);
    strictly(known)(errors, value, path);
  };
};

const custom = record({
  set: optional(listOf(record({ name: requireString, kind: requireString, value: requireString }))),
  delete: optional(listOf(requireString)),
});

export const propertiesFields = {
  core: optional(texts(coreTexts)),
  summary: optional(texts(['manager', 'company', 'hyperlinkBase'])),
  custom: optional(custom),
};
