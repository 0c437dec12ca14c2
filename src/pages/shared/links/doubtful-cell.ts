// What a person reads when a linked cell can't be told from others any more.
import type { RangeLabels } from '#core/linked-files/range-labels.ts';
import { tr } from '#types/tr.ts';

/** `labels` are those that the cell had; `shown` is what the document shows now. */
export const doubtAbout = (labels: RangeLabels | undefined, shown: string): string =>
  tr(
    'No cell has all of these words beside or above it any more: {words}. Look whether {shown} is what you mean.',
    {
      words: [labels?.last, labels?.end].filter(Boolean).join(', ').replaceAll(' | ', ', '),
      shown,
    },
  );
