// The document keeps the keyboard while a person clicks around it, and has it back before anything that was chosen
// there begins. So no key is lost between a click and what follows from it.

import { modifiers } from '#pages/shared/commands/shortcuts.ts';
import type { Workbench } from '#pages/workbench/state/workbench.ts';
import { opensDocument, wroteBeside } from './beside-documents.ts';
import { dialogInFront } from './dialog-focus.ts';
import { EarlyText } from './early-text.ts';
import { pressAgain, pressedHere, writeHere } from './press-again.ts';

/** What stands around documents, and what opens from there. */
const around = '.top-bar, .ribbon, .status-bar, .document-bars, .recovery-pane, .notices, .update-card';
const opened = '[role=menu], .fui-PopoverSurface';
/** What opens something takes the keyboard once more when that closes. */
const openers = '.menu-bar, .ribbon, .new-tab';
const fields = 'input, select, textarea, .fui-Combobox';

const closedList = CSS.supports('selector(:open)') && 'select:not(:open)';

/** Keys by which a person goes around the document. */
const walking = /^(?:Tab|Arrow\w+|Escape|Home|End|Enter| )$/;
/** Those that lead there from the document. */
const leaving: ReadonlySet<string> = new Set(['Alt', 'F6', 'F10']);
/** Keys that an input method has taken, and the first half of a letter such as é. */
const composing: ReadonlySet<string> = new Set(['Process', 'Dead', 'Unidentified']);

/**
 * Where a field has nothing left to take back, the browser goes on with what was typed before that elsewhere: a cell would
 * open, empty.
 */
