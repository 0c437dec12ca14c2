// The pane that lists all tracked changes: a click leads to one, and each can be accepted or rejected there.
import { memo, useCallback, useEffect, useState } from 'react';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { type ChangeKind, type ListedChange, listedChanges } from '#docx/edit/review/listed-changes.ts';
import { protectionOf } from '#docx/edit/review/protection/protection.ts';
import { type ReviewAction, resolveTable } from '#docx/edit/review/resolving/accept-reject.ts';
import type { MarkupOptions } from '#docx/views/markup-options.ts';
import { shownDate } from '#pages/shared/comments/shown-date.ts';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useStore } from '#pages/shared/store.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';
import { changeNames } from './change-places.ts';

/**
 * `body` is called when the pane is drawn; the view goes along in its closure.
 */
export const changesPane = (view: WordEditor): SidePane => ({
  id: 'changes',
  title: tr('Tracked Changes'),
  label: tr('Reviewing Pane'),
  icon: 'TaskListLtr',
  side: 'right',
  body: () => <ChangesPane view={view} />,
});

/**
 * The record type demands a name for each `ChangeKind`, so a new kind doesn't compile until it has
 * one here.
 */
const names: Readonly<Record<ChangeKind, () => string>> = {
  ...changeNames,
  look: () => tr('Formatted'),
  paragraph: () => tr('Paragraph formatted'),
  section: () => tr('Pages set up'),
  table: () => tr('Table changed'),
};

/** So many are drawn at once: long contracts have thousands. */
const STEP = 200;

/**
 * Draws the first `shown` changes, while the count above them is of the whole list. With 450
 * changes the pane starts with 200, then shows 400, then all, and the button goes away.
 */
function ChangesPane({ view }: { readonly view: WordEditor }) {
  const [changes, listAgain] = useChanges(view);
  const [shown, setShown] = useState(STEP);
  // Any protection of the document turns the buttons off, as a read-only view does. Clicking a
  // card to go to its change still works.
  const canResolve = !view.readOnly && protectionOf(view.session.document.model) === undefined;
  return (
    <div className="changes-pane">
      <p>{countOf(changes)}</p>
      {changes.slice(0, shown).map((change, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: changes have no names, and hold no state
        <ChangeCard key={index} view={view} change={change} canResolve={canResolve} onSettled={listAgain} />
      ))}
      {changes.length > shown && (
        <button type="button" className="pane-button" onClick={() => setShown(shown + STEP)}>
          {tr('Show More')}
        </button>
      )}
    </div>
  );
}

function countOf({ length }: readonly ListedChange[]): string {
  if (length === 0) return tr('There are no tracked changes.');
  return length === 1 ? tr('1 change') : tr('{count} changes', { count: length });
}

/**
 * Tables aren't among the looks: changes to them leave the list together with insertions and
 * deletions.
 */
const isOfLooks = ({ kind }: ListedChange) => /^(?:look|paragraph|section)$/.test(kind);

/**
 * The model and the markup options are kept beside the list, so that `useChanges` can tell by
 * identity whether the list still fits.
 */
const listOf = (document: WordEditingDocument, markup: MarkupOptions | undefined) => {
  const all = listedChanges(document, markup?.authors);
  const changes = markup?.insertionsAndDeletions === false ? all.filter(isOfLooks) : all;
  return { model: document.model, markup, changes };
};

/** As the document has them once nobody types. The function lists them at once. */
function useChanges(view: WordEditor): readonly [readonly ListedChange[], () => void] {
  useStore(view);
  const { document } = view.session;
  const { markup } = view.options;
  const [listed, setListed] = useState(() => listOf(document, markup));
  // Compared by identity: a replaced model or options object makes the list old, whatever is in
  // it.
  const isOld = listed.model !== document.model || listed.markup !== markup;
  // Each further change of the document clears the timer and starts another, so listing waits for
  // 200 ms of quiet. Until then the old list stays on the screen, which is why `goTo` checks a
  // change before using it.
  useEffect(() => {
    if (!isOld) return;
    const timer = setTimeout(() => setListed(listOf(document, markup)), 200);
    return () => clearTimeout(timer);
  }, [document, markup, isOld]);
  // Reads the document from the view and not from this render, because it is called right after an
  // edit, when the render's `document` is already the old one. Depending on `view` alone keeps the
  // function the same, so it doesn't make the memoized cards draw again.
  const listAgain = useCallback(() => setListed(listOf(view.session.document, view.options.markup)), [view]);
  return [listed.changes, listAgain];
}

interface ChangeCardProps {
  readonly view: WordEditor;
  readonly change: ListedChange;
  readonly canResolve: boolean;
  /** Whoever decides about the next change shouldn't see it move under the pointer. */
  readonly onSettled: () => void;
}

/**
 * With `memo`, showing 200 more cards leaves the earlier ones alone: their change and their
 * callbacks are still the same objects.
 */
const ChangeCard = memo(({ view, change, canResolve, onSettled }: ChangeCardProps) => {
  const { kind, author, date, text, inside, object, goesOn } = change;
  // The record names an action and an author but no position. The selection that `goTo` makes
  // tells which change is meant, so it has to come first, and nothing is edited if it fails.
  // Changes to tables go through a command of their own.
  const settle = (action: ReviewAction, name: string) => {
    if (!goTo(view, change)) return;
    if (kind === 'table') view.edit(name, resolveTable(action, [author]));
    else view.apply({ op: 'resolve_changes', action, authors: [author], ...(inside && { inside }) });
    onSettled();
  };
  const resolve = (action: ReviewAction, label: string, icon: string) => (
    <button type="button" title={label} disabled={!canResolve} onClick={() => settle(action, label)}>
      <Icon name={icon} />
    </button>
  );
  // The quote is the change's `object` if it has one, else up to 300 characters of its text, with
  // a space for each embedded object. A change without text shows a paragraph mark.
  return (
    <article className="change-card" data-kind={kind}>
      <button type="button" onClick={() => goTo(view, change)}>
        <strong>{author || tr('Unknown')}</strong> <time>{shownDate(date)}</time>
        <span>{names[kind]()}</span>
        <q>
          {object ?? (text.replaceAll('\uFFFC', ' ').slice(0, 300) || '¶')}
          {goesOn && ' …'}
        </q>
      </button>
      {resolve('accept', tr('Accept'), 'Checkmark')}
      {resolve('reject', tr('Reject'), 'Dismiss')}
    </article>
  );
});

/** `false` where the text has changed since the list was made. */
function goTo(view: WordEditor, { story, selection, text, inside }: ListedChange): boolean {
  // The selection counts paragraphs within its story, so that story must be open before the
  // document is read below.
  view.session.openStory(story);
  const { anchor, focus } = selection;
  const { document } = view.session;
  // Text at the old offset has to begin as the list says: "new" at 2 still fits "A new line", but
  // not "A brand new line". For a change inside an object, the object's placeholder character has
  // to stand there.
  const now = document.paragraph(anchor.paragraph)?.text.slice(anchor.offset);
  if (now === undefined || !now.startsWith(inside ? '\uFFFC' : text) || !document.paragraph(focus.paragraph))
    return false;
  view.select(selection);
  view.focus();
  return true;
}
