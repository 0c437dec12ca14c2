// Looks at the file once more right before a save goes over it: what the file watch told may be old by now.
import type { DiskOutcome } from '#main/documents/registry/disk-checks.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export type ConflictChoice = 'replace' | 'elsewhere' | 'cancel';

export const changedWhileSaving = (name: string) =>
  new UserFacingError(tr('“{name}” changed while saving. Review the document and save again.', { name }));

/**
 * Answers `replace` when the document's own file may be written. `choose` asks what to do about another program's
 * version; an automatic save never asks and fails instead.
 */
export async function checkSaveOnDisk(
  name: string,
  automatic: boolean,
  check: () => Promise<DiskOutcome>,
  choose: () => Promise<ConflictChoice>,
): Promise<ConflictChoice> {
  for (let attempt = 1; attempt <= 3; attempt++) {
    const outcome = await check();
    if (outcome === 'moved') continue;
    if (outcome === 'reloaded') break;
    if (outcome !== 'conflict' && outcome !== 'unreadable') return 'replace';
    if (automatic) {
      throw new UserFacingError(
        tr('“{name}” was changed by another app. Choose which version to keep before saving.', { name }),
      );
    }
    const choice = await choose();
    if (choice !== 'replace') return choice;
  }
  throw changedWhileSaving(name);
}
