// Chooses files or a folder. The main process lists the disk; each step elsewhere is an answer to it.
import {
  type FormEvent,
  type KeyboardEvent as Key,
  type MouseEvent,
  useEffect,
  useRef,
  useState,
} from 'react';
import type { ChooserAnswer, ChooserState, FolderEntry } from '#shared/dialogs.ts';
import { fileSize } from '#shared/documents/file-size.ts';
import { tr } from '#types/tr.ts';
import { type EntryOrder, filesBetween, namesOf, ordered, reordered } from './entry-order.ts';

/** The folder that comes next was chosen in the list. */
let browses = false;

/** What is typed as the name while another folder or kind of file is being read; it stays then. */
let ahead: { typed?: string } | undefined;

/**
 * Choice, name and order live in this component and start anew with each mount. What has to
 * survive the way to another folder goes through browses and ahead, which outlive it: the handlers
 * write them, and the next mount reads and clears them.
 */
export function FileChooser({
  state,
  onAnswer,
}: {
  state: ChooserState;
  onAnswer: (answer: ChooserAnswer) => void;
}) {
  // Paths chosen in the list. Typing in the name field empties it, so that accept goes by the
  // typed name.
  const [chosen, choose] = useState<readonly string[]>([]);
  // Read once, at the first render, because the effect below clears ahead right after it.
  const [kept] = useState(() => ahead?.typed);
  const [name, setName] = useState(kept ?? state.name);
  // Undefined means that no folder is being named; an empty text means that its field is open and
  // still blank. Tests must therefore compare with undefined.
  const [newFolder, setNewFolder] = useState<string>();
  const [order, setOrder] = useState<EntryOrder>(
    state.newestFirst ? { by: 'changed', isDown: true } : { by: 'name', isDown: false },
  );
  const field = useRef<HTMLInputElement>(null);
  /** Where a choice of several files began. */
  const anchor = useRef<string>(undefined);
  // Entries finds an entry by the position of its row, so list, ranges and names all have to use
  // this one order.
  const listed = ordered(state.entries, order);
  const saving = state.mode === 'save';
  const named = state.mode !== 'folder';
  // From here on, the name field also writes into ahead. As typed is absent until then, a next
  // mount without further typing takes the name from the state; what was typed before travels in
  // the answer.
  const go = (folder: string, filter = state.filter) => {
    ahead = {};
    onAnswer({ go: folder, name, filter });
  };
  const dismiss = () => onAnswer({ dismissed: true });

  // Whoever goes through folders by the list stays in it.
  useEffect(() => {
    // An emptied field counts as typed, too, hence the test for undefined. The caret goes to the
    // end, so typing continues where it was.
    if (kept !== undefined) {
      field.current?.focus();
      field.current?.setSelectionRange(kept.length, kept.length);
    } else if (saving || !browses) selectStem(field.current);
    // Both hold for one arrival only.
    browses = false;
    ahead = undefined;
  }, [saving, kept]);
  useEffect(() => {
    const dismissByKey = (event: KeyboardEvent) => event.key === 'Escape' && onAnswer({ dismissed: true });
    // Listens on the window, so Escape works wherever the focus is.
    addEventListener('keydown', dismissByKey);
    return () => removeEventListener('keydown', dismissByKey);
  }, [onAnswer]);

  const finish = (paths: readonly string[]) => {
    // An empty list answers nothing, except when a folder is wanted: then the one on display is
    // meant.
    if (paths.length) onAnswer({ chosen: paths, filter: state.filter });
    else if (state.mode === 'folder') onAnswer({ chosen: [state.folder], filter: state.filter });
  };
  const accept = (event: FormEvent) => {
    event.preventDefault();
    // A folder being named comes first. When saving, the name outranks the choice: with a folder
    // chosen and "a.txt" in the field, "a.txt" is the answer. Otherwise the choice wins over the
    // typed name.
    if (newFolder !== undefined) onAnswer({ newFolder, name, filter: state.filter });
    else finish(saving && name ? [name] : chosen.length > 0 ? chosen : name ? [name] : []);
  };
  const pick = (entry: FolderEntry, { ctrlKey, metaKey, shiftKey }: MouseEvent | Key) => {
    // After the list has changed, the beginning counts only if its entry is still there.
    const begun = listed.some(({ path }) => path === anchor.current) ? anchor.current : undefined;
    // Leaves the anchor where it is, so the next choice with Shift is measured from the same entry
    // and can shrink as well as grow.
    if (state.several && shiftKey && begun) return show(filesBetween(listed, begun, entry.path));
    anchor.current = entry.path;
    // With Ctrl or Command an entry joins or leaves the choice; otherwise it replaces it.
    show(state.several && (ctrlKey || metaKey) ? toggled(chosen, entry.path) : [entry.path]);
  };
  const pickAll = () =>
    state.several && show(listed.filter(({ isFolder }) => !isFolder).map(({ path }) => path));
  /** The field names what is chosen; a name to save under stays where a folder is. */
  const show = (paths: readonly string[]) => {
    choose(paths);
    const names = namesOf(listed, paths);
    // namesOf gives an empty text when only folders are chosen. That clears the field when
    // opening, but not when saving.
    if (names || !saving) setName(names);
  };
  const openEntry = (entry: FolderEntry) => {
    // Set before go hands the answer over, so that the next folder keeps the focus in its list.
    browses = entry.isFolder;
    if (entry.isFolder) go(entry.path);
    else finish([entry.path]);
  };
  const goUp = () => {
    browses = true;
    // The last of these is the folder on display, so its parent is the one before; with a single
    // one there is nowhere to go.
    if (state.above.length > 1) go(state.above.at(-2)!.path);
  };

  return (
    <main className="chooser">
      <nav className="path" aria-label={tr('Folder')}>
        {state.above.slice(-5).map(({ name: label, path }) => (
          <button key={path} type="button" className="plain" onClick={() => go(path)}>
            {label}
          </button>
        ))}
        {state.mode !== 'open' && (
          <button type="button" className="plain new" onClick={() => setNewFolder('')}>
            {tr('New Folder')}
          </button>
        )}
      </nav>
      <div className="body">
        <nav className="places" aria-label={tr('Places')}>
          {state.places.map(({ name: label, path }) => (
            <button key={path} type="button" className="plain" onClick={() => go(path)}>
              {label}
            </button>
          ))}
        </nav>
        <Entries
          entries={listed}
          order={order}
          onOrder={by => setOrder(reordered(order, by))}
          chosen={chosen}
          onPick={pick}
          onPickAll={pickAll}
          onOpen={openEntry}
          onUp={goUp}
        />
      </div>
      <form onSubmit={accept}>
        {newFolder !== undefined && (
          <label className="line">
            {tr('Name of the new folder')}
            {/* biome-ignore lint/a11y/noAutofocus: the field appears because the person asked to type here */}
            <input autoFocus value={newFolder} onChange={event => setNewFolder(event.target.value)} />
          </label>
        )}
        {named && newFolder === undefined && (
          <label className="line">
            {tr('Name')}
            <input
              ref={field}
              aria-description={tr('Folder: {name}', { name: state.above.at(-1)?.name ?? state.folder })}
              value={name}
              onChange={event => {
                setName(event.target.value);
                // Before go has run there is nothing to carry over, and the name in the state is
                // enough.
                if (ahead) ahead.typed = event.target.value;
                // Otherwise a file clicked earlier would still be the answer in place of the typed
                // name.
                choose([]);
              }}
              onKeyDown={event => {
                if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return;
                event.preventDefault();
                // The row that Tab would reach: the first chosen one, or the first of all if none
                // is chosen.
                document.querySelector<HTMLElement>('.entry[tabindex="0"]')?.focus();
              }}
            />
          </label>
        )}
        {state.problem && (
          <p className="problem" role="alert">
            {state.problem}
          </p>
        )}
        <footer className="line" style={{ marginTop: 12 }}>
          {state.filters.length > 0 && (
            <select
              aria-label={tr('Kind of file')}
              value={state.filter}
              onChange={event => go(state.folder, Number(event.target.value))}
            >
              {state.filters.map((filter, place) => (
                <option key={filter.name} value={place}>
                  {filter.name}
                </option>
              ))}
            </select>
          )}
          <button type="button" style={{ marginLeft: 'auto' }} onClick={dismiss}>
            {tr('Cancel')}
          </button>
          <button type="submit" className="primary">
            {newFolder === undefined ? state.button : tr('Create')}
          </button>
        </footer>
      </form>
    </main>
  );
}

