// What is found when the caches of a chart are compared with its cells.

/** A reference of a chart, and whether what is kept beside it is what its cells hold. */
export interface CheckedCache {
  readonly reference: string;
  readonly state: 'equal' | 'different' | 'missing' | 'unknown';
}
