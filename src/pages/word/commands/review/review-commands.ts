// Tracked changes: on and off, accepted and rejected, one after the other.
import { nextChange, type ReviewAction } from '#docx/edit/review/accept-reject.ts';
import { protectionOf } from '#docx/edit/review/protection.ts';
import { tracksChanges } from '#docx/edit/review/track-setting.ts';
import { hasTrackedMarkup } from '#docx/edit/review/tracked-markup.ts';
import { command } from '#pages/shared/commands/command.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { setUserName, userName } from '#pages/shared/user-name.ts';
import type { CommandArea } from '#pages/word/commands/command-list.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';

function openNameForm(view: WordView): void {
  const name = { id: 'name', label: tr('Name'), kind: 'text', value: userName(), optional: true } as const;
  openForm(view, tr('User Name'), [{ fields: [name] }], values => {
    if (values.name === undefined) return;
    setUserName(String(values.name)).catch(error => view.host.showError(error));
  });
}

export const reviewCommands: CommandArea = view => {
  const { document } = view.session;
  /** Changes that pages don't show stay as they are. */
  const shown = view.options.markup?.authors;
  const hasChanges = hasTrackedMarkup(document.tree);
  const resolve = (id: string, label: string, icon: string, action: ReviewAction) =>
    command(
      id,
      label,
      () => {
        view.apply({ op: 'resolve_changes', action, ...(shown && { authors: shown }) });
        go(1);
      },
      { icon, enabled: hasChanges && !view.readOnly && !isBound },
    );
  const all = (id: string, label: string, action: ReviewAction, authors?: readonly string[]) =>
    command(
      `review.${id}`,
      label,
      () => view.apply({ op: 'resolve_changes', action, everywhere: true, ...(authors && { authors }) }),
      {
        enabled: !view.readOnly && !isBound,
      },
    );
  const go = (by: 1 | -1) => {
    const next = nextChange(view.session.document, view.selection, by, shown);
    if (next) view.select(next);
    view.focus();
  };
  const isBound = protectionOf(document.model) !== undefined;
  const isTracking = tracksChanges(document.model) || protectionOf(document.model) === 'trackedChanges';
  return [
    command('review.track', tr('Track Changes'), () => view.apply({ op: 'track_changes', on: !isTracking }), {
      icon: 'DocumentEdit',
      shortcut: 'Mod+Shift+E',
      checked: isTracking,
      enabled: !view.readOnly && !isBound,
    }),
    command('review.userName', tr('User Name…'), () => openNameForm(view), { icon: 'Person' }),
    resolve('review.accept', tr('Accept'), 'DocumentCheckmark', 'accept'),
    resolve('review.reject', tr('Reject'), 'DocumentDismiss', 'reject'),
    all('acceptAll', tr('Accept All Changes'), 'accept'),
    all('rejectAll', tr('Reject All Changes'), 'reject'),
    ...(shown
      ? [
          all('acceptShown', tr('Accept All Changes Shown'), 'accept', shown),
          all('rejectShown', tr('Reject All Changes Shown'), 'reject', shown),
        ]
      : []),
    command('review.previous', tr('Previous Change'), () => go(-1), { icon: 'ArrowUp', enabled: hasChanges }),
    command('review.next', tr('Next Change'), () => go(1), { icon: 'ArrowDown', enabled: hasChanges }),
  ];
};
