// Alt or F10 shows a letter on everything that can be reached; typing the letter presses it. A tab or menu leads on to
// the letters within it.
import { useEffect } from 'react';

interface Tip {
  readonly element: HTMLElement;
  readonly letters: string;
}

/** Watches the Alt key; answers the call that ends this. */
export function followKeyTips(): () => void {
  let altAlone = false;
  let shown: KeyTipLayer | undefined;
  const end = () => {
    shown?.remove();
    shown = undefined;
  };
  const begin = () => {
    end();
    shown = new KeyTipLayer(tipsIn(document.querySelectorAll<HTMLElement>('[data-key-tip]')));
  };
  const events = new AbortController();
  const options = { capture: true, signal: events.signal };
  addEventListener(
    'keydown',
    event => {
      const wasAlone = altAlone;
      altAlone = event.key === 'Alt' && !event.repeat && !event.ctrlKey && !event.shiftKey;
      if (event.key === 'Alt') return event.preventDefault();
      if (event.key === 'F10' && !event.altKey && !event.shiftKey && !event.ctrlKey) {
        event.preventDefault();
        return shown ? end() : begin();
      }
      if (event.altKey && !event.ctrlKey && pressMenu(event.key)) return event.preventDefault();
      if (!shown || wasAlone) return;
      event.preventDefault();
      event.stopPropagation();
      const pressed = event.key.length === 1 ? shown.type(event.key) : undefined;
      if (pressed === 'more') return;
      end();
      // A ribbon tab shows other controls now, which get letters in turn.
      if (pressed instanceof HTMLElement && pressed.role === 'tab') requestAnimationFrame(begin);
    },
    options,
  );
  addEventListener(
    'keyup',
    event => {
      if (event.key !== 'Alt' || !altAlone) return;
      altAlone = false;
      event.preventDefault();
      if (shown) end();
      else begin();
    },
    options,
  );
  for (const type of ['pointerdown', 'blur', 'resize']) addEventListener(type, end, options);
  return () => {
    end();
    events.abort();
  };
}

export function useKeyTips(): void {
  useEffect(followKeyTips, []);
}

/** Alt and a menu's letter open it at once. */
function pressMenu(key: string): boolean {
  const menu = document.querySelector<HTMLElement>(
    `.menu-title[data-key-tip="${CSS.escape(key.toLowerCase())}"]`,
  );
  menu?.click();
  return menu !== null;
}

/** Each element gets the first free letter of its label, or more letters when all of them are taken. */
function tipsIn(elements: Iterable<HTMLElement>): readonly Tip[] {
  const visible = [...elements].filter(element => element.checkVisibility() && !element.matches(':disabled'));
  const taken = new Set<string>();
  const given = visible.flatMap(element => element.dataset.keyTip || []);
  for (const letter of given) taken.add(letter);
  let pairs = 0;
  return visible.map(element => {
    const own = element.dataset.keyTip;
    if (own) return { element, letters: own };
    const label = (element.ariaLabel ?? element.textContent ?? '').toLowerCase();
    const free = [...label].find(letter => /[a-z0-9]/.test(letter) && letter !== 'z' && !taken.has(letter));
    if (free) taken.add(free);
    return { element, letters: free ?? longer(pairs++) };
  });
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

  /** The element that was pressed, `more` when further letters are needed, or nothing. */
  type(letter: string): HTMLElement | 'more' | undefined {
    this.#typed += letter.toLowerCase();
    const tip = this.#tips.find(({ letters }) => letters === this.#typed);
    if (tip) {
      tip.element.focus();
      tip.element.click();
      return tip.element;
    }
    return this.#tips.some(({ letters }) => letters.startsWith(this.#typed)) ? 'more' : undefined;
  }

  remove(): void {
    for (const { mark } of this.#tips) mark.remove();
  }
}
