// How much work a model puts into an answer, in words.
import type { Effort } from '#shared/agent/models.ts';
import { tr } from '#types/tr.ts';

export const effortNames = (): Readonly<Record<Effort, string>> => ({
  low: tr('Quick'),
  medium: tr('Balanced'),
  high: tr('Thorough'),
  xhigh: tr('Very thorough'),
  max: tr('Most thorough'),
});
