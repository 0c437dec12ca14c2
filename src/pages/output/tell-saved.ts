// Tells what came of an export that the person asked for.
import type { ViewHost } from '#pages/shared/document-view.ts';
import type { ExportAnswer } from '#shared/channels/export.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** Silent when the person changed their mind. */
export async function tellSaved(
  host: Pick<ViewHost, 'notify' | 'showError'>,
  saving: Promise<ExportAnswer>,
): Promise<void> {
  const answer = await saving;
  if (answer.ok) host.notify(tr('“{name}” was saved.', { name: answer.filePath.split(/[\\/]/).at(-1)! }));
  else if ('error' in answer) await host.showError(new UserFacingError(answer.error));
}
