// The passwords of the document in front: to open its file, and to change it.
import { kestro } from '#bridge/kestro.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import { isOffice } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import type { Questions } from './questions.ts';
import type { Workbench } from './workbench.ts';

export const passwordCommands = commandTable(
  (workbench: Workbench) => {
    // A tab that isn't ready leaves `document` undefined; the defaults then give empty names and
    // `enabled` false, so the commands needn't check the tab themselves.
    const tab = workbench.front();
    const document = tab?.phase === 'ready' ? tab.document : undefined;
    const { docId = '', name = '', readOnly = false } = document ?? {};
    const enabled = document !== undefined && isOffice(document.kind);
    return { workbench, questions: workbench.questions, docId, name, readOnly, enabled };
  },
  [
    {
      id: 'file.passwords',
      label: tr('Passwords…'),
      async run({ workbench, questions, docId, name }) {
        const password = await newPassword(
          questions,
          tr('Password to open “{name}”', { name }),
          tr(
            'Leave it empty to open the file without one. A lost password can’t be recovered. Versions kept so far still open as they did.',
          ),
        );
        // Compared with `undefined`, since an empty text is a real answer: it goes on and takes
        // the password away.
        if (password === undefined) return;
        await kestro().request(IPC.setOpenPassword, { docId, password });
        // Noted only after the main process has taken the password, so a failed request doesn't
        // mark the document as changed. `keepUnsaved` comes last, to make a new copy of the
        // document as it now is.
        workbench.noteUnsaved(docId);
        // The copy against a crash that could be read without the password is gone.
        workbench.keepUnsaved();
      },
    },
    {
      id: 'file.modifyPassword',
      label: tr('Password to Modify…'),
      // A read-only document can't get or lose this password, while the command above doesn't look
      // at `readOnly`.
      now: ({ enabled, readOnly }) => ({ enabled: enabled && !readOnly }),
      async run({ workbench, questions, docId, name }) {
        const password = await newPassword(
          questions,
          tr('Password to modify “{name}”', { name }),
          tr('Who doesn’t know it can read the document, and save a copy. Leave it empty to let everybody.'),
        );
        if (password === undefined) return;
        await kestro().request(IPC.setModifyPassword, { docId, password });
        workbench.noteUnsaved(docId);
      },
    },
  ],
);

/** Typed twice; an empty one takes the old away. Nothing when the person cancelled. */
async function newPassword(
  questions: Questions,
  message: string,
  detail: string,
): Promise<string | undefined> {
  const ask = (asked: { readonly message: string; readonly detail?: string }) =>
    questions.askText({ kind: 'password', ...asked, buttons: [tr('OK'), tr('Cancel')] });
  const password = await ask({ message, detail });
  // Cancel (`undefined`) and an empty text both return here: there is nothing to type twice.
  if (!password) return password;
  const again = await ask({ message: tr('Type the password again') });
  // Cancelling the second question isn't a mistake but gives `undefined`, like cancelling the
  // first. Any other difference, an empty second text included, throws before a caller has sent
  // its request.
  if (again !== undefined && again !== password)
    throw new UserFacingError(tr('The two passwords differ. Nothing was changed.'));
  return again;
}
