// What a person reads when a linked cell can't be told from others any more.
import type { RangeLabels } from '#core/linked-files/range-labels.ts';
import { tr } from '#types/tr.ts';

/** `labels` are those that the cells had; `shown` is what the document shows now. */
export function doubtAbout(labels: RangeLabels | undefined, shown: string): string {
  const { first, last } = labels?.unnamed ?? { first: labels, last: labels };
  const words = [first, last].flatMap(each => [each?.last, each?.end].filter(Boolean));
  return tr(
    'No cell has all of these words beside or above it any more: {words}. Look whether {shown} is what you mean.',
    { words: [...new Set(words)].join(', ').replaceAll(' | ', ', '), shown },
  );
}
