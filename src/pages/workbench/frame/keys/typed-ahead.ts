// Who knows a dialog types into it right behind the key that opens it: such keys wait until it is there.
import type { Command } from '#pages/shared/commands/command.ts';
import { modifiers } from '#pages/shared/commands/shortcuts.ts';
import { byKeys } from '#pages/shared/surface/last-input.ts';
import { dialogInFront } from './dialog-focus.ts';
import { pressAgain, pressedHere } from './press-again.ts';

/** A person who waited this long without typing looks at the document again. */
const longestMs = 2000;
/** Keys that were pressed by then wait on, as the first chat may take seconds on a busy machine. */
const longestHeldMs = 15_000;
/** So many pictures later, a command that is done has opened nothing. */
const emptyFrames = 8;

/** These open a field beside the document, or over it, or make something to be written in at once. */
const fields =
  /^(?:edit\.(?:find|replace)$|comment\.new$|note\.edit$|view\.chat$|insert\.smartArt$|smartArt\.add\.)/;

/**
 * Dots behind a label tell that something is asked; the window for files has keys of its own. A pane takes the keyboard
 * where a key opens it.
 */
export const asksSomething = ({ id, label, checked }: Pick<Command, 'id' | 'label' | 'checked'>): boolean =>
  (label.endsWith('…') && !id.startsWith('file.')) ||
  (id.startsWith('pane.') && !checked && byKeys()) ||
  fields.test(id);

/** It has the keyboard itself until there is something to type into. */
const paneAtWork = '.pane div[tabindex="-1"]';

const frame = () =>
  new Promise<void>(next => {
    requestAnimationFrame(() => next());
    // Nothing is drawn while the window is hidden.
    setTimeout(next, 100);
  });

export class TypedAhead {
  #held: KeyboardEvent[] | undefined;
  /** What a key that was held opens in turn. */
  #next: Promise<void> | undefined;

  /** Whether keys wait for what they are for. */
  get isHolding(): boolean {
    return this.#held !== undefined;
  }

  /**
   * Holds keys until what the command opens has the keyboard, and types them there; `begun` settles when it did its part.
   * The command itself may have to wait, until `late` settles.
   */
  async waitFor(begun: unknown, late?: Promise<void>): Promise<void> {
    if (this.#held) {
      this.#next = opened(document.activeElement, begun, this.#held);
      return;
    }
    const held: KeyboardEvent[] = [];
    this.#held = held;
    const before = document.activeElement;
    const events = new AbortController();
    const options = { signal: events.signal, capture: true };
    addEventListener('keydown', event => isTyped(event) && hold(event, held), options);
    // What is pressed has the keyboard from then on, and these keys were for what had it before.
    addEventListener('pointerdown', () => this.#letGo(held, events), options);
    // Ctrl beside a key that waits seems to be pressed alone, which offers other ways to paste.
    addEventListener('keyup', event => event.key === 'Control' && event.stopPropagation(), options);
    try {
      await late;
      await opened(before, begun, held);
      await this.#nextOpened();
      for (let event = held.shift(); event; event = held.shift()) {
        press(event);
        await this.#nextOpened();
        if (event.key === 'Enter' || event.key === 'Escape') await settled();
      }
    } finally {
      this.#letGo(held, events);
    }
  }

  #letGo(held: KeyboardEvent[], events: AbortController): void {
    if (events.signal.aborted) return;
    events.abort();
    this.#held = undefined;
    for (const event of held.splice(0)) press(event);
  }

  async #nextOpened(): Promise<void> {
    const next = this.#next;
    this.#next = undefined;
    await next;
  }
}

/** The clipboard opens for real keys alone. */
const isTyped = ({ isTrusted, isComposing, key, ctrlKey, metaKey }: KeyboardEvent): boolean =>
  isTrusted && !isComposing && !modifiers.has(key) && !((ctrlKey || metaKey) && /^[cvx]$/i.test(key));

function hold(event: KeyboardEvent, held: KeyboardEvent[]): void {
  event.preventDefault();
  event.stopImmediatePropagation();
  held.push(event);
}

/** Something other than before has the keyboard, beside the document. */
function isElsewhere(before: Element | null): boolean {
  const { activeElement } = document;
  if (!activeElement || activeElement === document.body || activeElement === before) return false;
  const front = dialogInFront();
  if (front) return front.contains(activeElement);
  if (activeElement.matches(paneAtWork)) return false;
  // The bar of Find lies over the document.
  return !activeElement.closest('[data-document]') || activeElement.closest('[data-beside]') !== null;
}

async function opened(before: Element | null, begun: unknown, held: readonly KeyboardEvent[]): Promise<void> {
  let isDone = false;
  const done = () => {
    isDone = true;
  };
  void Promise.resolve(begun).then(done, done);
  const since = performance.now();
  const isWaiting = () =>
    performance.now() - since < (held.length > 0 && !isDone ? longestHeldMs : longestMs);
  for (let empty = 0; !isElsewhere(before) && empty < emptyFrames && isWaiting(); ) {
    await frame();
    if (isDone && !dialogInFront() && !document.activeElement?.matches(paneAtWork)) empty++;
  }
  // The dialog's first field may take the keyboard from what had it for a moment.
  if (isElsewhere(before)) await frame();
}

/** What closed gives the keyboard back. */
async function settled(): Promise<void> {
  for (let frames = 0; frames < emptyFrames; frames++) {
    await frame();
    const front = dialogInFront();
    const { activeElement } = document;
    if (front ? front.contains(activeElement) && frames > 1 : activeElement !== document.body) return;
  }
}

function press(event: KeyboardEvent): void {
  const { activeElement } = document;
  const front = dialogInFront();
  if (!front?.contains(activeElement)) {
    pressAgain(event);
    return;
  }
  const { key, shiftKey } = event;
  if (key.length === 1 && !activeElement!.matches('button, [type=checkbox], [type=radio]')) pressAgain(event);
  else if (!pressedHere(event)) return;
  else if (key === 'Tab') neighbor(front, activeElement!, shiftKey ? -1 : 1)?.focus();
  else if (key === 'Backspace') document.execCommand('delete');
  else if (key === ' ' || (key === 'Enter' && activeElement!.matches('button')))
    (activeElement as HTMLElement).click();
  else if (key === 'Enter') activeElement!.closest('form')?.requestSubmit();
}

function neighbor(dialog: Element, from: Element, by: 1 | -1): HTMLElement | undefined {
  const all = [...dialog.querySelectorAll<HTMLElement>('input, select, textarea, button, [tabindex="0"]')];
  const stops = all.filter(
    each => each.tabIndex >= 0 && !each.matches(':disabled') && each.checkVisibility(),
  );
  const at = stops.indexOf(from as HTMLElement);
  return stops[(at + by + stops.length) % stops.length];
}
