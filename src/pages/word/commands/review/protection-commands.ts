// Restrict Editing: what others may do with the document, until somebody who knows the password ends it.
import { asksPassword } from '#docx/edit/review/protection/protect.ts';
import { type Protection, protectionOf } from '#docx/edit/review/protection/protection.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { RibbonGroup } from '#pages/shared/commands/ribbon.ts';
import { large } from '#pages/shared/commands/ribbon-controls.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * Starts or stops the protection of a document through a single command that changes its label,
 * icon and action with the document's state. Starting asks for a mode and an optional password;
 * stopping asks for a password only if the protection needs one. Both end in an operation given to
 * `view.apply`, and the command's facts are taken from the document's model.
 */
const protections: readonly { readonly value: Protection; readonly label: string }[] = [
  { value: 'readOnly', label: tr('No changes (read only)') },
  { value: 'trackedChanges', label: tr('Tracked changes') },
  { value: 'comments', label: tr('Comments') },
  { value: 'forms', label: tr('Filling in forms') },
];

/**
 * The same group is placed on both the review and the developer tab, so a change here shows on
 * both.
 */
const protectGroup: RibbonGroup = { label: tr('Protect'), controls: [large('review.protect')] };

function openProtection(view: WordEditor): void {
  const fields: readonly FormField[] = [
    { id: 'mode', label: tr('Others may make'), kind: 'choice', value: 'readOnly', choices: protections },
    {
      id: 'password',
      label: tr('Password to stop the protection (optional)'),
      kind: 'password',
      value: '',
      isNew: true,
      isWide: true,
    },
  ];
  openForm(view, tr('Restrict Editing'), [{ fields }], values => {
    // Without a returned mode the field's starting value holds. An empty password is passed on as
    // it is, as the field is optional.
    const chosen = (values.mode ?? 'readOnly') as Protection;
    view.apply({ op: 'protect', mode: chosen, password: String(values.password ?? '') });
  });
}

function stopProtection(view: WordEditor): void {
  const stop = (password: string) => view.apply({ op: 'unprotect', password });
  // With no password to ask for, the protection ends at once and no form opens.
  if (!asksPassword(view.session.document.model)) {
    stop('');
    return;
  }
  const password: FormField = { id: 'password', label: tr('Password'), kind: 'password', value: '' };
  openForm(view, tr('Stop Protection'), [{ fields: [password] }], values =>
    stop(String(values.password ?? '')),
  );
}

export const protectionCommands = commandTable(
  (view: WordEditor) => {
    const isProtected = protectionOf(view.session.document.model) !== undefined;
    // A protected document keeps the command enabled even in a read-only view, so that the
    // protection can be stopped. An unprotected one needs a view that isn't read only.
    return { view, isProtected, enabled: isProtected || !view.readOnly };
  },
  [
    {
      id: 'review.protect',
      label: tr('Restrict Editing…'),
      icon: 'LockClosed',
      // When protected, this replaces the label and icon of the row. The flag is the one `run`
      // chooses by, so what the command says and what it does agree.
      now: ({ isProtected }) => (isProtected ? { label: tr('Stop Protection…'), icon: 'LockOpen' } : {}),
      run: ({ view, isProtected }) => (isProtected ? stopProtection(view) : openProtection(view)),
    },
  ],
  { ribbon: { review: [protectGroup], developer: [protectGroup] } },
);
