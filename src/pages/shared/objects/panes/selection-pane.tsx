// The selection pane: all objects here by name, the one in front first. They are chosen, with Shift or Ctrl several at
// once, and named, hidden and reordered.
import { editFromPane } from '#pages/shared/editor/pane-keyboard.ts';
import { PaneTools } from '#pages/shared/editor/pane-tools.tsx';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { lockObjects } from '#pages/shared/objects/commands/lock-commands.ts';
import type { DrawnObject } from '#pages/shared/objects/object-editor.ts';
import { pressObjectShortcut } from '#pages/shared/objects/object-keys.ts';
import { useStore } from '#pages/shared/store.ts';
import { tr } from '#types/tr.ts';
import type { ObjectPaneProps } from './format-pane.tsx';
import { listedObjects } from './listed-objects.ts';

/**
 * The list is drawn anew from the editor whenever the store changes, and all edits go back to the
 * editor. In a read-only one, names, locks and visibility can't be changed, but objects can still
 * be selected.
 */
export function SelectionPane({ view, editor }: ObjectPaneProps) {
  const { commands } = useStore(view);
  // Hidden objects come from a call of their own, which not every editor has. Being added last,
  // they count as those in front and head the list at their level.
  const objects = [...editor.objects(), ...(editor.hidden?.() ?? [])];
  // A function, because the press handler must read the selection at that moment, while the set
  // below belongs to one render.
  const selectedIds = () => editor.selected().map(({ id }) => id);
  const selected = new Set(selectedIds());
  const { readOnly } = editor;
  // Gets the trimmed text when a field loses focus. Empty or unchanged text makes no edit, and the
  // field's `ref` puts the old name back at the next render.
  const rename = ({ id, name }: DrawnObject, next: string) => {
    if (next && next !== name) editFromPane(() => editor.format(tr('Rename'), [id], { name: next }));
  };
  return (
    <div className="object-pane">
      <PaneTools ids={['arrange.forward', 'arrange.backward']} commands={commands} />
      <ul className="object-list" aria-label={tr('Objects')}>
        {listedObjects(objects).map(({ object, depth }) => {
          const { id, name, format } = object;
          // Only a plain true counts as hidden; a missing value means shown.
          const isHidden = format.hidden === true;
          return (
            <li key={id} data-selected={selected.has(id)} style={{ paddingInlineStart: 8 + 14 * depth }}>
              <input
                ref={field => {
                  // Who types keeps what is there, and the keyboard.
                  if (field && field !== document.activeElement) field.value = name;
                }}
                aria-label={tr('Name of {shape}', { shape: name })}
                readOnly={readOnly}
                onMouseDown={event => {
                  // A plain press goes on to focus the field, and `onFocus` then selects this
                  // object alone.
                  if (!event.shiftKey && !event.ctrlKey && !event.metaKey) return;
                  // Keeps the focus from moving here. Otherwise `onFocus` would replace the
                  // selection that is put together below.
                  event.preventDefault();
                  // Whoever clicks fast is ahead of the list.
                  const ids = selectedIds();
                  // Adds the object, or takes it out if it was selected: pressing b with a and b
                  // selected leaves a.
                  editor.select(ids.includes(id) ? ids.filter(each => each !== id) : [...ids, id]);
                }}
                onFocus={() => editor.select([id])}
                onBlur={event => rename(object, event.target.value.trim())}
                onKeyDown={event => {
                  // Enter only gives up the focus, so that renaming has a single path, through
                  // `onBlur`.
                  if (event.key === 'Enter') event.currentTarget.blur();
                  // Keys that are no shortcut for objects keep their usual effect in the field,
                  // such as typing.
                  if (!pressObjectShortcut(editor, event)) return;
                  event.preventDefault();
                  // Keeps a key that was dealt with here from reaching handlers further up, which
                  // might act on it again.
                  event.stopPropagation();
                }}
              />
              {format.locked !== undefined && (
                <button
                  type="button"
                  className="ribbon-button"
                  disabled={readOnly}
                  aria-pressed={format.locked === true}
                  aria-label={
                    format.locked
                      ? tr('Unlock {shape}', { shape: name })
                      : tr('Lock {shape}', { shape: name })
                  }
                  onClick={() => lockObjects(editor, [object], !format.locked)}
                >
                  <Icon name={format.locked ? 'LockClosed' : 'LockOpen'} />
                </button>
              )}
              <button
                type="button"
                className="ribbon-button"
                disabled={readOnly}
                aria-pressed={!isHidden}
                aria-label={
                  isHidden ? tr('Show {shape}', { shape: name }) : tr('Hide {shape}', { shape: name })
                }
                onClick={() => editor.format(isHidden ? tr('Show') : tr('Hide'), [id], { hidden: !isHidden })}
              >
                <Icon name={isHidden ? 'EyeOff' : 'Eye'} />
              </button>
            </li>
          );
        })}
      </ul>
    </div>
  );
}
