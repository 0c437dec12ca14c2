// Checks the names of parts.
import { canonicalPartPath } from '#pptx/stored/package/part-map.ts';
import { must } from './value-checks.ts';

/** An absolute part name in the one form in which packages hold it. */
export const partPath = must(
  value => typeof value === 'string' && value !== '/' && canonicalPartPath(value) === value,
  'must be the name of a part',
);
