// Keys behind letters that the document still has to take in. What they mean is known only then: a command for selected
// text can't run before there is any.
import { isForWindow, modifiers, pressedKeys, shortcutKeys } from '#pages/shared/commands/shortcuts.ts';
import type { DocumentView } from '#pages/shared/document-view.ts';
import { fieldsBeside } from '#pages/shared/surface/late-presses.ts';
import type { KeyAction } from './keyboard.ts';

/** Copy, cut and paste come as events of their own, and only for real keys. */
const clipboardKeys = /^(?:Mod\+[CVX]|(?:Mod|Shift)\+Insert|Shift\+Delete|Mod\+Shift\+V)$/;

/** Cells keep keys in their order by themselves, except for those that lead to a field elsewhere. */
const cells = '.cell-field textarea';

/** Letters come as text, which the document keeps in its order by itself. */
const isText = (event: KeyboardEvent): boolean =>
  event.key.length === 1 &&
  (event.getModifierState('AltGraph') || !(event.ctrlKey || event.metaKey || event.altKey));

function isForDocument(event: KeyboardEvent): boolean {
  const target = event.target as Element;
  const isOwn = event.isTrusted && !event.isComposing && !modifiers.has(event.key) && !isText(event);
  if (!isOwn || clipboardKeys.test(pressedKeys(event)) || isForWindow(event)) return false;
  const isBeside = target.closest(fieldsBeside) !== null && !target.matches(cells);
  return target.closest('[data-document]') !== null && !isBeside;
}

export interface LateKey {
  /** Settles when the key was pressed again. */
  readonly pressed: Promise<void>;
  /** Whether what follows may be for a field that the key opens. */
  readonly asks: boolean;
}

/** Presses the key again behind all that was typed before; nothing where the document has that, or where the key isn't for it. */
export function pressBehindTyped<Action extends KeyAction>(
  event: KeyboardEvent,
  view: DocumentView,
  keyed: readonly Action[],
  asksSomething: (action: Action) => boolean,
): LateKey | undefined {
  if (!view.behindTyped || !isForDocument(event)) return undefined;
  const pressed = pressedKeys(event);
  const actions = keyed.filter(({ shortcut }) => shortcut && shortcutKeys(shortcut).includes(pressed));
  // The window's own are at once.
  if (actions.some(({ id }) => !view.state().commands.has(id))) return undefined;
  const asks = actions.some(asksSomething);
  const target = event.target as Element;
  if (target.matches(cells) && !asks) return undefined;
  const done = view.behindTyped(() => void target.dispatchEvent(new KeyboardEvent(event.type, event)));
  if (!done) return undefined;
  event.preventDefault();
  event.stopImmediatePropagation();
  return { pressed: done, asks };
}
