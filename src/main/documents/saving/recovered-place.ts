// Work that a crash left goes back into the file that it came from, once the person has agreed.
import { basename } from 'node:path';
import { type Desk, windowFor } from '#main/documents/registry/desk.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { digestOfFile } from '#main/documents/registry/own-writes.ts';
import { exists } from '#main/files/recent/same-file.ts';
import { tr } from '#types/tr.ts';
import type { ConflictChoice } from './check-on-disk.ts';

/** `elsewhere` also where there is no such file, or somebody works on it in another tab. */
export async function askForOldPlace(
  desk: Desk,
  doc: DocumentRecord,
  { path, digest }: NonNullable<DocumentRecord['recoveredFrom']>,
): Promise<ConflictChoice> {
  if (desk.registry.byPath(path)?.dirty || !(await exists(path))) return 'elsewhere';
  const name = basename(path);
  const isChanged = digest !== undefined && (await digestOfFile(path)).digest !== digest;
  const answer = await desk.dialogs.message(windowFor(desk, doc), {
    kind: isChanged ? 'warning' : 'question',
    message: isChanged
      ? tr('“{name}” was changed by another app.', { name })
      : tr('Put the recovered document in the place of “{name}”?', { name }),
    detail: isChanged
      ? tr('That was after the work that was recovered. If you replace the file, it is kept as a version.')
      : tr('The file as it was saved last is kept as a version.'),
    buttons: [tr('Replace'), tr('Save As…'), tr('Cancel')],
    default: isChanged ? 1 : 0,
    cancel: 2,
  });
  return (['replace', 'elsewhere', 'cancel'] as const)[answer] ?? 'cancel';
}
