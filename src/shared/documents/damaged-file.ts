// How everybody speaks of a file that can't be read, and what its owner can do.
import { tr } from '#types/tr.ts';

export const damagedText = (name: string): string =>
  tr("{name} can't be opened: it is damaged or incomplete.", { name });

export const damagedAdvice = (): string =>
  tr('Open an earlier copy, such as one from a backup or an e-mail, or ask for the file once more.');
