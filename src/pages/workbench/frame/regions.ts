// F6 goes around the window: menu, ribbon, document, panes, status bar, each where it had the focus last. A document may
// have regions of its own, such as the slides and notes of a presentation.

/** Held loosely: a field of a closed document would keep all of it in memory. */
const lastFocused = new WeakMap<Element, WeakRef<HTMLElement>>();

/** Remembers where each region was left; answers the call that ends this. */
export function followRegions(): () => void {
  const remember = ({ target }: FocusEvent) => {
    const region = (target as HTMLElement).closest?.('[data-region]');
    if (region) lastFocused.set(region, new WeakRef(target as HTMLElement));
  };
  addEventListener('focusin', remember);
  return () => removeEventListener('focusin', remember);
}

/** `focusDocument` brings the caret back to where an editor keeps it. */
export function focusRegion(step: 1 | -1, focusDocument: () => boolean): void {
  const regions = [...document.querySelectorAll<HTMLElement>('[data-region]')].filter(
    region =>
      region.checkVisibility() &&
      !region.querySelector('[data-document] [data-region]') &&
      (firstStop(region) || region.querySelector('[data-document]')),
  );
  const at = regions.findLastIndex(region => region.contains(document.activeElement));
  const next = regions[(Math.max(at, step < 0 ? 0 : -1) + step + regions.length) % regions.length];
  if (!next) return;
  if (next.querySelector('[data-document]') && focusDocument()) return;
  const last = lastFocused.get(next)?.deref();
  // In a pane, what it is for comes before the button that closes it.
  const body = next.querySelector<HTMLElement>('.pane-body');
  const first = (body && firstStop(body)) ?? firstStop(next);
  (last?.isConnected && last.checkVisibility() ? last : first)?.focus();
}

/** The first element of a region that can have the keyboard. */
export function firstStop(region: HTMLElement): HTMLElement | undefined {
  const candidates = region.querySelectorAll<HTMLElement>(
    'button, input, select, textarea, a[href], [tabindex]',
  );
  return [region, ...candidates].find(
    element => element.tabIndex >= 0 && element.checkVisibility() && !element.matches(':disabled'),
  );
}
