// A list of options, as buttons with that role: Tab comes to it once, and arrows or first letters lead on from there.
import { type HTMLAttributes, type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { nextTile } from '#pages/shared/pickers/tile-keys.ts';

interface OptionListProps extends HTMLAttributes<HTMLDivElement> {
  /** Keys only lead to an option, and Enter chooses it: for those that change the document at once. */
  readonly waitsForEnter?: boolean;
}

const optionsIn = (list: Element) => [
  ...list.querySelectorAll<HTMLElement>('[role=option]:not(:disabled, [aria-disabled=true])'),
];

export function OptionList({ waitsForEnter = false, ...shown }: OptionListProps) {
  const list = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const options = optionsIn(list.current!);
    const entry = options.find(({ ariaSelected }) => ariaSelected === 'true') ?? options[0];
    for (const option of options) option.tabIndex = option === entry ? 0 : -1;
  });
  const press = (event: KeyboardEvent<HTMLDivElement>) => {
    if (event.ctrlKey || event.metaKey || event.altKey) return;
    const options = optionsIn(event.currentTarget);
    const at = options.indexOf((event.target as Element).closest<HTMLElement>('[role=option]')!);
    const next =
      at < 0 ? undefined : (nextTile(options, at, event.key) ?? nextCalled(options, at, event.key));
    if (!next) return;
    event.preventDefault();
    next.focus();
    if (!waitsForEnter) next.click();
  };
  return <div {...shown} role="listbox" ref={list} onKeyDown={press} />;
}

function nextCalled(options: readonly HTMLElement[], at: number, key: string): HTMLElement | undefined {
  if (key.length !== 1 || key === ' ') return undefined;
  const letter = key.toLowerCase();
  return [...options.slice(at + 1), ...options.slice(0, at)].find(({ textContent }) =>
    textContent.toLowerCase().startsWith(letter),
  );
}
