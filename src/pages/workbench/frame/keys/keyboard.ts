// The window's keys: every command's shortcut, F6 between regions, and the context in which a key is left alone.
import { pressedKeys, shortcutKeys } from '#pages/shared/shortcuts.ts';

/** Copy, cut and paste reach a document as clipboard events, which alone carry everything that was copied. */
const clipboardKeys: ReadonlySet<string> = new Set(['Mod+C', 'Mod+X', 'Mod+V', 'Shift+Insert', 'Mod+Insert']);

export interface KeyAction {
  readonly id: string;
  readonly shortcut?: string;
  readonly enabled: boolean;
}

/** The action that a key press stands for. In a text field beside the document only the window's own count. */
export function keyAction<Action extends KeyAction>(
  event: KeyboardEvent,
  actions: Iterable<Action>,
): Action | undefined {
  if (event.isComposing || event.defaultPrevented) return undefined;
  const pressed = pressedKeys(event);
  if (clipboardKeys.has(pressed)) return undefined;
  const inField = isFieldBesideDocument(event.target);
  for (const action of actions) {
    if (!action.shortcut || !action.enabled || !shortcutKeys(action.shortcut).includes(pressed)) continue;
    if (inField && !/^(?:file|window|view)\./.test(action.id)) continue;
    return action;
  }
  return undefined;
}

function isFieldBesideDocument(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement) || target.closest('[data-document]')) return false;
  return target.matches('input, textarea, select, [contenteditable]');
}
