// Restrict Editing: what others may do with the document, until somebody who knows the password ends it.
import { asksPassword } from '#docx/edit/review/protect.ts';
import { type Protection, protectionOf } from '#docx/edit/review/protection.ts';
import { command } from '#pages/shared/commands/command.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { CommandArea } from '#pages/word/commands/command-list.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';

const protections: readonly { readonly value: Protection; readonly label: string }[] = [
  { value: 'readOnly', label: tr('No changes (read only)') },
  { value: 'trackedChanges', label: tr('Tracked changes') },
  { value: 'comments', label: tr('Comments') },
  { value: 'forms', label: tr('Filling in forms') },
];

function openProtection(view: WordView): void {
  const fields: readonly FormField[] = [
    { id: 'mode', label: tr('Others may make'), kind: 'choice', value: 'readOnly', choices: protections },
    {
      id: 'password',
      label: tr('Password to stop the protection (optional)'),
      kind: 'password',
      value: '',
      isNew: true,
    },
  ];
  openForm(view, tr('Restrict Editing'), [{ fields }], values => {
    const chosen = (values.mode ?? 'readOnly') as Protection;
    view.apply({ op: 'protect', mode: chosen, password: String(values.password ?? '') });
  });
}

function stopProtection(view: WordView): void {
  const stop = (password: string) => view.apply({ op: 'unprotect', password });
  if (!asksPassword(view.session.document.model)) {
    stop('');
    return;
  }
  const password: FormField = { id: 'password', label: tr('Password'), kind: 'password', value: '' };
  openForm(view, tr('Stop Protection'), [{ fields: [password] }], values =>
    stop(String(values.password ?? '')),
  );
}

export const protectionCommands: CommandArea = view => {
  const enabled = !view.readOnly;
  return [
    protectionOf(view.session.document.model)
      ? command('review.protect', tr('Stop Protection…'), () => stopProtection(view), {
          icon: 'LockOpen',
          enabled,
        })
      : command('review.protect', tr('Restrict Editing…'), () => openProtection(view), {
          icon: 'LockClosed',
          enabled,
        }),
  ];
};
