// Names for new parts.
import type { PartMap } from '#pptx/stored/package/part-map.ts';

/**
 * A free name of the same family: the number at the end of the file's name becomes one more than the largest in use;
 * a name without a number gets one.
 */
export function findUnusedPartPath(parts: PartMap, part: string): string {
  const [, stem = part, , extension = ''] = /^(.*?)(\d*)(\.[^./]*)?$/.exec(part) ?? [];
  let largest = 0;
  for (const name of parts.keys()) {
    if (!name.startsWith(stem) || !name.endsWith(extension)) continue;
    const number = name.slice(stem.length, name.length - extension.length);
    if (/^\d+$/.test(number)) largest = Math.max(largest, Number(number));
  }
  return `${stem}${largest + 1}${extension}`;
}