/**
 * Draws the sorted rows and turns keys and clicks into calls; the choice itself stays with
 * FileChooser. Only chosen rows, or the first if there are none, can be reached by Tab, and the
 * arrow keys move from there.
 */
function Entries({
  entries,
  order,
  onOrder,
  chosen,
  onPick,
  onPickAll,
  onOpen,
  onUp,
}: {
  entries: readonly FolderEntry[];
  order: EntryOrder;
  onOrder: (by: EntryOrder['by']) => void;
  chosen: readonly string[];
  onPick: (entry: FolderEntry, event: MouseEvent | Key) => void;
  onPickAll: () => void;
  onOpen: (entry: FolderEntry) => void;
  onUp: () => void;
}) {
  // A ref, since a typed letter alone need not draw the list again.
  const typed = useRef({ text: '', at: 0 });
  /** The next entry that begins with the letters typed in one go. */
  const typedTo = (row: HTMLElement, letter: string) => {
    const now = performance.now();
    const isNew = now - typed.current.at > typingPauseMs;
    const text = (isNew ? '' : typed.current.text) + letter.toLocaleLowerCase();
    typed.current = { text, at: now };
    const rows = [...row.parentElement!.children];
    // A new search starts at the next row, so the same letter after a pause moves on to the next
    // match. A longer one starts at the current row, which may still fit.
    const from = rows.indexOf(row) + (isNew ? 1 : 0);
    // Goes once around the list. With five rows and from at 4, step 0 is entry 4 and step 1 is
    // entry 0, by the remainder of 5 divided by 5.
    return [...rows.slice(from), ...rows.slice(0, from)].find((_, step) =>
      entries[(from + step) % rows.length].name.toLocaleLowerCase().startsWith(text),
    );
  };
  const onKey = (entry: FolderEntry, event: Key<HTMLElement>) => {
    const row = event.currentTarget;
    // Keys that write a character have a name of length one, unlike "Enter" or "Home".
    const isLetter = event.key.length === 1 && event.key !== ' ' && !event.ctrlKey && !event.metaKey;
    // At either end the sibling is null, which falls through to undefined, so the arrow key does
    // nothing there.
    const next =
      {
        ArrowDown: row.nextElementSibling,
        ArrowUp: row.previousElementSibling,
        Home: row.parentElement!.firstElementChild,
        End: row.parentElement!.lastElementChild,
      }[event.key] ?? (isLetter ? typedTo(row, event.key) : undefined);
    if (next instanceof HTMLElement) {
      event.preventDefault();
      next.focus();
      // Moving chooses as well. The key event goes along so that Shift with an arrow extends the
      // choice just as a click with Shift does.
      onPick(entries[[...row.parentElement!.children].indexOf(next)]!, event);
    }
    // With Caps Lock the key is "A", hence the lower case.
    if (event.key.toLowerCase() === 'a' && (event.ctrlKey || event.metaKey)) {
      event.preventDefault();
      onPickAll();
    }
    if (event.key === 'Enter') onOpen(entry);
    if (event.key === 'Backspace') onUp();
  };
  const list = useRef<HTMLDivElement>(null);
  // Unless a name is being typed, the arrow keys work at once.
  useEffect(() => {
    // React runs this before the effect of FileChooser, which can still move the focus to the name
    // field afterwards.
    if (document.activeElement === document.body) list.current?.querySelector<HTMLElement>('.entry')?.focus();
  }, []);
  return (
    <div className="listed">
      <div className="entry heads">
        <span />
        {heads.map(({ by, label }) => (
          <button
            key={by}
            type="button"
            className="plain"
            aria-pressed={order.by === by}
            onClick={() => onOrder(by)}
          >
            {label}
            {order.by === by && (order.isDown ? ' ↓' : ' ↑')}
          </button>
        ))}
      </div>
      <div ref={list} className="entries" role="listbox" aria-label={tr('Files')} aria-multiselectable>
        {entries.length === 0 && <p className="entries-empty">{tr('There is nothing of this kind here.')}</p>}
        {entries.map((entry, place) => (
          <div
            key={entry.path}
            className="entry"
            role="option"
            aria-selected={chosen.includes(entry.path)}
            tabIndex={chosen.includes(entry.path) || (chosen.length === 0 && place === 0) ? 0 : -1}
            onClick={event => onPick(entry, event)}
            onDoubleClick={() => onOpen(entry)}
            onKeyDown={event => onKey(entry, event)}
          >
            <Sign isFolder={entry.isFolder} />
            <span>{entry.name}</span>
            <span className="fact">{entry.isFolder ? '' : fileSize(entry.size)}</span>
            <span className="fact">
              {new Date(entry.changed).toLocaleString(navigator.language, dateForm)}
            </span>
          </div>
        ))}
      </div>
    </div>
  );
}

