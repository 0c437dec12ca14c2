// The window's keys: every command's shortcut, F6 between regions, and the context in which a key is left alone.
import { pressedKeys, shortcutKeys } from '#pages/shared/commands/shortcuts.ts';

/** Copy, cut and paste reach a document as clipboard events, which alone carry everything that was copied. */
const clipboardKeys: ReadonlySet<string> = new Set(['Mod+C', 'Mod+X', 'Mod+V', 'Shift+Insert', 'Mod+Insert']);

export interface KeyAction {
  readonly id: string;
  readonly shortcut?: string;
  readonly enabled: boolean;
}

/** With nothing left to undo, the browser would take back what was typed into fields long ago. */
const isHistory = ({ id }: KeyAction) => id === 'edit.undo' || id === 'edit.redo';

/**
 * The action that a key press stands for. In a text field beside the document only the window's own count, and those that
 * search the document. The keys of Undo and Redo are the document's also when there is nothing to take back.
 */
export function keyAction<Action extends KeyAction>(
  event: KeyboardEvent,
  actions: Iterable<Action>,
): Action | undefined {
  if (event.isComposing || event.defaultPrevented) return undefined;
  const pressed = pressedKeys(event);
  if (clipboardKeys.has(pressed)) return undefined;
  const inField = isFieldBesideDocument(event.target) && !isControl(event.target, pressed);
  let nothingLeft: Action | undefined;
  for (const action of actions) {
    if (!action.shortcut || !shortcutKeys(action.shortcut).includes(pressed)) continue;
    if (inField && !isForFields(action.id, event.target as HTMLElement)) continue;
    if (action.enabled) return action;
    if (isHistory(action)) nothingLeft = action;
  }
  return nothingLeft;
}

/** Fields that belong to the document name those of its commands that mean them, too. */
const isForFields = (id: string, field: HTMLElement): boolean =>
  /^(?:(?:file|window|view)\.|edit\.(?:find|replace)$)/.test(id) ||
  field.closest<HTMLElement>('[data-beside]')?.dataset.beside?.split(' ').includes(id) === true;

/** Tick boxes and sliders hold no text: they need their own keys, and none that go with Ctrl. */
const isControl = (target: EventTarget | null, pressed: string) =>
  target instanceof HTMLInputElement &&
  ['checkbox', 'radio', 'range', 'button', 'color'].includes(target.type) &&
  /^(?:Mod\+|(?:Shift\+)?F\d)/.test(pressed);

function isFieldBesideDocument(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false;
  // Cards lie over the document, and are none of it.
  if (target.closest('[data-document]') && !target.closest('[data-beside]')) return false;
  return target.matches('input, textarea, select, [contenteditable]');
}
