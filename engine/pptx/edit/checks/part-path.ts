// Checks the names of parts.
import { must } from '#core/checks/value-checks.ts';
import { canonicalPartPath } from '#pptx/stored/package/part-map.ts';

/** An absolute part name in the one form in which packages hold it. */
export const partPath = must(
  value => typeof value === 'string' && value !== '/' && canonicalPartPath(value) === value,
  'must be the name of a part',
);
