// Tracked changes: on and off, accepted and rejected, one after the other.

import { caretAt } from '#docx/edit/document/positions.ts';
import { hasChanges } from '#docx/edit/review/listed-changes.ts';
import { changeHere, nextChangeAnywhere } from '#docx/edit/review/next-change.ts';
import { protectionOf } from '#docx/edit/review/protection/protection.ts';
import type { ReviewAction } from '#docx/edit/review/resolving/accept-reject.ts';
import { tracksChanges } from '#docx/edit/review/track-setting.ts';
import { always, type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { changeSettings, userName } from '#pages/shared/settings/settings.ts';
import { apply } from '#pages/word/commands/command-list.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';

/**
 * Switches tracking, resolves changes and moves between them, and sets the name of the user. Rows
 * share the facts from `reviewFacts`, among them whose changes are shown, so that resolving and
 * moving can keep to those people. Document changes are operations given to `view.apply`; moving
 * is left to `go`, which also runs after a single change is resolved. The user name is a setting
 * instead: no returned name leaves it alone, and a failed save is shown by the host.
 */
function openNameForm(view: WordWriting): void {
  const name = { id: 'name', label: tr('Name'), kind: 'text', value: userName(), optional: true } as const;
  openForm(view, tr('User Name'), [{ fields: [name] }], values => {
    if (values.name === undefined) return;
    changeSettings({ userName: String(values.name) }).catch(error => view.host.showError(error));
  });
}

/**
 * Any protection turns `enabled` off, even the one for tracked changes, which at the same time
 * makes `isTracking` true whatever the setting says.
 */
function reviewFacts(view: WordWriting) {
  const { model } = view.session.document;
  const protection = protectionOf(model);
  return {
    view,
    /** Whose changes pages show, unless everybody's; the others stay as they are. */
    shown: view.options.markup?.authors,
    /** What came and went is left out of sight, and stays. */
    isOfLooks: view.options.markup?.insertionsAndDeletions === false,
    isTracking: tracksChanges(model) || protection === 'trackedChanges',
    enabled: view.mayEdit && protection === undefined,
  };
}

type Row = CommandRow<ReturnType<typeof reviewFacts>>;

/**
 * Starts at the selection unless told otherwise and passes over people who aren't shown. The next
 * change may lie in another story, so that story is opened before the selection is set in it. If
 * nothing is found the selection stays, and the text gets the focus either way.
 */
function go(view: WordWriting, by: 1 | -1, from = view.selection): void {
  const { session, options } = view;
  const next = nextChangeAnywhere(session.document, from, by, options.markup?.authors);
  if (next) {
    session.openStory(next.story);
    view.select(next.selection);
  }
  view.focus();
}

/** Accepts or rejects the change at the selection, and goes on to the next. */
const resolve = (action: ReviewAction, label: string, icon: string): Row => ({
  id: `review.${action}`,
  label,
  icon,
  now: ({ enabled, view }) => ({ enabled: enabled && hasChanges(view.session.document.model) }),
  run({ view, shown }) {
    // Has to be looked up before the operation: once the change is resolved it can't be found any
    // more, and its start is where the search goes on.
    const { start, authors } = changeHere(view.session.document, view.selection, shown);
    view.apply({ op: 'resolve_changes', action, ...(authors && { authors }) });
    // The other half of a replacement begins where this one did, and so does what somebody else changed there.
    go(view, 1, caretAt(start.paragraph, start.offset));
  },
});

/**
 * Names no authors, so it also resolves changes of people who are out of sight, unlike
 * `resolveShown`.
 */
const resolveAll = (action: ReviewAction, label: string): Row => ({
  id: `review.${action}All`,
  label,
  run: apply({ op: 'resolve_changes', action, everywhere: true }),
});

const resolveShown = (action: ReviewAction, label: string): Row => ({
  id: `review.${action}Shown`,
  label,
  // Without a limit on people or kinds this would do the same as resolving everything, so the row
  // is absent then.
  now: ({ shown, isOfLooks }) => ({ absent: shown === undefined && !isOfLooks }),
  // Each limit is added only if set. With `shown` as `['A']` and insertions and deletions in
  // sight, the operation has `authors: ['A']` and no `alone`; with everybody shown but those out
  // of sight, it has `alone: 'looks'` and no `authors`.
  run: ({ view, shown, isOfLooks }) =>
    view.apply({
      op: 'resolve_changes',
      action,
      everywhere: true,
      ...(shown && { authors: shown }),
      ...(isOfLooks && { alone: 'looks' }),
    }),
});

const goTo = (id: string, label: string, icon: string, by: 1 | -1): Row => ({
  id: `review.${id}`,
  label,
  icon,
  // Doesn't ask for `enabled`, since moving only selects: changes can be visited in a protected
  // document too.
  now: ({ view }) => ({ enabled: hasChanges(view.session.document.model) }),
  run: ({ view }) => go(view, by),
});

export const reviewCommands = commandTable(reviewFacts, [
  {
    id: 'review.track',
    label: tr('Track Changes'),
    icon: 'DocumentEdit',
    shortcut: 'Mod+Shift+E',
    now: ({ isTracking }) => ({ checked: isTracking }),
    run: ({ view, isTracking }) => view.apply({ op: 'track_changes', on: !isTracking }),
  },
  {
    id: 'review.userName',
    label: tr('User Name…'),
    icon: 'Person',
    now: always,
    run: ({ view }) => openNameForm(view),
  },
  resolve('accept', tr('Accept'), 'DocumentCheckmark'),
  resolve('reject', tr('Reject'), 'DocumentDismiss'),
  resolveAll('accept', tr('Accept All Changes')),
  resolveAll('reject', tr('Reject All Changes')),
  resolveShown('accept', tr('Accept All Changes Shown')),
  resolveShown('reject', tr('Reject All Changes Shown')),
  goTo('previous', tr('Previous Change'), 'ArrowUp', -1),
  goTo('next', tr('Next Change'), 'ArrowDown', 1),
]);
