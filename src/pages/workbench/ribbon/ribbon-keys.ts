// Keys within the ribbon: arrows go from control to control, Tab from group to group.
import type { KeyboardEvent } from 'react';

const stops = 'button, input, select, [tabindex]';
/** They have a use for arrows themselves. */
const fields = 'input, select, [role=combobox]';
const sides: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1 };
const rows: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 };

export function moveInRibbon(event: KeyboardEvent<HTMLElement>): void {
  if (event.key === 'Tab' && isPlain(event))
    moveToGroup(event.currentTarget, event.target as HTMLElement, event.shiftKey);
  else moveByArrows(event);
}

/** What opened from there has keys of its own. */
const isPlain = (event: KeyboardEvent<HTMLElement>) =>
  !(event.defaultPrevented || event.ctrlKey || event.altKey || event.metaKey) &&
  event.currentTarget.contains(event.target as HTMLElement);

/** The same in a group that opened from its button, where Tab goes through all controls. */
export function moveByArrows(event: KeyboardEvent<HTMLElement>): void {
  const { key, currentTarget } = event;
  const target = event.target as HTMLElement;
  if (!isPlain(event) || target.matches(fields)) return;
  // An opening button opens with the arrow down.
  const opens = key === 'ArrowDown' && target.ariaHasPopup;
  const next = sides[key]
    ? controlBeside(currentTarget, target, sides[key])
    : rows[key] && !opens
      ? controlInRow(currentTarget, target, rows[key])
      : undefined;
  if (!next) return;
  event.preventDefault();
  next.focus();
}

/** Into the ribbon's commands from its tabs. */
export const enterRibbon = (): void => stopsIn(document.querySelector('.ribbon-groups'))[0]?.focus();

const stopsIn = (element: Element | null): readonly HTMLElement[] =>
  [...(element?.querySelectorAll<HTMLElement>(stops) ?? [])].filter(
    each => each.tabIndex >= 0 && !each.matches(':disabled') && each.checkVisibility(),
  );

function controlBeside(ribbon: Element, from: HTMLElement, step: number): HTMLElement | undefined {
  const all = stopsIn(ribbon);
  return all[all.indexOf(from) + step];
}

/** The nearest one of the other row; above the upper one, the tab. */
function controlInRow(ribbon: Element, from: HTMLElement, step: number): HTMLElement | undefined {
  const here = from.getBoundingClientRect();
  const group = groupOf(from);
  const others = stopsIn(group).flatMap(each => {
    const { top, bottom, left } = each.getBoundingClientRect();
    const isBeyond = step > 0 ? top >= here.bottom - 2 : bottom <= here.top + 2;
    return isBeyond ? [{ each, aside: Math.abs(left - here.left) }] : [];
  });
  const nearest = others.sort((one, other) => one.aside - other.aside)[0]?.each;
  if (nearest || step > 0) return nearest;
  return document.getElementById(ribbon.getAttribute('aria-labelledby') ?? '') ?? undefined;
}

const groupOf = (control: Element) => control.closest('.ribbon-group, .ribbon-folded');

/**
 * From a field, Tab goes on to the next control, which arrows couldn't reach. Else it leaves from the group's last one,
 * or backwards from its first.
 */
function moveToGroup(ribbon: Element, from: HTMLElement, isBack: boolean): void {
  if (from.matches(fields)) return;
  const group = groupOf(from);
  const own = stopsIn(ribbon).filter(each => groupOf(each) === group);
  own.at(isBack ? 0 : -1)?.focus();
}