/**
 * Without as const, by would be any string and onOrder would not accept it.
 */
const heads = [
  { by: 'name', label: tr('Name') },
  { by: 'size', label: tr('Size') },
  { by: 'changed', label: tr('Changed') },
] as const;

/**
 * Hidden from screen readers. Both shapes are drawn for the 16 by 16 box that viewBox sets.
 */
function Sign({ isFolder }: { isFolder: boolean }) {
  const folder =
    'M2 4.5A1.5 1.5 0 0 1 3.5 3H6l1.5 1.5h5A1.5 1.5 0 0 1 14 6v6a1.5 1.5 0 0 1-1.5 1.5h-9A1.5 1.5 0 0 1 2 12Z';
  const sheet = 'M4 2.5h5l3.5 3.5v7a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1V3.5a1 1 0 0 1 1-1ZM9 2.5V6h3.500';
  return (
    <svg
      className={isFolder ? 'folder' : 'sheet'}
      width="16"
      height="16"
      viewBox="0 0 16 16"
      aria-hidden="true"
    >
      <path d={isFolder ? folder : sheet} />
    </svg>
  );
}

/**
 * A longer pause than this between two letters begins a new search in typedTo.
 */
const typingPauseMs = 800;

const dateForm = { dateStyle: 'medium', timeStyle: 'short' } as const;

function toggled(chosen: readonly string[], path: string): readonly string[] {
  // A new array either way, as React compares the state by identity. A path that is added goes
  // last: "/b" joins ["/a"] as ["/a", "/b"].
  return chosen.includes(path) ? chosen.filter(other => other !== path) : [...chosen, path];
}

/** The name is selected without its extension, ready to be typed over. */
function selectStem(field: HTMLInputElement | null): void {
  // There is no name field when a folder is being chosen.
  if (!field) return;
  field.focus();
  const dot = field.value.lastIndexOf('.');
  // In "report.final.docx" the last dot is at 12, so "report.final" is selected. A name without a
  // dot, or with its only one in front as in ".env", is selected whole.
  field.setSelectionRange(0, dot > 0 ? dot : field.value.length);
}