function keepLeftTexts(event: InputEvent): void {
  const isElsewhere = !(event.target as Element).contains(document.activeElement);
  if (!event.inputType.startsWith('history') || !isElsewhere) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

export class DocumentKeys {
  readonly #workbench: Workbench;
  /** Someone went around the document by keys, and goes on by keys. */
  #walks = false;
  /** Held loosely, since it leads to the document that it was meant for. */
  #press: WeakRef<KeyboardEvent> | undefined;
  /** What was typed while the tab's document was on its way. */
  #held: { readonly tab: string; readonly typed: readonly (KeyboardEvent | string)[] } | undefined;
  readonly #early = new EarlyText(text => this.#composed(text));

  constructor(workbench: Workbench) {
    this.#workbench = workbench;
  }

  /** Answers the call that ends it. */
  readonly follow = (): (() => void) => {
    const events = new AbortController();
    const options = { signal: events.signal };
    addEventListener('mousedown', event => this.#pointed(event), options);
    addEventListener('mouseup', event => pastesElsewhere(event) && event.preventDefault(), options);
    addEventListener('mouseup', () => this.#letGo(), options);
    addEventListener('focusin', event => this.#focused(event.target as Element), options);
    addEventListener('keydown', event => this.#pressed(event), { ...options, capture: true });
    addEventListener('beforeinput', keepLeftTexts, { ...options, capture: true });
    // Where the window's controls hear them, and after those: they have done their part.
    document.body.addEventListener('keydown', event => ends(event) && this.giveBack(), options);
    document.body.addEventListener('click', event => isOption(event) && this.giveBack(), options);
    return () => events.abort();
  };

  /** Gives the keyboard to the document in front, or keeps it for the one on its way there; answers whether there is one. */
  readonly toDocument = (): boolean => {
    const tab = this.#workbench.front();
    if (tab?.phase === 'ready') tab.view.focus();
    else if (tab?.phase === 'loading') this.#early.focus();
    else return false;
    return true;
  };

  /** A document is on its way to the front: whoever has nothing else to type into types into it. */
  readonly awaitDocument = (): void => {
    opensDocument();
    const { activeElement } = document;
    const isElsewhere = activeElement && activeElement !== document.body && !activeElement.closest(around);
    if (!isElsewhere && !activeElement?.matches(fields) && !this.#walks && !dialogInFront())
      this.toDocument();
  };

  /** Something was chosen: call it before that runs, so that a dialog or field can take the keyboard in turn. */
  giveBack(): void {
    const isAround = document.activeElement?.closest(`${around}, ${opened}`);
    // The key that chose would go on to the document.
    if (isAround && !dialogInFront() && this.toDocument()) this.#press?.deref()?.preventDefault();
  }

  /** A shortcut was pressed while a menu or list was open: what it starts doesn't stand behind that. */
  closeOpened(): void {
    for (const each of [...document.querySelectorAll(opened)].reverse())
      each.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
  }

  /** A key for the document in front, or for the one that is on its way there. */
  #take(event: KeyboardEvent): void {
    const tab = this.#workbench.front();
    if (!tab || tab.phase === 'failed' || tab.phase === 'unshown') return;
    event.stopImmediatePropagation();
    if (tab.phase === 'loading' && event.key === 'Tab' && this.#held?.tab !== tab.id) {
      event.preventDefault();
      // It gives the opening up. Behind typed text, Tab is typed as well: it leads to the next cell.
      document.querySelector<HTMLElement>('.document-message button')?.focus();
      return;
    }
    this.toDocument();
    if (document.activeElement?.closest('[data-document]')) {
      // Text that nobody takes from the event, the browser puts in where the keyboard is now.
      if (!pressedHere(event)) event.preventDefault();
      return;
    }
    this.#hold(tab.id, event);
  }

  /** A shortcut that nothing answers yet, such as Save, is for the document that is on its way. */
  holdShortcut(event: KeyboardEvent): void {
    const tab = this.#workbench.front();
    const { key, ctrlKey, metaKey, defaultPrevented, target } = event;
    if (tab?.phase !== 'loading' || defaultPrevented || modifiers.has(key) || !(ctrlKey || metaKey)) return;
    if (this.#early.has(target) || !(target as Element).closest(fields)) this.#hold(tab.id, event);
  }

  #hold(tab: string, typed: KeyboardEvent | string): void {
    const earlier = this.#held?.tab === tab ? this.#held.typed : [];
    this.#held = { tab, typed: [...earlier, typed] };
    if (typeof typed !== 'string') typed.preventDefault();
  }

  #composed(text: string): void {
    const tab = this.#workbench.front();
    if (!tab) return;
    this.#hold(tab.id, text);
    if (tab.phase === 'ready') this.toDocument();
  }

  #pointed(event: MouseEvent): void {
    this.#walks = false;
    const target = event.target as Element;
    // Who clicks into the message writes there next.
    if (target.closest(fields)) wroteBeside(event);
    if (dialogInFront() || !target.closest(around) || target.closest(fields)) return;
    // Fields in and beside the document take in what was typed when the keyboard leaves them.
    if (this.toDocument()) event.preventDefault();
  }

  /** A slider needs the keyboard while it is dragged, and no longer. */
  #letGo(): void {
    const slider = document.activeElement;
    if (!this.#walks && slider?.matches('input[type=range]') && slider.closest(around)) this.giveBack();
  }

  #focused(target: Element): void {
    if (target.closest('[data-document]')) {
      this.#walks = false;
      const held = this.#held;
      this.#held = undefined;
      if (held?.tab === this.#workbench.front()?.id) queueMicrotask(() => this.#again(held?.typed ?? []));
    } else if (dialogInFront()) this.#held = undefined;
    else if (!this.#walks && target.closest(openers) && !target.closest(fields)) this.toDocument();
  }

  /** A key among them may begin something that takes the keyboard off the document for a while, as some steps back do. */
  #again(held: readonly (KeyboardEvent | string)[]): void {
    for (const [at, typed] of held.entries()) {
      const tab = this.#workbench.front();
      if (tab?.phase === 'ready' && tab.leaving) {
        this.#held = { tab: tab.id, typed: held.slice(at) };
        return;
      }
      if (typeof typed === 'string') writeHere('insertText', typed);
      else pressAgain(typed);
    }
  }

  #pressed(event: KeyboardEvent): void {
    this.#press = new WeakRef(event);
    wroteBeside(event);
    const { key, defaultPrevented } = event;
    if (leaving.has(key)) this.#walks = true;
    if (defaultPrevented || modifiers.has(key) || dialogInFront()) return;
    const target = event.target as Element;
    if (this.#isLost(event, target)) this.#take(event);
    else if (walking.test(key) && target.closest(around)) this.#walks = true;
  }

  /** Nothing has the keyboard, or something that has no use for the key. */
  #isLost({ key, ctrlKey, metaKey, altKey, isComposing }: KeyboardEvent, target: Element): boolean {
    const phase = this.#workbench.front()?.phase;
    // Who clicked a list and left it as it was would choose from it unseen.
    const isLeftList =
      closedList && !this.#walks && target.matches(closedList) && target.closest(around) !== null;
    const isNowhere = isLeftList || target === document.body;
    if (ctrlKey || metaKey || altKey) return isNowhere && phase === 'ready';
    if (this.#early.has(target)) return !isComposing && !composing.has(key);
    if (isNowhere) return true;
    if (target.closest('.document-message')) return key.length === 1 && key !== ' ';
    if (!target.closest(around)) return false;
    // What opened the document has the keyboard until that is there: Enter would open the menu again.
    if (key === 'Enter' && phase === 'loading' && target.closest(openers)) return true;
    // Space presses the button to which someone went by keys.
    return key.length === 1 && !(key === ' ' && this.#walks) && target.matches('button, input[type=range]');
  }
}

/** On Linux the browser pastes where the keyboard is, wherever the middle button is let go: only in a field is that meant. */
function pastesElsewhere({ button, target }: MouseEvent): boolean {
  const field = document.activeElement?.closest('input, textarea, [contenteditable]');
  return button === 1 && !field?.contains(target as Node);
}

/** Someone is done with a field, or leaves what is around the document. */
function ends({ key, target }: KeyboardEvent): boolean {
  const isAround = (target as Element).closest(around) !== null;
  return isAround && (key === 'Escape' || (key === 'Enter' && (target as Element).matches('input')));
}

/** Also the one that was chosen already, which runs nothing. */
const isOption = ({ target }: MouseEvent): boolean => (target as Element).closest('[role=option]') !== null;
