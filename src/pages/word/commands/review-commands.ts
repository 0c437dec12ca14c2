// Tracked changes: on and off, and how pages show them.
import {
  nextChange,
  type ReviewAction,
  resolveAll,
  resolveSelected,
} from '#docx/edit/review/accept-reject.ts';
import { asksPassword, protectDocument, unprotectDocument } from '#docx/edit/review/protect.ts';
import { type Protection, protectionOf } from '#docx/edit/review/protection.ts';
import { trackChanges, tracksChanges } from '#docx/edit/review/track-setting.ts';
import { hasTrackedMarkup } from '#docx/edit/review/tracked-markup.ts';
import type { MarkupOptions } from '#docx/views/markup-options.ts';
import { command } from '#pages/shared/commands/command.ts';
import { setUserName, userName } from '#pages/shared/user-name.ts';
import { openForm } from '#pages/word/dialogs/word-dialogs.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

/**
 * Builds the review commands of a view from one reading of its document: whether it holds tracked
 * markup, is protected, and tracks changes. Labels, checks and enabled states are fixed when
 * `reviewCommands` is called, so the list has to be built again once the document changes.
 * Commands that need more input open a form and edit or save in its callback. Changes to the
 * document go through `view.edit`, while how markup is displayed goes through `view.show` and
 * leaves the document alone.
 */
export const markupViews: readonly { readonly value: MarkupOptions['view']; readonly label: string }[] = [
  { value: 'all', label: tr('All Markup') },
  { value: 'simple', label: tr('Simple Markup') },
  { value: 'none', label: tr('No Markup') },
  { value: 'original', label: tr('Original') },
];

function openNameForm(view: WordView): void {
  const name = { id: 'name', label: tr('Name'), kind: 'text', value: userName(), optional: true } as const;
  openForm(view, tr('User Name'), [{ fields: [name] }], values => {
    // A form that hands back no name changes nothing. An empty string is not `undefined`, so it is
    // saved as the name.
    if (values.name === undefined) return;
    // Nothing awaits the saving, so a failure has to be caught here to reach the user.
    setUserName(String(values.name)).catch(error => view.host.showError(error));
  });
}

const protections: readonly { readonly value: Protection; readonly label: string }[] = [
  { value: 'readOnly', label: tr('No changes (read only)') },
  { value: 'trackedChanges', label: tr('Tracked changes') },
];

function openProtection(view: WordView): void {
  const mode = { id: 'mode', label: tr('Others may make'), kind: 'choice', value: 'readOnly' } as const;
  const password = { id: 'password', label: tr('Password to stop the protection'), kind: 'text' } as const;
  const fields = [
    { ...mode, choices: protections },
    { ...password, value: '', optional: true },
  ];
  openForm(view, tr('Restrict Editing'), [{ fields }], values => {
    // Falls back to the value the field starts with, so a form that returns no mode still protects
    // as read only. A missing password becomes an empty string.
    const chosen = (values.mode ?? 'readOnly') as Protection;
    view.edit(tr('Restrict Editing'), protectDocument(chosen, String(values.password ?? '')));
  });
}

/**
 * Opens the form only if the protection asks for a password; otherwise it is ended at once with an
 * empty one. Both ways go through `stop`, so they make the same edit under the same name.
 */
function stopProtection(view: WordView): void {
  const stop = (password: string) => view.edit(tr('Stop Protection'), unprotectDocument(password));
  if (!asksPassword(view.session.document.model)) return void stop('');
  const password = { id: 'password', label: tr('Password'), kind: 'text', value: '' } as const;
  openForm(view, tr('Stop Protection'), [{ fields: [password] }], values => {
    stop(String(values.password ?? ''));
  });
}

export const reviewCommands: CommandArea = view => {
  const { document } = view.session;
  const hasChanges = hasTrackedMarkup(document.tree);
  // `go` and `isBound` are declared further down. `go` is needed only when the command runs, but
  // `isBound` is read as soon as `resolve` is called, so calls have to come after its declaration,
  // as those in the returned list do.
  const resolve = (id: string, label: string, icon: string, action: ReviewAction) =>
    command(
      id,
      label,
      () => {
        view.edit(label, resolveSelected(action));
        // Has to follow the edit: `go` reads the session's document anew and so searches the one
        // in which this change is already resolved.
        go(1);
      },
      { icon, enabled: hasChanges && !view.readOnly && !isBound },
    );
  // Moves forwards with 1 and backwards with -1. If no change is found the selection stays, but
  // the focus goes back to the text all the same.
  const go = (by: 1 | -1) => {
    const next = nextChange(view.session.document, view.selection, by);
    if (next) view.select(next);
    view.focus();
  };
  const isBound = protectionOf(document.model) !== undefined;
  // Protection for tracked changes counts as tracking even where the setting itself is off. The
  // command then shows as checked, and `isBound` disables it, so it can't be switched off while
  // the protection lasts.
  const isTracking = tracksChanges(document.model) || protectionOf(document.model) === 'trackedChanges';
  return [
    command(
      'review.track',
      tr('Track Changes'),
      () => view.edit(tr('Track Changes'), trackChanges(!isTracking)),
      {
        icon: 'DocumentEdit',
        shortcut: 'Mod+Shift+E',
        checked: isTracking,
        enabled: !view.readOnly && !isBound,
      },
    ),
    isBound
      ? command('review.protect', tr('Stop Protection…'), () => stopProtection(view), {
          icon: 'LockOpen',
          enabled: !view.readOnly,
        })
      : command('review.protect', tr('Restrict Editing…'), () => openProtection(view), {
          icon: 'LockClosed',
          enabled: !view.readOnly,
        }),
    command('review.userName', tr('User Name…'), () => openNameForm(view), { icon: 'Person' }),
    command(
      'review.view',
      tr('Display for Review'),
      value =>
        view.show({ markup: { ...view.options.markup, view: (value ?? 'all') as MarkupOptions['view'] } }),
      { value: view.options.markup?.view ?? 'none' },
    ),
    resolve('review.accept', tr('Accept'), 'DocumentCheckmark', 'accept'),
    resolve('review.reject', tr('Reject'), 'DocumentDismiss', 'reject'),
    command(
      'review.acceptAll',
      tr('Accept All Changes'),
      () => view.edit(tr('Accept All'), resolveAll('accept')),
      {
        enabled: !view.readOnly,
      },
    ),
    command(
      'review.rejectAll',
      tr('Reject All Changes'),
      () => view.edit(tr('Reject All'), resolveAll('reject')),
      {
        enabled: !view.readOnly,
      },
    ),
    command('review.previous', tr('Previous Change'), () => go(-1), { icon: 'ArrowUp', enabled: hasChanges }),
    command('review.next', tr('Next Change'), () => go(1), { icon: 'ArrowDown', enabled: hasChanges }),
  ];
};
