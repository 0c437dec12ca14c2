// Alt or F10 shows a letter on everything around the document; typing the letter presses it. A ribbon tab leads on to the
// letters of its controls, and a folded group to those within it. The ribbon's tab has the keyboard meanwhile: arrows and
// Tab go on from there, and who doesn't see the letters hears where they are.
import { useEffect } from 'react';
import { dialogInFront } from './dialog-focus.ts';

interface Tip {
  readonly element: HTMLElement;
  readonly letters: string;
}

/** Where the keyboard waits: the chosen tab of the ribbon, else the menu. */
const firstStop = () =>
  document.querySelector<HTMLElement>('.ribbon-tabs > [aria-selected="true"]') ??
  document.querySelector<HTMLElement>('.menu-title');
const stops = '.ribbon-tabs, .menu-bar';

/** What gets letters: at first, within a ribbon tab, and within a group that opened from there. */
const aroundAll = '[data-key-tip]:not(.ribbon-groups *, .ribbon-unfolded *)';
const inTab = '.ribbon-groups [data-key-tip]';
const inGroup = '.ribbon-unfolded [data-key-tip]';

/** Keys that go on from there. */
const walking = /^(?:Arrow\w+|Tab|Enter| |Home|End)$/;

/** Watches the Alt key; answers the call that ends this. */
function followKeyTips(): () => void {
  let altAlone = false;
  let shown: KeyTipLayer | undefined;
  /** What had the keyboard before. */
  let before: WeakRef<Element> | undefined;
  const end = () => {
    shown?.remove();
    shown = undefined;
  };
  const giveUp = () => {
    end();
    const last = before?.deref();
    if (last instanceof HTMLElement && last.isConnected) last.focus();
  };
  const show = (which: string) => {
    end();
    shown = new KeyTipLayer(tipsIn(document.querySelectorAll<HTMLElement>(which)));
  };
  const begin = (which = aroundAll) => {
    const { activeElement } = document;
    if (activeElement && !activeElement.closest(stops)) before = new WeakRef(activeElement);
    firstStop()?.focus();
    show(which);
  };
  /** Shows the next letters once what was pressed is laid out, and before any further key counts. */
  let next: (() => void) | undefined;
  const showNext = () => {
    const due = next;
    next = undefined;
    due?.();
  };
  const goOn = (pressed: HTMLElement) => {
    if (pressed.role === 'tab') next = () => begin(inTab);
    else if (pressed.matches('.ribbon-folded')) next = () => show(inGroup);
    if (next) requestAnimationFrame(showNext);
  };
  const events = new AbortController();
  const options = { capture: true, signal: events.signal };
  addEventListener(
    'keydown',
    event => {
      showNext();
      const wasAlone = altAlone;
      altAlone = false;
      // A dialog has to be answered first.
      if (dialogInFront()) return event.key === 'Alt' ? event.preventDefault() : undefined;
      altAlone = event.key === 'Alt' && !event.repeat && !event.ctrlKey && !event.shiftKey;
      if (event.key === 'Alt') return event.preventDefault();
      if (event.key === 'F10' && !event.altKey && !event.shiftKey && !event.ctrlKey) {
        event.preventDefault();
        return shown ? giveUp() : begin();
      }
      const isLetter = event.altKey && !event.ctrlKey && !event.shiftKey;
      const opened = isLetter ? pressAtOnce(event.key) : undefined;
      if (opened) {
        end();
        goOn(opened);
        return event.preventDefault();
      }
      if (!shown || wasAlone) return;
      if (walking.test(event.key)) return end();
      event.preventDefault();
      event.stopPropagation();
      if (event.key.length > 1) return giveUp();
      const pressed = shown.type(event.key);
      // After a letter that nothing has, more are likely to come: they must not land in the document.
      if (!pressed || pressed === 'more') return;
      end();
      // It shows other controls now, which get letters in turn.
      goOn(pressed);
    },
    options,
  );
  addEventListener(
    'keyup',
    event => {
      if (event.key !== 'Alt' || !altAlone) return;
      altAlone = false;
      event.preventDefault();
      if (shown) giveUp();
      else begin();
    },
    options,
  );
  // Alt belongs to the pointer then, as where a shape is to leave the grid, or to another window.
  const goElsewhere = () => {
    altAlone = false;
    end();
  };
  for (const type of ['pointerdown', 'blur', 'resize']) addEventListener(type, goElsewhere, options);
  addEventListener(
    'pointermove',
    ({ buttons }) => {
      altAlone &&= buttons === 0;
    },
    options,
  );
  return () => {
    end();
    events.abort();
  };
}

export function useKeyTips(): void {
  useEffect(followKeyTips, []);
}

/** Alt and the letter of a menu or ribbon tab open it at once. */
function pressAtOnce(key: string): HTMLElement | undefined {
  const marked = `[data-key-tip="${CSS.escape(key.toLowerCase())}"]`;
  const found = document.querySelector<HTMLElement>(`:is(.menu-title, .ribbon-tabs > button)${marked}`);
  found?.click();
  return found ?? undefined;
}

/** Its own ones, or those of the command that it belongs to. */
const lettersOf = (element: HTMLElement): string | undefined =>
  element.dataset.keyTip || element.closest<HTMLElement>('[data-letters]')?.dataset.letters;

/**
 * Each element gets the first free letter of its label, or more letters when all of them are taken. What can't be used
 * now keeps its letter, so that those of the others stay the same.
 */
function tipsIn(elements: Iterable<HTMLElement>): readonly Tip[] {
  const visible = [...elements].filter(element => element.checkVisibility());
  const taken = new Set<string>();
  const given = visible.flatMap(element => lettersOf(element) ?? []);
  for (const letters of given) taken.add(letters[0]!);
  let pairs = 0;
  const tips = visible.map(element => {
    const own = lettersOf(element);
    if (own) return { element, letters: own };
    const label = (element.ariaLabel || element.textContent || element.title).toLowerCase();
    const free = [...label].find(letter => /[a-z0-9]/.test(letter) && letter !== 'z' && !taken.has(letter));
    if (free) taken.add(free);
    return { element, letters: free ?? longer(pairs++) };
  });
  return tips.filter(({ element }) => !element.matches(':disabled'));
}

const signs = 'abcdefghijklmnopqrstuvwxyz012345678';
const longer = (count: number): string =>
  count < signs.length ? `z${signs[count]}` : `z9${signs[count - signs.length]}`;

class KeyTipLayer {
  readonly #tips: readonly (Tip & { readonly mark: HTMLElement })[];
  #typed = '';

  constructor(tips: readonly Tip[]) {
    const theme = document.querySelector('.workbench')!;
    this.#tips = tips.map(tip => {
      const { left, bottom, width } = tip.element.getBoundingClientRect();
      const mark = document.createElement('span');
      mark.className = 'key-tip';
      mark.textContent = tip.letters.toUpperCase();
      Object.assign(mark.style, { left: `${left + width / 2}px`, top: `${bottom - 9}px` });
      theme.append(mark);
      return { ...tip, mark };
    });
  }

  /** The element that was pressed, `more` when further letters are needed, or nothing: then it is as if none was typed. */
  type(letter: string): HTMLElement | 'more' | undefined {
    const typed = this.#typed + letter.toLowerCase();
    const tip = this.#tips.find(({ letters }) => letters === typed);
    if (tip) {
      tip.element.focus();
      tip.element.click();
      return tip.element;
    }
    if (!this.#tips.some(({ letters }) => letters.startsWith(typed))) return undefined;
    this.#typed = typed;
    return 'more';
  }

  remove(): void {
    for (const { mark } of this.#tips) mark.remove();
  }
}
